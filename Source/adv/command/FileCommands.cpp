#include "adv/command/UtilityCommands.h"

#include "base/Sjis.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/IntTable.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/CommandTable.h"
#include "host/Paths.h"
#include "host/dialog/Desktop.h"
#include "state/GlobalState.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <zlib.h>

#include <optional>

namespace
{

// Files

bool FileExists(std::string name)
{
    return ScriptValueHook(g_contentPack->Exists(name));
}

int FileSize(std::string name)
{
    const PACKENTRY* const entry = g_contentPack->FindEntry(name);
    return ScriptValueHook(entry ? static_cast<int>(entry->m_nSize) : 0);
}

enum FilePlace
{
    Content,
    Disk,
    Saves,
    Screenshots,
};

bool OpenAt(CFile& file, const std::string& name, int place)
{
    const std::string folders[] = {"", "", g_userDataFolder + "Save\\", g_userDataFolder + "ScreenShot\\"};
    if (place < Content || place > Screenshots)
    {
        Trace("[GetFileHash] パス指定オプション(%d)が正しくありません", place);
        return false;
    }
    if (place == Content ? file.OpenFromPack(g_contentPack.get(), name) : file.Open(folders[place] + name))
        return true;
    Trace("[GetFileHash] ファイル(%s)が開けませんでした", name.c_str());
    return false;
}

// 0 when the file does not give all its bytes.
std::uint32_t ReadCrc32(CFile& file)
{
    std::vector<std::uint8_t> block(1 << 16);
    uLong crc = 0;
    while (!file.IsAtEnd())
    {
        const std::uint32_t count = file.Read(block.data(), static_cast<std::uint32_t>(block.size()));
        if (count == 0)
            return 0;
        crc = crc32(crc, block.data(), count);
    }
    return static_cast<std::uint32_t>(crc);
}

int GetFileHash(std::string name, int place)
{
    CFile file;
    return ScriptValueHook(OpenAt(file, name, place) ? static_cast<int>(ReadCrc32(file)) : 0);
}

// 0 the program's; from 1 on what the game's definition says.
std::string GetFolderPath(int number)
{
    if (number == 0)
        return WithSeparator(GetProgramFolder());
    return number > 0 && number <= std::ssize(g_systemData.scriptTexts) ? g_systemData.scriptTexts[number - 1] : "";
}

// This system has no registry: no value is there, and none names a folder.
int RegistryValueExists(std::string, std::string)
{
    return ScriptValueHook(0);
}

int AskRegistryFile(std::string key, std::string value, std::string)
{
    return RegistryValueExists(key, value);
}

// Documents

bool IsInside(const std::string& fullPath, const std::string& folder)
{
    return !folder.empty() && fullPath.starts_with(WithSeparator(host::GetFullPath(folder)));
}

// A script may show the player a web page, or a document that lies with the game or with his saves. It starts no
// programs, so there is nobody to hand parameters to.
void ShellExecute(std::string file, std::string, std::string folder)
{
    if (host::OpenWebAddress(file))
        return;
    const bool isRelative = !file.starts_with('\\') && !file.starts_with('/');
    const std::string path = host::GetFullPath(isRelative && !folder.empty() ? WithSeparator(folder) + file : file);
    if (IsInside(path, GetProgramFolder()) || IsInside(path, g_userDataFolder))
        host::OpenDocument(path);
}

// Tables of numbers

// They are not saved: a script loads its tables again when it needs them.
std::array<std::optional<CIntTable>, 64> g_scriptTables;
const GlobalState kState(g_scriptTables);

std::optional<CIntTable>* FindSlot(int slot)
{
    return slot >= 0 && slot < std::ssize(g_scriptTables) ? &g_scriptTables[slot] : nullptr;
}

// A slot that is taken keeps its table.
void LoadIntTable(int slot, std::string name)
{
    std::optional<CIntTable>* const table = FindSlot(slot);
    if (table && !*table)
        table->emplace(g_contentPack.get(), name);
}

void FreeIntTable(int slot)
{
    if (std::optional<CIntTable>* const table = FindSlot(slot))
        table->reset();
}

int FindCell(const CIntTable& table, int row, int column)
{
    const auto& rows = table.m_rows;
    const bool exists = row >= 0 && row < std::ssize(rows) && column >= 0 && column < std::ssize(rows[row]);
    return exists ? rows[row][column] : 0;
}

int GetIntTableValue(int slot, int row, int column)
{
    const std::optional<CIntTable>* const table = FindSlot(slot);
    return ScriptValueHook(table && *table ? FindCell(**table, row, column) : 0);
}

} // namespace

void AddFileCommands()
{
    AddCommands({
        {31, LoadIntTable},
        {32, FreeIntTable},
        {33, GetIntTableValue},
        {34, ShellExecute},
        {35, FileExists},
        {36, FileSize},
        {37, GetFileHash},
        {38, GetFolderPath},
        {39, RegistryValueExists},
        {40, AskRegistryFile},
        {41, AskRegistryFile},
    });
}
