#pragma once

#include "engine/platform/file/DataTable.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

// The tables of the game's content, read once at the start (LoadGameData), read-only afterwards.
//
// Row numbers come from scripts, saves and other tables, so a row is only ever asked for with Find,
// which answers null outside the table; the caller then does what it does for a missing file.

// Whether an archive with content must be there.
namespace PackKind
{
enum : std::int32_t
{
    Optional = 0,
    Always = 1,
    Story = 2,         // not when the game is only started to change its settings
    StoryOrFolder = 3, // the same, and a folder will do
};
}

struct PackRow
{
    std::string name;
    std::int32_t kind = PackKind::Optional;

    void Fields(auto& columns) { columns(name, kind); }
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

    void Fields(auto& columns) { columns(character, expression, face, stand, standAnimation, eyes, mouth); }
};

struct StandPositionRow
{
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::uint8_t isExit = 0; // a stand that is moved here leaves

    void Fields(auto& columns) { columns(x, y, isExit); }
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

    void Fields(auto& columns)
    {
        columns(toneRed, toneGreen, toneBlue, offsetX, offsetY, scrollRateX, scrollRateY, zoomRate, picture, overlay,
                overlayX, overlayY, width, height);
    }
};

// One row for each character number.
struct VoiceCharacterRow
{
    std::string name;
    std::int32_t color = 0;          // row of the character colours
    std::int32_t voiceSwitch = 0;    // the player's switch for this voice; -1 always on
    std::int32_t nameHidden = 0;     // the player learns the name in the story
    std::int32_t requiredValue = -1; // system value that must be set before she may speak for the system; -1 none

    void Fields(auto& columns) { columns(name, color, voiceSwitch, nameHidden, requiredValue); }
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
    std::int32_t red = 0;    // 0 to 16
    std::int32_t green = 0;
    std::int32_t blue = 0;

    void Fields(auto& columns) { columns(name, unknownName, red, green, blue); }
};

struct EventRow
{
    std::string script;
    std::int32_t marker = 0;
    std::string title;
    std::int32_t value = 0;
    std::array<std::int32_t, 3> unused{};
    std::array<std::int32_t, 8> characters{}; // rows of the voice characters, -1 none; the first names the picture

    void Fields(auto& columns) { columns(script, marker, title, value, unused, characters); }
};

struct BgmRow
{
    std::string file;
    std::string title;
    std::int32_t loopStart = 0; // sample; below 0: plays once
    std::int32_t volume = 0;    // percent

    void Fields(auto& columns) { columns(file, title, loopStart, volume); }
};

struct MascotRow
{
    std::string name;
    std::string anime;
    std::int32_t requiredValue = -1; // system value that must be set; -1 none

    void Fields(auto& columns) { columns(name, anime, requiredValue); }
};

// What the settings menu holds, from its top to its bottom.
struct SettingsTextRow
{
    enum Kind : std::int32_t
    {
        Tab, // a section to which the next tab leads
        Section,
        Entry,
        Preview,
        // An entry for each row of a table. Their buttons are like those that are named here.
        Mascots,
        SystemVoices,
        VoiceSwitches,
        Colors,
    };

    std::int32_t kind = Entry;
    std::int32_t quarters = 0; // of a line
    std::int32_t firstButton = 0;
    std::int32_t lastButton = 0;
    std::int32_t entry = 0; // the changing text in front of the buttons (ConfigEntry); 0 none
    std::int32_t entryWidth = 0;
    std::string text;

    void Fields(auto& columns) { columns(kind, quarters, firstButton, lastButton, entry, entryWidth, text); }
};

// Stands of the character viewer. Rows with equal keys stand together; the keys are animations of the labels.
struct CharacterViewerRow
{
    static constexpr std::int32_t kEnd = -2;

    std::array<std::int32_t, 4> keys{};
    std::string labelSprite;             // names the stands
    std::array<std::int32_t, 64> stands; // rows of the character table up to kEnd; -1 an empty place

    CharacterViewerRow() { stands.fill(kEnd); }
    void Fields(auto& columns) { columns(keys, labelSprite, stands); }
};

// Pictures of one gallery entry, in the order in which they are looked at. Low 16 bits a visual,
// below 0 empty.
struct PictureListRow
{
    static constexpr std::int32_t kNotInThumbnail = 0x40000000;

    std::array<std::int32_t, 32> pictures{};

    void Fields(auto& columns) { columns(pictures); }
};

struct NumberRow
{
    std::int32_t number = 0;

    void Fields(auto& columns) { columns(number); }
};

struct NameRow
{
    std::string name;

    void Fields(auto& columns) { columns(name); }
};

// The row is the key code; a key without a name cannot be chosen.
struct KeyNameRow
{
    std::int32_t code = 0;
    std::string name;

    void Fields(auto& columns) { columns(code, name); }
};

// A button of the system's screens; the row is its id.
struct ButtonRow
{
    std::int32_t kind = 0;
    std::int32_t waitMask = 0; // wait words and state words in which it takes input
    std::int32_t stateMask = 0;
    std::int32_t setting = 0; // settings word that it changes, -1 none
    std::int32_t value = 0;   // what it writes; a slider's maximum
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::array<std::int32_t, 3> patterns{};
    std::string help;

    void Fields(auto& columns) { columns(kind, waitMask, stateMask, setting, value, x, y, width, patterns, help); }
};

// A heroine.
struct CharStatusRow
{
    std::string name;
    std::int32_t maxHp = 0;
    std::array<std::int32_t, 7> startValues{};
    std::array<std::int32_t, 7> growth{}; // hundredths a level

    void Fields(auto& columns) { columns(name, maxHp, startValues, growth); }
};

struct EnemyUnitInfoRow
{
    std::int32_t unitGroup = 0;
    std::int32_t variant = 0; // one column for two: the CPU algorithm in battles, the icon's pattern in menus
    std::string unitFile;     // the model, and the unit's name
    std::int32_t fieldBehaviour = 0;
    std::int32_t drawFlags = 0;
    std::int32_t baseHp = 0;
    std::int32_t hpPerLevel = 0;
    std::int32_t exciteStart = 0;
    std::array<std::int32_t, 2> stats{}; // experience and money

    void Fields(auto& columns)
    {
        columns(unitGroup, variant, unitFile, fieldBehaviour, drawFlags, baseHp, hpPerLevel, exciteStart, stats);
    }
};

struct LocationRow
{
    std::string name;
    std::int32_t x = 0; // on the location map
    std::int32_t y = 0;
    std::array<std::int32_t, 5> levels{}; // party level that it asks for, by difficulty

    void Fields(auto& columns) { columns(name, x, y, levels); }
};

struct CheckerStageRow
{
    struct Enemy
    {
        std::int32_t kind = 0; // row of the enemies; below 0: none
        std::int32_t count = 0;

        void Fields(auto& columns) { columns(kind, count); }
    };

    std::string unused;
    std::int32_t typePicture = 0;
    std::string description;
    std::array<Enemy, 8> enemies{};

    void Fields(auto& columns) { columns(unused, typePicture, description, enemies); }
};

// Eight rows for each stage.
struct CheckerResultRankRow
{
    std::int32_t threshold = 0;
    std::int32_t step = 0;

    void Fields(auto& columns) { columns(threshold, step); }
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

    void Fields(auto& columns) { columns(openSlots, rarity, conversionValue, weight, minLevel, maxLevel); }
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

    void Fields(auto& columns)
    {
        columns(name, owner, dressUpItem, capacity, commandSlots, subSlots, effect, effectParameter, drawing);
    }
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
    std::array<std::int32_t, 5> effects{};
    ItemDrawing drawing;

    void Fields(auto& columns) { columns(name, category, owner, move, cost, attack, effects, drawing); }
};

struct CostumeRow
{
    std::string name;
    std::int32_t typeMask = 0; // 1 upper body, 2 lower body, 4 to 0x80 accessories
    std::int32_t dressUpItem = 0;
    std::int32_t toughness = 0;
    std::int32_t extremeness = 0;
    std::array<std::int32_t, 5> effects{};
    ItemDrawing drawing;
    std::int32_t unlockValue = 0; // system value that must be set, -1 none
    std::int32_t wearers = 0;     // bit n: heroine n

    void Fields(auto& columns)
    {
        columns(name, typeMask, dressUpItem, toughness, extremeness, effects, drawing, unlockValue, wearers);
    }
};

// An effect of an item.
struct SkillDetailRow
{
    std::int32_t lowest = 0;
    std::int32_t highest = 0; // equal to the lowest: it never grows
    std::string text;

    void Fields(auto& columns) { columns(lowest, highest, text); }
};

struct GameTables
{
    // Named by the game's definition.
    DataTable<PackRow> packs;
    DataTable<CharacterRow> characters;
    DataTable<StandPositionRow> standPositions;
    DataTable<VisualRow> visuals;
    DataTable<VoiceCharacterRow> voiceCharacters;
    DataTable<CharacterColorRow> characterColors;
    DataTable<EventRow> events;
    DataTable<BgmRow> bgms;
    DataTable<MascotRow> mascots;
    DataTable<PictureListRow> cgGallery;
    DataTable<PictureListRow> scenePictures;
    DataTable<NumberRow> bgmGallery;
    DataTable<NumberRow> sceneGallery;
    DataTable<NumberRow> eventGallery;
    DataTable<ButtonRow> buttons;
    DataTable<KeyNameRow> keyNames;
    DataTable<SettingsTextRow> settingsTexts;

    // Of fixed names.
    DataTable<CharStatusRow> charStatus;          // "CharStatus.dat"
    DataTable<NumberRow> experience;              // "Experience.dat"
    DataTable<NumberRow> trustExperience;         // "TrustExperience.dat"
    DataTable<EnemyUnitInfoRow> enemies;          // "EnemyUnitInfo.dat"
    DataTable<LocationRow> locations;             // "Location.dat"
    DataTable<CheckerStageRow> checkerStages;     // "CheckerStage.dat"
    DataTable<CheckerResultRankRow> checkerRanks; // "CheckerResultRank.dat"
    DataTable<WeaponRow> weapons;                 // "Weapon.dat"
    DataTable<WeaponRow> diraviWeapons;           // "DiraviWeapon.dat"
    DataTable<CommandRow> commands;               // "Command.dat"
    DataTable<CommandRow> diraviCommands;         // "DiraviCommand.dat"
    DataTable<CostumeRow> costumes;               // "Costume.dat"
    DataTable<SkillDetailRow> skills;             // "SkillDetail.dat"

    // Made from the others after loading.
    std::vector<VoiceCharacterRange> voiceRanges;
};

extern GameTables g_gameTables;

// A row that a script asks for; null, and a note for the engineer, without it.
const EnemyUnitInfoRow* FindEnemy(int row);
