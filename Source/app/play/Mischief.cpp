#include "app/play/Mischief.h"

#include "app/play/PlayWords.h"
#include "engine/platform/file/File.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/save/SaveSlots.h"
#include "host/Text.h"
#include "state/StateKeys.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <utility>

namespace
{

constexpr int kForgedSlot = 5;
constexpr std::string_view kQuitCommand = "QuitGame"; // does what it says

// Characters, units and limits that the game knows, and their neighbours.
constexpr int kKnownNumbers[] = {-1, -1,  -2,  28,  29,  34,   35,    51,     59,  64,
                                 99, 100, 255, 256, 640, 1000, 99999, 100000, -998};
constexpr int kExtremeNumbers[] = {INT_MIN, INT_MIN + 1, INT_MAX, INT_MAX - 1, 0x7FFF,   0x8000,
                                   0xFFFF,  0x10000,     1 << 24, 1 << 30,     -0x10000, -99999};

const char* const kTexts[] = {
    "",       "a",          "System.spm",      "Gull.spm",   "BgInn.png", "System20.fnt", "Soriha_001",
    "Choice", "Wind",       "Tides.dat",       "System.dat", "..\\..\\x", "灯り@n@r灯台", "@s9999あ@g",
    "\x81",   "%s%n%1%{0}", "@vNobody@t9999@p"};

// In the order of their names: that of the table is not the same everywhere.
template <class Map>
std::vector<typename Map::value_type*> ListEntries(Map& map)
{
    std::vector<typename Map::value_type*> entries;
    for (auto& entry : map)
        entries.push_back(&entry);
    std::ranges::sort(entries, {}, [](const auto* entry) { return std::string_view(entry->first); });
    return entries;
}

} // namespace

void Mischief::CallCommand()
{
    if (m_commands.empty())
        for (const auto list : kCommandLists)
            for (const CommandInfo& command : list)
                if (command.name != kQuitCommand)
                    m_commands.push_back(&command);
    std::swap(m_commands[m_random() % m_commands.size()], m_commands.back());
    const CommandInfo& info = *m_commands.back();
    m_commands.pop_back();

    std::vector<ScriptValue> values;
    std::string told;
    for (const char kind : info.GetKinds())
    {
        values.push_back(kind == 'T' ? ScriptValue(MakeText()) : ScriptValue(MakeNumber()));
        told += " [" + values.back().GetString().substr(0, 20) + "]";
    }
    std::printf("        call %s%s\n", std::string(info.name).c_str(), host::ToUtf8(told).c_str());
    if (const ScriptCommand* const command = FindCommand(info.id))
        command->run(*g_mainScript, ScriptArgs(std::move(values)));
}

void Mischief::LoadForgedSave()
{
    HISTORYENTRY game = TakeGame();
    CFile file;
    std::vector<std::uint8_t> data;
    file.OpenMemory(game.gameData);
    file.ReadCompressedVector(data);
    for (int faults = m_random.Between(1, 12); faults > 0; --faults)
        m_random() % 2 ? Forge(game.scene) : Forge(data);
    game.gameData.clear();
    CFile(game.gameData).WriteCompressed(data.data(), static_cast<std::uint32_t>(data.size()));

    SaveHeader header;
    header.texts.m_mapString[key::GameTitle] = g_systemData.title;
    WriteFileSafely(GetSlotPath(kForgedSlot), WriteSaveFile(header, game));
    RunPlayOrder("load", std::to_string(kForgedSlot));
}

// Mostly small, or nothing would ever be found by its number.
int Mischief::MakeNumber()
{
    const int kind = m_random() % 20;
    if (kind < 12)
        return kind < 7 ? m_random() % 2 : m_random() % 12;
    if (kind < 16)
        return kKnownNumbers[m_random() % std::size(kKnownNumbers)];
    return kind < 19 ? kExtremeNumbers[m_random() % std::size(kExtremeNumbers)] : m_random() * 2;
}

std::string Mischief::MakeText()
{
    const std::size_t index = m_random() % (std::size(kTexts) + 1);
    return index < std::size(kTexts) ? kTexts[index] : std::string(5000, 'w');
}

// Changes one value, here or further down.
void Mischief::Forge(CMapData& map)
{
    const auto pick = [&](auto& table) { return ListEntries(table)[m_random() % table.size()]; };
    const int kind = m_random() % 10;
    if (kind < 4 && !map.m_mapChild.empty())
        Forge(pick(map.m_mapChild)->second);
    else if (kind == 4 && !map.m_mapBinary.empty())
        Forge(pick(map.m_mapBinary)->second);
    else if (kind == 5 && !map.m_mapString.empty())
        pick(map.m_mapString)->second = MakeText();
    else if (!map.m_mapInt.empty())
    {
        auto& [name, value] = *pick(map.m_mapInt);
        value = MakeNumber();
        std::printf("        forge %s = %d\n", host::ToUtf8(name).c_str(), value);
    }
}

// Most of a block is empty tables: the wrong number goes where something stands.
void Mischief::Forge(std::vector<std::uint8_t>& bytes)
{
    constexpr int kTries = 20;
    if (bytes.size() < sizeof(int))
        return;
    const std::size_t places = bytes.size() - sizeof(int) + 1;
    std::size_t place = m_random() % places;
    for (int i = 0; i < kTries && (bytes[place] == 0 || bytes[place] == 0xFF); ++i)
        place = m_random() % places;
    const int value = MakeNumber();
    std::memcpy(&bytes[place], &value, sizeof value);
    std::printf("        forge byte %zu of %zu = %d\n", place, bytes.size(), value);
}
