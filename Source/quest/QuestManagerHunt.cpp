// The hunt: a quest whose target is one of the named enemies of the field maps.

#include "quest/QuestManager.h"

#include "base/Format.h"
#include "base/Random.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "state/DataTables.h"
#include "state/StateMap.h"

#include <algorithm>
#include <utility>

namespace
{

// In the state map, beside the field state that holds the target.
constexpr char kTextKey[] = "討伐クエストの内容";
constexpr char kLastTextKey[] = "前の討伐クエストの内容";
constexpr char kPendingMapKey[] = "討伐クエストのマップ";

constexpr int kMapWithoutHunts = 63;

// Used both to filter the candidates and to check the map that was picked, so the two can't
// disagree.
bool CanHuntOn(int mapNo)
{
    return fieldmap::IsFixedMap(mapNo) && mapNo != kMapWithoutHunts;
}

int PickOne(const std::vector<int>& candidates, int none)
{
    // The empty case has to be caught first, as a remainder by zero is undefined.
    return candidates.empty() ? none : candidates[Rand() % candidates.size()];
}

// The first rows of the named enemies.
std::vector<int> GetUniqueUnits()
{
    std::vector<int> units;
    // One enemy takes up kRowsOfUnit rows in succession, so this step visits each enemy once and
    // its first row stands for it.
    for (int row = 0; row < GetFieldTables().uniqueUnits.GetCount(); row += UNIQUEUNITINFO::kRowsOfUnit)
        units.push_back(row);
    return units;
}

int GetMapOf(int unit)
{
    // The result of Find is used unchecked: pass only rows that came from GetUniqueUnits.
    return GetFieldTables().uniqueUnits.Find(unit)->MapNo;
}

std::string GetPlaceName(int mapNo)
{
    const FIELDMAPINFO* const map = GetFieldTables().maps.Find(mapNo);
    const LocationRow* const location = map ? g_gameTables.locations.Find(map->LocationNo) : nullptr;
    return location ? location->name : "";
}

} // namespace

int CQuestManager::TakePendingMapNo()
{
    const int mapNo = g_stateMap.GetInt(kPendingMapKey, FieldMapNo::None);
    // Erased as it is read, so a second call finds nothing and answers Random.
    g_stateMap.m_mapInt.erase(kPendingMapKey);
    return mapNo < 0 ? FieldMapNo::Random : mapNo;
}

std::string CQuestManager::GetUniqueUnitName(int nameId) const
{
    const auto row = std::ranges::find(m_uniqueUnitNames, nameId, &UNIQUEUNITNAME::NameId);
    return row == m_uniqueUnitNames.end() ? "" : row->Name;
}

int CQuestManager::PickSubjugationMap() const
{
    std::vector<int> maps;
    // A map is added only once. With three enemies on one map and one on another, each map has a
    // chance of 1 in 2, not 3 in 4 against 1 in 4.
    for (const int unit : GetUniqueUnits())
        if (const int mapNo = GetMapOf(unit); CanHuntOn(mapNo) && std::ranges::find(maps, mapNo) == maps.end())
            maps.push_back(mapNo);
    return PickOne(maps, FieldMapNo::Random);
}

int CQuestManager::PickUniqueUnitOnMap(int mapNo) const
{
    std::vector<int> units = GetUniqueUnits();
    std::erase_if(units, [=](int unit) { return GetMapOf(unit) != mapNo; });
    return PickOne(units, -1);
}

void CQuestManager::GetSubjugationText(QUESTINFO& row)
{
    const int mapNo = PickSubjugationMap();
    // Also stops here when there was no candidate and the pick fell back to Random.
    if (!CanHuntOn(mapNo))
        return;
    const int unit = PickUniqueUnitOnMap(mapNo);
    fieldmap::CFieldMapData& field = fieldmap::CFieldMapData::GetInstance();
    // Must come before the spawn, or it would remove the target as well.
    field.RemoveUnitsOfMap(mapNo);
    const fieldmap::UnitStatusPointer target = field.SpawnUniqueUnit(unit);
    if (!target)
        return;
    field.AddEvent(kHuntEvent, 0, fieldmap::EventKind::UniqueDefeated, unit, 0);
    row.Text =
        Format("%s に出現した %s の討伐", GetPlaceName(mapNo).c_str(), GetUniqueUnitName(target->m_nEnemyNo).c_str());
    // Text and map are stored only once the target exists. The text marks the hunt as running; the
    // map waits for TakePendingMapNo.
    g_stateMap.m_mapString[kTextKey] = row.Text;
    g_stateMap.m_mapInt[kPendingMapKey] = mapNo;
}

std::string CQuestManager::GetHuntText(const std::string& withoutHunt) const
{
    // A stored but empty text counts too. Only before the first hunt, when the key is missing,
    // does the table's text apply.
    return g_stateMap.m_mapString.contains(kTextKey) ? g_stateMap.GetString(kTextKey) : withoutHunt;
}

std::string CQuestManager::GetLastHuntText()
{
    return g_stateMap.GetString(kLastTextKey);
}

// The next announcement draws a new target. Until then the sheet tells of the old one.
void CQuestManager::EndHunt()
{
    // Creates the key if it is missing, so from now on GetHuntText answers with an empty text and
    // the next announcement draws a target.
    std::string& text = g_stateMap.m_mapString[kTextKey];
    // Ending twice must not replace the last text with an empty one.
    if (!text.empty())
        g_stateMap.m_mapString[kLastTextKey] = std::exchange(text, {});
}

int TakeQuestMapNo()
{
    const int mapNo = CQuestManager::GetInstance().TakePendingMapNo();
    return mapNo == FieldMapNo::Random ? FieldMapNo::None : mapNo;
}
