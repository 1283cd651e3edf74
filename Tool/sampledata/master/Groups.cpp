/*
 * Fills the engine's global group managers from the source texts, enters the names with their
 * numbers in MasterNames, and saves the tables. The constructor of GroupTables reads the five
 * kinds, puts sprite and model files into a temporary folder, the workshop, opens that as the
 * content pack and loads the sprites from it. Save comes afterwards and needs these managers still
 * filled, and g_wazaGroupManager too, which is not set here. As the managers are global, two
 * GroupTables at once would replace each other's tables; the workshop's destructor clears them.
 */
#include "sampledata/master/Groups.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Paths.h"
#include "host/Text.h"
#include "sampledata/Text.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"
#include "sampledata/sprite/Sprite.h"
#include "waza/asset/Anvelt.h"
#include "waza/asset/BattleVoiceGroupManager.h"
#include "waza/asset/MotionFaceGroupManager.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/move/WazaGroup.h"

#include <cstdlib>
#include <fstream>

namespace sampledata
{
namespace
{

// The number that a line gives, or the next one. Numbers go up; those that are left out become fillers.
int ReadPlace(SpriteWords& words, std::size_t count)
{
    const int place = words.IsNumberNext() ? words.Integer("its number") : static_cast<int>(count);
    // The count is the lowest number still free. With three rows, 5 is fine and leaves 3 and 4 as
    // fillers, while 2 is refused.
    if (place < static_cast<int>(count) || place >= kMostTableRecords)
        words.Fail("the number is taken, or a higher one stands above");
    return place;
}

template <class Record>
Record& AddRow(SpriteWords& words, std::vector<Record>& rows)
{
    // Growing the vector makes the fillers as default records. It may also move the rows, so the
    // answer holds only until the next row is added.
    rows.resize(ReadPlace(words, rows.size()) + 1);
    return rows.back();
}

template <class Record>
Record& AddRow(SpriteWords& words, GroupTable<Record>& table)
{
    // The place is read once, in the head of the loop, as reading takes the word. With 2 groups
    // and place 4, the loop appends 2 and 3, and the last line answers 4.
    for (const int place = ReadPlace(words, table.GetCount()); table.GetCount() < place;)
        table.Append();
    return table.Append();
}

// Answers the name as the source writes it.
template <class Record>
std::string ReadName(SpriteWords& words, Record& record)
{
    const std::string& name = words.Word("a name");
    // SaveTable knows fillers by a headerName that was never set, so a real record must get one
    // here.
    record.name = record.headerName = ToSjis(name);
    return name;
}

void ReadSound(SpriteWords& words, TableSound& sound)
{
    // Without a file in the line, the sound's own name serves, so ReadName has to come first.
    sound.fileName = words.IsAtEnd() ? sound.name : ToSjis(words.Word("a file"));
    sound.saveIndex = 0;
}

void ReadSounds(const Sources& sources, MasterNames& names)
{
    m_lpSeGroupManager = std::make_unique<CSeGroupManager>();
    // Null until the first group line. A sound above it is not taken, and its words are still
    // there when End is called.
    CSeGroup* group = nullptr;
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Sounds.txt"))
    {
        SpriteWords words(line);
        if (words.Take("group"))
        {
            group = &AddRow(words, *m_lpSeGroupManager);
            group->saveIndex = m_lpSeGroupManager->GetCount() - 1;
            names.Add("Sounds." + ReadName(words, *group), {group->saveIndex}, &line);
        }
        else if (group && words.Take("sound"))
        {
            NSBattle::CSe& sound = AddRow(words, group->sounds);
            // Group and place within it: sound 2 of group 5 is {5, 2}.
            names.Add(ReadName(words, sound), {group->saveIndex, static_cast<int>(group->sounds.size()) - 1}, &line);
            ReadSound(words, sound);
        }
        words.End();
    }
}

void ReadVoices(const Sources& sources, MasterNames& names)
{
    m_lpVoiceGroupManager = std::make_unique<CBattleVoiceGroupManager>();
    CBattleVoiceGroupManager& table = *m_lpVoiceGroupManager;
    // Goes before the name of each voice, parted by a dot, and while it is empty no voice line is
    // taken.
    std::string speaker;
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Voices.txt"))
    {
        SpriteWords words(line);
        if (words.Take("category"))
        {
            const std::string name = ReadName(words, AddRow(words, table.categories));
            names.Add("Voice." + name, {table.GetCategoryCount() - 1}, &line);
        }
        else if (words.Take("group"))
        {
            BattleVoiceGroup& group = AddRow(words, table.groups);
            speaker = ReadName(words, group);
            group.saveIndex = table.GetCount() - 1;
            names.Add(speaker, {group.saveIndex}, &line);
        }
        else if (!speaker.empty() && words.Take("voice"))
        {
            // The group of the latest group line is the last one, since rows are only added at the
            // end.
            std::vector<CBattleVoice>& voices = table.groups.back().voices;
            CBattleVoice& voice = AddRow(words, voices);
            const std::string name = speaker + '.' + ReadName(words, voice);
            names.Add(name, {table.GetCount() - 1, static_cast<int>(voices.size()) - 1}, &line);
            ReadSound(words, voice);
        }
        words.End();
    }
}

void ReadFaces(const Sources& sources, MasterNames& names)
{
    g_motionFaceGroupManager = std::make_unique<CMotionFaceGroupManager>();
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Faces.txt"))
    {
        SpriteWords words(line);
        CMotionFaceGroup& face = AddRow(words, *g_motionFaceGroupManager);
        // AddRow has just added the face, so the last place is its number.
        names.Add("Face." + ReadName(words, face), {g_motionFaceGroupManager->GetCount() - 1}, &line);
        face.eye = words.Integer("the eyes");
        face.mouth = words.Integer("the mouth");
        face.eyelash = words.Integer("the eyelashes");
        words.End();
    }
}

// One group for each first number of the files' names.
void ListMotions(const Sources& sources, MasterNames& names)
{
    g_motionGroupManager = std::make_unique<CMotionGroupManager>();
    // From the group number in the motions' names to the place in the table.
    std::map<int, int> groups;
    for (const MotionSource& motion : ReadMotions(sources))
    {
        // The emplace changes nothing if the group is known, so the place offered counts for new
        // ones only: motions of groups 10, 10, 20 go to places 0, 0, 1.
        const auto [place, isNew] = groups.emplace(motion.group, g_motionGroupManager->GetCount());
        CMotionGroup& group = isNew ? g_motionGroupManager->Append() : *g_motionGroupManager->Get(place->second);
        group.name = group.headerName = std::to_string(motion.group);
        // Must come before the Append below, while the count is still the number that the new
        // entry will get.
        names.AddMotion(motion.name, place->second, group.GetCount(), motion.keyTimes);
        CMotionData& entry = group.Append(motion.fileName);
        entry.headerName = ToSjis(motion.name);
        entry.keyFrameCount = static_cast<int>(motion.keyTimes.size());
        entry.saveIndex = 0;
    }
}

void SaveProgramAssets(const Sources& sources, const MasterNames& names)
{
    CAnvelt set;
    set.InitWazaFlags();
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Program.txt"))
    {
        SpriteWords words(line);
        const bool isMoves = words.Take("moves");
        if (!isMoves && !words.Take("sounds"))
            line.Fail("`moves` or `sounds`");
        const int group = names.ReadNumber(line, words.Word("a group"));
        // Each line runs one of the two loops: isMoves ends this one at once for sounds, and a
        // null sound ends the next one for moves.
        for (int move = 0; isMoves && move < g_wazaGroupManager->GetWazaCount(group); ++move)
            set.AddWaza(group, move);
        for (int number = 0; const auto* sound = isMoves ? nullptr : m_lpSeGroupManager->GetSe(group, number); ++number)
        {
            // Sounds without a file are left out but do not end the loop; only a null from GetSe
            // does.
            if (!sound->fileName.empty())
                set.AddSe(group, number);
        }
        words.End();
    }
    SaveTableFile(kProgramAnveltPaths, ToolForm::Binary, [&](CWazaToolFile& file) { set.SaveData(file); });
}

// Fillers have no identifiers.
template <class Record>
void SaveTable(GroupTable<Record>& table, Content& content)
{
    table.Save(ToolForm::Binary);
    table.Save(ToolForm::Text);
    std::vector<Identifier> identifiers;
    for (int number = 0; const Record* record = table.Get(number); ++number)
    {
        // A filler still has the headerName of a fresh record; it gets its number as text instead,
        // such as "3".
        const bool isFiller = record->headerName == Record().headerName;
        identifiers.push_back({number, record->headerName, isFiller ? std::to_string(number) : record->headerName});
    }
    AddIdentifiers(content, table.GetPaths(), identifiers);
}

} // namespace

GroupTables::Workshop::Workshop()
{
    std::string folder = std::filesystem::temp_directory_path() / "sampledata-XXXXXX";
    // mkdtemp writes the real name over the six X, so it needs the string's own buffer, and the
    // folder is known only afterwards.
    if (!mkdtemp(folder.data()))
        throw std::runtime_error("cannot make " + folder);
    m_folder = folder;
}

GroupTables::Workshop::~Workshop()
{
    // The anime manager was built on the surface manager and so goes before it. The pack goes
    // last, just before the folder that it was opened on.
    m_lpVoiceGroupManager.reset();
    m_lpSeGroupManager.reset();
    g_motionFaceGroupManager.reset();
    g_motionGroupManager.reset();
    g_spriteGroupManager.reset();
    g_animeManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
    std::error_code ignored;
    // The form with an error code does not throw for a folder that cannot be removed, as an
    // exception that leaves a destructor would end the program.
    std::filesystem::remove_all(m_folder, ignored);
}

void GroupTables::Workshop::Put(const std::string& name, std::string_view bytes) const
{
    // If the file cannot be opened, the write fails as well, so one test covers both.
    if (!(std::ofstream(m_folder / host::ToUtf8(name), std::ios::binary) << bytes))
        throw std::runtime_error("cannot write into " + m_folder.string());
}

void GroupTables::Workshop::Open() const
{
    g_contentPack = std::make_unique<CPack>();
    g_contentPack->OpenFolder(host::FromDiskPath(m_folder));
    // Must stand before the anime manager, which takes a reference to it.
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
}

GroupTables::GroupTables(const Sources& sources, MasterNames& names)
{
    ReadSprites(sources, names);
    ListMotions(sources, names);
    ReadFaces(sources, names);
    ReadSounds(sources, names);
    ReadVoices(sources, names);

    Content models; // whose pictures are never painted
    WriteModels(sources, models);
    for (const auto& [archive, entries] : models.GetArchives())
    {
        for (const auto& [name, bytes] : entries)
        {
            // Of all that the models' step makes, only these files go to the workshop.
            if (name.ends_with(".unt"))
                m_workshop.Put(name, bytes);
        }
    }
    // The sprites of ReadSprites and the models are in the folder by now, and LoadSprite below
    // needs the managers that this makes.
    m_workshop.Open();
    for (int group = 0; group < g_spriteGroupManager->GetCount(); ++group)
        g_spriteGroupManager->LoadSprite(group);
}

void GroupTables::ReadSprites(const Sources& sources, MasterNames& names) const
{
    g_spriteGroupManager = std::make_unique<CSpriteGroupManager>();
    // Sprite groups have fixed places, so the table gets its full length first. Lines may then
    // name their numbers in any order, unlike those of the other tables.
    while (g_spriteGroupManager->GetCount() <= CSpriteGroupManager::kCommonGroup)
        g_spriteGroupManager->Append();
    for (const SpriteLine& line : ReadMasterText(sources, "Groups/Sprites.txt"))
    {
        SpriteWords words(line);
        const int number = words.Integer("the group's number");
        CSpriteGroup* group = g_spriteGroupManager->Get(number);
        // The saveIndex is below 0 until a line claims the group, so a second line with the same
        // number is refused.
        if (!group || group->saveIndex >= 0)
            line.Fail("the number is taken, or outside the table");
        const std::string& name = words.Word("a name");
        const std::string& file = words.IsAtEnd() ? name : words.Word("a file");
        words.End();

        At(line.place, [&] { names.AddSprites(sources, file, name, number); });
        group->headerName = ToSjis(name);
        group->fileName = ToSjis(file + ".spm");
        group->saveIndex = number;
        const auto read = [&](const std::string& source) { return sources.Read(source); };
        // The sprite's text becomes file bytes here, and they go into the workshop under the name
        // that the group has just been given.
        const std::vector<std::uint8_t> bytes = ReadSprite(read, "Sprites/" + file + ".txt").file.Write();
        m_workshop.Put(group->fileName, Bytes(bytes.begin(), bytes.end()));
    }
}

// With the developer flag, fillers take only their record header.
void GroupTables::Save(const Sources& sources, const MasterNames& names, Content& content) const
{
    g_toolPaths = true;
    SaveTable(*g_spriteGroupManager, content);
    SaveTable(*g_motionGroupManager, content);
    SaveTable(*g_motionFaceGroupManager, content);
    SaveTable(*m_lpSeGroupManager, content);
    // Voices do not go through SaveTable, so no identifiers are added for them here.
    m_lpVoiceGroupManager->Save(ToolForm::Binary);
    m_lpVoiceGroupManager->Save(ToolForm::Text);
    SaveProgramAssets(sources, names);
    g_toolPaths = false;
}

} // namespace sampledata
