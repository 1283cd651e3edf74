#pragma once

#include "game/party/BattleStatistics.h"
#include "game/party/Heroines.h"
#include "game/party/ItemRecords.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

class CFile;

// The seven values of a heroine.
namespace Stat
{
enum : int
{
    Stamina = 0, // hit points, up to 8000; the others go to 100
    Healing = 1,
    Strength = 2,
    Ore = 3,
    Defence = 4,
    Evasion = 5,
    Luck = 6,
    Count = 7,
};
}

struct HeroineStat
{
    std::int32_t bonus;
    std::int32_t costumes; // what her costumes and her weapon add; may be negative
    std::int32_t weapon;
    std::int32_t base;
    std::int32_t growth; // hundredths of a point, of which the base is made

    std::int32_t GetValue() const;
};

// The 21 technique slots.
namespace CommandSlot
{
enum : int
{
    Ground = 0,       // 0 to 5: chain on the ground
    GroundSingle = 6, // 6 and 7
    Air = 8,          // 8 to 13: chain in the air
    AirSingle = 14,   // 14 and 15
    Double = 16,      // 16 and 17
    Ability = 18,     // 18 and 19
    Break = 20,
    Count = 21,
    ChainLength = 6,
};
}

// A weapon opens the places of both chains one by one; the other slots are always open.
bool OpensCommandSlot(const WeaponItem& weapon, int slot);

// A heroine of the party. Item ids, -1 where nothing is equipped.
struct HeroineStatus
{
    static constexpr int kCostumeSlots = 5; // upper body, lower body, three accessories

    std::int32_t level; // 1 to 99
    std::int32_t experience;
    std::int32_t levelExperience; // at which her level began
    std::int32_t nextExperience;  // at which the next one begins
    std::int32_t maxHp;           // the most that any level gives
    std::int32_t hp;              // her hit points when she is well
    std::int32_t currentHp;       // -1 well; may be more than she has in other clothes
    std::int32_t reserveHp;       // that she can regain; -1 none
    std::int32_t weapon;
    std::array<std::int32_t, CommandSlot::Count> commands;
    std::array<std::int32_t, kCostumeSlots> costumes;
    std::array<HeroineStat, Stat::Count> stats;
    std::int32_t libido; // 0 to 3000: the gauge, also her tension progress
    std::uint8_t isMember;
    std::uint8_t unused[3];
    std::int32_t tensionLevel;                               // filled gauges, 0 to 10
    std::int32_t libidoBoosts;                               // 0 to 10
    std::array<std::int32_t, kHeroineCount> trustExperience; // with each of the others
    std::array<std::int32_t, kHeroineCount> trustLevel;

    std::int32_t defenceBonus; // of her costumes, for both defences
    std::int32_t excite;
    std::int32_t exciteBase;
    std::int32_t recovery;

    // What she takes from one battle into the next; -1 nothing.
    struct Assignment
    {
        std::int32_t hp; // as currentHp
        std::int32_t force;
        std::int32_t excite;
    };
    Assignment assignment;
    Assignment savedAssignment;

    int GetHp() const;
    int GetRecoverableHp() const;
};

struct DUNGEONRUNSTATE
{
    std::int32_t startFloor;
    std::int32_t currentFloor;
    std::int32_t floorMoney;  // gained on the current floor
    std::int32_t floorFrames; // spent there
    std::int32_t money;       // gained in the run, like the next ones
    std::int32_t weapons;
    std::int32_t commands;
    std::int32_t costumes;
    std::int32_t suspendedFloor; // a run goes on from here for nothing; 0 none
};

struct DUNGEONTOTALS
{
    std::int32_t starts;
    std::int32_t bestFloor;
    std::int32_t money[2];  // 64 bits, low word first
    std::int32_t mostMoney; // in one run, like the other maxima
    std::int32_t weapons;
    std::int32_t mostWeapons;
    std::int32_t commands;
    std::int32_t mostCommands;
    std::int32_t costumes;
    std::int32_t mostCostumes;

    std::int64_t GetMoney() const { return std::int64_t{money[1]} << 32 | static_cast<std::uint32_t>(money[0]); }
    void AddMoney(std::int32_t amount)
    {
        const std::int64_t sum = GetMoney() + amount;
        money[0] = static_cast<std::int32_t>(sum);
        money[1] = static_cast<std::int32_t>(sum >> 32);
    }
};

// Money gained in fights.
struct MoneyStatistics
{
    std::int64_t total;
    std::int32_t shortTotal; // the same in 32 bits
    std::int32_t running;
    std::int32_t mostRunning;
    std::int32_t unused;
};

// PartyConfig::practiceHpMode.
namespace PracticeHp
{
enum : int
{
    Normal = 0,
    AfterCombo = 1, // refilled when a combo ends, and nobody is knocked out
    WhenDown = 2,   // refilled when the defeated unit lies on the ground; it stands up again
};
}

// What the player keeps from game to game, inside "Save\Config.dat". Places are fixed.
struct PartyConfig
{
    static constexpr int kHelpPages = 67;
    static constexpr int kPracticeRevision = 1;

    enum : int // index of the statistics
    {
        MainBattles = 0,
        Practice = 1,
        Checker = 2,
    };

    std::array<ATTACKRESULT, 4> statistics;

    // Battles.
    std::int32_t effectLines;
    std::int32_t showsDamage; // as numbers over the units
    std::int32_t unused3912;
    std::int32_t screenEffects;
    std::int32_t seChannelLimit;
    std::int32_t switch3924;
    std::int32_t sizes[2];
    std::int32_t value3936;
    std::int32_t miniGauges; // above the units
    std::int32_t options;    // 4: enemies avoid the unit that the player has locked on to

    // Screens.
    std::uint32_t helpSeen[3];     // one bit a page
    std::int32_t itemSortOrder[3]; // by list: weapons, techniques, costumes
    std::int32_t itemSortDescending[3];
    std::int32_t fieldZoom;
    std::int32_t miniMapMode; // 0, 256, 512, 768

    // Online ranking.
    char rankingUserName[32]; // closed by NUL
    char rankingMailAddress[128];

    // The floor that the dungeon-floor challenge has reached.
    std::int32_t diraviFloor;
    std::int32_t diraviMapFrames;

    std::uint8_t unused4160[1524];

    std::int32_t practiceHpMode;
    std::int32_t practiceExciteRefill;
    std::int32_t practiceCpuGuard;
    std::int32_t practiceCpuMode;
    std::int32_t practiceForceStart;
    std::int32_t practiceTarget;
    std::int32_t practiceMap;
    std::int32_t practiceTension;  // as the difficulty for battles
    std::int32_t practiceRevision; // 0: written when the target left for good, and nobody had chosen that

    std::uint8_t unused5720[660];
    std::int32_t battleWords[3];
    std::uint8_t unused6392[168];
    std::int32_t hudToggleState;
    std::uint8_t unused6564[460];

    bool IsHelpSeen(int page) const;
    void SetHelpSeen(int page);
};

static_assert(sizeof(PartyConfig) == 7024);
static_assert(offsetof(PartyConfig, effectLines) == 3904);
static_assert(offsetof(PartyConfig, seChannelLimit) == 3920);
static_assert(offsetof(PartyConfig, practiceHpMode) == 5684);
static_assert(offsetof(PartyConfig, battleWords) == 6380);
static_assert(offsetof(PartyConfig, hudToggleState) == 6560);

// What belongs to one game, inside every save slot. Places are fixed; numbers of rows and heroines are
// -1 for none.
struct PartySave
{
    static constexpr std::int32_t kCountMoney = 0x7FFFFFFF;

    std::int32_t difficulty; // 0 very easy to 4 very hard
    std::int32_t chapter;
    std::int32_t money;                         // enigmatite
    std::int32_t moneyStatistics;               // CountMoney switches them on
    std::array<MoneyStatistics, 2> moneyCounts; // story, dungeon-floor challenge

    std::int32_t location; // row of the locations
    std::int32_t isLocationSelectOpen;
    std::int32_t campStarted;
    std::int32_t freeAction;
    std::int32_t fieldMap;
    std::int32_t column; // where the party stands; also 0x7FFFFFFF for nowhere
    std::int32_t row;
    std::int32_t randomMapFrames;
    std::int32_t randomFloor;
    std::int32_t hideLevelLabels; // of enemies on the field map
    std::int32_t checkerRequests[2];
    std::int32_t sequenceList[3]; // objectives
    std::int32_t nextItemId;
    std::int32_t leaderCharacter; // kept for battles
    std::int32_t partnerCharacter;
    std::int32_t battleLeader; // heroines of the running battle
    std::int32_t battlePartner;
    std::int32_t unused144[20];

    std::array<std::int32_t, 128> hudSwitch; // 4 shown, 8 hidden

    std::array<std::int32_t, kHeroineCount> savedReserveHp; // beside their saved assignments
    std::int32_t unused764[20];
    std::array<DUNGEONRUNSTATE, 2> dungeonRuns; // story, dungeon-floor challenge
    std::array<DUNGEONTOTALS, 2> dungeonTotals;

    // Presents for players of the previous game and owners of add-ons.
    std::int32_t previousGameFound;
    std::int32_t previousGameBonusGiven;
    std::int32_t addOnWeaponsGiven[9];
    std::int32_t addOnAccessoriesGiven;

    std::uint8_t unused1052[716];
    std::int32_t battleSuspended;
    std::uint8_t unused1772[188];
    std::int32_t comboDisplayMode; // 0 off, 1 fixed table, 2 rolling list
    std::int32_t comboDisplayUnlocked;
    std::int32_t damageNumbers;
    std::int32_t chainExtension;
    std::int32_t leader; // heroines
    std::int32_t partner;

    std::array<HeroineStatus, kHeroineCount> heroines;
};

static_assert(offsetof(PartySave, hudSwitch) == 224);
static_assert(offsetof(PartySave, battleSuspended) == 1768);
static_assert(offsetof(PartySave, comboDisplayMode) == 1960);
static_assert(offsetof(PartySave, leader) == 1976);
static_assert(offsetof(PartySave, heroines) == 1984);

// A technique's attack and effects, as battles read them.
struct EquippedCommand
{
    std::int32_t attack;
    std::array<ItemEffect, 5> effects;
};
static_assert(sizeof(EquippedCommand) == 4 * 21);

// The moves of a character's techniques; -1 for an empty slot.
struct EquipmentSet
{
    std::int32_t character;
    std::array<std::int32_t, CommandSlot::Count> moves;
    std::int32_t unused[135];
};
static_assert(sizeof(EquipmentSet) == 628);

// A fighter that the party has defeated, for the screens that count them.
struct DefeatedUnit
{
    std::int32_t unit; // number or kind
    std::int32_t iconPattern;
    std::int32_t value; // -1
};

// The party: who belongs to it, what she can do and carries, and what the player has won.
//
// One global, CBattleCommon::g_battleStatus. Screens and battles read its fields; changes that others
// depend on go through the operations, which keep the derived values right. Heroines outside 0 to 6 are
// ignored by all of them. Main thread only.
class BATTLESTATUS : public PartyConfig, public PartySave
{
public:
    static constexpr int kMaxLevel = 99;
    static constexpr int kMaxMoney = 999999999;
    static constexpr int kMaxExperience = 999999999;
    static constexpr int kMaxTensionLevel = 10;
    static constexpr std::int32_t kClearGauge = -99999;

    BATTLESTATUS();

    // A game from its beginning; what belongs to the player stays.
    void Initialize(bool newGame);
    // At the start of every battle.
    void ResetBattleRecords();

    // Loading answers false, and nothing has changed, when the data are damaged.
    void SaveConfigPart(CFile& file) const;
    bool LoadConfigPart(CFile& file);
    void Save(CFile& file) const;
    bool Load(CFile& file);

    // Anew from level, equipment and its effects.
    void RecalcHeroine(int heroine);
    void RecalcAllHeroines();

    bool IsMember(int heroine) const;

    // Growth. AddExp raises the level as often as the experience allows; each level is worth one
    // AddGrowth, which answers what every stat has gained. SetHeroineLevel does both.
    void SetHeroineLevel(int heroine, int level, bool reset);
    void AddExp(int heroine, int experience);
    std::array<int, Stat::Count> AddGrowth(int heroine);
    static int GetHeroineGaugeMax() { return 3000; }
    int GetTrustExpThreshold(int heroine, int other) const;
    int GetPairAffinity(int leaderHeroine, int partnerHeroine) const; // 0 to 6

    // AllHeroines is allowed; ClearGauge empties the gauge and its count.
    void AddGauge(int heroine, int amount);
    void AddMoney(int unused, int amount);
    // A run through the dungeon keeps count of what was found: an ItemKind. AddMoney counts by itself.
    void CountFoundItem(int kind);

    // How she is. Who has all her hit points, or -1, is well, and stays so when she gets more.
    void SetAssignment(int heroine, int hp, int force, int excite, int recoverableHp = -1);
    void SetHp(int heroine, int hp, int recoverableHp);
    void TransferReserve(int heroine, int amount);
    void SaveAssignments(int heroine); // AllHeroines is allowed, also in the next one
    void RestoreAssignments(int heroine);
    void ClearAssignment(int heroine);

    // Equipment.
    void SetEquipCommand(int heroine, int slot, int itemId);
    void RemoveEquippedCommand(int itemId);
    int GetEquippedCommandCost(int heroine, int weaponId) const; // in the slots that the weapon opens
    int GetWeaponSlotCount(int heroine, bool ground) const;

    // What a technique slot holds: its own number, or -1 when it is empty; and its attack and effects.
    int ResolveEquipSet(int heroine, int slot) const;
    const EquippedCommand& GetEquipSetRecord(int heroine, int set) const;
    const EquipmentSet* FindEquipmentSet(int character) const;
    // For scripts; it lasts until her techniques are computed anew.
    void SetEquipmentMove(int character, int slot, int move);

    // Effects of weapon and costumes, with a slot (-1 none) those of its technique too.
    int GetSkillEffectValue(int heroine, int slot, int effect, int unused = 0) const;
    bool HasSkillEffect(int heroine, int slot, int effect) const;
    bool HasCurrentSkillEffect(int slot, int effect) const;
    const std::vector<ItemEffect>& GetSkills(int heroine) const;
    bool CanUseSpecial(int condition) const;

    // The player's volumes for battles.
    static int GetSeVolume();
    static int GetVoiceVolume();

    // Statistics beside the blocks of PartyConfig, in the same order.
    struct BattleTables
    {
        std::vector<GroupStatistics> groups;
        std::vector<MoveStatistics> moves;
        std::vector<MapStatistics> maps;
    };
    std::array<BattleTables, 3> tables;

    std::vector<DefeatedUnit> battleUnits;   // shown and emptied by quest windows and the floor screen
    std::vector<DefeatedUnit> defeatedUnits; // by unit group

    std::array<std::int32_t, 153> weaponLevels{}; // of the battles' weapon table

    // Grows with every change of techniques, so that a running practice can tell.
    int equipmentChanges = 0;

private:
    struct Equipped
    {
        std::vector<ItemEffect> skills;
        std::array<EquippedCommand, CommandSlot::Count> commands{};
        EquipmentSet set{};
    };

    void SetLevel(int heroine, int level);
    void ResetHeroine(int heroine);
    void RecalcCommands(int heroine);

    std::array<Equipped, kHeroineCount> m_equipped;
};

// What PartyConfig holds for a player without a settings file.
void SetBattleConfigDefaults();

// Experience that ends a level; 2147483647 where no further one is.
int GetExpThreshold(int level);

// 0 very easy to 4 very hard.
int GetGameLevel();
void SetGameLevel(int level);

int GetBattleEffectSetting();

namespace CBattleCommon
{
extern BATTLESTATUS g_battleStatus;
}

inline std::int32_t& g_campStarted = CBattleCommon::g_battleStatus.campStarted;
inline std::int32_t& g_hudToggleState = CBattleCommon::g_battleStatus.hudToggleState;
inline std::array<std::int32_t, 128>& g_hudSwitch = CBattleCommon::g_battleStatus.hudSwitch;
