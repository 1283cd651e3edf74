/*
 * Spawns the dust of a running unit. Update is the entry: on every third game frame of the move it
 * tests whether the unit is running, lets ChooseFoot step to the next foot that has a shape in the
 * current pattern, and ThrowDust registers the objects there. The foot number lives on between
 * calls, so the dust goes round the feet, and ThrowDust relies on ChooseFoot having just set it.
 */
#include "battle/unit/DashEffect.h"

#include "base/Random.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/BattleScene.h"

namespace
{

constexpr int kFeet = 4;
constexpr int kFirstFootChannel = 18; // of the sprite's shapes
constexpr int kFirstFootPoint = 9;    // of the body's points
constexpr int kFramesBetweenPuffs = 3;
constexpr int kSpecialGround = 0xF; // attributes of map cells

// Moves of the common group.
constexpr int kTrail = 5;
constexpr int kPuff = 126;
constexpr int kSplash = 131;

void Spawn(const CBattleObjectParam& param)
{
    CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, true);
}

} // namespace

void CDashEffect::Update()
{
    const bool isDue = g_battleSpawnEnabled && m_unit.m_move.gameFrames % kFramesBetweenPuffs == 0 &&
                       CBattleCommon::GetDynamicObjectCount() < CBattleCommon::kDynamicObjectLimit;
    if (isDue && IsRunning() && ChooseFoot())
        ThrowDust();
}

bool CDashEffect::IsRunning() const
{
    return m_unit.m_anime && !m_unit.HasDressUpModel() && !m_unit.HasMekaFlag(MekaFlag::NoCharge) && !m_unit.IsHeld() &&
           m_unit.IsGrounded() && !m_unit.HasLockOnPenalty() && m_unit.GetVectors().m_nGroundLength > kFixedOne;
}

bool CDashEffect::ChooseFoot()
{
    // Starts one past the last foot, so after foot 2 the order is 3, 0, 1, 2. Four failed tries
    // bring m_nFoot back to where it was.
    for (int tries = 0; tries < kFeet; ++tries)
    {
        m_nFoot = (m_nFoot + 1) % kFeet;
        if (m_unit.m_anime->GetCollision(m_unit.m_nPattern, kFirstFootChannel + m_nFoot))
            return true;
    }
    return false;
}

void CDashEffect::ThrowDust()
{
    const CVectorManager& vectors = m_unit.GetVectors();
    Vector3 foot = vectors.m_position;
    GetMekaPointPosition(foot, m_unit, kFirstFootPoint + m_nFoot);

    CBattleObjectParam param;
    param.parent = &m_unit;
    param.position = {ToWhole(foot.x), GetFloorHeight(), ToWhole(foot.z) - 2};
    param.direction = param.vectorDirection = vectors.m_nGroundDirection;
    param.scale = m_unit.m_look.scale;
    param.moveGroup = 0;
    // The mask binds tighter than the test for a map: one of the four low attribute bits is enough
    // for a splash, and without a map it is a puff.
    param.move = m_opMap && m_opMap->GetAttributesAt(m_unit.m_nX, -m_unit.m_nY) & kSpecialGround ? kSplash : kPuff;
    // 135 to 224, spread about a half turn.
    if (param.move == kPuff)
        param.vectorCorrection = ToFixed(Rand() % 90 + 135);
    Spawn(param);

    if (vectors.m_nGroundLength <= 2 * kFixedOne)
        return;
    // The trail reuses the same param, so it keeps the position and, after a puff, its
    // vectorCorrection.
    param.move = kTrail;
    param.scale.x = MulDiv(Rand() % 64 + 64, param.scale.x, kFullScale);
    param.scale.y = MulDiv(Rand() % 128 + 256, param.scale.y, kFullScale);
    param.directionCorrection = kHalfTurn;
    param.priorityBase = -9999;
    Spawn(param);
}
