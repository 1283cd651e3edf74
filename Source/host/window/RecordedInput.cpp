/*
 * Turns a written script into a list of timed actions and plays it back frame by frame. The
 * constructor cuts the text into lines, Parse() makes one or two actions of each, and a sort by
 * frame puts them in playing order. Step() then walks the list once: it posts window events,
 * passes on answers and dialog actions, and gives orders to the caller. Play() ties this to the
 * frame step. The functions at the end set up the environment and have to come before the
 * libraries that read it.
 */
#include "host/window/RecordedInput.h"

#include "host/Clock.h"
#include "host/Text.h"
#include "host/dialog/DialogWindow.h"
#include "host/window/EventQueue.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <sstream>
#include <stdexcept>

namespace host
{
namespace
{

const std::map<std::string_view, MouseButton> kButtons{{"left", MouseButton::Left},
                                                       {"right", MouseButton::Right},
                                                       {"middle", MouseButton::Middle},
                                                       {"fourth", MouseButton::Fourth}};
// These verbs take a position and move the mouse there before they press.
const std::map<std::string_view, MouseButton> kClicks{
    {"click", MouseButton::Left}, {"rightclick", MouseButton::Right}, {"middleclick", MouseButton::Middle}};

const std::map<std::string_view, Answer> kAnswers{
    {"ok", Answer::Ok}, {"cancel", Answer::Cancel}, {"yes", Answer::Yes}, {"no", Answer::No}};

// Reads the words of one line; a missing or unfitting one throws.
class Words
{
public:
    explicit Words(std::string_view line) : m_line(line), m_words(m_line) {}

    // Takes the next word as a T; a number that does not parse is refused like a missing word.
    template <class T>
    T Next()
    {
        T word{};
        if (!(m_words >> word))
            Refuse();
        return word;
    }

    std::string Rest()
    {
        std::string rest;
        std::getline(m_words >> std::ws, rest);
        return rest;
    }

    // Refuses surplus words, so that "close now" fails instead of losing its second word.
    void End()
    {
        if (!Rest().empty())
            Refuse();
    }

    [[noreturn]] void Refuse() const { throw std::runtime_error("this action makes no sense: " + m_line); }

private:
    // Has to stay ahead of m_words, which is built from it.
    std::string m_line;
    std::istringstream m_words;
};

} // namespace

RecordedInput::RecordedInput(std::string_view text)
{
    // Lives across all lines: a button press takes its position from the last move, and a pad
    // keeps what earlier lines did to it.
    InputState devices;
    int frame = 0;
    while (!text.empty())
    {
        // Without another separator the line runs to the end of the text, and both calls of min
        // keep the cut inside it. "a;b" gives end = 1 and removes two characters.
        const std::size_t end = std::min(text.find_first_of(";\n"), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));

        // The text is already cut at ';' here, so a ';' inside a remark ends the remark, and what
        // follows is read as a line.
        line = line.substr(0, line.find('#'));
        const std::size_t first = line.find_first_not_of(" \t\r");
        if (first == std::string_view::npos)
            continue;
        line = line.substr(first, line.find_last_not_of(" \t\r") + 1 - first);

        Words words(line);
        // The sign is looked at separately because reading "+5" as an int gives a plain 5. "30
        // press Enter" and then "+5 release Enter" give frames 30 and 35; blank lines and remarks
        // do not count as the line before.
        const bool isRelative = line[0] == '+';
        const int number = words.Next<int>();
        frame = isRelative ? frame + number : number;
        Parse(words.Rest(), frame, devices);
    }
    // The second half of a tap or click lies one frame ahead, and a line may name an earlier
    // frame. "10 tap Right" and "+0 press A" give 10, 11, 10, sorted to 10, 10, 11. The sort has
    // to be stable, or lines of the same frame would lose their order.
    std::stable_sort(m_actions.begin(), m_actions.end(),
                     [](const Action& a, const Action& b) { return a.frame < b.frame; });
}

void RecordedInput::Parse(std::string_view line, int frame, InputState& devices)
{
    Words words(line);
    const auto verb = words.Next<std::string>();
    const auto add = [&](int when, WindowEvent event) { m_actions.push_back({when, std::move(event)}); };
    // A reference, so that a move also changes the position for the lines that follow.
    Point& mouse = devices.mouse.position;
    const auto move = [&] {
        mouse.x = words.Next<int>();
        mouse.y = words.Next<int>();
        add(frame, event::MouseMoved{mouse});
    };

    if (verb == "press" || verb == "release" || verb == "tap")
    {
        const std::uint8_t code = KeyFromName(words.Next<std::string>());
        if (code == key::None)
            words.Refuse();
        if (verb != "release")
            add(frame, event::KeyPressed{code, false});
        // A tap in frame 30 is released in 31; a plain release happens in its own frame.
        if (verb != "press")
            add(frame + (verb == "tap" ? 1 : 0), event::KeyReleased{code});
    }
    else if (verb == "mouse")
    {
        const auto what = words.Next<std::string>();
        const auto button = kButtons.find(words.Next<std::string>());
        if (button == kButtons.end())
            words.Refuse();
        if (what == "press")
            add(frame, event::MousePressed{button->second, mouse});
        else if (what == "release")
            add(frame, event::MouseReleased{button->second, mouse});
        else
            words.Refuse();
    }
    else if (verb == "move")
        move();
    else if (const auto click = kClicks.find(verb); click != kClicks.end())
    {
        // First the move, so that `mouse` already holds the new position when the press and the
        // release copy it.
        move();
        add(frame, event::MousePressed{click->second, mouse});
        add(frame + 1, event::MouseReleased{click->second, mouse});
    }
    else if (verb == "wheel")
        add(frame, event::MouseWheel{words.Next<int>() * 120});
    else if (verb == "pad")
    {
        const auto number = words.Next<unsigned>();
        const auto part = words.Next<std::string>();
        if (number >= devices.pads.size())
            words.Refuse();
        // The first mention of a pad plugs it in, with the stick and hat centered and no button
        // down.
        if (!devices.pads[number])
            devices.pads[number].emplace();
        PadState& pad = *devices.pads[number];
        if (part == "stick")
        {
            pad.x = words.Next<int>();
            pad.y = words.Next<int>();
        }
        else if (part == "hat")
            pad.hat = words.Next<int>();
        else if (part == "press" || part == "release")
        {
            const auto button = words.Next<unsigned>();
            if (button >= pad.down.size())
                words.Refuse();
            pad.down[button] = part == "press";
        }
        else if (part == "remove")
            devices.pads[number].reset();
        else
            words.Refuse();
        // The event carries the whole pad, not only the part that this line changed: a stick
        // pushed earlier is still pushed when a button follows.
        add(frame, event::PadChanged{static_cast<int>(number), devices.pads[number]});
    }
    else if (verb == "type")
    {
        add(frame, event::TextTyped{FromUtf8(words.Rest())});
        return;
    }
    else if (verb == "answer")
    {
        const auto answer = kAnswers.find(words.Next<std::string>());
        if (answer == kAnswers.end())
            words.Refuse();
        m_actions.push_back({frame, answer->second});
    }
    else if (verb == "dialog")
    {
        m_actions.push_back({frame, DialogAction{FromUtf8(words.Rest())}});
        return;
    }
    else if (verb == "close")
        add(frame, event::CloseRequested{});
    else
    {
        // A verb not known above is not refused but becomes an order, even a misspelled one: "pres
        // Enter" is the order "pres" with the argument "Enter". GetOrders() lists them before
        // anything is played.
        m_actions.push_back({frame, Order{verb, words.Rest()}});
        return;
    }
    words.End();
}

std::vector<RecordedInput::Order> RecordedInput::GetOrders() const
{
    std::vector<Order> orders;
    for (const Action& action : m_actions)
        if (const auto* order = std::get_if<Order>(&action.what))
            orders.push_back(*order);
    return orders;
}

void RecordedInput::Step(const std::function<bool(const Order&)>& carryOut)
{
    if (m_isPaused)
        return;
    // When an order is refused, the return skips both ++m_next and ++m_frame. The same order is
    // tried again in the next step, and everything after it shifts: refused three times in frame
    // 30, it makes an action of frame 35 come three steps later.
    for (; m_next < m_actions.size() && m_actions[m_next].frame <= m_frame; ++m_next)
    {
        auto& what = m_actions[m_next].what;
        // The event can be moved out because m_next never goes back to it.
        if (auto* event = std::get_if<WindowEvent>(&what))
            PostEvent(std::move(*event));
        else if (const auto* answer = std::get_if<Answer>(&what))
            AnswerNextMessageBox(*answer);
        else if (const auto* action = std::get_if<DialogAction>(&what))
            ActInNextDialog(action->text);
        else if (!carryOut(std::get<Order>(what)))
            return;
    }
    ++m_frame;
}

// Keeps a reference to the recording but its own copy of `carryOut`. Once the list is done, `end`
// comes in each further frame, not just once, and its answer is ignored.
void Play(RecordedInput& recording, std::function<bool(const RecordedInput::Order&)> carryOut)
{
    SetFrameStep([&recording, carryOut = std::move(carryOut)] {
        if (recording.IsFinished())
            carryOut({"end", {}});
        else
            recording.Step(carryOut);
    });
}

void SetHome(const std::string& folder)
{
    // The 1 overwrites a value that the environment already has.
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
        setenv(name, folder.c_str(), 1);
}

void LeaveScreen()
{
    // StartVideo() takes a set SDL_VIDEODRIVER as a choice and then accepts drawing into memory.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    StopClock();
}

} // namespace host
