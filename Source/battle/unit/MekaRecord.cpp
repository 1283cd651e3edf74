// A unit in a saved game, behind the record of its battle object.

#include "battle/unit/Meka.h"

#include "battle/cpu/Cpu.h"
#include "battle/motion/MotionSprite.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "state/BattleScene.h"

void CMeka::Save(CFile& file) const
{
    CBattleObject::Save(file);
    // In free action any motion but a sprite is stored as standing, so a loaded unit does not
    // resume half an action.
    const bool stands = g_battleMode == BattleMode::FreeAction && m_motionNo != MotionNo::Sprite;
    const int motion = stands ? int{MotionNo::Stand} : m_motionNo;
    // Load reads these values in exactly this order; a change here needs the same change there.
    for (const int value :
         {m_nTensionLevel, m_nForce, motion, m_nFlyHeight, int{m_bAltDown}, m_nReserved1, m_nVoiceChar, m_nInertia})
        file.WriteInt(value);

    // The presence mark tells Load whether a CPU block follows.
    file.WriteInt(m_pCpu ? 1 : 0);
    if (m_pCpu)
        m_pCpu->Save(file);
    file.WriteInt(m_model.unit ? 1 : 0);
    if (m_model.unit)
        m_model.unit->SaveToFile(file);
    if (motion == MotionNo::Sprite)
        GetMotion<CMotionSprite>().SaveSprite(file);
}

// Whatever it did but standing, it comes back in the pose that its model had.
void CMeka::Load(CFile& file)
{
    CBattleObject::Load(file);
    m_nTensionLevel = file.ReadInt();
    m_nForce = file.ReadInt();
    const int motion = file.ReadInt();
    m_nFlyHeight = file.ReadInt();
    m_bAltDown = file.ReadInt() != 0;
    m_nReserved1 = file.ReadInt();
    m_nVoiceChar = file.ReadInt();
    m_nInertia = file.ReadInt();

    // A saved CPU block must be consumed even when this unit has no CPU, or the reads after it
    // would start at the wrong place.
    if (const bool hasCpu = file.ReadInt() != 0; hasCpu && m_pCpu)
        m_pCpu->Load(file);
    else if (hasCpu)
        file.ReadInt();
    if (file.ReadInt() != 0 && !file.HasFailed())
        LoadSavedModel(file);

    // The motion number is checked before ChangeMotion sees it; a bad one fails the file, and the
    // unit keeps its present motion.
    if (motion < 0 || motion >= MotionNo::Count)
        file.SetFailed();
    if (file.HasFailed())
        return;
    ChangeMotion(motion == MotionNo::Stand ? MotionNo::Stand : MotionNo::Sprite);
    // Save adds sprite data only for this motion, so other poses have nothing to read here.
    if (motion == MotionNo::Sprite)
        GetMotion<CMotionSprite>().LoadSprite(file);
    UpdateSpriteFrame();
}

void CMeka::LoadSavedModel(CFile& file)
{
    if (!m_model.unit)
        m_model.unit = std::make_shared<CDressUpUnit>();
    m_model.unit->LoadFromFile(g_contentPack.get(), file);
    // Body shapes are taken again from the loaded model, as those of the former one no longer
    // apply.
    m_model.unit->GetCollisionShapes(m_contact.frameShapes, ShapeChannel::Body, ShapeSource::All);
    m_model.unit->SetFacing(IsFacingRight(GetDirection()));
}
