/*
 * Lets units arrive during a battle, each once few enough enemies remain and its delay has run
 * out. The Add methods queue entries, and Update offers each battle step to them in order. An
 * entry that is due settles its height, chooses a place, makes its unit and is then done. Done
 * entries stay in the list and are saved with the others, so the pending ones are told by their
 * isDone.
 */
#include "battle/rule/EncountManager.h"

#include "base/Random.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

const GlobalState kState([] { m_lpEncountManager.reset(); });

constexpr int kEnemyTensionMode = 13; // that of the difficulty
constexpr int kAnnouncementSteps = 600;
constexpr int kAnnouncement = 17; // situation of the navigation
constexpr int kAppearFrames = 100;

// Without spawn points a unit arrives out of sight, or else from above.
constexpr int kPlaceTries = 12;
constexpr int kOutOfSight = 50;
constexpr int kDropHeight = 200;

// Has to follow ForEachField: 13 and 4 numbers of four bytes and two flags of one byte make 70
// bytes for an entry.
constexpr int kRecordBytes = 17 * 4 + 2;

// The player speaks in about one of five arrivals, and only while controllable; a voice for the
// arriving unit is requested each time.
void GreetArrival(CMeka& unit)
{
    constexpr int kNoticesEnemy = 22;
    constexpr int kFightBegins = 17;
    CMeka* player = GetPlayerUnit();
    if (player && !player->IsUncontrollable() && Rand() % 5 == 0)
        player->RequestVoice(6, 20, kNoticesEnemy, player->m_nVoiceChar, -1, false);
    unit.RequestVoice(3, Rand() % 100, kFightBegins, unit.m_nVoiceChar, -1, false);
}

// The fields in the order of a save. `number` takes those of four bytes, `flag` those of one.
template <class Encount, class Number, class Flag>
void ForEachField(Encount& e, Number number, Flag flag)
{
    // Save and Load both go through this list, so their order cannot drift apart. The bools among
    // the numbers take four bytes in the file, unlike the two flags; moving one from one kind to
    // the other changes the format.
    number(e.kind, e.isDone, e.delay, e.threshold, e.teamSlot, e.group, e.tensionMode, e.hpPercent, e.height, e.unitId,
           e.cpuAlgorithm, e.spawnPoint, e.appearsWhenEmpty);
    flag(e.isAnnounced);
    flag(e.isDisplayed);
    number(e.tableRow, e.level, e.isPersistent, e.scalePercent);
}

} // namespace

bool CEncount::Update()
{
    if (isDone)
        return true;
    const int enemies = CBattleCommon::CountRemainingEnemies();
    // The delay stands still while too many enemies remain. With threshold 1 and delay 120 nothing
    // is counted against three enemies; with one left, 120 steps count down and the unit appears
    // in the next.
    if (enemies > threshold)
        return false;
    if (delay < 1 || (appearsWhenEmpty && enemies == 0))
    {
        Appear();
        // Done even when no unit could be made, so that a failed arrival is not tried again and
        // does not stay pending.
        isDone = true;
        return true;
    }
    // A delay of 900 is announced after 300 counted steps, one of 600 or less in its first. A unit
    // that appears without any counting is not announced.
    if (--delay <= kAnnouncementSteps && !isAnnounced)
    {
        isAnnounced = true;
        SelectNaviVoice(0, kAnnouncement, Rand() % 3);
    }
    return false;
}

int CEncount::GetMechaGroup() const
{
    if (kind != OfRecord)
        return group;
    const CUnit* record = CBattleCommon::FindUnit(unitId);
    return record ? record->m_nMekaGroupNo : -1;
}

void CEncount::Appear()
{
    // The placeholder has to become a real height first, as ChooseX tests it against the camera
    // and may add to it.
    if (height == OnGround)
        height = GetFloorHeight();
    // Must run before MakeUnit, because it may raise the height at which the unit is made.
    const int x = ChooseX();
    CMeka* unit = MakeUnit(x);
    if (!unit)
        return;
    unit->RefreshGauge();
    GetBattleHud().OnUnitArrived(*unit);
    unit->GetPhase().SetPhase(Phase::AppearInSparks, kAppearFrames);
    GreetArrival(*unit);
}

int CEncount::ChooseX()
{
    if (!m_opMap)
        return 0;
    if (const std::vector<Point>& points = m_opMap->GetSpawnPoints(); !points.empty())
    {
        // With three points, -1 picks any of them, 1 takes the second, and 3 is traced and falls
        // back to the first.
        if (spawnPoint < std::ssize(points))
            return points[spawnPoint < 0 ? Rand() % points.size() : spawnPoint].x;
        Trace("CEncount ERROR:範囲外の開始位置(%d)です。", spawnPoint);
        return points[0].x;
    }
    const Rect& valid = m_opMap->GetValidRect();
    int x = valid.left;
    // The first place out of view is taken, or simply the first one tried when there is no camera.
    // If all twelve are in view, the last one is used and the unit comes from 200 higher. A
    // rectangle without width leaves its left edge.
    for (int tries = 0; tries < kPlaceTries; ++tries)
    {
        if (valid.Width() > 0)
            x = valid.left + Rand() % valid.Width();
        if (!m_opCamera || !m_opCamera->IsInView(x, height, 0, kOutOfSight))
            return x;
    }
    height += kDropHeight;
    return x;
}

CMeka* CEncount::MakeUnit(int x) const
{
    // An existing record is used as it is: hit points, scale and algorithm of the entry are not
    // applied to it.
    if (kind == OfRecord)
    {
        CUnit* record = CBattleCommon::FindUnit(unitId);
        return record ? record->CreateLiveUnit(x, height, 0, 0) : nullptr;
    }
    const int facing = Rand() % 360 < 180 ? 90 : 270;
    CMeka* unit = CBattleCommon::CreateUnitRecordAt(teamSlot, -1, group, tensionMode, x, height, 0, facing);
    if (!unit)
        return nullptr;
    CUnit& record = unit->GetRecord();
    // Comes before the scale and the hit points, which are percentages of what the record and the
    // unit hold by then.
    if (kind == OfEnemyTable)
        record.InitFromEnemyTable(tableRow, level);
    // CountRemainingEnemies leaves such a unit out once it is dead, so its body does not hold back
    // further arrivals.
    if (!isPersistent)
        record.m_nFlags = UnitFlag::Transient;
    if (scalePercent >= 0)
        record.SetBodyScalePercent(Percent(record.m_nBodyScale, scalePercent));
    // The maximum itself changes and the unit arrives full: 50 percent of 2000 gives 1000 of 1000.
    unit->m_combat.maxHp = Percent(unit->m_combat.maxHp, hpPercent);
    unit->SetHp(unit->m_combat.maxHp, true);
    unit->m_combat.recoverableHp = 0;
    if (cpuAlgorithm >= 0)
        unit->SelectCpuAlgorithm(cpuAlgorithm);
    return unit;
}

void CEncountManager::AddUnit(int threshold, int delay, int teamSlot, int group, int tensionMode, int hpPercent,
                              int spawnPoint, int height, int cpuAlgorithm, bool appearsWhenEmpty, bool isDisplayed)
{
    m_encounters.push_back({.delay = delay,
                            .threshold = threshold,
                            .teamSlot = teamSlot,
                            .group = group,
                            .tensionMode = tensionMode,
                            .hpPercent = hpPercent,
                            .height = height,
                            .cpuAlgorithm = cpuAlgorithm,
                            .spawnPoint = spawnPoint,
                            .appearsWhenEmpty = appearsWhenEmpty,
                            .isDisplayed = isDisplayed});
}

void CEncountManager::AddEnemy(int threshold, int delay, int teamSlot, int tableRow, int level, int hpPercent,
                               int spawnPoint, int height, bool appearsWhenEmpty, bool isDisplayed, bool isPersistent,
                               int scalePercent)
{
    const EnemyUnitInfoRow* row = FindEnemy(tableRow);
    if (!row)
        return;
    AddUnit(threshold, delay, teamSlot, row->unitGroup, kEnemyTensionMode, hpPercent, spawnPoint, height, row->variant,
            appearsWhenEmpty, isDisplayed);
    // The entry that AddUnit has just appended; the reference holds only until the next one is
    // added.
    CEncount& added = m_encounters.back();
    added.kind = CEncount::OfEnemyTable;
    added.tableRow = tableRow;
    added.level = level;
    added.isPersistent = isPersistent;
    added.scalePercent = scalePercent;
}

void CEncountManager::AddExisting(int threshold, int delay, int unitId, int spawnPoint, int height,
                                  bool appearsWhenEmpty, bool isDisplayed)
{
    m_encounters.push_back({.kind = CEncount::OfRecord,
                            .delay = delay,
                            .threshold = threshold,
                            .height = height,
                            .unitId = unitId,
                            .spawnPoint = spawnPoint,
                            .appearsWhenEmpty = appearsWhenEmpty,
                            .isDisplayed = isDisplayed});
}

// In the stage challenge they come strictly one after the other.
void CEncountManager::Update()
{
    if (!IsBattleStep())
        return;
    // In that mode the first entry that is not done ends the round, so the delays behind it do not
    // run. In the others all delays run side by side.
    for (CEncount& encounter : m_encounters)
        if (!encounter.Update() && g_gameMode == GameMode::Checker)
            break;
}

int CEncountManager::CountPending() const
{
    return static_cast<int>(std::ranges::count(m_encounters, false, &CEncount::isDone));
}

void CEncountManager::Save(CFile& file) const
{
    file.WriteInt(0); // unused
    file.WriteInt(static_cast<int>(m_encounters.size()));
    for (const CEncount& encounter : m_encounters)
        ForEachField(
            encounter, [&](auto... values) { (file.WriteInt(values), ...); }, [&](bool flag) { file.WriteBool(flag); });
}

void CEncountManager::Load(CFile& file)
{
    // Skips the unused number that Save puts first.
    file.ReadInt();
    m_encounters.assign(file.ReadCount(kRecordBytes), {});
    for (CEncount& encounter : m_encounters)
    {
        ForEachField(
            encounter, [&]<class... T>(T&... values) { ((values = static_cast<T>(file.ReadInt())), ...); },
            [&](bool& flag) { flag = file.ReadBool(); });
        // MakeUnit and GetMechaGroup branch on the kind, so a number outside the enumeration
        // counts as damage.
        if (encounter.kind < CEncount::OfGroup || encounter.kind > CEncount::OfRecord)
            file.SetFailed();
    }
    // Drops everything, so that no half-read entry can bring a unit into the battle.
    if (file.HasFailed())
        Clear();
}
