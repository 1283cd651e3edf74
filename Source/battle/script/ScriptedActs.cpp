/*
 * Objects are thrown by setting their gravity vector, and models are animated in two steps:
 * SetMotionFile loads a motion onto the model, then PlayModelMotion lets the unit play what the
 * model holds.
 */
#include "battle/script/ScriptedActs.h"

#include "base/Format.h"
#include "battle/motion/MotionSprite.h"
#include "battle/object/VectorManager.h"
#include "battle/unit/Meka.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/Pack.h"

void ThrowUp(CBattleObject& object, int speed, int massRate)
{
    CVectorGravity& gravity = object.GetVectors().m_gravity;
    // Tenths become fixed point: 25 gives 2.5 times kFixedOne.
    gravity.SetVelocityY(MulDiv(speed, kFixedOne, 10));
    gravity.m_nGravity = CVectorGravity::kUsualGravity;
    object.m_vectors.rates[VectorRate::Mass] = massRate;
    // Reset to 100 so that an earlier rate does not alter the fall.
    object.m_vectors.rates[VectorRate::Gravity] = 100;
}

bool SetMotionFile(CDressUpUnit& model, int group, int number, bool loops)
{
    auto motion = std::make_shared<CDressUpMotion>();
    // Type 3, group 12 and number 45 give "0003_0012_00000045.mot".
    if (!motion->Load(g_contentPack.get(), Format("%04d_%04d_%08d.mot", model.GetModelType(), group, number)))
        return false;
    model.SetMotion(std::move(motion), loops);
    return true;
}

void PlayModelMotion(CMeka& unit, int repeats, int firstFrame, int lastFrame)
{
    const std::shared_ptr<CDressUpMotion> motion = unit.m_model.unit ? unit.m_model.unit->GetMotion() : nullptr;
    if (!motion)
        return;
    // The change must come first, as the state fetched next belongs to the new motion.
    unit.ChangeMotion(MotionNo::Sprite);
    CMotionSprite& state = unit.GetMotion<CMotionSprite>();
    state.SetSpriteMotion(motion);
    state.m_bPlaying = true;
    state.m_nRepeatLimit = repeats;
    state.m_nStartFrame = firstFrame;
    state.SetEndFrame(lastFrame);
}
