/*
 * Finds the game's definition through the settings archive, loads the tables that it names or that
 * have fixed names, and publishes the result in globals. OpenDefinition reads the definition
 * twice: first to learn the list of content archives, then through the archives opened from that
 * list. LoadGameData collects everything in locals and moves it out only after the last check, so
 * a failed load leaves the globals as they were.
 */
#include "state/GameData.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"

std::unique_ptr<CPack> g_settingsPack;
std::string g_systemFile;

namespace
{

bool OpenSettingsArchive(CPack& pack)
{
    return pack.Open("Config.pac") || pack.OpenFolder("Config");
}

DefinitionError ReadDefinition(const CPack& pack, const std::string& systemFile, SystemData& system,
                               DataTable<PackRow>& packs)
{
    CFile file;
    // The definition comes first because it names the pack list that is loaded next.
    if (!file.OpenFromPack(&pack, systemFile) || !ReadTypedRecord(file, system))
        return DefinitionError::NoDefinition;
    return packs.Load(&pack, system.packTable) ? DefinitionError::None : DefinitionError::NoPackList;
}

// Loads one table after another and remembers the first that failed.
class TableLoader
{
public:
    explicit TableLoader(const CPack& pack) : m_pack(pack) {}

    template <class Row>
    void Load(const std::string& name, DataTable<Row>& table)
    {
        // After the first failure the remaining required tables are not tried, so only one of them
        // is traced. An empty name counts as success and leaves the table untouched.
        if (m_good && !name.empty() && !table.Load(&m_pack, name))
        {
            Trace("table %s is missing or damaged", name.c_str());
            m_good = false;
        }
    }

    // A game may do without.
    template <class Row>
    void LoadOptional(const std::string& name, DataTable<Row>& table)
    {
        // Neither reads nor clears m_good: a failure here is traced, and the load as a whole can
        // still succeed.
        if (!name.empty() && !table.Load(&m_pack, name))
            Trace("table %s is missing or damaged", name.c_str());
    }

    bool IsGood() const { return m_good; }

private:
    const CPack& m_pack;
    bool m_good = true;
};

bool LoadTables(const CPack& pack, const SystemData& system, GameTables& tables)
{
    TableLoader loader(pack);
    loader.Load(system.characterTable, tables.characters);
    loader.Load(system.standPositionTable, tables.standPositions);
    loader.Load(system.visualTable, tables.visuals);
    loader.Load(system.voiceCharacterTable, tables.voiceCharacters);
    loader.Load(system.characterColorTable, tables.characterColors);
    loader.Load(system.eventTable, tables.events);
    loader.Load(system.bgmTable, tables.bgms);
    loader.Load(system.mascotTable, tables.mascots);
    loader.Load(system.buttonTable, tables.buttons);
    loader.Load(system.keyNameTable, tables.keyNames);

    loader.LoadOptional(system.settingsTextTable, tables.settingsTexts);
    loader.LoadOptional(system.cgGalleryTable, tables.cgGallery);
    loader.LoadOptional(system.scenePictureTable, tables.scenePictures);
    loader.LoadOptional(system.bgmGalleryTable, tables.bgmGallery);
    loader.LoadOptional(system.sceneGalleryTable, tables.sceneGallery);
    loader.LoadOptional(system.eventGalleryTable, tables.eventGallery);

    loader.Load("CharStatus.dat", tables.charStatus);
    loader.Load("Experience.dat", tables.experience);
    loader.Load("TrustExperience.dat", tables.trustExperience);
    loader.Load("EnemyUnitInfo.dat", tables.enemies);
    loader.Load("Location.dat", tables.locations);
    loader.Load("CheckerStage.dat", tables.checkerStages);
    loader.Load("CheckerResultRank.dat", tables.checkerRanks);
    loader.Load("Weapon.dat", tables.weapons);
    loader.Load("DiraviWeapon.dat", tables.diraviWeapons);
    loader.Load("Command.dat", tables.commands);
    loader.Load("DiraviCommand.dat", tables.diraviCommands);
    loader.Load("Costume.dat", tables.costumes);
    loader.Load("SkillDetail.dat", tables.skills);
    return loader.IsGood();
}

// One range for each run of rows of the same character.
std::vector<VoiceCharacterRange> FindVoiceRanges(const DataTable<CharacterRow>& characters)
{
    std::vector<VoiceCharacterRange> ranges;
    int row = 0;
    for (const CharacterRow& character : characters)
    {
        // A change of character starts a range at this row; otherwise only its end moves on.
        // Characters 3, 3, 5 give {3, 0, 1} and {5, 2, 2}.
        if (ranges.empty() || ranges.back().character != character.character)
            ranges.push_back({character.character, row, row});
        ranges.back().last = row++;
    }
    return ranges;
}

} // namespace

DefinitionError OpenDefinition(CPack& pack, const std::string& systemFile, SystemData& system,
                               DataTable<PackRow>& packs)
{
    if (!OpenSettingsArchive(pack))
        return DefinitionError::NoDefinition;
    if (const DefinitionError error = ReadDefinition(pack, systemFile, system, packs); error != DefinitionError::None)
        return error;

    // Emptied so that the Exists check below is answered by content archives alone. The settings
    // archive has just supplied a definition and would end the loop at the first row.
    pack.Reset();
    for (const PackRow& row : packs)
    {
        if (!pack.Open(row.name + ".pac"))
            pack.OpenFolder(row.name);
        // With rows A, B and C and a definition in B, A and B stay open and C is not tried.
        // Without a match, each row that could be opened stays.
        if (pack.Exists(systemFile))
            break;
    }
    // Reset dropped this archive too; it is opened last so that it stands behind the content
    // archives.
    if (!OpenSettingsArchive(pack))
        return DefinitionError::NoDefinition;
    return ReadDefinition(pack, systemFile, system, packs);
}

bool LoadGameData(const std::string& systemFile)
{
    auto pack = std::make_unique<CPack>();
    SystemData system{};
    GameTables tables;
    if (OpenDefinition(*pack, systemFile, system, tables.packs) != DefinitionError::None)
        return false;
    // Everything on screen is scaled by the base size.
    if (system.baseWidth < 1 || system.baseHeight < 1 || !LoadTables(*pack, system, tables))
        return false;
    // Needs the character rows, so it has to follow LoadTables.
    tables.voiceRanges = FindVoiceRanges(tables.characters);

    // Nothing below returns false, so the four globals change together. The archive held before is
    // released when g_settingsPack takes the new one.
    g_systemData = std::move(system);
    g_gameTables = std::move(tables);
    g_settingsPack = std::move(pack);
    g_systemFile = systemFile;
    return true;
}
