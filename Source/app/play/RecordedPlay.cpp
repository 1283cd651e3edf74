/*
 * Runs the game from a text file of input and orders, and turns what the orders find into log
 * lines and an exit code. Begin reads the file, checks its conditions, seeds the random generators
 * and hands the input to the host with CarryOut, which runs each order. An order returns true once
 * it is finished and false while it still goes on, as waiting and random play do. The code shares
 * one Play behind g_play, which is null unless a play was asked for. OnFrame and most orders use
 * that pointer unchecked, so Begin must have set it first.
 */
#include "app/play/RecordedPlay.h"

#include "app/IdleFrame.h"
#include "app/play/FrameMeter.h"
#include "app/play/PlayWords.h"
#include "app/play/RandomPlayer.h"
#include "app/play/SoundMeter.h"
#include "app/play/TimeTraveller.h"
#include "base/Format.h"
#include "base/Random.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/Draw.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/window/MessageLoop.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "host/Picture.h"
#include "host/Text.h"
#include "host/window/RecordedInput.h"
#include "state/ControllerState.h"
#include "state/SystemData.h"
#include "waza/unit/MekaLoader.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace
{

constexpr int kMinute = 60 * 60; // frames
// 735 samples for each channel, the sound of one game frame; OnFrame mixes twice as many floats.
constexpr int kSoundFrames = 44100 / 60;
constexpr int kSameColor = 6; // of 255, in each component

struct Play
{
    host::RecordedInput recording;
    bool isWatched = false;
    bool isOnGpu = false;
    std::filesystem::path folder;
    int frame = 0;
    // Looks of the current `until` that were in vain; back to 0 when that wait ends, so the next
    // one starts with full patience.
    int waited = 0;
    int maxWait = kMinute; // of `until`
    int framesPerPicture = 1;
    // Lives across the calls of one order and is empty between two such orders.
    std::optional<RandomPlayer> randomPlayer;
    std::optional<TimeTraveller> traveller;
    bool isAway = false; // he is
    std::optional<FrameMeter> meter;
    std::optional<SoundMeter> soundMeter;
    bool hasFailed = false;
    std::map<std::string, int> sounds; // started since they were last asked for
    std::string seen;                  // what the last line about the words said
};

// Set in Begin only after the file has been read and checked, so a play that cannot start never
// gets as far as Tell.
Play* g_play = nullptr;

void Tell(const std::string& text)
{
    std::printf("%6d  %s\n", g_play->frame, text.c_str());
}

// The play goes on after a failure. The flag is never cleared, so GetResult returns 1 even if all
// later orders succeed.
void Fail(const std::string& text)
{
    g_play->hasFailed = true;
    Tell("FAILED: " + text);
}

// Before anybody looks at the screen.
void CatchUpDrawing()
{
    if (g_play->framesPerPicture > 1)
        GetGameManager().DrawFrame();
}

// What the sound meter knows.
const std::map<std::string, std::string (*)(const SoundMeter& meter)> kHeardWords = {
    {"loudest", [](const SoundMeter& meter) { return Format("%.1f", meter.GetLoudest()); }},
    {"lead", [](const SoundMeter& meter) { return Format("%.1f", meter.GetLeastLead()); }},
    {"clash", [](const SoundMeter& meter) { return std::to_string(meter.GetLongestClash()); }}};

std::string Read(const std::string& word)
{
    // Without a space the whole word is the name. The second clamp then makes the argument empty,
    // where substr would throw for a start beyond the end.
    const std::size_t space = std::min(word.find(' '), word.size());
    const std::string name = word.substr(0, space);
    const std::string argument = word.substr(std::min(space + 1, word.size()));
    // Asking takes the count away: after two starts the first answer is 2 and the next 0. An
    // `until` therefore sees just what began since its previous look.
    if (name == "played")
        return std::to_string(std::exchange(g_play->sounds[argument], 0));
    if (const auto heard = kHeardWords.find(name); heard != kHeardWords.end())
    {
        if (!g_play->soundMeter)
            throw std::runtime_error("nobody listens");
        return heard->second(*g_play->soundMeter);
    }
    // With fewer pictures than frames, the last one drawn may be older than the state that is
    // asked about.
    if (name == "pixel")
        CatchUpDrawing();
    return ReadPlayWord(name, argument);
}

// Colours may differ a little, since not every device rounds alike.
bool IsSameColor(const std::string& value, const std::string& expected)
{
    // The shift comes before the mask, so i = 0 is the lowest byte. Against 808080, the colour
    // 868080 still passes with a difference of 6, and 878080 does not.
    const auto part = [](const std::string& color, int i) { return std::stoi(color, nullptr, 16) >> 8 * i & 0xFF; };
    return std::ranges::all_of(std::array{0, 1, 2},
                               [&](int i) { return std::abs(part(value, i) - part(expected, i)) <= kSameColor; });
}

// "500", or "450 to 550" for a number that may change a little.
bool IsAmong(const std::string& value, const std::string& expected)
{
    // A value that is not a plain number is compared as text, so a name may itself contain " to ".
    const std::size_t to = expected.find(" to ");
    if (to == std::string::npos || value.find_first_not_of("-.0123456789") != std::string::npos)
        return value == expected;
    // stod stops at the first character that is no part of a number, so "450 to 550" yields 450 as
    // it stands; the 4 skips " to ". Both ends belong to the range.
    const double number = std::stod(value);
    return number >= std::stod(expected) && number <= std::stod(expected.substr(to + 4));
}

// "wait = Message"
struct Condition
{
    explicit Condition(const std::string& text)
    {
        // The last " = " divides, so the word before it may contain one too.
        const std::size_t equals = text.rfind(" = ");
        if (equals == std::string::npos)
            throw std::runtime_error("no condition: " + text);
        word = text.substr(0, equals);
        expected = text.substr(equals + 3);
    }

    // Now.
    bool Holds()
    {
        // Read once for each look and kept for the message, because reading "played" again would
        // give 0.
        value = Read(word);
        return word.starts_with("pixel ") ? IsSameColor(value, expected) : IsAmong(value, expected);
    }

    std::string word;
    std::string expected;
    std::string value; // when it was looked at
};

bool Expect(const std::string& text)
{
    if (Condition condition(text); !condition.Holds())
        Fail("expected " + text + ", but it is " + condition.value);
    return true;
}

// For whoever reads the log.
bool TellWord(const std::string& word)
{
    Tell(word + " = " + Read(word));
    return true;
}

// Called again with the same text until it returns true. With a patience of one minute, 3600 looks
// may be in vain; the next one that is in vain fails and ends the wait.
bool WaitUntil(const std::string& text)
{
    Condition condition(text);
    const bool holds = condition.Holds();
    const bool isOver = holds || g_play->waited >= g_play->maxWait;
    if (!holds && isOver)
        Fail("waited for " + text + ", but it is still " + condition.value);
    g_play->waited = isOver ? 0 : g_play->waited + 1;
    return isOver;
}

bool WritePicture(const std::string& name)
{
    if (g_play->meter)
        return true; // it would be the longest part of its frame
    const std::string path = g_play->folder / (name + ".png");
    CatchUpDrawing();
    if (!g_screenSurface->Lock(LockFor::Reading) ||
        !host::WritePng(path, {g_screenSurface->GetBits(), g_screenSurface->GetPhysicalWidth(),
                               g_screenSurface->GetPhysicalHeight(), g_screenSurface->GetPitch()}))
        Fail("the picture cannot be written: " + path);
    g_screenSurface->Unlock();
    Tell("picture " + path);
    return true;
}

bool DrawLess(const std::string& frames)
{
    // At least 1, because OnFrame divides by it.
    g_play->framesPerPicture = std::max(std::stoi(frames), 1);
    return true;
}

bool SetPatience(const std::string& minutes)
{
    // Counts for every later `until` as well, not just the next.
    g_play->maxWait = std::stoi(minutes) * kMinute;
    return true;
}

// "7 3600 Outing 1": the seed, for how many frames, and where each round begins.
template <RandomPlayer::Trouble trouble>
bool PlayAtRandom(const std::string& argument)
{
    std::optional<RandomPlayer>& player = g_play->randomPlayer;
    // The argument is read on the first call alone; later calls of the same order go on with the
    // player that is already there.
    if (!player)
    {
        std::istringstream words(argument);
        std::uint32_t seed = 0;
        int frames = 0;
        std::string place;
        // The two numbers end at spaces, but the place is the rest of the line, so "Outing 1"
        // keeps its own space.
        std::getline(words >> seed >> frames >> std::ws, place);
        player.emplace(seed, frames, place, trouble);
    }
    try
    {
        // The report is told before the result is looked at, so that the last step's report is not
        // lost.
        const bool goesOn = player->Step();
        if (const std::string report = player->TakeReport(); !report.empty())
            Tell(report);
        if (goesOn)
            return false;
    }
    catch (const std::runtime_error& error)
    {
        Fail(error.what());
        WritePicture("failed");
    }
    // Both a finished and a failed player go, so that the next such order builds a new one from
    // its own argument.
    player.reset();
    return true;
}

// "7 20": the seed, and at one of how many messages he leaves.
bool LetTravel(const std::string& argument)
{
    std::istringstream words(argument);
    std::uint32_t seed = 0;
    int messages = 0;
    if (!(words >> seed >> messages))
        throw std::runtime_error("travel with a seed and a number of messages");
    // The order is finished at once. The traveller then does his work in FollowTraveller after
    // each frame, beside the orders that follow; a second `travel` replaces him.
    g_play->traveller.emplace(seed, messages);
    return true;
}

// The play stands still while he is away.
void FollowTraveller()
{
    if (!g_play->traveller)
        return;
    // His step comes first, because its answer decides whether the recording is paused or goes on.
    g_play->isAway = g_play->traveller->Step();
    g_play->recording.SetPaused(g_play->isAway);
    for (const std::string& report : g_play->traveller->TakeReports())
        Tell(report);
    for (const std::string& fault : g_play->traveller->TakeFaults())
        Fail(fault);
}

bool Listen(const std::string&)
{
    // The meter must be there before the listener, which uses it unchecked. A second `listen`
    // begins with a fresh one.
    g_play->soundMeter.emplace();
    g_soundMixer->SetListener([](const std::string& name, std::size_t at, std::span<const float> samples) {
        g_play->soundMeter->Hear(name, at, samples);
    });
    return true;
}

// GetResult counts an unfinished recording as a failure, so this order belongs at the end of a
// play.
bool EndPlay(const std::string&)
{
    GetMessageLoop().Quit();
    return true;
}

// These names are looked up first; what is missing here goes to RunPlayOrder. The three random
// orders differ in their trouble but share one player in g_play.
const std::map<std::string, bool (*)(const std::string& argument)> kOrders = {
    {"expect", Expect},
    {"until", WaitUntil},
    {"tell", TellWord},
    {"picture", WritePicture},
    {"draw", DrawLess},
    {"patience", SetPatience},
    {"random", PlayAtRandom<RandomPlayer::Trouble::None>},
    {"commands", PlayAtRandom<RandomPlayer::Trouble::Commands>},
    {"forgeries", PlayAtRandom<RandomPlayer::Trouble::Saves>},
    {"travel", LetTravel},
    {"listen", Listen},
    {"end", EndPlay}};

// Before one of these, CarryOut has the traveller forget what lies ahead. A new order that takes
// the game to another place belongs here too.
const std::set<std::string> kWaysElsewhere = {"start", "load", "back", "line", "ahead"};

bool CarryOut(const host::RecordedInput::Order& order)
try
{
    if (const auto own = kOrders.find(order.name); own != kOrders.end())
        return own->second(order.argument);
    if (g_play->traveller && kWaysElsewhere.contains(order.name))
        g_play->traveller->ForgetWhatLiesAhead();
    if (!RunPlayOrder(order.name, order.argument))
        Fail("cannot " + order.name + " " + order.argument);
    return true;
}
catch (const std::exception& error)
{
    // An order that throws counts as done; with false it would be tried again.
    Fail(error.what());
    return true;
}

// Before the game begins: a play that waits for what never comes says so only after a long time.
void CheckConditions(const host::RecordedInput& recording)
{
    // Building the Condition also finds a line without " = ", as that throws. Begin catches either
    // error and ends the program before the game starts.
    for (const auto& [order, argument] : recording.GetOrders())
        if (order == "expect" || order == "until")
            if (const Condition condition(argument); !CanPlayWordBe(condition.word, condition.expected))
                throw std::runtime_error(condition.word + " is never " + condition.expected + ": " + order + " " +
                                         argument);
}

std::ifstream OpenPlay(const std::filesystem::path& path)
{
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error("cannot read " + path.string());
    return file;
}

// Up to the end or the next `done`, with what stands between `repeat N` and its `done` written out, and the plays that
// are included.
std::string ReadLines(std::istream& file, const std::filesystem::path& folder)
{
    constexpr std::string_view kRepeat = "repeat ";
    constexpr std::string_view kInclude = "include ";
    std::string lines;
    for (std::string line; std::getline(file, line);)
    {
        // For a line of spaces the search finds nothing, and erase then empties the line; it stays
        // as an empty one.
        line.erase(0, line.find_first_not_of(' '));
        // The call that reads a block also takes its `done`, so the caller goes on with the line
        // after it.
        if (line == "done")
            break;
        if (line.starts_with(kInclude))
        {
            // Relative to the folder of the file that includes it; that file's own includes start
            // from its folder in turn.
            const std::filesystem::path path = folder / line.substr(kInclude.size());
            std::ifstream included = OpenPlay(path);
            lines += ReadLines(included, path.parent_path());
            continue;
        }
        const bool isBlock = line.starts_with(kRepeat);
        // The block is read even for "repeat 0", since its lines must be passed over. Blocks may
        // be nested: "repeat 2" around "repeat 3" writes the inner lines six times.
        const std::string part = isBlock ? ReadLines(file, folder) : line + "\n";
        for (int times = isBlock ? std::stoi(line.substr(kRepeat.size())) : 1; times > 0; --times)
            lines += part;
    }
    return lines;
}

} // namespace

// Any other command line returns with argc untouched. An error while starting ends the program
// with 2, apart from the 1 that GetResult gives for a failed play.
void RecordedPlay::Begin(int& argc, char** argv)
try
{
    const bool isOnGpu = argc == 5 && argv[4] == std::string("gpu");
    const std::string how = argc == 4 || isOnGpu ? argv[1] : "";
    if (how != "--play" && how != "--watch" && how != "--measure")
        return;
    std::ifstream file = OpenPlay(argv[2]);

    // Static, because the orders, the sound listener and OnFrame use it long after this function
    // has returned.
    static Play play;
    play.recording = host::RecordedInput(ReadLines(file, std::filesystem::path(argv[2]).parent_path()));
    CheckConditions(play.recording);
    play.isWatched = how == "--watch";
    play.isOnGpu = isOnGpu;
    if (how == "--measure")
        play.meter.emplace();
    // Made absolute so that it stays the same folder if the working directory changes.
    play.folder = std::filesystem::absolute(argv[3]);
    std::filesystem::create_directories(play.folder);
    std::filesystem::permissions(play.folder, std::filesystem::perms::owner_all); // as a player's own folders are
    g_play = &play;
    argc = 1;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // a crash shall not swallow what led to it
    // Fixed seeds, so that the same file meets the same chances each time.
    g_randomEngine.Seed(1);
    g_battleRandom.Seed(1);
    SeedRand(1);
    SeedBlinking(1);
    CMekaLoader::s_waitsInPoll = !play.meter;
    g_soundListener = [](const std::string& name) {
        // Adds 1 or 0: a sound begun while the traveller is away is told but not counted, so it
        // cannot upset an expected "played".
        g_play->sounds[host::ToUtf8(name)] += !g_play->isAway;
        Tell("sound " + host::ToUtf8(name));
    };
    host::SetHome(play.folder);
    if (!play.isWatched)
    {
        host::LeaveScreen();
        host::PostEvent(host::event::Activated{true, false});
    }
    host::Play(play.recording, CarryOut);
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    std::exit(2);
}

bool RecordedPlay::IsOn()
{
    return g_play != nullptr;
}

// False without a play, like the two queries below, so callers need not ask IsOn first.
bool RecordedPlay::IsWatched()
{
    return g_play && g_play->isWatched;
}

bool RecordedPlay::IsOnGpu()
{
    return g_play && g_play->isOnGpu;
}

bool RecordedPlay::IsMeasured()
{
    return g_play && g_play->meter;
}

void RecordedPlay::OnFrame()
{
    if (g_play->frame == 0 && !g_play->isWatched) // places in the hidden window are those of the game's screen
        host::PostEvent(host::event::Resized{g_nBaseScreenWidth, g_nBaseScreenHeight});
    // Input is only taken again once a frame has replaced the loading screen.
    if (g_play->meter)
        g_play->meter->BeginFrame();
    // With "draw 4" these are the frames 0, 4, 8 and so on. Measuring draws all of them, as each
    // is to be timed.
    MakeFrame(g_play->meter || g_play->frame % g_play->framesPerPicture == 0 || GetGameManager().IsLoading());
    if (g_play->meter)
        g_play->meter->EndFrame(g_play->frame);
    // Raised before the rest, so what is told below for the first frame bears the number 1, while
    // lines from within MakeFrame still bear 0.
    ++g_play->frame;
    FollowTraveller();
    std::array<float, 2 * kSoundFrames> sound;
    // Mixed even when nobody listens: the sound moves on by one game frame, however fast the play
    // runs.
    g_soundMixer->Mix(sound);
    if (g_play->soundMeter)
        g_play->soundMeter->EndFrame(g_play->frame, sound);

    const std::string words = "state " + GetStateName(g_nControllerState) + ", wait " + GetWaitName(g_nWaitWord) +
                              ", script " + host::ToUtf8(g_mainScript->m_strName);
    // Told only on a change, or each frame would add a line to the log.
    if (words != g_play->seen)
        Tell(words);
    g_play->seen = words;
}

// Meant for the end of the program, since a recording that is still under way counts as a failure
// here. Without a play the result is 0.
int RecordedPlay::GetResult()
{
    if (g_play && !g_play->recording.IsFinished())
        Fail("the game ended before the last line");
    if (g_play && g_play->meter)
        for (const std::string& line : g_play->meter->GetReport())
            std::printf("%s\n", line.c_str());
    if (g_play && g_play->soundMeter)
        for (const std::string& line : g_play->soundMeter->GetReport())
            std::printf("%s\n", line.c_str());
    return g_play && g_play->hasFailed ? 1 : 0;
}
