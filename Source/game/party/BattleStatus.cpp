/*
 * Keeps the party's lasting state: levels, stats, hit points, equipment, money, dungeon counts and
 * battle settings. The object has a configuration part and a save part, which are stored, checked
 * and reset separately. Stats, skills and moves are derived from growth and equipped items by
 * RecalcHeroine, so whoever changes those inputs has to run it before reading the results. Most
 * numbers use -1 for nobody, nothing or full hit points, since 0 is a valid heroine.
 */
#include "game/party/BattleStatus.h"

#include "engine/platform/file/File.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/Money.h"
#include "game/party/PartyRoles.h"
#include "game/party/SkillEffect.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/FieldRows.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateMap.h"

#include <algorithm>
#include <limits>

namespace CBattleCommon
{
BATTLESTATUS g_battleStatus;
// Stands behind g_battleStatus because globals of one source file are constructed in the order of
// their definition.
const GlobalState kState(g_battleStatus);
}

namespace
{

constexpr int kNoFurtherLevel = std::numeric_limits<std::int32_t>::max();
constexpr int kFirstStatEffect = 10; // effects 10 to 16 raise the seven stats
constexpr int kDefaultDifficulty = 2;
constexpr int kExciteBase = 40;

// The battle display shows these parts from the start; the battles themselves switch the others.
constexpr int kFirstShownHudSwitches = 19;
constexpr int kToggledHudSwitches[] = {36, 43, 50, 59};
constexpr int kHudShown = 4;

// Story flags that allow the partner's special action, by heroine 1 to 6.
constexpr int kFirstSpecialFlag = 262;

int SumEffects(std::span<const ItemEffect> effects, int id)
{
    // Equal effects add up: levels 2 and 3 of the same id give 5, and an id that does not occur
    // gives 0.
    int sum = 0;
    for (const ItemEffect& effect : effects)
        sum += effect.id == id ? effect.level : 0;
    return sum;
}

bool HasEffect(std::span<const ItemEffect> effects, int id)
{
    // Asks for presence alone, so an effect of level 0 counts here although SumEffects gives 0 for
    // it.
    return std::ranges::any_of(effects, [id](const ItemEffect& effect) { return effect.id == id; });
}

void AppendEffects(std::vector<ItemEffect>& skills, std::span<const ItemEffect> effects)
{
    // Entries with an id of 0 or less are empty places and are left out.
    std::ranges::copy_if(effects, std::back_inserter(skills), [](const ItemEffect& effect) { return effect.id > 0; });
}

void ClampTo(std::int32_t& value, std::int32_t lowest, std::int32_t highest)
{
    value = std::clamp(value, lowest, highest);
}

std::int32_t AddUpTo(std::int32_t count, std::int32_t amount)
{
    // Added in 64 bits, since the sum could overflow before it is compared. Just the upper end is
    // bounded.
    return static_cast<std::int32_t>(
        std::min<std::int64_t>(std::int64_t{count} + amount, std::numeric_limits<std::int32_t>::max()));
}

// Calls `action` for one heroine, or for all of them.
void ForHeroines(int heroine, auto action)
{
    // A number that is neither a heroine nor kAllHeroines matches no index, so nothing is called
    // and callers need no check of their own.
    for (int i = 0; i < kHeroineCount; ++i)
    {
        if (heroine == i || heroine == kAllHeroines)
            action(i);
    }
}

void CheckHeroine(HeroineStatus& heroine)
{
    ClampTo(heroine.level, 1, BATTLESTATUS::kMaxLevel);
    ClampTo(heroine.experience, 0, BATTLESTATUS::kMaxExperience);
    ClampTo(heroine.libido, 0, BATTLESTATUS::GetHeroineGaugeMax());
    ClampTo(heroine.tensionLevel, 0, BATTLESTATUS::kMaxTensionLevel);
    ClampTo(heroine.libidoBoosts, 0, BATTLESTATUS::kMaxTensionLevel);
    // Trust has no upper bound here; its readers cap it or look it up in a table that may have no
    // row.
    for (std::int32_t& level : heroine.trustLevel)
        level = std::max(level, 0);
}

// Numbers of a save index tables and texts, so none is taken as it comes.
void CheckSave(PartySave& save)
{
    ClampTo(save.difficulty, 0, 4);
    ClampTo(save.money, -BATTLESTATUS::kMaxMoney, BATTLESTATUS::kMaxMoney);
    save.nextItemId = std::max(save.nextItemId, 1);
    for (std::int32_t* heroine : {&save.leader, &save.partner, &save.battleLeader, &save.battlePartner})
    {
        // Other code takes these as array indices after testing for a heroine, so every number
        // that is none becomes -1.
        if (!IsHeroine(*heroine))
            *heroine = -1;
    }
    for (HeroineStatus& heroine : save.heroines)
        CheckHeroine(heroine);
}

void SetPracticeDefaults(PartyConfig& config)
{
    config.practiceHpMode = PracticeHp::WhenDown;
    // Marks the defaults as applied, so that LoadConfigPart does not overwrite the player's later
    // choices again.
    config.practiceRevision = PartyConfig::kPracticeRevision;
}

void CheckConfig(PartyConfig& config)
{
    // The texts come from a file as raw bytes and may fill their arrays to the end, so the
    // terminator is forced.
    config.rankingUserName[sizeof config.rankingUserName - 1] = '\0';
    config.rankingMailAddress[sizeof config.rankingMailAddress - 1] = '\0';
    ClampTo(config.seChannelLimit, 1, 256);
    ClampTo(config.fieldZoom, 64, 1024);
    // Keeps the bits 256 and 512 and drops the others: 257 becomes 256.
    config.miniMapMode &= 768;
    ClampTo(config.practiceHpMode, 0, 2);
    ClampTo(config.practiceExciteRefill, 0, 1);
    ClampTo(config.practiceCpuGuard, 0, 2);
    ClampTo(config.practiceCpuMode, 0, 3);
    ClampTo(config.practiceForceStart, 0, 1);
    ClampTo(config.practiceTension, 0, 4);
}

template <class Record>
bool ReadRecords(CFile& file, std::vector<Record>& records)
{
    // Reads what WriteRecords wrote, the count first. The one query at the end covers both reads.
    records = file.ReadArray<Record>(file.ReadCount(sizeof(Record)));
    return !file.HasFailed();
}

template <class Record>
void WriteRecords(CFile& file, const std::vector<Record>& records)
{
    // A 32-bit count, then the records as they lie in memory. Their layout is therefore the file
    // format, and a changed field makes older files unreadable.
    file.WriteDword(static_cast<std::uint32_t>(records.size()));
    file.Write(records.data(), static_cast<std::uint32_t>(records.size() * sizeof(Record)));
}

void ChangeMoney(PartySave& party, int amount)
{
    // The sum is made in 64 bits and kept from 0 to kMaxMoney: 100 with an amount of -300 gives 0.
    party.money = static_cast<std::int32_t>(
        std::clamp<std::int64_t>(std::int64_t{party.money} + amount, 0, BATTLESTATUS::kMaxMoney));
}

// Which of the two runs a gain counts for; -1 in the story outside its dungeon.
int FindRunKind(const PartySave& party)
{
    // The result is also the index into dungeonRuns and dungeonTotals, so callers must test for -1
    // first.
    if (g_gameMode == GameMode::Diravi)
        return GameMode::Diravi;
    return party.fieldMap == FieldMapNo::Random ? GameMode::Story : -1;
}

} // namespace

// The weapon limits just the two chains. Slots below GroundSingle are open up to commandSlots, and
// those from Air up to AirSingle are counted from Air and open up to subSlots. All others are open
// with every weapon. In the ground chain, commandSlots of 3 opens slots 0 to 2.
bool OpensCommandSlot(const WeaponItem& weapon, int slot)
{
    if (slot < CommandSlot::GroundSingle)
        return slot < weapon.commandSlots;
    if (slot >= CommandSlot::Air && slot < CommandSlot::AirSingle)
        return slot - CommandSlot::Air < weapon.subSlots;
    return true;
}

std::int32_t HeroineStat::GetValue() const
{
    // Gains are summed first and held at 0 or more, then the losses of costumes and weapon come
    // off, so the result can be negative. Base 50, costumes -10, bonus 5 and weapon 20 give 75 -
    // 10 = 65; base 5, bonus -20 and weapon -3 give 0 - 3 = -3.
    const std::int32_t raised = std::max(std::max(base, 0) + std::max(costumes, 0) + bonus + std::max(weapon, 0), 0);
    return raised + std::min(costumes, 0) + std::min(weapon, 0);
}

int HeroineStatus::GetHp() const
{
    // A negative currentHp means full. With hp 120, the values -1 and 150 both give 120, and 80
    // gives 80.
    return currentHp < 0 ? hp : std::min(currentHp, hp);
}

int HeroineStatus::GetRecoverableHp() const
{
    // No more than what is missing can come back: with hp 100, 70 left and a reserve of 50 the
    // result is 30. A reserve of -1 counts as 0.
    return std::clamp(reserveHp, 0, std::max(hp - GetHp(), 0));
}

bool PartyConfig::IsHelpSeen(int page) const
{
    // One bit for each page, 32 to a word: page 37 is bit 5 of word 1. A page out of range counts
    // as not seen.
    return page >= 0 && page < kHelpPages && (helpSeen[page / 32] >> page % 32 & 1) != 0;
}

void PartyConfig::SetHelpSeen(int page)
{
    if (page >= 0 && page < kHelpPages)
        helpSeen[page / 32] |= 1u << page % 32;
}

BATTLESTATUS::BATTLESTATUS() : PartyConfig{}, PartySave{} {}

// Starts a new game. It replaces the save part and leaves the stored battle tables alone;
// previousGameFound is carried over because it outlives a single game.
void BATTLESTATUS::Initialize(bool)
{
    const std::int32_t previousGame = previousGameFound;
    static_cast<PartySave&>(*this) = {};
    previousGameFound = previousGame;

    difficulty = kDefaultDifficulty;
    nextItemId = 1;
    // These need -1 for none, as the zeros from the reset above would name a real heroine or
    // place.
    for (std::int32_t* none : {&location, &fieldMap, &column, &row, &partner, &battleLeader, &battlePartner,
                               &leaderCharacter, &partnerCharacter})
        *none = -1;
    std::ranges::fill(sequenceList, -1);

    std::fill_n(hudSwitch.begin(), kFirstShownHudSwitches, kHudShown);
    for (const int part : kToggledHudSwitches)
        hudSwitch[part] = kHudShown;
    hudToggleState = 1;

    battleUnits.clear();
    defeatedUnits.clear();
    leader = 0;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        ResetHeroine(heroine);
    // Has to follow the loop, because ResetHeroine clears the membership as well.
    heroines[leader].isMember = 1;
    RecalcAllHeroines();
}

// Keeps the level and its two experience bounds together. Level 5 begins at the threshold of level
// 4 and ends at its own; level 1 begins at 0. The heroine must be a valid index, which is not
// checked here.
void BATTLESTATUS::SetLevel(int heroine, int level)
{
    HeroineStatus& status = heroines[heroine];
    status.level = level;
    status.levelExperience = level > 1 ? GetExpThreshold(level - 1) : 0;
    status.nextExperience = GetExpThreshold(level);
}

void BATTLESTATUS::ResetHeroine(int heroine)
{
    HeroineStatus& status = heroines[heroine];
    status = {};
    // The other heroines' trust in her goes too, while her own went with the assignment above.
    for (HeroineStatus& other : heroines)
        other.trustLevel[heroine] = other.trustExperience[heroine] = 0;
    SetLevel(heroine, 1);
    // -1 stands for full hit points, no reserve and empty equipment places.
    status.currentHp = -1;
    status.reserveHp = -1;
    status.weapon = -1;
    status.commands.fill(-1);
    status.costumes.fill(-1);
    status.assignment = {-1, -1, -1};
    status.savedAssignment = status.assignment;
    if (const CharStatusRow* row = g_gameTables.charStatus.Find(heroine))
    {
        status.maxHp = row->maxHp;
        // Growth is counted in hundredths, so a start value of 12 is stored as 1200. The stat
        // itself appears when RecalcHeroine divides it again.
        for (int stat = 0; stat < Stat::Count; ++stat)
            status.stats[stat].growth = row->startValues[stat] * 100;
    }
}

void BATTLESTATUS::ResetBattleRecords()
{
    defeatedUnits.clear();
}

void BATTLESTATUS::SaveConfigPart(CFile& file) const
{
    // Written as one block of memory, followed by groups, moves and maps of each table.
    // LoadConfigPart relies on the same layout and order.
    file.WriteCompressed(static_cast<const PartyConfig*>(this), sizeof(PartyConfig));
    for (const BattleTables& table : tables)
    {
        WriteRecords(file, table.groups);
        WriteRecords(file, table.moves);
        WriteRecords(file, table.maps);
    }
}

bool BATTLESTATUS::LoadConfigPart(CFile& file)
{
    // Everything is read into local copies and taken over at the end, so a file that breaks off
    // leaves the current settings untouched.
    PartyConfig config = *this;
    std::array<BattleTables, 3> read;
    if (!file.ReadCompressed(&config, sizeof config))
        return false;
    for (BattleTables& table : read)
    {
        if (!ReadRecords(file, table.groups) || !ReadRecords(file, table.moves) || !ReadRecords(file, table.maps))
            return false;
    }
    // Settings of an older revision get the practice defaults once, before the ranges are checked.
    if (config.practiceRevision < kPracticeRevision)
        SetPracticeDefaults(config);
    CheckConfig(config);

    static_cast<PartyConfig&>(*this) = config;
    tables = std::move(read);
    return true;
}

void BATTLESTATUS::Save(CFile& file) const
{
    file.WriteCompressed(static_cast<const PartySave*>(this), sizeof(PartySave));
    WriteRecords(file, battleUnits);
    WriteRecords(file, defeatedUnits);
}

bool BATTLESTATUS::Load(CFile& file)
{
    // As with the settings, the live state changes only after all three parts have been read. The
    // skills and moves in m_equipped are not read here; RecalcAllHeroines derives them again.
    PartySave save{};
    std::vector<DefeatedUnit> readBattleUnits;
    std::vector<DefeatedUnit> readDefeatedUnits;
    if (!file.ReadCompressed(&save, sizeof save) || !ReadRecords(file, readBattleUnits) ||
        !ReadRecords(file, readDefeatedUnits))
        return false;
    CheckSave(save);

    save.previousGameFound |= previousGameFound; // since the save was made
    static_cast<PartySave&>(*this) = save;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        // The experience bounds are taken from the current table and not from the save, so they
        // fit the checked level.
        SetLevel(heroine, heroines[heroine].level);
        // Earlier versions kept her hit points only in the assignment.
        if (const auto [hp, force, excite] = heroines[heroine].assignment; heroines[heroine].currentHp < 0)
            SetAssignment(heroine, hp, force, excite);
    }
    battleUnits = std::move(readBattleUnits);
    defeatedUnits = std::move(readDefeatedUnits);
    return true;
}

// Derives everything that depends on growth, weapon and costumes. Each value is set afresh, so
// calling it repeatedly does no harm. The stat's bonus is left as it is.
void BATTLESTATUS::RecalcHeroine(int heroine)
{
    if (!IsHeroine(heroine))
        return;
    const ITEMSTORAGE& storage = GetItemStorage();
    HeroineStatus& status = heroines[heroine];
    const WeaponItem& weapon = storage.FindWeapon(status.weapon);

    std::vector<ItemEffect> costumeEffects;
    // Summed up in the loop below, so both must start from 0 or every call would add the costumes
    // again.
    status.defenceBonus = 0;
    status.excite = 0;
    for (const int id : status.costumes)
    {
        const CostumeItem& costume = storage.FindCostume(id);
        status.defenceBonus += costume.toughness;
        status.excite += costume.extremeness;
        AppendEffects(costumeEffects, costume.effects);
    }
    for (int stat = 0; stat < Stat::Count; ++stat)
    {
        HeroineStat& value = status.stats[stat];
        // Whole points only; the rest stays in growth and counts later. A growth of 1275 gives 12,
        // and 25 more give 13.
        value.base = value.growth / 100;
        value.costumes = SumEffects(costumeEffects, kFirstStatEffect + stat);
        value.weapon = SumEffects(weapon.effects, kFirstStatEffect + stat);
    }

    // Just the maximum changes here. A currentHp above it is cut by GetHp, and -1 goes on meaning
    // full.
    status.hp = status.stats[Stat::Stamina].GetValue();
    status.exciteBase = kExciteBase;
    status.recovery = status.stats[Stat::Healing].GetValue();

    std::vector<ItemEffect>& skills = m_equipped[heroine].skills;
    // The stat effects stay in this list too, so queries for skills find them beside the others.
    skills.clear();
    AppendEffects(skills, weapon.effects);
    AppendEffects(skills, costumeEffects);
    RecalcCommands(heroine);
}

void BATTLESTATUS::RecalcAllHeroines()
{
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        RecalcHeroine(heroine);
}

void BATTLESTATUS::RecalcCommands(int heroine)
{
    Equipped& equipped = m_equipped[heroine];
    equipped.set.character = CharNoFromHeroineIndex(heroine);
    for (int slot = 0; slot < CommandSlot::Count; ++slot)
    {
        const CommandItem& command = GetItemStorage().FindCommand(heroines[heroine].commands[slot]);
        // An empty slot yields an item with id 0, which has no row and gets the move -1.
        const CommandRow* row = command.id != 0 ? GetCommandData(command.row) : nullptr;
        equipped.commands[slot] = {command.attack, command.effects};
        equipped.set.moves[slot] = row ? row->move : -1;
    }
}

bool BATTLESTATUS::IsMember(int heroine) const
{
    constexpr int kUroJoined = 237; // story flag without which heroine 6 only visits
    if (!IsHeroine(heroine))
        return false;
    // In this mode the party consists of heroine 0 alone, whatever the save says about the others.
    if (g_gameMode == GameMode::Diravi)
        return heroine == 0;
    return heroines[heroine].isMember != 0 && (heroine != 6 || GetScriptFlag(kUroJoined) >= 1);
}

// Without `reset` a level can only rise, and a lower one changes nothing but the derived values.
// With it she falls back to level 1 and grows anew: going from 8 to 5 means four steps of growth.
// Membership and equipment survive that, but trust, hit points and gauges do not.
void BATTLESTATUS::SetHeroineLevel(int heroine, int level, bool reset)
{
    if (!IsHeroine(heroine))
        return;
    HeroineStatus& status = heroines[heroine];
    if (reset)
    {
        // A copy, not a reference, since ResetHeroine empties the same record.
        const HeroineStatus old = status;
        ResetHeroine(heroine);
        status.isMember = old.isMember;
        status.weapon = old.weapon;
        status.commands = old.commands;
        status.costumes = old.costumes;
    }
    // One level at a time, because each has to add its share of growth.
    while (status.level < std::min(level, kMaxLevel))
    {
        SetLevel(heroine, status.level + 1);
        AddGrowth(heroine);
    }
    // Experience below the start of the reached level is lifted to it; anything beyond is kept.
    status.experience = std::clamp(status.experience, status.levelExperience, kMaxExperience);
    RecalcHeroine(heroine);
}

void BATTLESTATUS::AddExp(int heroine, int experience)
{
    if (!IsHeroine(heroine))
        return;
    HeroineStatus& status = heroines[heroine];
    status.experience = static_cast<std::int32_t>(
        std::clamp<std::int64_t>(std::int64_t{status.experience} + experience, 0, kMaxExperience));
    // One gain can pass several levels: with thresholds of 100 and 130, going from 90 to 140
    // passes both. Losing experience does not lower the level. The stats do not grow here;
    // AddGrowth does that.
    while (status.level < kMaxLevel && status.experience >= status.nextExperience)
        SetLevel(heroine, status.level + 1);
}

// Adds one level's growth and returns how far each stat really rose, equipment included. With no
// equipment effects, growth 4090 plus 275 is 4365, so the stat goes from 40 to 43 and the gain is
// 3.
std::array<int, Stat::Count> BATTLESTATUS::AddGrowth(int heroine)
{
    std::array<int, Stat::Count> gains{};
    const CharStatusRow* row = g_gameTables.charStatus.Find(heroine);
    if (!IsHeroine(heroine) || !row)
        return gains;
    std::array<HeroineStat, Stat::Count>& stats = heroines[heroine].stats;
    // The old values go in negated and the new ones are added after the recalculation, so what
    // remains is the difference.
    for (int stat = 0; stat < Stat::Count; ++stat)
        gains[stat] = -stats[stat].GetValue();
    for (int stat = 0; stat < Stat::Count; ++stat)
        stats[stat].growth += row->growth[stat];
    RecalcHeroine(heroine);
    for (int stat = 0; stat < Stat::Count; ++stat)
        gains[stat] += stats[stat].GetValue();
    return gains;
}

int BATTLESTATUS::GetTrustExpThreshold(int heroine, int other) const
{
    if (!IsHeroine(heroine) || !IsHeroine(other))
        return kNoFurtherLevel;
    // Trust has a direction: this is the step of `heroine` towards `other`, which can differ from
    // the reverse. A level without a row has no further step.
    const NumberRow* row = g_gameTables.trustExperience.Find(heroines[heroine].trustLevel[other]);
    return row ? row->number : kNoFurtherLevel;
}

int BATTLESTATUS::GetPairAffinity(int leaderHeroine, int partnerHeroine) const
{
    if (!IsHeroine(leaderHeroine) || !IsHeroine(partnerHeroine))
        return 0;
    // Counts the leader's trust in the partner and not the reverse. It ends at 6, and
    // CanUseSpecial asks for more than 2 or more than 5.
    return std::min(heroines[leaderHeroine].trustLevel[partnerHeroine], 6);
}

void BATTLESTATUS::AddGauge(int heroine, int amount)
{
    ForHeroines(heroine, [this, amount](int i) {
        HeroineStatus& status = heroines[i];
        // A marker and not an amount, so it has to be caught before the addition.
        if (amount == kClearGauge)
        {
            status.libido = 0;
            status.tensionLevel = 0;
            return;
        }
        // 64 bits keep a large amount from overflowing, and a loss stops at 0 without lowering the
        // tension level.
        std::int64_t gauge = std::max<std::int64_t>(std::int64_t{status.libido} + amount, 0);
        // Each full gauge buys one tension level. If the maximum were 100, a gauge of 80 plus 150
        // would give two levels and leave 30. On reaching the highest level the rest is dropped,
        // which also ends the loop. The maximum must be above 0, or the loop would not end.
        while (gauge >= GetHeroineGaugeMax())
        {
            status.tensionLevel = std::min(status.tensionLevel + 1, kMaxTensionLevel);
            gauge = status.tensionLevel == kMaxTensionLevel ? 0 : gauge - GetHeroineGaugeMax();
        }
        status.libido = static_cast<std::int32_t>(gauge);
    });
}

void ReceiveMoney(int amount)
{
    // Changes the purse alone; AddMoney also counts a gain for the dungeon run.
    ChangeMoney(CBattleCommon::g_battleStatus, amount);
}

void BATTLESTATUS::AddMoney(int, int amount)
{
    ChangeMoney(*this, amount);
    const int runKind = FindRunKind(*this);
    // Spending is not taken off the run's counts, so they show what was found and not what is
    // left.
    if (runKind < 0 || amount <= 0)
        return;
    DUNGEONRUNSTATE& run = dungeonRuns[runKind];
    DUNGEONTOTALS& totals = dungeonTotals[runKind];
    run.floorMoney = AddUpTo(run.floorMoney, amount);
    run.money = AddUpTo(run.money, amount);
    // Compared after the run has grown, so that the current run can set the record itself.
    totals.mostMoney = std::max(totals.mostMoney, run.money);
    totals.AddMoney(amount);
}

void BATTLESTATUS::CountFoundItem(int kind)
{
    // Each row ties the three counters of one kind together: 0 weapons, 1 commands, 2 costumes.
    // `kind` is used as the index without a check and must be one of these.
    constexpr struct
    {
        std::int32_t DUNGEONRUNSTATE::*inRun;
        std::int32_t DUNGEONTOTALS::*inAll;
        std::int32_t DUNGEONTOTALS::*mostInRun;
    } Counts[] = {
        {&DUNGEONRUNSTATE::weapons, &DUNGEONTOTALS::weapons, &DUNGEONTOTALS::mostWeapons},
        {&DUNGEONRUNSTATE::commands, &DUNGEONTOTALS::commands, &DUNGEONTOTALS::mostCommands},
        {&DUNGEONRUNSTATE::costumes, &DUNGEONTOTALS::costumes, &DUNGEONTOTALS::mostCostumes},
    };
    const int runKind = FindRunKind(*this);
    if (runKind < 0)
        return;
    const auto& count = Counts[kind];
    DUNGEONTOTALS& totals = dungeonTotals[runKind];
    // Increased before it is read, so the record below sees the new find: the second weapon of a
    // run compares 2 with the record.
    const int inRun = ++(dungeonRuns[runKind].*count.inRun);
    ++(totals.*count.inAll);
    totals.*count.mostInRun = std::max(totals.*count.mostInRun, inRun);
}

void BATTLESTATUS::SetAssignment(int heroine, int hp, int force, int excite, int recoverableHp)
{
    if (!IsHeroine(heroine))
        return;
    HeroineStatus& status = heroines[heroine];
    // Full hit points are stored as -1 and not as a number, so she stays full when her maximum
    // rises later. With hp 100, a value of 120 becomes -1 and drops the reserve, while 60 with 20
    // recoverable is kept as given.
    const bool isWell = hp < 0 || hp >= status.hp;
    status.currentHp = isWell ? -1 : hp;
    status.reserveHp = isWell || recoverableHp <= 0 ? -1 : recoverableHp;
    status.assignment = {status.currentHp, force, excite};
}

void BATTLESTATUS::SetHp(int heroine, int hp, int recoverableHp)
{
    if (IsHeroine(heroine))
        SetAssignment(heroine, hp, heroines[heroine].assignment.force, heroines[heroine].assignment.excite,
                      recoverableHp);
}

void BATTLESTATUS::TransferReserve(int heroine, int amount)
{
    if (!IsHeroine(heroine))
        return;
    const HeroineStatus& status = heroines[heroine];
    // With hp 100, 70 left and a reserve of 40, an amount of 20 gives 90 and leaves 20. An amount
    // of 50 moves just the 30 that are missing; she is then full, and SetAssignment drops the
    // remaining 10. Amounts of 0 or less do nothing.
    if (const int moved = std::min(amount, status.GetRecoverableHp()); moved > 0)
        SetHp(heroine, status.GetHp() + moved, status.reserveHp - moved);
}

void BATTLESTATUS::SaveAssignments(int heroine)
{
    ForHeroines(heroine, [this](int i) {
        heroines[i].savedAssignment = heroines[i].assignment;
        // The reserve is no part of the assignment and needs its own place to be restored.
        savedReserveHp[i] = heroines[i].reserveHp;
    });
}

void BATTLESTATUS::RestoreAssignments(int heroine)
{
    ForHeroines(heroine, [this](int i) {
        const auto [hp, force, excite] = heroines[i].savedAssignment;
        // Goes through SetAssignment, so the saved hit points are measured against today's maximum
        // and may now count as full.
        SetAssignment(i, hp, force, excite, savedReserveHp[i]);
    });
}

void BATTLESTATUS::ClearAssignment(int heroine)
{
    SetAssignment(heroine, -1, -1, -1);
}

void BATTLESTATUS::SetEquipCommand(int heroine, int slot, int itemId)
{
    if (!IsHeroine(heroine) || slot < 0 || slot >= CommandSlot::Count)
        return;
    heroines[heroine].commands[slot] = itemId > 0 ? itemId : -1;
    GetItemStorage().ClearNewFlag(itemId);
    // Commands do not enter the stats, so the rest of the heroine need not be derived again.
    RecalcCommands(heroine);
    ++equipmentChanges;
}

void BATTLESTATUS::RemoveEquippedCommand(int itemId)
{
    // Numbers from 0 down are not items; -1 is what marks an empty slot.
    if (itemId <= 0)
        return;
    for (HeroineStatus& status : heroines)
        std::ranges::replace(status.commands, itemId, -1);
    RecalcAllHeroines();
    ++equipmentChanges;
}

// Works out the cost as it would be with the given weapon, which need not be the one she carries.
// Commands in slots that this weapon closes stay equipped but cost nothing.
int BATTLESTATUS::GetEquippedCommandCost(int heroine, int weaponId) const
{
    if (!IsHeroine(heroine))
        return 0;
    const ITEMSTORAGE& storage = GetItemStorage();
    const WeaponItem& weapon = GetItemAccess().FindWeapon(weaponId, ItemPlace::Either);
    int cost = 0;
    for (int slot = 0; slot < CommandSlot::Count; ++slot)
    {
        if (OpensCommandSlot(weapon, slot))
            cost += storage.FindCommand(heroines[heroine].commands[slot]).cost;
    }
    return cost;
}

int BATTLESTATUS::GetWeaponSlotCount(int heroine, bool ground) const
{
    // Without a heroine there is no weapon to limit the chain, so its full length is returned.
    if (!IsHeroine(heroine))
        return CommandSlot::ChainLength;
    const WeaponItem& weapon = GetItemStorage().FindWeapon(heroines[heroine].weapon);
    return std::clamp(ground ? weapon.commandSlots : weapon.subSlots, 0, int{CommandSlot::ChainLength});
}

int BATTLESTATUS::ResolveEquipSet(int heroine, int slot) const
{
    // The number of a set is that of its slot; -1 says that nothing is equipped there.
    const bool isEmpty =
        !IsHeroine(heroine) || slot < 0 || slot >= CommandSlot::Count || heroines[heroine].commands[slot] < 0;
    return isEmpty ? -1 : slot;
}

const EquippedCommand& BATTLESTATUS::GetEquipSetRecord(int heroine, int set) const
{
    // Static, because a reference to it is returned and has to outlive the call.
    static constexpr EquippedCommand none{};
    return IsHeroine(heroine) && set >= 0 && set < CommandSlot::Count ? m_equipped[heroine].commands[set] : none;
}

const EquipmentSet* BATTLESTATUS::FindEquipmentSet(int character) const
{
    const int heroine = HeroineIndexFromCharNo(character);
    return heroine < 0 ? nullptr : &m_equipped[heroine].set;
}

void BATTLESTATUS::SetEquipmentMove(int character, int slot, int move)
{
    const int heroine = HeroineIndexFromCharNo(character);
    // Changes the derived move and not the equipped item, so the next RecalcCommands puts the
    // item's move back.
    if (heroine >= 0 && slot >= 0 && slot < CommandSlot::Count)
        m_equipped[heroine].set.moves[slot] = move;
}

int BATTLESTATUS::GetSkillEffectValue(int heroine, int slot, int effect, int) const
{
    // Weapon and costume effects hold for every slot, the command's own effects for its slot
    // alone. A slot out of range adds nothing.
    return SumEffects(GetSkills(heroine), effect) + SumEffects(GetEquipSetRecord(heroine, slot).effects, effect);
}

bool BATTLESTATUS::HasSkillEffect(int heroine, int slot, int effect) const
{
    return HasEffect(GetSkills(heroine), effect) || HasEffect(GetEquipSetRecord(heroine, slot).effects, effect);
}

bool BATTLESTATUS::HasCurrentSkillEffect(int slot, int effect) const
{
    return HasSkillEffect(GetHeroineInBattle(0), slot, effect);
}

const std::vector<ItemEffect>& BATTLESTATUS::GetSkills(int heroine) const
{
    static const std::vector<ItemEffect> none;
    return IsHeroine(heroine) ? m_equipped[heroine].skills : none;
}

bool BATTLESTATUS::CanUseSpecial(int condition) const
{
    const int leading = GetHeroineInBattle(0);
    const int helping = GetHeroineInBattle(1);
    // The two supports depend on the leader's trust in the helper: from 3 for guarding, from 6 for
    // rescue. The burst depends on a story flag instead.
    switch (condition)
    {
    case SkillEffect::GuardSupport:
        return GetPairAffinity(leading, helping) > 2;
    case SkillEffect::RescueSupport:
        return GetPairAffinity(leading, helping) > 5;
    case SkillEffect::BurstSupport:
    {
        // Heroine 0 has no flag of her own, so when she helps, the leader's flag decides. Heroine
        // 3 is looked up at 262 + 3 - 1 = 264.
        const int heroine = helping == 0 ? leading : helping;
        return heroine >= 1 && heroine < kHeroineCount && GetScriptFlag(kFirstSpecialFlag + heroine - 1) != 0;
    }
    default:
        return false;
    }
}

int BATTLESTATUS::GetSeVolume()
{
    return g_settings.battleSeVolume;
}

int BATTLESTATUS::GetVoiceVolume()
{
    return g_settings.battleVoiceVolume;
}

void SetBattleConfigDefaults()
{
    BATTLESTATUS& status = CBattleCommon::g_battleStatus;
    // Clears the whole configuration part first, so every setting not named below is 0.
    static_cast<PartyConfig&>(status) = {};
    status.effectLines = 1;
    status.showsDamage = 1;
    status.screenEffects = 1;
    status.seChannelLimit = 64;
    status.switch3924 = 1;
    status.sizes[0] = 32;
    status.sizes[1] = 32;
    status.value3936 = -1;
    status.miniGauges = 1;
    status.fieldZoom = 256;
    status.miniMapMode = 256;
    status.practiceTension = kDefaultDifficulty;
    SetPracticeDefaults(status);
    status.hudToggleState = 1;
    // Belongs to the save part, so restoring the defaults also changes the difficulty of the
    // running game.
    status.difficulty = kDefaultDifficulty;
    status.tables = {};
}

int GetExpThreshold(int level)
{
    // Rows are counted from 0, so level 1 uses row 0. The highest level has no threshold and gets
    // the largest number, as does a level without a row.
    const NumberRow* row = level < BATTLESTATUS::kMaxLevel ? g_gameTables.experience.Find(level - 1) : nullptr;
    return row ? row->number : kNoFurtherLevel;
}

int GetGameLevel()
{
    return CBattleCommon::g_battleStatus.difficulty;
}

void SetGameLevel(int level)
{
    // The same range that CheckSave enforces for a loaded game.
    CBattleCommon::g_battleStatus.difficulty = std::clamp(level, 0, 4);
}

int GetBattleEffectSetting()
{
    return g_settings.systemSeVolume;
}
