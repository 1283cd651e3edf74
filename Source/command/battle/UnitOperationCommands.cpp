/*
 * Gives a script its hold on units that already exist, in three ways. OnUnit runs an operation on
 * the script's entry, OnRecord runs one on the unit's record, and Add hands the unit an algorithm
 * command with a fixed number of parameters. Record changes that a live unit keeps for itself as
 * well, such as level and voice, are passed on to it if there is one.
 */
#include "command/battle/BattleCommands.h"

#include "battle/script/ScriptMeka.h"
#include "battle/unit/Meka.h"
#include "battle/unit/UnitStatus.h"
#include "command/battle/CommandTargets.h"
#include "engine/script/CommandTable.h"
#include "state/DataTables.h"

namespace
{

using Command = AlgorithmCommand;
using Unit = CScriptMeka;

// Operation may be a member of CScriptMeka or a free function that takes the entry first, such as
// SetWeaponless.
template <auto Operation>
constexpr auto OnUnit = On<FindScriptUnit, Operation>;

// These work before the unit is on the field, too.
template <auto Operation>
constexpr auto OnRecord = On<FindScriptRecord, Operation>;

// Kind and Count are settled in the table, so one template covers commands without parameters,
// such as WakeUp with 0, and longer ones, such as KnockBack with 6.
template <Command Kind, std::size_t Count>
constexpr auto Add = LineUp<FindScriptUnit, Kind, Count>;

void SetForcePercent(CUnit& record, int percent)
{
    // The percentage is taken of 10000, so 50 stores a force of 5000.
    record.SetForce(Percent(10000, percent));
}

void SetLevel(CUnit& record, int level)
{
    // The level is stored before the base values are loaded, and the totals are recalculated from
    // those. A live unit loads its status last, when the record is complete; earlier it would pick
    // up the old values.
    record.m_nLevel = level;
    record.m_pStatus->LoadBase();
    record.m_pStatus->RecalcAll();
    if (CMeka* const unit = record.GetLiveUnit())
        unit->LoadUnitStatus();
}

void SetBlinkColour(CUnit& record, int color)
{
    record.m_blink.color = color;
}

template <std::uint32_t Flag>
void SetFlag(CUnit& record, int value)
{
    // Only the value 1 sets the flag; 0 clears it, and so does any other number, such as 2 or -1.
    // The record's other bits are kept.
    record.m_nFlags = value == 1 ? record.m_nFlags | Flag : record.m_nFlags & ~Flag;
}

void SetWeaponless(Unit& unit, int value, int refresh)
{
    // Both numbers count as true only when they are exactly 1, so 2 means false here.
    unit.SetWeaponless(value == 1, refresh == 1);
}

void SetVoiceChar(CUnit& record, int emotion)
{
    record.m_nVoiceChar = emotion;
    // The live unit has a copy of its own, which would keep the old value if the record alone were
    // changed. Without a live unit the record's value is all there is to set.
    if (CMeka* const unit = record.GetLiveUnit())
        unit->m_nVoiceChar = emotion;
}

void SetEnemyInfo(CUnit& record, int row, int level)
{
    // An unknown row leaves the record as it was, instead of starting it from a row that does not
    // exist.
    if (g_gameTables.enemies.Find(row))
        record.InitFromEnemyTable(row, level);
}

// The layer is part of the command, not an argument of the script: 593 writes the Second layer and
// 595 the Base layer.
template <int Layer>
void SetStatus(CUnit& record, int parameter, int value)
{
    record.m_pStatus->SetParam(Layer, parameter, value);
}

void AddStatusRate(CUnit& record, int parameter, int delta)
{
    // This adds to the same layer that command 593 sets, so the order of the two matters in a
    // script.
    record.m_pStatus->AddParam(StatusLayer::Second, parameter, delta);
}

int GetStatusBase(const CUnit& record, int parameter)
{
    // It reads the Base layer alone, so what 593 and 594 put into the Second layer does not show
    // in the answer.
    return record.m_pStatus->Get(StatusLayer::Base, parameter);
}

void SetExperience(CUnit& record, int experience)
{
    // Experience and money are places in one array, m_grownStats, chosen by the constants of
    // CUnit.
    record.m_grownStats[CUnit::Experience] = experience;
}

void SetMoney(CUnit& record, bool isIgnored, int money)
{
    // The flag comes before the amount in the script's arguments, and true leaves the money
    // untouched whatever amount follows.
    if (!isIgnored)
        record.m_grownStats[CUnit::Money] = money;
}

void SetExciteStart(CUnit& record, int value)
{
    record.m_nExciteStart = value;
}

void AddStatusEffects(CUnit& record, int bits)
{
    record.AddStatusEffects(bits);
}

} // namespace

void AddUnitOperationCommands()
{
    // The HP commands 567 to 574 go through the script's entry, while 535 to 541 of the unit
    // commands work on the record. From 615 on the rows queue algorithm commands, apart from 633,
    // which calls the entry's own method. Gliding, waiting, drawing, quaking and starting a move
    // use the same kinds and counts as the map object commands, but look up a unit.
    AddCommands({
        {559, OnUnit<&Unit::SetPosition>},
        {560, OnUnit<&Unit::AimAngle>},
        {561, OnUnit<&Unit::AimPoint>},
        {562, OnUnit<&Unit::AimObject>},
        {563, OnUnit<&Unit::AimMoveDirection>},
        {564, OnUnit<&Unit::Launch>},
        {565, OnUnit<&Unit::SetBodyScale>},
        {566, OnUnit<&Unit::SetSprite>},
        {567, OnUnit<&Unit::SetHp>},
        {568, OnUnit<&Unit::SetHpPercent>},
        {569, OnUnit<&Unit::SetMaxHp>},
        {570, OnUnit<&Unit::SetMaxHpPercent>},
        {571, OnUnit<&Unit::AddHp>},
        {572, OnUnit<&Unit::AddHpPercent>},
        {573, OnUnit<&Unit::AddMaxHp>},
        {574, OnUnit<&Unit::AddMaxHpPercent>},
        {575, OnRecord<SetForcePercent>},
        {576, OnUnit<&Unit::GetForceStocks>},
        {577, OnRecord<&CUnit::SetCpuAlgorithm>},
        {578, OnRecord<SetLevel>},
        {579, OnUnit<&Unit::SetModelMotionRange>},
        {580, OnRecord<SetBlinkColour>},
        {581, OnUnit<&Unit::SetVisible>},
        {582, OnUnit<&Unit::StartPhase>},
        {583, OnUnit<&Unit::SetProtection>},
        {584, OnUnit<&Unit::SetSpareValue>},
        {585, OnUnit<&Unit::SetDownTime>},
        {586, OnRecord<SetFlag<UnitFlag::Transient>>},
        {587, OnRecord<SetFlag<UnitFlag::StaysTarget>>},
        {588, OnRecord<SetFlag<UnitFlag::Elite>>},
        {589, OnUnit<SetWeaponless>},
        {590, OnUnit<&Unit::SetLockTarget>},
        {591, OnRecord<SetVoiceChar>},
        {592, OnRecord<SetEnemyInfo>},
        {593, OnRecord<SetStatus<StatusLayer::Second>>},
        {594, OnRecord<AddStatusRate>},
        {595, OnRecord<SetStatus<StatusLayer::Base>>},
        {596, OnRecord<GetStatusBase>},
        {597, OnRecord<&CUnit::SetTensionMode>},
        {598, OnRecord<SetExperience>},
        {600, OnRecord<SetMoney>},
        {602, OnRecord<SetExciteStart>},
        {603, OnRecord<AddStatusEffects>},
        {604, OnUnit<&Unit::GetHpPercent>},
        {605, OnUnit<&Unit::GetKillCount>},
        {606, OnUnit<&Unit::GetX>},
        {607, OnUnit<&Unit::GetY>},
        {608, OnUnit<&Unit::GetZ>},
        {609, OnUnit<&Unit::GetModelMarkerX>},
        {610, OnUnit<&Unit::GetModelMarkerY>},

        {615, Add<Command::Loop, 2>},
        {616, Add<Command::MoveTo, 5>},
        {617, Add<Command::MoveBy, 5>},
        {618, Add<Command::GlideTo, 4>},
        {619, Add<Command::GlideBy, 4>},
        {620, Add<Command::Jump, 5>},
        {621, Add<Command::VerticalSpeed, 2>},
        {622, Add<Command::AimAngle, 3>},
        {623, Add<Command::AimPoint, 4>},
        {624, Add<Command::AimObject, 4>},
        {625, Add<Command::AimReset, 2>},
        {626, Add<Command::BodyScale, 3>},
        {627, Add<Command::MinimumHeight, 1>},
        {628, Add<Command::DrawMode, 2>},
        {629, Add<Command::Quake, 3>},
        {630, Add<Command::ShadowDensity, 1>},
        {631, Add<Command::SlowRate, 1>},
        {632, Add<Command::UseWaza, 3>},
        {633, OnUnit<&Unit::AddScriptCommand>},
        {634, Add<Command::StartMove, 3>},
        {635, Add<Command::WakeUp, 0>},
        {636, Add<Command::KnockBack, 6>},
        {637, Add<Command::SpriteAnime, 3>},
        {638, Add<Command::ModelMotion, 4>},
        {639, Add<Command::ModelMotionFile, 5>},
        {640, Add<Command::Appear, 1>},
        {641, Add<Command::Vanish, 1>},
        {642, Add<Command::Removable, 0>},
        {643, Add<Command::Hidden, 1>},
        {644, Add<Command::Input, 2>},
        {645, Add<Command::WaitFrame, 0>},
        {646, Add<Command::Wait, 1>},
        {647, Add<Command::WaitIdle, 1>},
        {648, Add<Command::WaitStopped, 1>},
        {649, Add<Command::WaitLanded, 1>},
        {650, Add<Command::WaitDown, 1>},
        {651, Add<Command::WaitHits, 1>},
        {652, Add<Command::WaitHitsTaken, 1>},
        {653, Add<Command::WaitPhaseIdle, 0>},
        {654, Add<Command::WaitExciteStocks, 1>},
        {655, Add<Command::WaitModelMotion, 1>},
    });
}
