#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

// The tables of the game's content, read once at the start (LoadGameData), read-only afterwards.
//
// Row numbers come from scripts, saves and other tables, so a row is only ever asked for with Find,
// which answers null outside the table; the caller then does what it does for a missing file.
template <class Row>
class CRows
{
public:
    const Row* Find(int row) const
    {
        return row >= 0 && row < Count() ? &m_rows[static_cast<std::size_t>(row)] : nullptr;
    }

    int Count() const { return static_cast<int>(m_rows.size()); }
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }

    void Add(Row row) { m_rows.push_back(std::move(row)); }
    void Clear() { m_rows.clear(); }

private:
    std::vector<Row> m_rows;
};

// An archive with content. Kinds: 0 may be missing, 1 to 3 are asked for until they are there, 3 may
// be a folder; 2 and 3 are not needed to change the settings.
struct PackRow
{
    std::string name;
    std::int32_t kind = 0;
};

// One character in one expression. The rows of a character stand together.
struct CharacterRow
{
    std::int32_t character = 0;
    std::string expression;
    std::string face;  // picture beside the message
    std::string stand; // sprite file
    std::int32_t standAnimation = 0;
    std::int32_t eyes = 0;  // 0 they blink, else the frame that they stay in
    std::int32_t mouth = 0; // layer of the resting mouth; below 0: no lip movement
};

struct StandPositionRow
{
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::uint8_t isExit = 0; // a stand that is moved here leaves
};

// A picture behind everything else.
struct VisualRow
{
    std::int32_t toneRed = 0; // tints the stands of its plane; 255, 255, 255 leaves them alone
    std::int32_t toneGreen = 0;
    std::int32_t toneBlue = 0;
    std::int32_t offsetX = 0;
    std::int32_t offsetY = 0;
    std::int32_t scrollRateX = 0;
    std::int32_t scrollRateY = 0;
    std::int32_t zoomRate = 0; // percent of the screen zoom that it follows
    std::string picture;
    std::string overlay; // may be empty
    std::int32_t overlayX = 0;
    std::int32_t overlayY = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// One row for each character number.
struct VoiceCharacterRow
{
    std::string name;
    std::int32_t color = 0;       // row of the character colours
    std::int32_t voiceSwitch = 0; // the player's switch for this voice; -1 always on
    std::int32_t nameHidden = 0;  // the player learns the name in the story
};

// The rows of one character in the character table.
struct VoiceCharacterRange
{
    int character = 0; // row of the voice characters
    int first = 0;
    int last = 0;
};

struct CharacterColorRow
{
    std::string name;
    std::string unknownName; // until the player knows the name
    std::int32_t red = 0;    // 0 to 15
    std::int32_t green = 0;
    std::int32_t blue = 0;
};

struct EventRow
{
    std::string script;
    std::int32_t marker = 0;
    std::string title;
    std::int32_t value = 0;
    std::int32_t unused[3] = {};
    std::int32_t characters[8] = {}; // rows of the voice characters, -1 none; the first names the picture
};

struct BgmRow
{
    std::string file;
    std::string title;
    std::int32_t loopStart = 0; // sample; below 0: plays once
    std::int32_t volume = 0;    // percent
};

struct MascotRow
{
    std::string name;
    std::string anime;
};

// Pictures of one gallery entry, in the order in which they are looked at. Low 16 bits a visual,
// below 0 empty.
struct PictureListRow
{
    static constexpr std::int32_t NotInThumbnail = 0x40000000;

    std::int32_t pictures[32] = {};
};

struct NumberRow
{
    std::int32_t number = 0;
};

struct NameRow
{
    std::string name;
};

// A button of the system's screens; the row is its id.
struct ButtonRow
{
    std::int32_t kind = 0;
    std::int32_t waitMask = 0;  // wait words and state words in which it takes input
    std::int32_t stateMask = 0;
    std::int32_t setting = 0;   // settings word that it changes, -1 none
    std::int32_t value = 0;     // what it writes; a slider's maximum
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t patterns[3] = {};
    std::string help;
};

// A heroine.
struct CharStatusRow
{
    std::string name;
    std::int32_t maxHp = 0;
    std::int32_t startValues[7] = {};
    std::int32_t growth[7] = {}; // hundredths a level
};

struct EnemyUnitInfoRow
{
    std::int32_t unitGroup = 0;
    std::int32_t iconPattern = 0;
    std::int32_t cpuAlgorithm = 0;
    std::string unitFile; // the model, and the unit's name
    std::int32_t fieldBehaviour = 0;
    std::int32_t drawFlags = 0;
    std::int32_t baseHp = 0;
    std::int32_t hpPerLevel = 0;
    std::int32_t exciteStart = 0;
    std::int32_t stats[2] = {};
};

struct LocationRow
{
    std::string name;
    std::int32_t x = 0; // on the location map
    std::int32_t y = 0;
    std::int32_t levels[5] = {}; // party level that it asks for, by difficulty
};

struct CheckerStageRow
{
    struct Enemy
    {
        std::int32_t kind = 0; // row of the enemies; below 0: none
        std::int32_t count = 0;
    };

    std::string unused;
    std::int32_t typePicture = 0;
    std::string description;
    Enemy enemies[8] = {};
};

// Eight rows for each stage.
struct CheckerResultRankRow
{
    std::int32_t threshold = 0;
    std::int32_t step = 0;
};

// What items are made from. Values grow with the level at which an item is made.
struct ItemDrawing
{
    std::int32_t openSlots = 0; // power-up slots that are open from the start
    std::int32_t rarity = 0;    // 0 to 2
    std::int32_t conversionValue = 0;
    std::int32_t weight = 0; // how often it is found; 0 never
    std::int32_t minLevel = 0;
    std::int32_t maxLevel = 0;
};

struct WeaponRow
{
    std::string name;
    std::int32_t owner = 0;       // heroine
    std::int32_t dressUpItem = 0; // how it looks
    std::int32_t capacity = 0;    // for the costs of the techniques
    std::int32_t commandSlots = 0;
    std::int32_t subSlots = 0;
    std::int32_t effect = 0;
    std::int32_t effectParameter = 0;
    ItemDrawing drawing;
};

// A technique.
struct CommandRow
{
    std::string name;
    std::int32_t category = 0;
    std::int32_t owner = 0; // character number; -1 everybody's
    std::int32_t move = 0;
    std::int32_t cost = 0;
    std::int32_t attack = 0;
    std::int32_t effects[5] = {};
    ItemDrawing drawing;
};

struct CostumeRow
{
    std::string name;
    std::int32_t typeMask = 0; // 1 upper body, 2 lower body, 4 to 0x80 accessories
    std::int32_t dressUpItem = 0;
    std::int32_t toughness = 0;
    std::int32_t extremeness = 0;
    std::int32_t effects[5] = {};
    ItemDrawing drawing;
    std::int32_t unlockValue = 0; // system value that must be set, -1 none
    std::int32_t wearers = 0;     // bit n: heroine n
};

// An effect of an item.
struct SkillDetailRow
{
    std::int32_t lowest = 0;
    std::int32_t highest = 0; // equal to the lowest: it never grows
    std::string text;
};

struct GameTables
{
    // Named by the game's definition.
    CRows<PackRow> packs;
    CRows<CharacterRow> characters;
    CRows<StandPositionRow> standPositions;
    CRows<VisualRow> visuals;
    CRows<VoiceCharacterRow> voiceCharacters;
    CRows<CharacterColorRow> characterColors;
    CRows<EventRow> events;
    CRows<BgmRow> bgms;
    CRows<MascotRow> mascots;
    CRows<PictureListRow> cgGallery;
    CRows<PictureListRow> scenePictures;
    CRows<NumberRow> bgmGallery;
    CRows<NumberRow> sceneGallery;
    CRows<NumberRow> eventGallery;
    CRows<ButtonRow> buttons;
    CRows<NameRow> keyNames; // by key code; a key without a name cannot be chosen

    // Of fixed names.
    CRows<CharStatusRow> charStatus;              // "CharStatus.dat"
    CRows<NumberRow> experience;                  // "Experience.dat"
    CRows<NumberRow> trustExperience;             // "TrustExperience.dat"
    CRows<EnemyUnitInfoRow> enemies;              // "EnemyUnitInfo.dat"
    CRows<LocationRow> locations;                 // "Location.dat"
    CRows<CheckerStageRow> checkerStages;         // "CheckerStage.dat"
    CRows<CheckerResultRankRow> checkerRanks;     // "CheckerResultRank.dat"
    CRows<WeaponRow> weapons;                     // "Weapon.dat"
    CRows<WeaponRow> diraviWeapons;               // "DiraviWeapon.dat"
    CRows<CommandRow> commands;                   // "Command.dat"
    CRows<CommandRow> diraviCommands;             // "DiraviCommand.dat"
    CRows<CostumeRow> costumes;                   // "Costume.dat"
    CRows<SkillDetailRow> skills;                 // "SkillDetail.dat"

    // Made from the others after loading.
    std::vector<VoiceCharacterRange> voiceRanges;
};

extern GameTables g_gameTables;
