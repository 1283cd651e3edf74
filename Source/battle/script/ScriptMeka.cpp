/*
 * A script unit joins three things under one id: a record that lasts, a live unit that may come
 * and go, and the costume entry of that unit's model. The constructor or Load creates the record,
 * Spawn puts a live unit on the field, and AttachUnit changes the links between them. FollowUnit
 * compares the links with the record each frame and attaches anew when they differ. After a load,
 * Relink must wait until the other objects exist.
 */
#include "battle/script/ScriptMeka.h"

#include "battle/object/AimTarget.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"
#include "game/party/Heroines.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

CScriptMeka::CScriptMeka(int unitId, int teamSlot, int commandSet, int mechaGroup, int tensionMode)
    : CScriptBattleObject(unitId), m_nMechaGroup(mechaGroup), m_nTeamSlot(teamSlot), m_nCommandSet(commandSet),
      m_nTensionMode(tensionMode), m_nSpareRate(100)
{
    // The group is loaded at once, not in the background, so that it is there when the record is
    // created from it.
    if (m_lpMekaLoader)
        m_lpMekaLoader->LoadNow(mechaGroup);
    m_record = CBattleCommon::CreateUnitRecord(unitId, teamSlot, commandSet, mechaGroup, tensionMode);
}

CScriptMeka::~CScriptMeka()
{
    // The model is unregistered while the live unit still exists; deleting the record comes last.
    // Somebody else may have deleted the record already, hence the test.
    AttachUnit(nullptr);
    g_forgetMob(m_nId);
    if (m_record)
        m_record->Delete();
}

CMeka* CScriptMeka::GetUnit() const
{
    return AsUnit(GetObject());
}

void CScriptMeka::Spawn(int x, int y, int z, int facing)
{
    if (m_record)
        AttachUnit(m_record->CreateLiveUnit(x, y, z, facing));
}

void CScriptMeka::AttachUnit(CMeka* unit)
{
    // The old model must be unregistered before m_model is overwritten, because it is what the
    // costume manager is given to find the entry.
    if (m_model)
        GetCostumeManager().UnregisterUnit(*m_model);
    m_object = unit;
    // This writes through m_object, so it has to follow the assignment. A value set before the
    // spawn reaches the new unit this way.
    SetSpareValue(m_nSpareValue);
    m_model = unit ? unit->m_model.unit : nullptr;
    m_costume = m_model
                    ? GetCostumeManager().RegisterUnit(m_nId, *m_model, HeroineIndexFromCharNo(unit->m_nMekaGroupNo),
                                                       unit->m_nTeamSlot == Side::Player)
                    : nullptr;
}

void CScriptMeka::FollowUnit()
{
    CMeka* unit = m_record ? m_record->GetLiveUnit() : nullptr;
    // The same unit may have received another model, so the model is compared as well as the unit.
    if (unit != GetUnit() || m_model != (unit ? unit->m_model.unit : nullptr))
        AttachUnit(unit);
    // A costume exists only for an attached unit with a model, and that unit is now the record's,
    // so `unit` is not null below.
    if (!m_costume)
        return;
    m_costume->isActive = true;
    m_costume->facesRight = IsFacingRight(unit->GetDirection());
    // The costume's y runs the other way: a unit at y 120 is reported at -120. The height keeps
    // its sign.
    m_costume->position = {unit->m_nX, -unit->m_nY};
    m_costume->height = unit->m_nZ;
}

void CScriptMeka::Save(CFile& file) const
{
    CScriptBattleObject::Save(file);
    constexpr int kOwnsRecord = 1;
    // Load reads these ten values in the same order; the last says whether the record's own data
    // follows.
    for (const int value : {kOwnsRecord, m_nId, m_nMechaGroup, m_nTeamSlot, m_nCommandSet, m_nTensionMode,
                            m_nSpareValue, m_nSpareRate, m_nIsHpUntouched, m_record ? 1 : 0})
        file.WriteInt(value);
    if (m_record)
        m_record->Save(file);
}

void CScriptMeka::Load(CFile& file)
{
    CScriptBattleObject::Load(file);
    file.ReadInt(); // it owns a record
    for (int* value : {&m_nId, &m_nMechaGroup, &m_nTeamSlot, &m_nCommandSet, &m_nTensionMode, &m_nSpareValue,
                       &m_nSpareRate, &m_nIsHpUntouched})
        *value = file.ReadInt();
    // Without a record nothing more was written, so reading on would take the next object's data.
    if (file.ReadInt() != 1)
        return;
    // The group number comes from the file and is checked before a record is created from it.
    if (!FindMekaGroup(m_nMechaGroup))
        file.SetFailed();
    if (file.HasFailed())
        return;
    // The record is created as in the constructor, then filled from the file. Only then can it
    // have a live unit to attach.
    m_record = CBattleCommon::CreateUnitRecord(m_nId, m_nTeamSlot, m_nCommandSet, m_nMechaGroup, m_nTensionMode);
    m_record->Load(file);
    AttachUnit(m_record->GetLiveUnit());
}

void CScriptMeka::Relink()
{
    CMeka* unit = GetUnit();
    if (!unit)
        return;
    for (const Aim aim : {Aim::General, Aim::Facing, Aim::Attack})
        unit->GetAim(aim).Reattach();
    // The scripted move is handed over as pending; -1 means that there is none to take up.
    if (m_nScriptCommand >= 0)
        unit->m_nPendingWaza = m_nScriptCommand;
}

void CScriptMeka::SetBodyScale(int percent)
{
    if (m_record)
        m_record->SetBodyScalePercent(percent);
}

void CScriptMeka::SetSprite(int anime, int frame)
{
    CMeka* unit = GetUnit();
    if (!unit)
        return;
    CScriptBattleObject::SetSprite(anime, frame);
    unit->ChangeMotion(MotionNo::Sprite);
    // The sprite replaces the scripted move, so a load must not bring that move back.
    ForgetScriptCommand();
}

void CScriptMeka::SetHp(int hp)
{
    if (m_record)
        ChangeHp(*m_record.Get(), hp);
    // Cleared even without a record, since the script has set the points either way.
    m_nIsHpUntouched = 0;
}

int CScriptMeka::GetKillCount() const
{
    return m_record ? m_record->m_attackResults[1]->m_kills.total : 0;
}

void CScriptMeka::SetSpareValue(int value)
{
    m_nSpareValue = value;
    if (CMeka* unit = GetUnit())
        unit->m_nScriptReaction = value;
}

void CScriptMeka::SetDownTime(int frames)
{
    if (CMeka* unit = GetUnit())
        unit->m_nDownTimer = frames;
}

void CScriptMeka::SetWeaponless(bool isOn, bool refresh)
{
    if (!m_record)
        return;
    // The flag is kept in the record, so it can be set before the unit is spawned.
    m_record->m_nFlags = isOn ? m_record->m_nFlags | UnitFlag::Unarmed : m_record->m_nFlags & ~UnitFlag::Unarmed;
    // Changing to the motion it already has starts it anew. Motions numbered above Dash, are left
    // to run on.
    if (CMeka* unit = GetUnit(); unit && refresh && unit->m_motionNo <= MotionNo::Dash)
        unit->ChangeMotion(unit->m_motionNo);
}

int CScriptMeka::GetForceStocks() const
{
    // Whole hundreds only: 250 gives 2, and 99 gives 0.
    return m_record ? m_record->GetForce() / 100 : 0;
}

void CScriptMeka::SetModelMotionRange(int bodyScale, int scale)
{
    if (!m_object || !m_model || (bodyScale < 0 && scale < 0))
        return;
    // A body scale of 150 becomes 1.5, while a negative value is replaced by what the model has
    // now.
    m_model->SetMotionRange(bodyScale < 0 ? m_model->GetBodyScale() : bodyScale / 100.0,
                            scale < 0 ? m_model->GetScale() : scale / 100.0);
}

Point CScriptMeka::GetMarkerCenter() const
{
    Point a, b, c, d;
    if (m_object && m_model)
        m_model->GetMarkerPoints(&a, &b, &c, &d);
    return {(a.x + b.x + c.x + d.x) / 4, (a.y + b.y + c.y + d.y) / 4};
}

int CScriptMeka::GetModelMarkerX() const
{
    return GetX() + GetMarkerCenter().x;
}

int CScriptMeka::GetModelMarkerY() const
{
    // The model's y is subtracted because it runs against the field's: Z 0, Y 200 and a centre of
    // 80 give 120.
    return GetZ() + GetY() - GetMarkerCenter().y;
}
