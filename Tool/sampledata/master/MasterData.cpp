/*
 * Fills the game's global tables from the sources, lets them save themselves and passes the
 * results to Content. WriteMasterData() sets the order: tables and names are read first, then the
 * tables are saved, and the captured files are handed over last, once the other steps have run. On
 * the way each saved move group is checked by turning its text form back into the binary one.
 */
#include "sampledata/master/MasterData.h"

#include "base/Sjis.h"
#include "host/Text.h"
#include "sampledata/arena/Arenas.h"
#include "sampledata/master/Groups.h"
#include "sampledata/master/Moves.h"
#include "sampledata/master/Terms.h"
#include "sampledata/master/Units.h"
#include "waza/file/CreateHeaderFile.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/term/TermManager.h"

namespace sampledata
{
namespace
{

using FileBytes = std::vector<std::uint8_t>;

void AddBesideGame(Content& content, std::string path, const FileBytes& bytes)
{
    // In CP932 the second byte of a character can equal a backslash, so the search must go by
    // characters; a byte search could damage a name.
    for (std::size_t at; (at = sjis::Find(path, '\\')) != std::string::npos;)
        path[at] = '/';
    content.AddLoose(std::move(path), Bytes(bytes.begin(), bytes.end()));
}

void WriteEnumeration(CCreateHeaderFile& file, const std::string& name, const std::string& prefix, bool isFirst,
                      const std::vector<Identifier>& identifiers)
{
    file.WriteHead(name, isFirst);
    for (const Identifier& identifier : identifiers)
        file.WriteEntry(identifier.number, identifier.comment, prefix + identifier.headerName);
    file.WriteTail(prefix);
}

// Entries without a header name of their own are known by their number.
template <class Entry>
Identifier Identify(int number, const Entry& entry)
{
    // A header name equal to that of a fresh Entry counts as not given, so entry 7 appears as the
    // prefix followed by 7.
    return {number, entry.name, entry.headerName == Entry().headerName ? std::to_string(number) : entry.headerName};
}

template <class Entry>
std::vector<Identifier> IdentifyAll(const std::vector<Entry>& entries)
{
    std::vector<Identifier> identifiers;
    for (const Entry& entry : entries)
        identifiers.push_back(Identify(static_cast<int>(identifiers.size()), entry));
    return identifiers;
}

void SaveTerms(Content& content)
{
    g_termManager->Save(ToolForm::Binary);
    g_termManager->Save(ToolForm::Text);

    FileBytes bytes;
    CCreateHeaderFile header;
    header.GetStream().OpenVector(bytes);
    // One header holds the enumeration of the groups and then one for the items of each. The
    // group's header name in the item prefix keeps equal item names of two groups apart.
    const std::vector<Identifier> groups = IdentifyAll(g_termManager->groups);
    WriteEnumeration(header, kTermPaths.entry, kTermPaths.prefix, true, groups);
    for (const Identifier& group : groups)
        WriteEnumeration(header, group.comment, kTermItemPrefix + group.headerName + '_', false,
                         IdentifyAll(g_termManager->groups[group.number].items));
    AddBesideGame(content, kTermPaths.header, bytes);
}

// The text form, read back, must give the binary form again.
void CheckTextForm(const CWazaGroup& group, const CapturedSaves& saved)
{
    // The moves follow each other in one stream on either side, so they must be loaded and saved
    // in the order of their numbers.
    const auto text = CreateToolFile(ToolForm::Text);
    text->GetStream().OpenMemory(saved.files.at(group.GetMovePath(ToolForm::Text)));
    const CToolFileBlockReader block(*text);

    FileBytes bytes;
    const auto binary = CreateToolFile(ToolForm::Binary);
    binary->GetStream().OpenVector(bytes);
    for (int number = 0; number < group.GetWazaCount(); ++number)
    {
        CWaza move;
        // Only the save index is taken from the existing move. The rest must come from the text,
        // or the comparison would prove nothing.
        move.saveIndex = group.GetWaza(number)->saveIndex;
        move.Load(*text);
        move.Save(*binary);
    }
    if (text->HasFailed() || bytes != saved.files.at(group.GetMovePath(ToolForm::Binary)))
        throw std::runtime_error("the two forms of the move group " + host::ToUtf8(group.headerName) + " differ");
}

// With the developer flag, numbers that nobody uses take only their record header.
void SaveMoves(Content& content, const CapturedSaves& saved)
{
    // The flag stays set during CheckTextForm(), so that its binary form is saved under the same
    // rule as the one it is compared with.
    g_toolPaths = true;
    g_wazaGroupManager->Save(ToolForm::Binary);
    g_wazaGroupManager->Save(ToolForm::Text);
    std::vector<Identifier> identifiers;
    for (int number = 0; const CWazaGroup* group = g_wazaGroupManager->Get(number); ++number)
    {
        identifiers.push_back(Identify(number, *group));
        if (group->saveIndex >= 0)
            CheckTextForm(*group, saved);
        for (int move = 0; move < group->GetWazaCount(); ++move)
            if (group->GetWaza(move)->saveIndex >= 0)
                content.AddNumber("move of group " + std::to_string(number) + ", number", move);
    }
    g_toolPaths = false;
    AddIdentifiers(content, kWazaGroupPaths, identifiers);
}

void AddSavedFiles(Content& content, const CapturedSaves& saved)
{
    for (const auto& [path, bytes] : saved.files)
    {
        // Text files keep their path, but the others go by their bare file name, so binaries from
        // different folders need different names.
        if (path.ends_with(".txt"))
            AddBesideGame(content, path, bytes);
        else
            content.Add(archive::kSprite, std::string(sjis::FileName(path)), bytes);
    }
}

// The step borrows the game's tables, and leaves none behind.
struct BorrowedTables
{
    // A destructor does this so that the flag and the tables are also cleared when an error is
    // thrown midway.
    ~BorrowedTables()
    {
        g_toolPaths = false;
        g_wazaGroupManager.reset();
        g_termManager.reset();
    }
};

} // namespace

void AddIdentifiers(Content& content, const TablePaths& paths, const std::vector<Identifier>& identifiers)
{
    FileBytes bytes;
    CCreateHeaderFile header;
    header.GetStream().OpenVector(bytes);
    WriteEnumeration(header, paths.entry, paths.prefix, true, identifiers);
    AddBesideGame(content, paths.header, bytes);
}

void WriteMasterData(const Sources& sources, Content& content)
{
    const BorrowedTables tables;
    CapturedSaves saved;
    MasterNames names;

    // The constructor fills `names`, so it has to come before ReadMoves(), which is given them.
    const GroupTables groups(sources, names);
    ReadTermTable(sources);
    ReadMoves(sources, names);

    SaveTerms(content);
    SaveMoves(content, saved);
    groups.Save(sources, names, content);
    WriteUnits(sources, names, content);
    SaveMapTable(sources, content);
    AddSavedFiles(content, saved);
}

} // namespace sampledata
