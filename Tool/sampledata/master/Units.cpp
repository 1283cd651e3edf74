/*
 * Builds unit groups in g_mekaGroupManager from text sources and saves them as binary and text,
 * together with a partner list, identifiers and a table of costs. WriteUnits holds the manager
 * only for its own run: it fills the table with blank groups, lets ReadUnit and UnitReader fill in
 * those that the sources describe, and checks the enemy, technique and partner tables against the
 * result before saving. Within a unit the records come before the algorithms, because
 * ReadAlgorithm checks attacks against the number of records.
 */
#include "sampledata/master/Units.h"

#include "sampledata/Heroines.h"
#include "sampledata/Text.h"
#include "sampledata/formats/Table.h"
#include "sampledata/master/Labels.h"
#include "sampledata/master/MasterData.h"
#include "state/DataTables.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/move/Waza.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"
#include "waza/unit/MekaLoader.h"
#include "waza/unit/MekaPartnerCpuList.h"

namespace sampledata
{
namespace
{

using Lines = std::span<const SpriteLine>;

constexpr MekaPart kSourceParts[] = {MekaPart::Status, MekaPart::Motion, MekaPart::Waza, MekaPart::CpuEvent,
                                     MekaPart::Voice};

// The lines from the first one up to the next that begins with one of these words.
Lines TakeUntil(Lines& lines, std::initializer_list<std::string_view> words)
{
    // The search starts at the second line, so the first is taken whatever it says and `lines`
    // shrinks with each call; the callers' loops rely on that to end. `lines` must not be empty.
    const auto next = std::find_if(lines.begin() + 1, lines.end(),
                                   [&](const SpriteLine& line) { return std::ranges::count(words, line.words[0]); });
    const Lines taken(lines.begin(), next);
    lines = Lines(next, lines.end());
    return taken;
}

template <class Record>
void SetFields(const SpriteLine& line, SpriteWords& words, Record& record, const MasterNames& names)
{
    // Each word goes to SetField with a way to walk the record's own fields, so this one loop
    // serves status, records, tasks and frame events.
    while (!words.IsAtEnd())
        SetField(
            line, words.Word("a field"), [&](ToolFields& f) { record.Fields(f); }, names);
}

// The task's own values and those of its event, without frame events and children.
struct TaskFields
{
    CCpuEventTask& task;

    void Fields(ToolFields& f)
    {
        f("選択タイプ", task.weight);
        f("行動タイプ", task.actionType);
        f("失敗時タイプ", task.failureType);
        f("失敗時パラメータ1", task.failureParam1);
        task.event->Walk(f);
    }
};

// NAME move | attack | jump, then fields.
void ReadTask(const SpriteLine& line, SpriteWords& words, const MasterNames& names, int records, CCpuEventTask& task)
{
    task.name = task.headerName = ToSjis(words.Word("a name"));
    // The word decides which event is made, and this must happen before SetFields, because
    // TaskFields walks task.event.
    if (words.Take("move"))
        task.event = std::make_unique<CCpuEventMove>();
    else if (words.Take("attack"))
        task.event = std::make_unique<CCpuEventAttack>();
    else if (words.Take("jump"))
        task.event = std::make_unique<CCpuEventJumpGroup>();
    else
        line.Fail("a task is `move`, `attack` or `jump`");
    task.frameEvents.clear();
    TaskFields fields{task};
    SetFields(line, words, fields, names);
    // With 5 records, attack number 4 passes and 5 is refused; for tasks of the other kinds the
    // cast gives null and the test is skipped.
    if (const auto* attack = dynamic_cast<const CCpuEventAttack*>(task.event.get());
        attack && attack->wazaNumber >= records)
        line.Fail("the unit has no move record " + std::to_string(attack->wazaNumber));
}

class UnitReader
{
public:
    UnitReader(CMekaGroup& group, const MasterNames& names) : m_group(group), m_names(names) {}

    // Answers what the unit costs the loader.
    int Read(Lines lines)
    {
        // The unit's own lines run up to the first `algorithm`. By then its records are in, and
        // their count is what ReadOneAlgorithm hands on as the limit.
        while (!lines.empty() && lines[0].words[0] != "algorithm")
        {
            ReadLine(lines[0]);
            lines = lines.subspan(1);
        }
        while (!lines.empty())
            ReadOneAlgorithm(TakeUntil(lines, {"algorithm"}));
        return m_cost;
    }

private:
    // Some lines depend on earlier ones: `say` needs the `speaker` above it. A line with an
    // unknown first word matches nothing, and its unread words are left to End.
    void ReadLine(const SpriteLine& line)
    {
        SpriteWords words(line);
        if (words.Take("status"))
            SetFields(line, words, *m_group.m_pStatusData, m_names);
        else if (words.Take("slot"))
            ReadSlot(line, words);
        else if (words.Take("walk"))
            ReadWalk(line, words);
        else if (words.Take("record"))
            ReadRecord(line, words);
        else if (words.Take("speaker"))
            ReadSpeaker(line, words);
        else if (words.Take("say"))
            ReadVoiceRow(line, words);
        else if (words.Take("cost"))
            m_cost = words.Integer("the cost");
        words.End();
    }

    std::pair<int, int> ReadMove(const SpriteLine& line, SpriteWords& words) const
    {
        const std::vector<int> numbers = m_names.ReadNumbers(line, words.Word("a move"));
        if (numbers.size() != 2)
            line.Fail("a move is GROUP.NAME, or two numbers");
        return {numbers[0], numbers[1]};
    }

    void ReadSlot(const SpriteLine& line, SpriteWords& words)
    {
        const int slot = words.Integer("a motion slot");
        if (slot < 0 || slot >= MotionSlot::Count)
            line.Fail("there is no such motion slot");
        const auto [group, move] = ReadMove(line, words);
        m_group.m_motionSlots[slot] = {group, move};
    }

    void ReadWalk(const SpriteLine& line, SpriteWords& words)
    {
        MekaWalkMotion& walk = m_group.InsertWalkMotion(-1, true);
        walk.name = walk.headerName = ToSjis(words.Word("a name"));
        std::tie(walk.group, walk.waza[0]) = ReadMove(line, words);
        // The walk has one group for both moves, that of the first; from the second only the
        // number is kept.
        walk.waza[1] = ReadMove(line, words).second;
    }

    // The record takes the names of its move.
    void ReadRecord(const SpriteLine& line, SpriteWords& words)
    {
        // The number on the line does not choose a place; it must match the next free one. Tasks
        // and technique tables refer to records by this number, so a gap or a swap is refused
        // here.
        const int number = m_group.GetWazaCount();
        if (words.Integer("its number") != number)
            line.Fail("this is record " + std::to_string(number));
        CMekaWazaGroup& record = m_group.InsertWazaRecord(-1, true);
        std::tie(record.wazaGroup, record.wazaNo) = ReadMove(line, words);
        const auto move = record.GetWaza();
        if (!move)
            line.Fail("there is no such move");
        record.name = move->name;
        record.headerName = move->headerName;
        record.saveIndex = number;
        SetFields(line, words, record, m_names);
    }

    void ReadSpeaker(const SpriteLine& line, SpriteWords& words)
    {
        // Kept because a `say` line writes a voice without its group: ReadVoiceRow joins the two
        // as SPEAKER.VOICE before the lookup.
        m_speaker = words.Word("a voice group");
        m_group.GetVoiceTable().characterGroup = m_names.ReadNumber(line, m_speaker);
        m_group.GetVoiceTable().InsertEmotion(-1) = {"ふだん", "NORMAL"};
    }

    // CATEGORY VOICE PERCENT VOICE PERCENT ...
    void ReadVoiceRow(const SpriteLine& line, SpriteWords& words)
    {
        auto* row = m_group.GetVoiceTable().EditRow(m_names.ReadNumber(line, "Voice." + words.Word("a category")), 0);
        if (!row)
            line.Fail("the unit has no speaker");
        while (!words.IsAtEnd())
        {
            // The name stands for several numbers, of which the second is the voice; at(1) throws
            // if there is just one.
            const int voice = m_names.ReadNumbers(line, m_speaker + '.' + words.Word("a voice")).at(1);
            row->push_back({voice, -1, words.Integer("its chance")});
        }
    }

    void ReadOneAlgorithm(Lines lines)
    {
        SpriteWords words(lines[0]);
        words.Take("algorithm");
        CCpuEventGroup& algorithm = m_group.InsertCpuEventRecord(-1, true);
        algorithm.name = algorithm.headerName = ToSjis(words.Word("a name"));
        words.End();
        ReadAlgorithm(lines.subspan(1), m_names, algorithm, m_group.GetWazaCount());
    }

    CMekaGroup& m_group;
    const MasterNames& m_names;
    std::string m_speaker;
    int m_cost = 0;
};

// unit NUMBER HEADER FILE [sprite]; the unit file of its model is FILE.unt.
void ReadUnit(Lines lines, const MasterNames& names, std::vector<int>& costs, Content& content)
{
    SpriteWords words(lines[0]);
    // TakeUntil takes the first line unseen, so a file that begins with something else is caught
    // here.
    if (!words.Take("unit"))
        words.Fail("this stands in no unit");
    const int number = words.Integer("the group's number");
    CMekaGroup* group = FindMekaGroup(number);
    // Blank groups have a negative saveIndex, so a value from 0 on means that an earlier unit took
    // the number.
    if (!group || group->saveIndex >= 0)
        words.Fail("the number is taken, or outside the table");
    group->saveIndex = number;
    content.AddNumber("unit group", number);
    group->headerName = ToSjis(words.Word("a header name"));
    group->fileName = ToSjis(words.Word("a file name"));
    group->unitName = words.Take("sprite") ? "" : group->fileName + ".unt";
    if (!group->unitName.empty())
        content.Require(group->unitName, words.GetPlace(), "model");
    words.End();
    // The parts must be loaded before UnitReader runs, as it writes straight into m_pStatusData,
    // the voice table and the records.
    for (const MekaPart part : kSourceParts)
        group->LoadPart(part);
    costs[number] = UnitReader(*group, names).Read(lines.subspan(1));
}

// Each enemy is a unit group with one of its algorithms. Townsfolk have none, and the number 0.
void CheckEnemies(const Sources& sources)
{
    constexpr const char* kFile = "Tables/EnemyUnitInfo.tsv";
    const std::string source = sources.Read(kFile);
    At(kFile, [&] {
        const std::vector<EnemyUnitInfoRow> rows = ReadRows<EnemyUnitInfoRow>(source);
        // The same source is read again for the line numbers in the messages; row i here goes with
        // row i of `rows`.
        const TableText text = ReadTableText(source, "...");
        for (std::size_t i = 0; i < rows.size(); ++i)
        {
            const CMekaGroup* const group = FindMekaGroup(rows[i].unitGroup);
            if (!group || group->saveIndex < 0)
                throw LineMistake(text.rows[i].line, "there is no unit group " + std::to_string(rows[i].unitGroup));
            // Algorithms count from 0: with 2 of them, 1 passes and 2 is refused. 0 passes even
            // for a group without any.
            if (rows[i].variant != 0 && rows[i].variant >= group->GetCpuEventCount())
                throw LineMistake(text.rows[i].line, "unit group " + std::to_string(rows[i].unitGroup) +
                                                         " has no algorithm " + std::to_string(rows[i].variant));
        }
    });
}

// The move of a technique is a record of whoever can use it: one unit group, or each of the seven.
void CheckTechniques(const Sources& sources, const std::string& name)
{
    const std::string file = "Tables/" + name + ".tsv";
    const std::string source = sources.Read(file);
    At(file, [&] {
        const std::vector<CommandRow> rows = ReadRows<CommandRow>(source);
        const TableText text = ReadTableText(source, "...");
        const auto check = [&](std::size_t row, int owner) {
            const CMekaGroup* const group = FindMekaGroup(owner);
            if (group && (rows[row].move < 0 || rows[row].move >= group->GetWazaCount()))
                throw LineMistake(text.rows[row].line, "unit group " + std::to_string(owner) + " has no move record " +
                                                           std::to_string(rows[row].move));
        };
        for (std::size_t i = 0; i < rows.size(); ++i)
        {
            // `rows` can hold numbers that the text has no row for, and those have no line to
            // report.
            if (!text.HasRow(static_cast<std::int64_t>(i)))
                continue;
            if (rows[i].owner >= 0)
                check(i, rows[i].owner);
            else
                for (const int heroine : kHeroineCharacters)
                    check(i, heroine);
        }
    });
}

int FindTask(const SpriteLine& line, const PartnerCpuEntry& entry, const std::string& name)
{
    // The entry has passed IsValid in ReadPartners, so group and algorithm exist. ReadTask stores
    // names as ToSjis gives them, so the searched one is converted as well.
    const auto algorithm = FindMekaGroup(entry.partnerNo)->GetCpuEvent(entry.cpuNo);
    for (int task = 0; task < algorithm->GetTaskCount(); ++task)
    {
        if (algorithm->GetTask(task)->name == ToSjis(name))
            return task;
    }
    line.Fail("the partner's algorithm has no task " + name);
}

// pair LEADER PARTNER ALGORITHM, then for each answer: on TRIGGER SLOT TASK DELAY CHANCE.
CMekaPartnerCpuList ReadPartners(const Sources& sources, const MasterNames& names)
{
    CMekaPartnerCpuList list;
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Partners.txt"))
    {
        SpriteWords words(line);
        const auto readNumber = [&](const char* what) { return names.ReadNumber(line, words.Word(what)); };
        if (words.Take("pair"))
        {
            PartnerCpuEntry& entry = list.InsertEntry(-1);
            entry = {readNumber("the leader"), readNumber("the partner"), readNumber("her algorithm"), {}};
            if (!CMekaPartnerCpuList::IsValid(entry))
                line.Fail("there is no such unit group or algorithm");
        }
        else if (!list.entries.empty() && words.Take("on"))
        {
            // An `on` line belongs to the last pair; with no pair above, it matches neither branch
            // and falls through to End.
            PartnerCpuEntry& entry = list.entries.back();
            entry.algorithms.push_back({readNumber("the trigger"), readNumber("a slot"),
                                        FindTask(line, entry, words.Word("a task")), readNumber("the delay"),
                                        readNumber("the chance")});
        }
        words.End();
    }
    return list;
}

void SaveUnits(Content& content)
{
    // The switch holds only while the groups are saved and is turned back for what follows.
    g_toolPaths = true; // fillers take only their record header
    g_mekaGroupManager->Save(ToolForm::Binary);
    g_mekaGroupManager->Save(ToolForm::Text);
    g_toolPaths = false;
    std::vector<Identifier> identifiers;
    for (int number = 0; CMekaGroup* group = FindMekaGroup(number); ++number)
    {
        const bool isFiller = group->saveIndex < 0;
        identifiers.push_back({number, group->fileName, isFiller ? std::to_string(number) : group->headerName});
    }
    AddIdentifiers(content, kMekaGroupPaths, identifiers);
}

void AddCosts(const std::vector<int>& costs, Content& content)
{
    // A heading row, a type row, then one row per group: costs of 0 and 12 give cost, int, 0, 12.
    // Groups without a unit stay at 0.
    std::string table = "cost\nint\n";
    for (const int cost : costs)
        table += std::to_string(cost) + '\n';
    content.Add(archive::kSprite, "ZTMekaMemory.dat", MakeTable(table));
}

// Makes the global table and drops it again in the destructor, so it is gone after WriteUnits even
// when an error is thrown.
struct BorrowedUnitTable
{
    BorrowedUnitTable() { g_mekaGroupManager = std::make_unique<CMekaGroupManager>(); }
    ~BorrowedUnitTable() { g_mekaGroupManager.reset(); }
};

} // namespace

// `task` begins a tree, `>` a child of it, `>>` a child of that; `on` is a frame event of the task above.
void ReadAlgorithm(Lines lines, const MasterNames& allNames, CCpuEventGroup& algorithm, int records)
{
    // A copy, so that the task names hold for this algorithm alone and two algorithms can use the
    // same ones.
    MasterNames names = allNames;
    int topTasks = 0;
    for (const SpriteLine& line : lines)
    {
        // Top-level tasks get their numbers before any is read, so a field can name a task further
        // down. Children, whose lines begin with `>`, get no name here. A `task` line without a
        // name is left for ReadTask to deal with.
        if (line.words[0] == "task" && line.words.size() > 1)
            names.Add("Task." + line.words[1], {topTasks++}, &line);
    }

    std::vector<CCpuEventTask*> branch; // from a top-level task to the last one
    for (const SpriteLine& line : lines)
    {
        SpriteWords words(line);
        const std::string& first = words.Word("a word");
        // A word made of `>` alone gives its length, so `>>` is 2. Other words, such as `task`,
        // give 0.
        const std::size_t depth = first.find_first_not_of('>') == std::string::npos ? first.size() : 0;
        if (first == "on" && !branch.empty())
        {
            SetFields(line, words, branch.back()->frameEvents.emplace_back(), names);
            continue;
        }
        // A child can go just one level below the task above it: right after a `task`, `>` is
        // accepted and `>>` is not.
        if (first != "task" && (depth == 0 || depth > branch.size()))
            line.Fail("this stands in no task");
        // Cuts back to the parent: with a branch of three tasks, `>` keeps the first alone, and
        // the new task becomes its child.
        branch.resize(depth);
        branch.push_back(depth == 0 ? &algorithm.InsertTask(-1, std::make_unique<CCpuEventTask>())
                                    : &branch.back()->AddChild());
        ReadTask(line, words, names, records, *branch.back());
    }
}

void WriteUnits(const Sources& sources, const MasterNames& names, Content& content)
{
    const BorrowedUnitTable table;
    while (g_mekaGroupManager->GetCount() < CMekaLoader::kGroups)
        g_mekaGroupManager->Append();
    std::vector<int> costs(CMekaLoader::kGroups);
    for (const std::string& file : sources.List("Units", ".txt"))
    {
        const std::vector<SpriteLine> text = ReadMasterText(sources, file);
        for (Lines lines = text; !lines.empty();)
            ReadUnit(TakeUntil(lines, {"unit"}), names, costs, content);
    }
    // The checks and the partners look up units by number in the filled table, so each unit file
    // must have been read by now.
    CheckEnemies(sources);
    CheckTechniques(sources, "Command");
    CheckTechniques(sources, "DiraviCommand");
    const CMekaPartnerCpuList partners = ReadPartners(sources, names);

    SaveUnits(content);
    partners.Save(ToolForm::Binary);
    partners.Save(ToolForm::Text);
    AddCosts(costs, content);
}

} // namespace sampledata
