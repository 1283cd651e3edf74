/*
 * Feeds the running game random script commands and saves with wrong values in them. BeginRound
 * has to come first; CallCommand then takes one frame at a time and either sets up props with a
 * new family of commands, replays a series, or makes a few calls. LoadForgedSave stands apart: it
 * takes the present game, changes values in its parts, writes it to a slot and has the script
 * command load it. The choices are drawn from m_random, and calls are printed before they run.
 */
#include "app/play/Mischief.h"

#include "engine/platform/file/File.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/save/SaveParts.h"
#include "game/save/SaveSlots.h"
#include "host/Text.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <sstream>
#include <utility>

namespace
{

// What is in this slot is overwritten by every forged save.
constexpr int kForgedSlot = 5;
constexpr int kLoadCommand = 23;
constexpr std::string_view kQuitCommand = "QuitGame"; // does what it says
constexpr std::size_t kFamilySize = 40;
constexpr std::size_t kSceneWeight = 8; // against 1 of a part of a save
constexpr int kCallsPerFrame = 4;
constexpr int kFramesPerFamily = 50;
constexpr int kFramesPerReplay = 200;

// Characters, units and limits that the game knows, and their neighbours.
constexpr int kKnownNumbers[] = {-1, -1,  -2,  28,  29,  34,   35,    51,     59,  64,
                                 99, 100, 255, 256, 640, 1000, 99999, 100000, -998};
// The ends of the 32-bit and 16-bit ranges with their neighbours, and some large round numbers of
// either sign.
constexpr int kExtremeNumbers[] = {INT_MIN, INT_MIN + 1, INT_MAX, INT_MAX - 1, 0x7FFF,   0x8000,
                                   0xFFFF,  0x10000,     1 << 24, 1 << 30,     -0x10000, -99999};

const char* const kTexts[] = {
    "",           "a",      "System.spm", "Gull.spm",        "BgInn.png",  "System20.fnt", "Soriha_001",
    "Flame.qmv",  "Choice", "Wind",       "Tides.dat",       "System.dat", "..\\..\\x",    "灯り@n@r灯台",
    "@s9999あ@g", "\x81",   "%s%n%1%{0}", "@vNobody@t9999@p"};

// Parameters that say whom a command is about.
constexpr std::string_view kIdParameters[] = {"object", "unit", "stand",  "effect",   "group",
                                              "se",     "mob",  "buffer", "character"};

// Sound calls that give the ids 0 and 1 to something of every kind, where the scene allows it. What they leave out is
// 0.
const char* const kProps[] = {
    "CreateObjectAnime 0 Gull.spm 0 600 300",
    "CreateObject 1 BgInn.png",
    "CreateObjectGroup 0 Spark.spm 0 1",
    "CreateObjectGroup 1 Petal.spm",
    "CreateStandEx 1 1 0 0 1",
    "PlaySEFile 0 SE_Surf 100 0 100",
    "PlayLoopVoice 1 Rinoha_020 100 0 100",
    "RequestUnitGroup 28 127 -1 -1",
    "RequestUnitGroup 51 127 -1 0",
    "CreateAndSpawnUnit 0 0 28 13 900 0 0 270",
    "CreateAndSpawnUnit 1 2 51 13 1200 0 0 90",
    "CreateMapObj 0 8 0 1000",
    "EntryMapObj 0",
    "CreateEffect 0 0 15 -1 6 1",
};

// Follows the order of the command tables, so commands that stand together there also fall into
// one family. The quit command is left out because it would end the run.
std::vector<const CommandInfo*> ListCommands()
{
    std::vector<const CommandInfo*> commands;
    for (const auto list : kCommandLists)
        for (const CommandInfo& command : list)
            if (command.name != kQuitCommand)
                commands.push_back(&command);
    return commands;
}

void Call(const CommandInfo& info, std::vector<ScriptValue> values)
{
    std::string told;
    for (const ScriptValue& value : values)
        told += " [" + value.GetString().substr(0, 20) + "]";
    std::printf("        call %s%s\n", std::string(info.name).c_str(), host::ToUtf8(told).c_str());
    const ScriptCommand* const command = FindCommand(info.id);
    // During a replay only commands marked as Acts are run; the others are printed and passed
    // over.
    if (command && (!g_bStateReplay || info.replay == CommandInfo::Acts))
        command->run(*g_mainScript, ScriptArgs(std::move(values)));
}

bool IsChangingScene()
{
    return g_nControllerState & (ControllerState::PendingAction | ControllerState::Loading);
}

void SetUpProps()
{
    const std::vector<const CommandInfo*> commands = ListCommands();
    for (const char* const prop : kProps)
    {
        std::istringstream words(prop);
        std::string name;
        words >> name;
        // The result of the search is used without a test, so each name in kProps must be in the
        // command lists.
        const CommandInfo& info = **std::ranges::find(commands, name, &CommandInfo::name);
        std::vector<ScriptValue> values;
        for (const char kind : info.GetKinds())
        {
            // The kinds of the command decide how many values there are. Words that the prop
            // leaves out stay "0", since a read at the end of the text does not change the string.
            std::string word = "0";
            words >> word;
            values.push_back(kind == 'T' ? ScriptValue(word) : ScriptValue(std::stoi(word)));
        }
        Call(info, std::move(values));
    }
}

// In the order of their names: that of the table is not the same everywhere.
template <class Map>
std::vector<typename Map::value_type*> ListEntries(Map& map)
{
    // Pointers into the map, so that the caller can change a value in place. With the names
    // sorted, the same random number picks the same entry everywhere.
    std::vector<typename Map::value_type*> entries;
    for (auto& entry : map)
        entries.push_back(&entry);
    std::ranges::sort(entries, {}, [](const auto* entry) { return std::string_view(entry->first); });
    return entries;
}

} // namespace

void Mischief::BeginRound()
{
    // With the count at 0 the next CallCommand chooses a family, which TakeCommand needs before it
    // can draw from one.
    m_frames = 0;
    // Two rounds of three keep to one family at a time; the third kind draws from all commands.
    m_staysInFamily = m_random() % 3 != 0;
}

void Mischief::ChooseFamily()
{
    m_family.clear();
    const std::vector<const CommandInfo*> commands = ListCommands();
    const std::size_t first = m_random() % commands.size();
    // Goes round at the end of the list: of 300 commands with the first at 290, it takes 290 to
    // 299 and then 0 to 29.
    for (std::size_t i = 0; i < kFamilySize; ++i)
        m_family.push_back(commands[(first + i) % commands.size()]);
}

void Mischief::CallCommand()
{
    // True in frames 0, 50, 100 and so on, which only prepare. In the others a replay comes about
    // once in 200, and otherwise up to four calls, which stop early when one of them starts a
    // change of scene.
    if (m_frames++ % kFramesPerFamily == 0)
    {
        SetUpProps();
        ChooseFamily();
    }
    else if (m_random() % kFramesPerReplay == 0)
        ReplayCommands();
    else
        for (int i = 0; i < kCallsPerFrame && !IsChangingScene(); ++i)
            CallNext();
    // A script's endless walk as the handler of a choice would keep one frame busy for an hour.
    if (g_nWaitWord == WaitWord::ChoiceButtons)
        g_stateMap.m_mapInt[key::ChoiceBank] = -1;
}

void Mischief::CallNext()
{
    const CommandInfo& info = TakeCommand();
    std::istringstream parameters{std::string(info.parameters)};
    std::vector<ScriptValue> values;
    for (std::string name; parameters >> name;)
    {
        // Two times of three an id parameter gets 0 or 1, the ids that the props have, so that
        // commands often find something to work on. In the third case it is a number like any
        // other.
        const bool isId = std::ranges::count(kIdParameters, name) > 0 && m_random() % 3 != 0;
        // A parameter whose name begins with a dollar sign takes a text, the rest take numbers.
        values.push_back(name[0] == '$' ? ScriptValue(MakeText()) : ScriptValue(isId ? m_random() % 2 : MakeNumber()));
    }
    Call(info, std::move(values));
}

// As on the way to the next choice: they only keep their records, and the scene is built from those.
void Mischief::ReplayCommands()
{
    std::printf("        replay\n");
    // The old scene, its dead objects and the open waits go before the replay flag is set, so the
    // series starts from an empty scene.
    GetGameManager().ResetScene({.fadeSounds = true});
    g_objectManager->FlushDeadObjects();
    CWaitHold::DropAll();
    g_nWaitWord = WaitWord::Run;
    g_bStateReplay = true;
    // Also ends when one of the commands switches the replay off.
    for (std::size_t i = 0; i < kFamilySize && g_bStateReplay; ++i)
        CallNext();
    g_bStateReplay = false;
    // The story is stored after the replay has ended and before the state asks for loading, so
    // that it includes what the series has recorded.
    StoreStory();
    g_nControllerState = ControllerState::Loading;
}

const CommandInfo& Mischief::TakeCommand()
{
    if (m_staysInFamily)
        return *m_family[m_random() % m_family.size()];
    if (m_commands.empty())
        m_commands = ListCommands();
    // The drawn command changes places with the last and is taken off, so each comes once before
    // the list is filled anew. The reference leads to the command itself, not to the list's
    // pointer, and outlives pop_back.
    std::swap(m_commands[m_random() % m_commands.size()], m_commands.back());
    const CommandInfo& info = *m_commands.back();
    m_commands.pop_back();
    return info;
}

void Mischief::LoadForgedSave()
{
    HISTORYENTRY game = TakeGame();
    const std::span<const std::uint8_t> lines = game.backlog;
    std::vector<std::uint8_t> backlog(lines.begin(), lines.end());
    // Each part is written to a buffer of its own, so that a fault can be aimed at it by number
    // and name.
    std::vector<std::vector<std::uint8_t>> parts(g_slotParts.size()); // each as likely to be hit as any other
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        CFile file(parts[i]);
        g_slotParts[i].write(file);
    }
    for (int faults = m_random.Between(1, 12); faults > 0; --faults)
    {
        // With 10 parts the draw is from 0 to 17: 0 to 9 mean that part, 10 the backlog, and 11 to
        // 17 the scene.
        const std::size_t part = m_random() % (parts.size() + kSceneWeight);
        if (part > parts.size())
            Forge(game.scene);
        else if (part == parts.size())
            ForgePart(backlog, "backlog");
        else
            ForgePart(parts[part], g_slotParts[part].name);
    }
    std::vector<std::uint8_t> data;
    // The parts are joined in the order in which g_slotParts wrote them, then packed. The faults
    // thus lie inside a block that is itself packed properly.
    for (const std::vector<std::uint8_t>& part : parts)
        data.insert(data.end(), part.begin(), part.end());
    game.backlog = std::move(backlog);
    game.gameData = CPackedBlock::Pack(std::move(data));

    SaveHeader header;
    // The header gets the game's own title and no faults; those are only in what follows it.
    header.texts.m_mapString[key::GameTitle] = g_systemData.title;
    WriteFileSafely(GetSlotPath(kForgedSlot), WriteSaveFile({header, game, g_rollbackHistory, g_restorePoints}));

    // As a script loads: that needs no fade, and what is refused leaves the game running.
    FindCommand(kLoadCommand)->run(*g_mainScript, ScriptArgs(std::vector{ScriptValue(kForgedSlot)}));
    std::printf("        %s\n", g_nControllerState == ControllerState::Loading ? "loaded" : "refused");
}

// Mostly small, or nothing would ever be found by its number.
int Mischief::MakeNumber()
{
    // Of 20 kinds, 0 to 6 give 0 or 1, 7 to 11 a number below 12, 12 to 15 a known number, 16 to
    // 18 an extreme one, and 19 twice whatever is drawn.
    const int kind = m_random() % 20;
    if (kind < 12)
        return kind < 7 ? m_random() % 2 : m_random() % 12;
    if (kind < 16)
        return kKnownNumbers[m_random() % std::size(kKnownNumbers)];
    return kind < 19 ? kExtremeNumbers[m_random() % std::size(kExtremeNumbers)] : m_random() * 2;
}

std::string Mischief::MakeText()
{
    // One index more than there are texts: it stands for a text of 5000 letters, as likely as each
    // of the others.
    const std::size_t index = m_random() % (std::size(kTexts) + 1);
    return index < std::size(kTexts) ? kTexts[index] : std::string(5000, 'w');
}

// Changes one value, here or further down.
void Mischief::Forge(CMapData& map)
{
    // The table must not be empty, as its size is the divisor; each use below tests that first.
    const auto pick = [&](auto& table) { return ListEntries(table)[m_random() % table.size()]; };
    // 0 to 3 go down into a child, 4 takes a block, 5 a text, and the rest a number. Where the
    // chosen table is empty a number is changed instead, and without numbers nothing happens.
    const int kind = m_random() % 10;
    if (kind < 4 && !map.m_mapChild.empty())
        Forge(pick(map.m_mapChild)->second);
    else if (kind == 4 && !map.m_mapBinary.empty())
        Forge(pick(map.m_mapBinary)->second, "a block");
    else if (kind == 5 && !map.m_mapString.empty())
        pick(map.m_mapString)->second = MakeText();
    else if (!map.m_mapInt.empty())
    {
        auto& [name, value] = *pick(map.m_mapInt);
        value = MakeNumber();
        std::printf("        forge %s = %d\n", host::ToUtf8(name).c_str(), value);
    }
}

// Most of a block is empty tables: wrong numbers go where something stands, or beside it. A block of a few bytes only
// says that it is empty, and a save with more than that in it would just be refused.
void Mischief::Forge(std::vector<std::uint8_t>& bytes, const char* name)
{
    constexpr std::size_t kEmptyBlock = 8;
    constexpr std::size_t kBytesPerFault = 100;
    constexpr std::size_t kMostFaults = 30;
    if (bytes.size() <= kEmptyBlock)
        return;
    // The last place at which a whole int still fits. The size test above keeps the subtraction
    // from going below zero.
    const std::size_t last = bytes.size() - sizeof(int);
    std::vector<std::size_t> places;
    for (std::size_t place = 0; place <= last; ++place)
        if (bytes[place] != 0 && bytes[place] != 0xFF)
            places.push_back(place);
    // One more than a hundredth of the places, up to 30: 450 places allow 5 faults, 5000 allow 30.
    // A block with nothing but 0 and 0xFF gets none.
    const int most = static_cast<int>(std::min(places.size() / kBytesPerFault + 1, kMostFaults));
    for (int faults = places.empty() ? 0 : m_random.Between(1, most); faults > 0; --faults)
    {
        // Draws up to 0 stay on the place itself; above that the fault goes whole ints further on,
        // 12 bytes for a 3.
        const std::size_t beside = sizeof(int) * std::max(m_random.Between(-3, 4), 0);
        const std::size_t place = std::min(places[m_random() % places.size()] + beside, last);
        const int value = MakeNumber();
        // A place need not be aligned for an int, so the value is copied byte by byte.
        std::memcpy(&bytes[place], &value, sizeof value);
        std::printf("        forge byte %zu of %s = %d\n", place, name, value);
    }
}

// Inside the compressed block that it begins with, if it does.
void Mischief::ForgePart(std::vector<std::uint8_t>& bytes, const char* name)
{
    CFile file;
    std::vector<std::uint8_t> block;
    // Data that does not begin with such a block, or with an empty one, is changed as it stands.
    if (!file.OpenMemory(bytes) || !file.ReadCompressedVector(block) || block.empty())
        return Forge(bytes, name);
    // The contents are changed unpacked and packed again, so that the wrong numbers reach the code
    // that reads them and not just the unpacking.
    Forge(block, name);
    std::vector<std::uint8_t> forged;
    CFile(forged).WriteCompressed(block.data(), static_cast<std::uint32_t>(block.size()));
    // The new block may differ in length, so the data is built anew: the block first, then
    // everything behind the old one, unchanged.
    forged.insert(forged.end(), bytes.begin() + file.GetPosition(), bytes.end());
    bytes = std::move(forged);
}
