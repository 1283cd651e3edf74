/*
 * Gives the map its two kinds of objects: scenery that drifts and is drawn with its layer, and map
 * objects that can be hit and destroyed. Both take their blending from the map first. A hit on a
 * map object passes through ReceiveAttack, which works out the damage, takes the hit points,
 * reports to the battle's conditions and the attacker's results, and then starts recoil and flash.
 * The functions at the end make and register the objects.
 */
#include "battle/rule/MapObject.h"

#include "battle/object/Attack.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Tension.h"
#include "battle/unit/UnitStatus.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "waza/event/fight/EventHit.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>

namespace
{

constexpr int kDriftUnit = 100; // to a pixel

// It is in the way of everything, from all sides.
constexpr TouchTable kSolid{1, 1, 1, 1, 1, 1, 0, 0, 0, 1, 1, 1, 1, 1, 1};

struct Blend
{
    std::uint32_t mode = DrawMode::Normal;
    int param = 256;

    bool operator==(const Blend&) const = default;
};

// Fading goes before the colours of the map.
Blend GetMapBlend()
{
    // Without a map the plain blend comes back, which CMapObject2::Draw takes as leave to use its
    // own.
    if (!m_opMap)
        return {};
    const int alpha = m_opMap->GetObjectAlpha();
    return alpha < 256 ? Blend{DrawMode::Normal, alpha} : Blend{m_opMap->m_nDrawMode, m_opMap->m_nAlpha};
}

int Drift(int offset, int speed, int share, int size)
{
    // Multiplied in 64 bits and saturated, so that a high speed cannot overflow.
    offset -= ToWhole(Saturate(std::int64_t{speed} * share));
    const int limit = size * kDriftUnit;
    // Keeps the offset within one layer size either way, so it can grow for as long as the battle
    // lasts. With a size of 640 the limit is 64000, and -64050 becomes -50. A size of 0 or less is
    // not wrapped.
    return limit <= 0 ? offset : offset < -limit || offset >= limit ? offset % limit : offset;
}

// What is left of the screen's zoom after the layer's share of it is undone.
int GetCounterScale(int zoom, int followRate)
{
    // The zoom must not be 0. A zoom of 512 has the inverse 128: at a follow rate of 0 the layer
    // is drawn at 128 and so cancels the zoom, at 100 it is drawn at full scale and follows it.
    return Percent(65536 / zoom, 100 - followRate) + Percent(kFullScale, followRate);
}

// How the tension and the status of the unit behind an attack change its damage.
int WeighDamage(int damage, const CBattleObject& attacker)
{
    const CMeka* const unit = GetActingUnit(attacker);
    if (!unit)
        return damage;
    // Applies only to enemies that the computer plays. The two percentages build on each other:
    // 200 damage with a column value of 10 becomes 180, and a status of 150 then makes it 270.
    if (unit->m_nControlType == ControlType::Computer && unit->GetSide() == Side::Enemy)
        damage = Percent(damage, 100 - GetTensionColumn7(unit->GetCpuLevel()));
    if (const auto move = attacker.GetWazaData())
        damage = Percent(damage, unit->GetStatusParam(move->attackType != 0 ? StatusParam::AbilityAttack
                                                                            : StatusParam::WeaponAttack));
    return damage;
}

CBattleObjectParam MakeSceneryParam()
{
    CBattleObjectParam param;
    param.touchRules = {};
    return param;
}

} // namespace

// The sprite is used at once and must not be null; CreateDecoration sees to that.
CMapObject::CMapObject(int priority, const MapLayerMotion& motion, Point layerSize, std::shared_ptr<CAnime> sprite,
                       const MapPlacement& placement)
    : CBattleObject(MakeSceneryParam(), ObjectType::Scenery), m_motion(motion), m_wrapSize(layerSize)
{
    m_nPriority = priority;
    m_nX = placement.x;
    m_nY = placement.y;
    m_scrollRate = {motion.scrollRateX, motion.scrollRateY};
    m_anime = std::move(sprite);
    m_nAnime = placement.number;
    m_nPattern = m_anime->GetPatternIndex(m_nAnime, 0);
}

void CMapObject::Update()
{
    // Brings any angle into the range of the tables, also a negative one: -1 becomes 65535.
    const int angle = m_motion.driftAngle & 0xFFFF;
    m_drift = {Drift(m_drift.x, m_motion.driftSpeed, g_cosTable[angle], m_wrapSize.x),
               Drift(m_drift.y, m_motion.driftSpeed, g_sinTable[angle], m_wrapSize.y)};
    m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
}

void CMapObject::Draw(CSurface& target, int x, int y)
{
    const Blend blend = GetMapBlend();
    // What lies beyond the map's own priority is drawn in place, with neither drift nor
    // counter-zoom.
    if (m_opMap && m_nPriority > m_opMap->m_nPriority)
    {
        m_anime->Draw(target, m_nPattern, x + m_nX, y + m_nY, blend.mode, blend.param);
        return;
    }

    const Point place{m_nX + m_drift.x / kDriftUnit, m_nY + m_drift.y / kDriftUnit};
    const bool isTiled = m_motion.driftSpeed != 0 && m_wrapSize.x > 0 && m_wrapSize.y > 0;
    // The drift reaches one layer size in both directions, so four copies are drawn along each
    // axis. At a width of 640 and a drift of 640 pixels they start at -640, 0, 640 and 1280, at a
    // drift of -640 at -1920, -1280, -640 and 0. Either way the stretch from 0 to 640 is covered.
    const int first = isTiled ? -2 : 0;
    const int last = isTiled ? 1 : 0;
    for (int row = first; row <= last; ++row)
        for (int column = first; column <= last; ++column)
            DrawAgainstZoom(target, {x, y}, {place.x + column * m_wrapSize.x, place.y + row * m_wrapSize.y}, blend.mode,
                            blend.param);
}

void CMapObject::DrawAgainstZoom(CSurface& target, Point origin, Point place, std::uint32_t mode, int param) const
{
    const Rect screen = g_objectManager->GetViewRect();
    const Point center{screen.Width() / 2, screen.Height() / 2};
    // Position and size use the same scale, measured from the middle of the view, so the layer
    // keeps its centre. With the centre at 320, a place at 420 and half of full scale, the sprite
    // lands at 370.
    const Point scale{GetCounterScale(GetZoomX(), m_motion.zoomRate), GetCounterScale(GetZoomY(), m_motion.zoomRate)};
    m_anime->DrawScaled(target, m_nPattern, origin.x + center.x + MulDiv(place.x - center.x, scale.x, kFullScale),
                        origin.y + center.y + MulDiv(place.y - center.y, scale.y, kFullScale), scale.x, scale.y, mode,
                        param);
}

CMapObject2::CMapObject2(const CBattleObjectParam& param) : CBattleObject(param, ObjectType::MapObject) {}

CMapObject2::CMapObject2(const CBattleObjectParam& param, int entry, int id, bool isMesh) : CMapObject2(param)
{
    m_nEntry = entry;
    m_nId = id;
    // CheckHits needs this flag and an id of 0 or more; without either the object cannot be hit.
    SetFlag(ObjectFlag::TakesHits);
    SetFlag(ObjectFlag::Mesh, isMesh);
    m_contact.rules = kSolid;
}

void CMapObject2::Draw(CSurface& target, int x, int y)
{
    if (!m_anime || m_nPattern < 0 || !m_look.isVisible)
        return;
    Blend blend = GetMapBlend();
    // The map's fading or colours win; the object's own mode counts only while the map has none. A
    // flash below replaces both.
    if (blend == Blend{})
        blend = {m_nDrawMode, m_nAlpha};
    // Of the flashes it knows only these.
    if (m_look.flash == Flash::Damage || m_look.flash == Flash::PaleBlue)
        GetFlashColor(blend.mode, blend.param);
    else if (m_look.flash == Flash::Yellow && m_look.flashFrames > 0)
        blend = {DrawMode::Tint, 0xFFFF00};
    DrawPattern(target, GetDrawPoint(x, y), blend.mode, blend.param);
}

void CMapObject2::Save(CFile& file) const
{
    CBattleObject::Save(file);
    // Load reads these five in the same order after the base class, so the two lists must change
    // together.
    for (const int value : {m_nEntry, m_rect.left, m_rect.top, m_rect.right, m_rect.bottom})
        file.WriteInt(value);
}

void CMapObject2::Load(CFile& file)
{
    CBattleObject::Load(file);
    for (int* value : {&m_nEntry, &m_rect.left, &m_rect.top, &m_rect.right, &m_rect.bottom})
        *value = file.ReadInt();
    const MoveId move = m_move.running;
    // Ends early when the file is damaged or the move cannot be set; in the first case
    // LoadMapObject releases the object again.
    if (file.HasFailed() || !SetWazaGroup(move.group, move.move, move.entry))
        return;

    // The move would give it its hit points once more.
    const int hp = m_combat.hp;
    const int maxHp = m_combat.maxHp;
    Refresh();
    m_combat.hp = hp;
    m_combat.maxHp = maxHp;
}

void CMapObject2::OnFrameTick()
{
    // Goes back to 100 by one each tick, from 97 to 98 and from 103 to 102, and so wears off a
    // mass that React has set.
    int& mass = m_vectors.rates[VectorRate::Mass];
    mass += (mass < 100) - (mass > 100);
}

bool CMapObject2::CheckHits()
{
    return m_nId >= 0 && HasFlag(ObjectFlag::TakesHits) && CheckOwnHits(false);
}

HitResult CMapObject2::ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3&, int& damage)
{
    const CBattleObject* const unit = attacker.GetOwnerUnit();
    CAttackResultManager* const results = unit ? unit->GetAttackResult() : nullptr;
    // Read before OnHit hears of this hit. An attacker without results has no correction, and one
    // above 100 leaves 0 percent, not a negative share.
    const int correction = results ? results->GetDamageCorrection(attacker.m_combat.commandSlot) : 0;
    damage = attack.CalcAttackPower(attacker, *this, std::max(100 - correction, 0));

    HitResult result = HitResult::Hit;
    // Without battle rules the damage is still worked out and passed on, but no hit points are
    // lost and nothing is reported.
    if (HasBattleRules())
    {
        damage = WeighDamage(damage, attacker);
        result = LoseHp(damage, attacker);
        // Follows LoseHp, so that the condition sees the percentage after the hit.
        if (damage > 0)
            ReportBattleCondition(BattleCondition::MapObjectHp, m_nId, GetHpPercent());
    }
    if (results)
        results->OnHit(attacker, *this, damage, attack.GetHitEvent());
    React(attack);
    if (const int frames = attack.GetHitEvent().flashFrames; frames > 0)
        SetFlash(Flash::Damage, frames);
    return result;
}

void CMapObject2::React(CAttack& attack)
{
    const std::optional<Recoil> recoil = attack.ReadRecoilFor(*this);
    if (!recoil)
        return;
    CVectorManager& vectors = GetVectors();
    vectors.m_recoil.Start(*recoil);
    // The recoil has already started here; an object with a rate below 1 merely keeps its gravity,
    // mass and vertical speed.
    if (m_vectors.rates[VectorRate::Recoil] < 1)
        return;

    // To a map object the recoil's elevation is a speed, in tenths of a pixel.
    const CEventNokezori& event = *recoil->event;
    // An elevation of 50 gives a speed of 5 pixels. The keep value leaves the present speed.
    if (event.elevation != CEventNokezori::kKeep)
        vectors.m_gravity.SetVelocityY(ToFixed(event.elevation) / 10);
    vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
    if (event.gravity != CEventNokezori::kKeep)
        m_vectors.rates[VectorRate::Mass] = event.gravity;
    // Switches gravity on in full, also for an object that has hung in the air until now.
    m_vectors.rates[VectorRate::Gravity] = 100;
}

bool CMapObject2::OnDestroyed(CBattleObject& attacker)
{
    ReportBattleCondition(BattleCondition::MapObjectDestroyed, m_nId);
    // Reported in addition to the first condition, and only when a unit stands behind the attack.
    if (const CBattleObject* unit = attacker.GetOwnerUnit())
        ReportBattleCondition(BattleCondition::MapObjectDestroyedBy, m_nId, unit->m_nId);
    // Those that are broken stay for as long as their move shows that.
    int left = 0;
    // Counts by death and not by presence: of three objects with one broken but still shown, two
    // are left.
    for (const CBattleObject& object : GetObjectsOfType(ObjectType::MapObject))
        left += !object.IsDead();
    ReportBattleCondition(BattleCondition::MapObjectsLeft, left);
    return true;
}

CBattleObject* CreateDecoration(const CMapLayer& layer, const MapPlacement& placement)
{
    // Without a map or without that animation no decoration is made, and the caller gets null.
    std::shared_ptr<CAnime> sprite = m_opMap ? m_opMap->GetAnimation(placement.animation) : nullptr;
    if (!sprite)
        return nullptr;
    return RegisterObject(std::make_unique<CMapObject>(
        layer.m_nPriority, layer.GetMotion(), Point{layer.m_nWidth, layer.m_nHeight}, std::move(sprite), placement));
}

CBattleObject* CreateMapObject(int id, int entry, int moveGroup, int move, int x, int y, int z, bool isMesh)
{
    CBattleObjectParam param;
    param.moveGroup = moveGroup;
    param.move = move;
    param.position = {x, y, z};
    return CBattleCommon::RegisterBattleObject(std::make_unique<CMapObject2>(param, entry, id, isMesh), param, false);
}

void LoadMapObject(CFile& file)
{
    // Registered before it is read, so a failed load has to release it again; the caller learns of
    // it from the file.
    CMapObject2* const object = RegisterObject(std::make_unique<CMapObject2>(CBattleObjectParam{}));
    object->Load(file);
    if (file.HasFailed())
        object->Release();
}
