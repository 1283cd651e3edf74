/*
 * Gives a unit its visible body, which is a dress-up model when one can be loaded and a sprite
 * group otherwise. CreateModel makes that choice, and the methods that work on the model test
 * m_model.unit before they touch it. UpdateSpriteFrame then keeps the pose and the collision
 * shapes in step with the unit's state. m_shownClip remembers the clip last set, so that an
 * unchanged clip costs nothing, and it is emptied whenever something else may have posed the
 * model. Swapped weapons, face patterns, turning, effects and voices are handled by small methods
 * that moves and scripts can call.
 */
#include "battle/unit/Meka.h"

#include "battle/motion/Motion.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Unit.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/Pack.h"
#include "state/BattleScene.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/event/EventKind.h"
#include "waza/unit/MekaGroup.h"

namespace
{
// Kinds of the model's parts.
constexpr int kEyes = 2;
constexpr int kMouth = 3;
constexpr int kLashes = 4;
constexpr int kShapeShifter = 6;

// Who has a weapon with two forms.
constexpr int kTwoFormGroup = 34;
constexpr int kTwoFormItem = 15;

// m_ownWeapon is filled in this order, so its first entry belongs to slot 10 and its second to
// slot 9.
constexpr int kWeaponSlots[] = {10, 9};
constexpr int kNoItem = -1;
constexpr int kCommonMoves = 0;
} // namespace

void CMeka::CreateModel()
{
    // The name that an enemy has from its table is that of its unit file.
    if (!LoadModel(m_record->m_name) && !LoadModel(m_pMekaGroup->unitName))
    {
        SetSpriteGroup(GetStatusData().spriteGroup);
        return;
    }
    CDressUpUnit& model = *m_model.unit;
    UpdateFloorLayer();
    if (m_nTeamSlot == Side::Player)
        GetCostumeManager().ApplyHeroineCostume(model);
    // The motion is fetched after the change, so that m_model.motion is the one now running, and
    // the shapes are read last, from the pose at time 1.
    model.ChangeMotion(0, true);
    m_model.motion = model.GetMotion();
    model.SetMotionTime(1);
    model.GetCollisionShapes(m_contact.frameShapes, ShapeChannel::Body, ShapeSource::All);
}

// Loads into the model already held, or into a new one that becomes m_model.unit only on success.
// The scales come after that assignment because ApplyDefaultBodyScale returns early without a
// model.
bool CMeka::LoadModel(const std::string& unitFile)
{
    if (unitFile.empty())
        return false;
    const std::shared_ptr<CDressUpUnit> model = m_model.unit ? m_model.unit : std::make_shared<CDressUpUnit>();
    // One that only lacks an item is still worth showing.
    if (!model->Load(g_contentPack.get(), unitFile) && model->GetFileName() != unitFile)
        return false;
    m_model.unit = model;
    m_shownClip = {};
    ApplyDefaultBodyScale();
    return true;
}

void CMeka::ApplyDefaultBodyScale()
{
    if (!m_model.unit)
        return;
    // A negative table value means that none is given, while zero counts as a value. Half of
    // kFullScale, for example, gives 0.5. The third scale falls back to 0 and not to a value of
    // the model.
    const auto scaleOr = [](int value, double own) { return value >= 0 ? value / double{kFullScale} : own; };
    const MekaStatusData& data = GetStatusData();
    SetModelScale(scaleOr(data.headScale, m_model.unit->GetBodyScale()),
                  scaleOr(data.bodyScale, m_model.unit->GetScale()), scaleOr(data.bodyScaleNoEffect, 0));
}

// Takes a motion from outside, so the group and number of the former one become -1. A null motion
// leaves the model as it is but still clears m_model.motion.
void CMeka::SetModelMotion(std::shared_ptr<CDressUpMotion> motion)
{
    if (m_model.unit && motion)
        m_model.unit->SetMotion(motion, true);
    m_model.motion = std::move(motion);
    m_model.motionGroup = m_model.motionNumber = -1;
    m_shownClip = {};
}

void CMeka::UpdateSpriteFrame()
{
    if (!m_model.unit)
    {
        CBattleObject::UpdateSpriteFrame();
        return;
    }
    // A move that poses the model has done so by now.
    if (GetActiveWork(EventKind::Motion) != nullptr)
        m_shownClip = {};
    else if (m_model.unit->GetMotion() || IsScriptDriven())
        ShowStateClip();
    m_contact.bodyShapes = GetFrameShapes(0, ShapeChannel::Body, false);
    OnShapesChanged();
    if (m_nMekaGroupNo == kTwoFormGroup || m_nSlotItem == kTwoFormItem)
        m_model.unit->SetPatternOfKind(kShapeShifter, m_nAlternateForm);
}

void CMeka::ShowStateClip()
{
    // Starting from the shown clip makes whatever the motion leaves untouched count as unchanged.
    DisplayClip clip = m_shownClip;
    GetCurrentMotion().GetDisplayClip(clip);
    if (clip == m_shownClip)
        return;
    // A new motion is made only for another group or item. If just the time differs, the running
    // motion is kept and moved to that time.
    if (clip.group >= 0 && (clip.group != m_shownClip.group || clip.item != m_shownClip.item))
    {
        if (const auto* entry = g_motionGroupManager ? g_motionGroupManager->FindEntry(clip.group, clip.item) : nullptr)
            SetModelMotion(entry->CreateDressUpMotion());
    }
    // This has to follow SetModelMotion, which empties m_shownClip.
    m_shownClip = clip;
    SetModelTime(clip.time / double{kFixedOne});
}

bool CMeka::GetColorPulse(ColorPulse& pulse) const
{
    if (!m_record->IsPulsing())
        return false;
    const UnitBlink& blink = m_record->m_blink;
    pulse = {blink.phase, blink.period, blink.low, blink.high, blink.color};
    return true;
}

void CMeka::UpdateFloorLayer()
{
    if (m_model.unit)
        m_model.unit->SetLayer(m_nY > GetFloorHeight() ? 1 : 0);
}

// Swaps the weapon for another item, or gives the own one back for kNoItem. With an own weapon 5,
// item 20 first stores 5, then item 21 takes 20 off without storing it, and kNoItem takes 21 off
// and adds 5 again.
void CMeka::ShowSlotItem(int item)
{
    item = std::max(item, kNoItem);
    if (!m_model.unit || item == m_nSlotItem)
        return;
    CDressUpUnit& model = *m_model.unit;
    const auto isWorn = [&model](int id) {
        return std::ranges::any_of(kWeaponSlots, [&](int slot) { return model.GetSlotItem(slot) == id; });
    };
    // Stored only when no swap is active, as the slots would otherwise hold the swapped item.
    if (m_nSlotItem == kNoItem)
        std::ranges::transform(kWeaponSlots, m_ownWeapon.begin(), [&](int slot) { return model.GetSlotItem(slot); });
    // Somebody who has been dressed anew in between keeps what she got.
    const bool isOwnAway = m_nSlotItem != kNoItem && isWorn(m_nSlotItem);
    if (isOwnAway)
        TakeOffWeapon();
    m_nSlotItem = item;
    if (item != kNoItem)
    {
        model.AddItem(item);
        return;
    }
    for (const int own : m_ownWeapon)
    {
        // An item that was found in both slots is stored twice, and isWorn keeps it from being
        // added a second time.
        if (isOwnAway && own != kNoItem && !isWorn(own))
            model.AddItem(own);
    }
}

void CMeka::TakeOffWeapon()
{
    if (!m_model.unit)
        return;
    for (const int slot : kWeaponSlots)
        m_model.unit->RemoveSlotItem(slot);
}

void CMeka::SetFace(int eyes, int mouth, int lashes)
{
    static_cast<MekaFace&>(*this) = {true, eyes, mouth, lashes};
    ApplyFace();
}

void CMeka::ApplyFace()
{
    if (!m_model.unit)
        return;
    m_model.unit->SetPatternOfKind(kEyes, m_nFaceAttr2);
    m_model.unit->SetPatternOfKind(kMouth, m_nFaceAttr3);
    m_model.unit->SetPatternOfKind(kLashes, m_nFaceAttr4);
}

// Resets the stored face only. The model changes at the next ApplyFace, which is why SelectWaza
// calls both.
void CMeka::ClearFace()
{
    static_cast<MekaFace&>(*this) = {};
}

// A unit in the air keeps its direction unless the caller passes inAir.
void CMeka::TurnTo(int angle, bool inAir)
{
    if (inAir || IsGrounded())
        SetDirection(WrapAngle(angle));
}

void CMeka::TurnToSide(int degrees, bool inAir)
{
    TurnTo(GetFacingSide(ToFixed(degrees)), inAir);
}

void CMeka::SnapFacing()
{
    TurnTo(GetFacingSide(GetDirection()), false);
}

CBattleObject* CMeka::SpawnEffect(int effect, int x, int y, int z)
{
    if (!g_battleSpawnEnabled)
        return nullptr;
    CBattleObjectParam param;
    param.moveGroup = kCommonMoves;
    param.move = effect;
    param.position = {x, y, z};
    return CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
}

CBattleObject* CMeka::SpawnBodyEffect(int effect)
{
    return SpawnEffect(effect, m_nX, GetCenterY(), m_nZ);
}

bool CMeka::HasVoice() const
{
    const int character = GetCharacterOfMekaGroup(m_nMekaGroupNo);
    if (m_nVoiceChar < 0 || character < 0)
        return false;
    const VoiceCharacterRow* row = g_gameTables.voiceCharacters.Find(character);
    // A character without a row or without a switch may speak, and only a switch that reads 0
    // silences one.
    return row == nullptr || row->voiceSwitch < 0 || g_persistentTables.voiceSwitches.Get(row->voiceSwitch) != 0;
}

CObjectPointer* CMeka::GetVoiceHolder() const
{
    return &m_record->m_opVoice;
}

void CMeka::Speak(const VoiceRequest& request)
{
    // A negative emotion asks for a line by category, and any other goes through the voice table
    // of the unit's group.
    CBattleSE* voice = request.emotion < 0
                           ? PlayVoice(this, request.priority, request.category, request.line, request.loops, true)
                           : PlayLine(m_pMekaGroup->GetVoiceTable(), this, request.priority, request.category,
                                      request.emotion, request.line, request.loops, true);
    m_record->m_opVoice.Set(voice);
}
