/*
 * Turns text lines into CWaza moves and files them in the groups of g_wazaGroupManager. ReadMoves
 * first makes the groups, then CollectMoves gathers the lines of each move and gives it a name,
 * and only then does BuildMove read the contents, so a move can refer to one from a later file.
 * MoveReader works through the lines of one move and keeps the current block and its pending loops
 * between them. A line that names a known motion or animation is spread over several events by
 * FindSteps and Share; other event lines become one event with fields.
 */
#include "sampledata/master/Moves.h"

#include "host/Text.h"
#include "sampledata/Text.h"
#include "sampledata/master/Labels.h"
#include "waza/event/body/EventSprite.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"

#include <algorithm>
#include <charconv>
#include <set>
#include <utility>

namespace sampledata
{
namespace
{

// As in EventKind.
// clang-format off
constexpr std::string_view kKindNames[] = {
    "Sprite", "Motion", "Scale", "ScaleX", "ScaleY", "ScaleYSlow", "ScaleBase", "SpriteYure", "SpriteAttr",
    "Direction", "DirectionCorrection", "DirectionSpeed", "AttackAngle", "AttackAngleCorrection", "AttackAngleSpeed",
    "Rotation", "Face", "MultiLockStart", "MultiLock", "MultiLockIndex", "MultiLockDraw", "Position",
    "PositionInvalid", "PositionSpread", "PositionSpecial", "TargetPoint", "Move", "VectorDirection",
    "VectorCorrection", "VectorTurnSpeed", "Speed", "JumpPower", "HomingJump", "Gravity", "Mass", "MinimumHeight",
    "Inertia", "RateMove", "RateWaza", "RateRecoil", "RateMass", "RateGravity", "RateFloat", "RateSearchDash",
    "RateInertia", "RatePushBack", "RateJump", "PostMoveInertia", "Durability", "Variable", "ToolParam",
    "DodgeWindow", "Armour", "ArmourHitStopRate", "GuardPoints", "Invincible", "WeakPoint", "WeaponHurtArea",
    "ChangeWeapon", "ExciteCost", "HitMeka", "HitTama", "AttackShapeScale", "Status", "Escape", "CpuButton",
    "CancelFlag", "Effect", "Blink", "SlashEffect", "SpriteSlashFlag", "Charge", "Touch", "Se", "Voice",
    "ShadowDensity", "PriorityCorrection", "ForceFeedback", "LaserAmplitude", "LaserPeriod", "ScreenZoom",
    "ScreenYure", "ScreenAttr", "ScreenEffect", "ScreenLine", "RadialLine", "Blur", "Camera", "AttackDirection",
    "ScreenStop", "SlowEffect", "SlowRate", "PrecedeInput", "PartnerAttack", "Change",
};
// clang-format on
static_assert(std::size(kKindNames) == kEventKindCount);

// The position in kKindNames becomes the enum value: "Sprite" gives 0 and "Motion" 1. The table
// must therefore keep the order of EventKind; the static_assert catches only a wrong count.
EventKind ReadKind(SpriteWords& words)
{
    const std::string& name = words.Word("the kind of event");
    const auto found = std::ranges::find(kKindNames, name);
    if (found == std::end(kKindNames))
        words.Fail("there is no kind of event called " + name);
    return static_cast<EventKind>(found - std::begin(kKindNames));
}

// FIRST or FIRST-LAST.
bool ParseRange(std::string_view text, CFrame& range)
{
    // `6-9` gives 6 and 9, and `6` alone gives 6 for both. Leftovers, as in `6x` or `6-`, are
    // refused. The order of the two numbers is left to the caller, since FindSteps accepts a range
    // that runs backwards and ReadWindow does not.
    const char* const end = text.data() + text.size();
    auto read = std::from_chars(text.data(), end, range.start);
    range.end = range.start;
    if (read.ec == std::errc() && read.ptr != end && *read.ptr == '-')
        read = std::from_chars(read.ptr + 1, end, range.end);
    return read.ec == std::errc() && read.ptr == end && range.start >= 0 && range.end >= 0;
}

CFrame ReadWindow(SpriteWords& words)
{
    const std::string& word = words.Word("the frames");
    CFrame window;
    if (!ParseRange(word, window) || window.end < window.start)
        words.Fail("\"" + word + "\" should be a frame, or frames such as 6-9");
    return window;
}

// Keys of a motion or frames of an animation: NAME for all, NAME.2 for one, NAME.1-3 or NAME.3-1 for some.
struct Steps
{
    // Null means that the word is no motion or animation with steps.
    const MasterNames::Meaning* meaning = nullptr;
    std::vector<int> indices;
};

Steps FindSteps(const SpriteLine& line, std::string_view word, bool isMotion, const MasterNames& names)
{
    CFrame range;
    const std::size_t dot = word.rfind('.');
    // What follows the last dot counts as a range only if it parses as one, so `Hero.Walk` is
    // looked up whole, while `Hero.Walk.2` is cut to `Hero.Walk`.
    const bool hasRange = dot != std::string_view::npos && ParseRange(word.substr(dot + 1), range);
    Steps steps{names.Find(hasRange ? word.substr(0, dot) : word), {}};
    if (!steps.meaning || steps.meaning->times.empty())
        return {};
    // A motion has one time per key. An animation has one time more than it has frames, because
    // AddAnimation takes each length from two neighbouring times: 5 times make 5 keys, but 4
    // frames.
    const int count = static_cast<int>(steps.meaning->times.size()) - (isMotion ? 0 : 1);
    if (!hasRange)
        range = {0, count - 1};
    if (count == 0 || range.start >= count || range.end >= count)
        line.Fail(std::string(word) + ": there are " + std::to_string(count) + " keys or frames");
    // Stops short of the last index, which is added below: 3-1 gives 3, 2, 1, and a single 2 gives
    // just itself.
    for (int index = range.start; index != range.end; index += range.end > range.start ? 1 : -1)
        steps.indices.push_back(index);
    steps.indices.push_back(range.end);
    return steps;
}

// Shares `frames` out in proportion to the lengths; answers where each part begins, and the end of the last.
std::vector<int> Share(const std::vector<int>& lengths, int frames)
{
    // The running total is rounded, not each length, so errors do not pile up and the last border
    // is exactly `frames`. Lengths 3, 3 and 4 over 5 frames give (15+5)/10 = 2, (30+5)/10 = 3 and
    // (50+5)/10 = 5, so the borders are 0, 2, 3, 5.
    int whole = 0;
    for (const int length : lengths)
        whole += length;
    std::vector<int> borders = {0};
    int passed = 0;
    // If the lengths add up to 0, std::max prevents a division by zero and each border is 0.
    for (const int length : lengths)
        borders.push_back(((passed += length) * frames + whole / 2) / std::max(whole, 1));
    return borders;
}

// The keys glide into each other, and the last one has the last frame.
void AddMotion(CWazaBlock& block, CFrame window, const Steps& keys)
{
    std::vector<int> lengths;
    for (std::size_t i = 1; i < keys.indices.size(); ++i)
        lengths.push_back(std::abs(keys.meaning->times[keys.indices[i]] - keys.meaning->times[keys.indices[i - 1]]));
    // One frame is held back for the last key. Keys at the times 0, 6 and 18 in a window of 10
    // frames share 9: the borders are 0, 3, 9 and, added below, 10, so the keys get 3, 6 and 1
    // frames. A single key has no gaps and takes the whole window.
    std::vector<int> borders = Share(lengths, window.GetFrameLength() - 1);
    borders.push_back(window.GetFrameLength());
    for (std::size_t i = 0; i < keys.indices.size(); ++i)
    {
        auto& event = block.AddEvent<CEventMotion>(EventKind::Motion, window.start + borders[i],
                                                   window.start + borders[i + 1] - 1);
        event.group = keys.meaning->numbers[0];
        event.motion = keys.meaning->numbers[1];
        event.keyFrame = keys.indices[i];
    }
}

void AddAnimation(CWazaBlock& block, CFrame window, const Steps& frames)
{
    std::vector<int> lengths;
    for (const int index : frames.indices)
        lengths.push_back(frames.meaning->times[index + 1] - frames.meaning->times[index]);
    const std::vector<int> borders = Share(lengths, window.GetFrameLength());
    for (std::size_t i = 0; i < frames.indices.size(); ++i)
    {
        // A window too short for its animation leaves some frames without time, and they get no
        // event: three equally long frames in 2 give the borders 0, 1, 1, 2, so the middle one is
        // dropped.
        if (borders[i] == borders[i + 1])
            continue;
        auto& event = block.AddEvent<CEventSprite>(EventKind::Sprite, window.start + borders[i],
                                                   window.start + borders[i + 1] - 1);
        event.group = frames.meaning->numbers[0];
        event.anime = frames.meaning->numbers[1];
        event.pattern = frames.indices[i];
    }
}

// Reads one move: Read for each line in order, then Finish once, which settles the last block,
// hands the move out and leaves the reader spent.
class MoveReader
{
public:
    explicit MoveReader(const MasterNames& names) : m_names(names) {}

    void Read(const SpriteLine& line)
    {
        SpriteWords words(line);
        // A new block lists itself among the turns, so `turn` is needed only to name an earlier
        // block once more. `again` points to an earlier turn and carries a count of at least 1,
        // where the other turns carry 0.
        if (words.Take("block"))
            BeginBlock();
        else if (words.Take("turn"))
            m_move.turns.push_back({ReadIndex(words, "a block", m_move.blocks.size()), 0});
        else if (words.Take("again"))
        {
            const int turn = ReadIndex(words, "a turn", m_move.turns.size());
            m_move.turns.push_back({turn, std::max(words.Integer("how often in all"), 1)});
        }
        else if (words.Take("loop"))
            ReadLoop(words);
        else
            ReadEvent(line, words);
        words.End();
    }

    CWaza Finish()
    {
        EndBlock();
        return std::move(m_move);
    }

private:
    struct Loop
    {
        CFrame window;
        int count;
        std::vector<EventKind> kinds; // none: all that have events
    };

    static int ReadIndex(SpriteWords& words, const char* what, std::size_t count)
    {
        const int index = words.Integer(what);
        // The cast turns a negative number into a huge one, so this single test refuses both ends.
        if (static_cast<std::size_t>(index) >= count)
            words.Fail(std::string(what) + " of that number does not stand above");
        return index;
    }

    CWazaBlock& GetBlock()
    {
        if (m_move.blocks.empty())
            BeginBlock();
        return m_move.blocks.back();
    }

    void BeginBlock()
    {
        // Must run before the new block is added, while GetBlock still answers the block that the
        // pending loops belong to.
        EndBlock();
        m_move.turns.push_back({static_cast<int>(m_move.blocks.size()), 0});
        m_move.blocks.emplace_back();
    }

    void EndBlock()
    {
        // The exchange empties the list for the next block. Loops are set this late because a
        // `loop` line can stand above the events it covers, and without named kinds the event
        // counts decide which groups get it.
        for (const Loop& loop : std::exchange(m_loops, {}))
        {
            for (const CEventGroup& group : GetBlock().GetGroups())
            {
                if (loop.kinds.empty() ? group.GetEventCount() > 0
                                       : std::ranges::count(loop.kinds, group.GetKind()) > 0)
                    GetBlock().SetLoop(group.GetKind(), loop.window.start, loop.window.end, loop.count);
            }
        }
    }

    void ReadLoop(SpriteWords& words)
    {
        // Opens a first block before the loop is stored. Otherwise the first event would open it
        // through BeginBlock, whose EndBlock would spend the loop on a block still without events.
        GetBlock();
        Loop loop{ReadWindow(words), words.Take("forever") ? -1 : words.Integer("how often in all"), {}};
        while (!words.IsAtEnd())
            loop.kinds.push_back(ReadKind(words));
        m_loops.push_back(std::move(loop));
    }

    void ReadEvent(const SpriteLine& line, SpriteWords& words)
    {
        const CFrame window = ReadWindow(words);
        const EventKind kind = ReadKind(words);
        if (kind == EventKind::Motion || kind == EventKind::Sprite)
        {
            const bool isMotion = kind == EventKind::Motion;
            if (const Steps steps = FindSteps(line, words.Peek(), isMotion, m_names); steps.meaning)
            {
                words.Word("its name");
                // One line becomes one event per key or frame here, and no fields are read;
                // anything after the name is left for the End in Read.
                return (isMotion ? AddMotion : AddAnimation)(GetBlock(), window, steps);
            }
        }

        CEventObject& event = GetBlock().AddEvent(kind, window.start, window.end);
        try
        {
            while (!words.IsAtEnd())
                SetEventField(line, words.Word("a field"), event, m_names);
        }
        catch (const std::runtime_error& error)
        {
            const std::string description =
                EventKindTable[static_cast<int>(kind)].name + (' ' + event.GetDescription());
            throw SourceMistake(error.what() + (" [" + host::ToUtf8(description) + ']'));
        }
        event.AdjustFrames();
    }

    const MasterNames& m_names;
    CWaza m_move;
    std::vector<Loop> m_loops; // of the last block
};

// A `move` line with the lines below it.
struct MoveSource
{
    int group = 0;
    int number = 0;
    std::string header;
    std::string name;
    std::string place;
    std::vector<SpriteLine> lines;
};

// A mistake may stand in a `define` that many moves use, so the error names the move too.
CWaza BuildMove(const MoveSource& source, const MasterNames& names)
try
{
    CWaza move = ReadMove(source.lines, names);
    // all_of is true for an empty list, so a block without groups counts as empty, and a move
    // without lines, which has no blocks, is refused below too.
    const auto isEmpty = [](const CWazaBlock& block) {
        return std::ranges::all_of(block.GetGroups(), [](const auto& group) { return group.GetEventCount() == 0; });
    };
    if (std::ranges::all_of(move.blocks, isEmpty))
        throw SourceMistake(source.place + ": nothing happens");
    move.name = ToSjis(source.name);
    move.headerName = ToSjis(source.header);
    move.saveIndex = source.number;
    return move;
}
catch (const std::runtime_error& error)
{
    throw SourceMistake(error.what() + (" in the move " + source.header + " of " + source.place));
}

// NUMBER HEADER NAME [MOVES]; numbers that are left out become filler rows.
void ReadGroupRow(const SpriteLine& line, MasterNames& names)
{
    SpriteWords words(line);
    const int number = words.Integer("the group's number");
    // Numbers must rise from row to row, since the table grows only at its end. With 3 groups
    // present, number 5 appends 3, 4 and 5, of which 3 and 4 stay fillers.
    if (number < g_wazaGroupManager->GetCount())
        line.Fail("the number is taken");
    while (g_wazaGroupManager->GetCount() <= number)
        g_wazaGroupManager->Append();
    CWazaGroup& group = *g_wazaGroupManager->Get(number);
    const std::string& header = words.Word("a header name");
    names.Add(header, {number}, &line);
    group.headerName = ToSjis(header);
    group.name = ToSjis(words.Word("a name"));
    group.saveIndex = number;
    group.BeginEmpty();
    group.fileName = "Waza" + group.headerName;
    if (!words.IsAtEnd())
        group.SetWaza(words.Integer("how many moves") - 1, {});
    words.End();
}

void CollectMoves(std::vector<SpriteLine> lines, MasterNames& names, std::vector<MoveSource>& moves)
{
    const CWazaGroup* group = nullptr;
    bool isInMove = false;
    for (SpriteLine& line : lines)
    {
        SpriteWords words(line);
        if (words.Take("group"))
        {
            group = g_wazaGroupManager->Get(names.ReadNumber(line, words.Word("a group")));
            // A row with a negative saveIndex, which ReadGroupRow has not filled in, is refused
            // like a missing one.
            if (!group || group->saveIndex < 0)
                line.Fail("Groups.lst has no such group");
            isInMove = false;
        }
        else if (words.Take("move"))
        {
            if (!group)
                line.Fail("the move stands in no group");
            MoveSource move{group->saveIndex,
                            words.Integer("its number"),
                            words.Word("a header name"),
                            words.Word("a name"),
                            line.place,
                            {}};
            const auto other = std::ranges::find_if(
                moves, [&](const MoveSource& each) { return each.group == move.group && each.number == move.number; });
            if (move.number < 0)
                line.Fail("numbers of moves begin at 0");
            if (other != moves.end())
                line.Fail("the number is taken: this move stands in the group " + host::ToUtf8(group->headerName) +
                          ", as that of " + other->place);
            names.Add(host::ToUtf8(group->headerName) + '.' + move.header, {move.group, move.number}, &line);
            moves.push_back(std::move(move));
            isInMove = true;
        }
        else if (isInMove)
        {
            // The line is only stored here, for MoveReader to read later. Its words are still
            // unread, so the End below must be skipped.
            moves.back().lines.push_back(std::move(line));
            continue;
        }
        else
            line.Fail("this stands in no move");
        words.End();
    }
}

} // namespace

CWaza ReadMove(std::span<const SpriteLine> lines, const MasterNames& names)
{
    MoveReader reader(names);
    for (const SpriteLine& line : lines)
        At(line.place, [&] { reader.Read(line); });
    return reader.Finish();
}

CWaza ReadMove(const std::string& text, const MasterNames& names)
{
    // The lambda answers with the same text whatever name it is asked for, so "move" opens no
    // file.
    return ReadMove(ReadMasterText([&](const std::string&) { return text; }, "move"), names);
}

void ReadMoves(const Sources& sources, MasterNames& names)
{
    g_wazaGroupManager = std::make_unique<CWazaGroupManager>();
    for (const SpriteLine& line : ReadMasterText(sources, "Moves/Groups.lst"))
        ReadGroupRow(line, names);

    // All moves get their names first, since they name each other.
    std::vector<MoveSource> moves;
    for (const std::string& file : sources.List("Moves", ".txt"))
        CollectMoves(ReadMasterText(sources, file), names, moves);

    for (const MoveSource& source : moves)
        g_wazaGroupManager->Get(source.group)->SetWaza(source.number, BuildMove(source, names));
}

} // namespace sampledata
