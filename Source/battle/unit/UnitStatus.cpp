/*
 * Keeps the parameters of a unit as layered tables of integers and works out the values that count
 * in battle. RecalcLayers turns the base, the three layers and the adder into Value; Recalc then
 * adds ModifierSum and gives Final, so the two run in this order. TickModifiers refreshes
 * ModifierSum from the lists of timed modifiers and leaves Final to a later Recalc. Both
 * calculations take their limits from kRules.
 */
#include "battle/unit/UnitStatus.h"

#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "engine/platform/file/File.h"
#include "game/party/BattleStatus.h"
#include "waza/unit/MekaStatus.h"

#include <algorithm>
#include <climits>
#include <tuple>

namespace
{
// How a base enters the value.
enum class Scale
{
    Plain,
    Bonus,   // percent on top of 100
    Defence, // half of it is taken from 100
};

struct ParamRule
{
    Scale scale;
    int missingBase; // in place of a negative one
    int least;       // of the layered value
    int leastFinal;
    int most = INT_MAX;
    bool addsLayers = false;
};

// As a missingBase it lets a negative base stand; for MaxHp the least of 1 then catches the
// result.
constexpr int kKeepBase = -1;

// Rows are found by parameter index, so their order has to follow StatusParam. The last flag also
// makes 0 the neutral entry of a layer instead of 100.
constexpr ParamRule kRules[StatusParam::Count] = {
    {Scale::Plain, 0, 0, 0, INT_MAX, true},             // Trust
    {Scale::Plain, kKeepBase, 1, 1},                    // MaxHp
    {Scale::Plain, 0, INT_MIN, INT_MIN, INT_MAX, true}, // ForceStocks
    {Scale::Plain, 0, 0, 0},                            // Recovery
    {Scale::Bonus, 100, 0, 0},                          // WeaponAttack
    {Scale::Bonus, 100, 0, 0},                          // AbilityAttack
    {Scale::Plain, 0, 0, 0, 100},                       // Evasion
    {Scale::Defence, 0, 0, 5},                          // WeaponDefence
    {Scale::Defence, 0, 0, 5},                          // AbilityDefence
    {Scale::Bonus, 0, 0, 0},                            // WeaponSpeed
    {Scale::Bonus, 0, 0, 0},                            // AbilitySpeed
    {Scale::Bonus, 0, 0, 0},                            // CounterAttack
    {Scale::Defence, 0, 0, 0},                          // CounterDefence
    {Scale::Bonus, 0, 0, 0},                            // MoveSpeed
    {Scale::Bonus, 0, 0, 0},                            // GaugeSpeed
    {Scale::Plain, 0, INT_MIN, INT_MIN},                // Guts
    {Scale::Bonus, 100, 0, 0},                          // Radicalness
    {Scale::Bonus, 100, 0, 0},                          // Elation
};

constexpr int kVeryEasy = 0;
constexpr int kEasy = 1;

bool IsParam(int index)
{
    return index >= 0 && index < StatusParam::Count;
}

bool IsLayer(int layer)
{
    return layer >= 0 && layer < StatusLayer::Count;
}

int GetEffectiveBase(const ParamRule& rule, int base)
{
    switch (rule.scale)
    {
    case Scale::Bonus:
        return SaturatedSum(base, 100);
    case Scale::Defence:
        // A base of 30 lets 85 percent through; the division drops the half, so 31 gives 85 too.
        return 100 - base / 2;
    case Scale::Plain:
        break;
    }
    return base;
}
} // namespace

CUnitStatus::CUnitStatus(CUnit* unit) : m_unit(unit)
{
    // The layers have to be neutral before LoadBase calculates with them. Without a unit no
    // calculation runs, so Value and Final stay 0 even where the rule's least is 1.
    Init();
    if (unit == nullptr)
        return;
    LoadBase();
    ApplyDifficulty();
}

void CUnitStatus::Init()
{
    m_layers = {};
    for (const int layer : {StatusLayer::Difficulty, StatusLayer::Second, StatusLayer::Heroine})
        DefaultLayer(m_layers[layer]);
}

void CUnitStatus::LoadBase()
{
    const MekaStatusData& data = m_unit->GetGroupStatus();
    Layer& base = m_layers[StatusLayer::Base];
    base = data.parameters;
    // The sum is formed in 64 bits, so it cannot overflow before Saturate. Level 50 with 100 per
    // level on top of 2000 gives 7000.
    base[StatusParam::MaxHp] = Saturate(std::int64_t{m_unit->GetLevel()} * data.hpPerLevel + data.baseHp);
    // Being negative, it is replaced by the rule's 0 in RecalcAll, whatever the group's data held.
    base[StatusParam::ForceStocks] = -1;
    RecalcAll();
}

void CUnitStatus::ApplyDifficulty()
{
    Layer& layer = m_layers[StatusLayer::Difficulty];
    // Starting from neutral keeps repeated calls from adding up.
    DefaultLayer(layer);
    if (m_unit->m_nSlot == -1 && m_unit->GetSide() == Side::Enemy)
    {
        const int forceLevel = m_unit->GetGroupStatus().forceLevel;
        if (forceLevel >= 0 && m_unit->GetLevel() >= forceLevel && GetGameLevel() != kVeryEasy)
            ++layer[StatusParam::ForceStocks];
        // The entry is a percentage here: it falls from 100 to 40 or 70, so 1000 points become 400
        // or 700.
        if (GetGameLevel() == kVeryEasy)
            layer[StatusParam::MaxHp] -= 60;
        else if (GetGameLevel() == kEasy)
            layer[StatusParam::MaxHp] -= 30;
    }
    RecalcAll();
}

int CUnitStatus::Get(int layer, int index) const
{
    return IsLayer(layer) && IsParam(index) ? m_layers[layer][index] : 0;
}

void CUnitStatus::SetParam(int layer, int index, int value)
{
    if (!IsLayer(layer) || !IsParam(index))
        return;
    // A number written to Value or Final is replaced at once by the recalculation; one in
    // ModifierSum lasts until the next TickModifiers.
    m_layers[layer][index] = value;
    RecalcLayers(index);
    Recalc(index);
}

void CUnitStatus::AddParam(int layer, int index, int delta)
{
    SetParam(layer, index, SaturatedSum(Get(layer, index), delta));
}

void CUnitStatus::RecalcLayers(int index)
{
    for (int param = 0; param < StatusParam::Count; ++param)
    {
        if (index >= 0 && param != index)
            continue;
        const ParamRule& rule = kRules[param];
        // The replacement is written into the Base layer itself, so Get and SaveStatus see it too.
        int& base = m_layers[StatusLayer::Base][param];
        if (base < 0 && rule.missingBase != kKeepBase)
            base = rule.missingBase;

        // For a MaxHp base of 1000, layers of 70, 100 and 120 and an adder of 50, the value goes
        // 700, 700, 840, 890. The percentages multiply one another, and the adder comes after them
        // unscaled.
        int value = GetEffectiveBase(rule, base);
        for (const int layer : {StatusLayer::Difficulty, StatusLayer::Second, StatusLayer::Heroine})
            value =
                rule.addsLayers ? SaturatedSum(value, m_layers[layer][param]) : Percent(value, m_layers[layer][param]);
        value = SaturatedSum(value, m_layers[StatusLayer::Adder][param]);
        m_layers[StatusLayer::Value][param] = std::clamp(value, rule.least, rule.most);
    }
}

void CUnitStatus::Recalc(int index)
{
    for (int param = 0; param < StatusParam::Count; ++param)
    {
        if (index >= 0 && param != index)
            continue;
        // Modifiers can push a value past its limits again, hence the second clamp: a
        // WeaponDefence of 85 with a sum of -90 ends at 5.
        const int value = SaturatedSum(m_layers[StatusLayer::Value][param], m_layers[StatusLayer::ModifierSum][param]);
        m_layers[StatusLayer::Final][param] = std::clamp(value, kRules[param].leastFinal, kRules[param].most);
    }
}

void CUnitStatus::RecalcAll()
{
    RecalcLayers(StatusParam::All);
    Recalc(StatusParam::All);
}

void CUnitStatus::ResetLayer3()
{
    // Value and Final keep the old influence until they are recalculated.
    DefaultLayer(m_layers[StatusLayer::Heroine]);
}

void CUnitStatus::DefaultLayer(Layer& layer)
{
    for (int param = 0; param < StatusParam::Count; ++param)
        layer[param] = kRules[param].addsLayers ? 0 : 100;
}

void CUnitStatus::AddModifier(int index, const StatusModifier& modifier, int insert)
{
    if (insert == ModifierInsert::Never || !IsParam(index))
        return;
    std::vector<StatusModifier>& list = m_modifierLists[index];
    const auto equal = std::ranges::find_if(list, [&](const StatusModifier& old) {
        return old.endType == modifier.endType && old.mode == modifier.mode && old.value == modifier.value;
    });
    // The whole entry is replaced, so its delay, counters and accumulated amount start afresh.
    if (equal != list.end() && insert == ModifierInsert::Overwrite)
    {
        *equal = modifier;
        return;
    }
    if (equal != list.end() && insert == ModifierInsert::KeepOld)
        return;

    // Overwrite and KeepOld also get here when no equal entry exists. TickList depends on the
    // ascending order, because an entry can override, hide or pause others; ties stay in order of
    // arrival.
    list.push_back(modifier);
    std::ranges::stable_sort(list, {}, [](const StatusModifier& one) { return std::tuple(one.priority, one.value); });
}

void CUnitStatus::TickModifiers()
{
    if (m_unit == nullptr)
        return;
    for (int param = 0; param < StatusParam::Count; ++param)
        m_layers[StatusLayer::ModifierSum][param] = TickList(m_modifierLists[param]);
}

// Answers what the list adds to its parameter.
int CUnitStatus::TickList(std::vector<StatusModifier>& list) const
{
    int sum = 0;
    bool applies = true;
    bool ends = true;
    for (auto it = list.begin(); it != list.end();)
    {
        StatusModifier& modifier = *it;
        // The counters of a hidden or paused modifier stand still. A delay of 3 skips two ticks
        // and acts in the third, as it is lowered before the test.
        if (applies && ends)
        {
            modifier.delay = SaturatedSum(modifier.delay, -1);
            if (modifier.delay > 0)
            {
                ++it;
                continue;
            }
            modifier.repeatCounter = SaturatedSum(modifier.repeatCounter, -1);
        }
        // With both counters at 0 and a reload of 10, it fires in the first tick and then in every
        // tenth one; a reload of 0 fires each tick.
        if (modifier.reload >= 0 && modifier.delay <= 0 && modifier.repeatCounter <= 0)
        {
            modifier.repeatCounter = modifier.reload;
            if (modifier.mode == StatusModifier::Sets)
                modifier.current = modifier.value;
            else if (modifier.mode == StatusModifier::Accumulates)
                modifier.current = SaturatedSum(modifier.current, modifier.value);
        }
        // CountDown changes endCount, so it must not be reached for a paused modifier.
        const bool hasEnded = ends && CountDown(modifier);

        // Sets discards what earlier entries gave and turns its percentage into a difference: 130
        // adds 30. Accumulates adds to the sum so far.
        if (applies && modifier.mode == StatusModifier::Sets)
            sum = SaturatedSum(modifier.current, -100);
        else if (applies && modifier.mode == StatusModifier::Accumulates)
            sum = SaturatedSum(sum, modifier.current);

        // Both flags are read before the erase, which invalidates the reference. An ended modifier
        // thus still works on the sum and on later entries in its last tick.
        applies = applies && modifier.stacking != StatusModifier::HidesLater;
        ends = ends && modifier.stacking != StatusModifier::PausesLater;
        it = hasEnded ? list.erase(it) : it + 1;
    }
    return sum;
}

// True when the modifier has ended.
bool CUnitStatus::CountDown(StatusModifier& modifier) const
{
    const CMeka* live = m_unit->GetLiveUnit();
    if (modifier.endType == StatusModifier::EndsByExcite)
        return live != nullptr && live->GetExcite() >= modifier.endCount;

    // The repeat counter equals the reload just after a firing, which is how firings are counted.
    const bool counts =
        modifier.endType == StatusModifier::EndsByCount ||
        (modifier.endType == StatusModifier::EndsOutsideBattle && live == nullptr) ||
        (modifier.endType == StatusModifier::EndsByFirings && modifier.repeatCounter == modifier.reload);
    if (!counts)
        return false;
    // The end lies below 0, so an endCount of 2 lasts for three counts.
    modifier.endCount = SaturatedSum(modifier.endCount, -1);
    return modifier.endCount < 0;
}

void CUnitStatus::ClearModifiers(int index)
{
    // ModifierSum keeps its old numbers until the next TickModifiers.
    if (index == StatusParam::All)
        m_modifierLists = {};
    else if (IsParam(index))
        m_modifierLists[index].clear();
}

void CUnitStatus::SaveStatus(CFile& file) const
{
    for (const Layer& layer : m_layers)
    {
        for (const int value : layer)
            file.WriteInt(value);
    }
}

void CUnitStatus::LoadStatus(CFile& file)
{
    // The order must match SaveStatus. The computed layers come from the file as well, and nothing
    // is recalculated here.
    for (Layer& layer : m_layers)
    {
        for (int& value : layer)
            value = file.ReadInt();
    }
}

int GrowByLevel(int value, int percent, int level)
{
    for (; level > 1; --level)
    {
        // Growth compounds: 1000 at 10 percent and level 3 goes to 1100, then 1210. Once a step
        // changes nothing, later ones cannot either, so the loop stops.
        const int grown = SaturatedSum(value, Percent(value, percent));
        if (grown == value)
            break;
        value = grown;
    }
    return value;
}
