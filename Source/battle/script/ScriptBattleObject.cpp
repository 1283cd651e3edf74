/*
 * Carries out a script's orders on one battle object. Some take effect at once, such as place,
 * aim, hit points and look; others are put at the end of the object's own list of commands, which
 * it works through later. When the object has gone, orders are dropped and questions are answered
 * with 0. The last move that the script gave is remembered, so that a save can tell whether it is
 * still under way or to come.
 */
#include "battle/script/ScriptBattleObject.h"

#include "battle/object/AimTarget.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/Phase.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/ScriptedActs.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "engine/platform/file/File.h"

#include <algorithm>

namespace
{

constexpr int kAtOnce = -1;
// The script has a bit of its own, so switching its protection off leaves protection from
// elsewhere in force.
constexpr std::uint32_t kScriptProtection = 0x4;

// What ends the move or pose that the script had given a unit.
constexpr AlgorithmCommand kNewPoses[] = {
    AlgorithmCommand::UseWaza,         AlgorithmCommand::StartMove,   AlgorithmCommand::WakeUp,
    AlgorithmCommand::KnockBack,       AlgorithmCommand::SpriteAnime, AlgorithmCommand::ModelMotion,
    AlgorithmCommand::ModelMotionFile, AlgorithmCommand::Vanish,      AlgorithmCommand::Removable,
};

// Whether the unit is in that move, or has yet to begin it.
bool IsMoveAhead(const CBattleObject* object, int waza)
{
    const auto* const unit = dynamic_cast<const CMeka*>(object);
    // Without a unit to ask, be it no object or one of another type, the answer is yes and the
    // number is kept.
    if (!unit || unit->m_nWazaNo == waza || unit->m_nPendingWaza == waza)
        return true;
    // The search starts behind the current entry. The limit matters at the end of the list: with
    // three entries and the index at 2 or beyond, the start is 3 and nothing is searched.
    const auto begun = std::min<std::ptrdiff_t>(unit->m_nAlgorithm + 1, std::ssize(unit->m_algorithms));
    // Any move still waiting counts, whatever its number.
    return std::any_of(unit->m_algorithms.begin() + begun, unit->m_algorithms.end(), [](const auto& next) {
        return next->m_nCommand == static_cast<int>(AlgorithmCommand::UseWaza);
    });
}

} // namespace

void CScriptBattleObject::Save(CFile& file) const
{
    // A move that is over is saved as -1, so a loaded script does not take it for one still
    // running.
    file.WriteInt(IsMoveAhead(m_object.Get(), m_nScriptCommand) ? m_nScriptCommand : -1);
}

void CScriptBattleObject::Load(CFile& file)
{
    m_nScriptCommand = file.ReadInt();
}

void CScriptBattleObject::SetPosition(int x, int y, int z)
{
    if (!m_object)
        return;
    m_object->SetPosition(x, y, z);
    // Stops the object as well as placing it: without this it would go on from the new place with
    // its old speed, fall and gravity. The angle of its motion is kept.
    CVectorManager& vectors = m_object->GetVectors();
    vectors.m_key.SetDeceleration(0);
    vectors.m_key.Set(0, vectors.m_key.m_nAngle, 0);
    vectors.m_gravity.SetVelocityY(0);
    vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
}

// Callers have to make sure that the object exists. An ordinary speed is multiplied by ten first,
// so 3 becomes the fixed-point number for 30.
void CScriptBattleObject::SetTurnSpeed(int turn)
{
    if (turn != kKeepValue)
        m_object->m_facing.sprite.SetSpeed(turn == kAtOnce ? kUnlimitedTurn : ToFixed(turn * 10));
}

void CScriptBattleObject::AimAngle(int degrees, int turn)
{
    if (!m_object)
        return;
    m_object->GetAim(Aim::Attack).SetAngle(degrees);
    SetTurnSpeed(turn);
    // Turning at once does not wait for the object's own turning: the direction is set and the
    // object refreshed within this call.
    if (turn != kAtOnce)
        return;
    m_object->SetDirection(ToFixed(degrees));
    m_object->Refresh();
}

void CScriptBattleObject::AimPoint(int x, int y, int turn)
{
    if (!m_object)
        return;
    m_object->GetAim(Aim::Attack).SetPoint(x, y);
    SetTurnSpeed(turn);
}

void CScriptBattleObject::AimObject(int id, int turn, bool full)
{
    CMeka* target = CBattleCommon::FindBattleUnitById(id);
    // An unknown unit leaves the former aim as it was.
    if (!m_object || !target)
        return;
    CAimTarget& aim = m_object->GetAim(Aim::Attack);
    full ? aim.SetObject(target) : aim.SetObjectHorizontal(target);
    // Here kAtOnce leaves the turn speed alone, while AimAngle and AimPoint make it unlimited.
    if (turn != kAtOnce)
        SetTurnSpeed(turn);
}

void CScriptBattleObject::AimMoveDirection(int turn)
{
    if (!m_object)
        return;
    m_object->GetAim(Aim::Attack).SetMoveDirection();
    SetTurnSpeed(turn);
}

void CScriptBattleObject::Launch(int degrees, int speed, int deceleration, int vertical, int gravityRate)
{
    if (!m_object)
        return;
    m_object->GetAim(Aim::Attack).SetAngle(degrees);
    CVectorKey& key = m_object->GetVectors().m_key;
    // Speed and deceleration come in tenths: 25 becomes two and a half times kFixedOne.
    key.Set(MulDiv(speed, kFixedOne, 10), ToFixed(degrees), 0);
    key.SetDeceleration(MulDiv(deceleration, kFixedOne, 10));
    // A vertical speed of 0 leaves the object's rise or fall as it is.
    if (vertical != 0)
        ThrowUp(*m_object, vertical, gravityRate);
}

void CScriptBattleObject::SetBodyScale(int percent)
{
    if (m_object)
        m_object->m_look.bodyScale = {percent, percent};
}

void CScriptBattleObject::SetSprite(int anime, int frame)
{
    if (!m_object)
        return;
    if (anime != kKeepValue)
        m_object->m_look.anime = anime;
    m_object->m_look.frame = frame;
    // Has to follow both changes above, since it works from the animation and frame just set.
    m_object->UpdateSpriteFrame();
}

void CScriptBattleObject::SetVisible(bool isVisible)
{
    if (m_object)
        isVisible ? m_object->Show() : m_object->Hide();
}

void CScriptBattleObject::StartPhase(int percent, int parameter)
{
    if (!m_object)
        return;
    CBattleObjectPhase& phase = m_object->GetPhase();
    if (percent >= 1)
        phase.SetPhase(Phase::Translucent, percent, parameter);
    else if (phase.GetPhase() == Phase::Translucent)
        phase.SetPhase(Phase::Normal);
}

void CScriptBattleObject::SetProtection(bool isOn)
{
    if (!m_object)
        return;
    std::uint32_t& protection = m_object->m_combat.protection;
    protection = isOn ? protection | kScriptProtection : protection & ~kScriptProtection;
}

void CScriptBattleObject::SetObjectFlag(bool isOn)
{
    if (m_object)
        m_object->SetFlag(ObjectFlag::TouchesAsEnemy, isOn);
}

void CScriptBattleObject::SetLockTarget(int teamSlot, int value)
{
    m_lpTeam->SetTarget(teamSlot, GetObject(), value);
}

void CScriptBattleObject::SetHp(int hp)
{
    if (m_object)
        m_object->SetHp(hp, true);
}

void CScriptBattleObject::SetMaxHp(int hp)
{
    if (m_object)
        LimitHp(hp);
}

void CScriptBattleObject::AddHp(int delta)
{
    if (m_object)
        m_object->AddHp(delta, true);
}

void CScriptBattleObject::AddMaxHp(int delta)
{
    if (m_object)
        LimitHp(m_object->m_combat.maxHp + delta);
}

// Callers have to make sure that the object exists. Hit points are cut to the new limit but never
// raised: with a limit of 50, 80 becomes 50 and 30 stays 30.
void CScriptBattleObject::LimitHp(int maxHp)
{
    m_object->m_combat.maxHp = maxHp;
    m_object->SetHp(std::min(m_object->m_combat.hp, maxHp), true);
}

void CScriptBattleObject::AddCommand(AlgorithmCommand command, std::span<const int> arguments)
{
    // An aim at a unit that is not there is left out of the list altogether. Its arguments must
    // hold at least two values, since the id is the second.
    if (!m_object || (command == AlgorithmCommand::AimObject && !CBattleCommon::FindBattleUnitById(arguments[1])))
        return;
    CObjAlgorithm& algorithm = m_object->AddAlgorithm();
    BuildAlgorithm(algorithm, command, arguments);
    // A move given as 5, 0 ends up as 5, 0, kKeepValue, kKeepValue, so four arguments can be
    // relied on.
    if (command == AlgorithmCommand::UseWaza)
        algorithm.m_arguments.resize(4, kKeepValue); // scripts leave out the last ones
    // A new pose replaces the script's move, which must then no longer be reported as running.
    if (std::ranges::find(kNewPoses, command) != std::end(kNewPoses))
        ForgetScriptCommand();
}

void CScriptBattleObject::AddScriptCommand(int waza)
{
    if (!m_object)
        return;
    AddCommand(AlgorithmCommand::UseWaza, std::array{waza, 0});
    // Has to come after AddCommand, which forgets the remembered move because UseWaza is itself
    // one of the new poses.
    m_nScriptCommand = waza;
}

int CScriptBattleObject::GetHpPercent() const
{
    // 45 of 180 hit points give 25.
    return m_object ? MulDiv(m_object->m_combat.hp, 100, m_object->m_combat.maxHp) : 0;
}

int CScriptBattleObject::GetKillCount() const
{
    // Not every object need have a record of results, so both pointers are tested before it is
    // read.
    const CAttackResultManager* results = m_object ? m_object->GetAttackResult() : nullptr;
    return results ? results->m_kills.total : 0;
}

int CScriptBattleObject::GetX() const
{
    return m_object ? m_object->GetX() : 0;
}

int CScriptBattleObject::GetY() const
{
    return m_object ? m_object->GetY() : 0;
}

int CScriptBattleObject::GetZ() const
{
    return m_object ? m_object->GetZ() : 0;
}

CScriptMapObject::CScriptMapObject(int id) : CScriptBattleObject(id)
{
    m_object = CBattleCommon::FindMapObject2ById(id);
    SetScriptControlled(true);
}

// What it switches is whether the object takes hits; the constructor turns that on.
void CScriptMapObject::SetScriptControlled(bool isOn)
{
    if (m_object)
        m_object->SetFlag(ObjectFlag::TakesHits, isOn);
}

// The script's id is that of the object, and stands twice.
void CScriptMapObject::Save(CFile& file) const
{
    // The remembered move comes first, then three numbers of its own; Load has to follow the same
    // order.
    CScriptBattleObject::Save(file);
    for (const int value : {m_nId, m_nId, m_object ? 1 : 0})
        file.WriteInt(value);
}

void CScriptMapObject::Load(CFile& file)
{
    CScriptBattleObject::Load(file);
    m_nId = file.ReadInt();
    const int objectId = file.ReadInt();
    // The map's objects must be loaded before this, as ReadBattle does, or the id finds nothing.
    // One that was gone when saved is not looked for.
    if (file.ReadInt() == 1)
        m_object = CBattleCommon::FindMapObject2ById(objectId);
}
