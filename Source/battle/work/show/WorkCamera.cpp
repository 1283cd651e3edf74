#include "battle/work/show/WorkCamera.h"

#include "battle/object/BattleObject.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkOutputs.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Camera.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/term/TermReadings.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/SpeedLineManager.h"
#include "waza/event/EventVal.h"

namespace
{

// The battle counts down once before the next update can renew a countdown.
constexpr int kSpareSteps = 2;

const CTerm& GetTerm(const SubEvents& events, int slot)
{
    static const CTerm kNoTerm;
    const CEventTerm* const event = events.Get<CEventTerm>(slot);
    return event ? event->term : kNoTerm;
}

// What lines and screen effects take as their direction.
int ToEmitterAngle(int degrees)
{
    return degrees + DegreesToTableAngle(degrees + 90);
}

// In pixels of the screen.
Point FindCenter(const CTerm& term, CBattleObject& owner)
{
    // Where there is nobody to be found, the lines run around the owner.
    Vector3 position = owner.GetVectors().m_position;
    BattleObjectPointer object = owner.GetLink(Link::Followed);
    int point = owner.m_place.referencePoint;
    GetPosition(term, position, owner, object, point);

    const Vector3 place = ToWhole(position);
    const int mode = term.GetPathEntry(0);
    if (mode == kPositionFixed)
        return {place.x, place.z};
    const Point scroll{GetScrollXClamped(true), GetScrollYClamped(true)};
    if (mode == kPositionFollowObject && object)
        return {place.x - scroll.x, place.y - object->m_nY - object->GetCenterY() - object->m_nZ - scroll.y};
    return {place.x - scroll.x, -(place.y + place.z) - scroll.y};
}

} // namespace

void CWorkCamera::Start()
{
    const auto startFrom = [&](int sub, int value) {
        if (CWorkObject* work = m_sub.GetWork(sub))
            work->SetBaseValue(value);
    };
    if (const CCamera* camera = m_opCamera.Get())
    {
        if (CWorkObject* place = m_sub.GetWork(CEventCamera::kPosition))
            place->As<PlaceOutput>().m_object = camera->GetLockedObject();
        startFrom(CEventCamera::kDirection, camera->m_nShakeAngle);
        startFrom(CEventCamera::kDistance, ToWhole(camera->m_nShakeAmplitude));
        startFrom(CEventCamera::kHeight, camera->m_nJolt);
    }
    m_sub.Start();
}

bool CWorkCamera::Update(int, int total, int remaining)
{
    CCamera* const camera = m_opCamera.Get();
    if (!camera || !GetOwner().IsHeroine())
        return true;

    if (CWorkObject* place = m_sub.Update(CEventCamera::kPosition, total, remaining))
        if (CBattleObject* object = place->As<PlaceOutput>().m_object.Get(); object && object->IsPlayerControlled())
            camera->LockObject(object);
    if (const CWorkObject* direction = m_sub.Update(CEventCamera::kDirection, total, remaining))
        camera->m_nShakeAngle = WrapAngle(direction->GetIntValue());
    if (const CWorkObject* distance = m_sub.Update(CEventCamera::kDistance, total, remaining))
        camera->m_nShakeAmplitude = ToFixed(distance->GetIntValue());
    if (const CWorkObject* height = m_sub.Update(CEventCamera::kHeight, total, remaining))
        camera->m_nJolt = height->GetIntValue();
    camera->m_bFraming = !(m_event->flags & CEventCamera::kNoFraming);
    return true;
}

// One without a place of its own goes on where the event before it was.
const CEventRadialLine& CWorkRadialLine::GetEventWithCenter() const
{
    const int index = slot->IndexOf(*this);
    if (index < 1 || GetTerm(m_event->sub, CEventRadialLine::kCenter).GetPathEntry(0) != kPositionKeepFollowing)
        return *m_event;
    return slot->works[index - 1]->As<CWorkRadialLine>().GetEvent();
}

void CWorkRadialLine::Start()
{
    const Point center = FindCenter(GetTerm(GetEventWithCenter().sub, CEventRadialLine::kCenter), GetOwner());
    const int easing = m_event->easing;
    const bool isEased = easing == CounterMode::Accelerate || easing == CounterMode::Decelerate;
    const LineLook& look = m_event->look;
    if (m_opRadialLineManager)
        m_opRadialLineManager->Start(m_event->changeFrames, isEased ? easing : CounterMode::Linear,
                                     {m_event->count, center.x, center.y, m_event->distance, look.length,
                                      look.thickness, look.brightness, m_event->fadeFrames, look.GetColor()});
}

bool CWorkRadialLine::Update(int, int, int)
{
    g_radialLineFrames = m_event->holdFrames + kSpareSteps;
    return true;
}

void CWorkScreenLine::Start()
{
    const int degrees = ToDegrees(GetDirection(GetTerm(m_event->sub, CEventScreenLine::kDirection), GetOwner()));
    const int angle = ToEmitterAngle(degrees <= 180 ? degrees + m_event->elevation : degrees - m_event->elevation);
    if (!m_opSpeedLineManager)
        return;
    // They turn at once; all else changes gradually.
    const LineLook& look = m_event->look;
    m_opSpeedLineManager->GetAngle().SetValue(angle);
    m_opSpeedLineManager->Start(
        m_event->changeFrames, CounterMode::Linear,
        {m_event->count, angle, m_event->speed, look.length, look.thickness, look.brightness, look.GetColor()});
}

bool CWorkScreenLine::Update(int, int, int)
{
    g_speedLineFrames = m_event->holdFrames + kSpareSteps;
    return true;
}

void CWorkScreenEffect::Start()
{
    const int direction = GetDirection(GetTerm(m_event->sub, CEventScreenEffect::kDirection), GetOwner());
    const int angle = ToEmitterAngle(ToWhole(direction));
    CScreenEffectManager* const effects = m_opScreenEffectManager.Get();
    if (!effects)
        return;
    if (m_event->type == CEventScreenEffect::Type::Speed)
        effects->StartSpeed(angle, m_event->speed1);
    else if (m_event->type == CEventScreenEffect::Type::Flame)
        effects->StartFlame(0, angle, m_event->speed1, m_event->speed2);
    else if (m_event->type == CEventScreenEffect::Type::Explosion)
        effects->StartExplosion(m_event->speed1);
}

bool CWorkScreenEffect::Update(int, int, int)
{
    g_screenEffectFrames = m_event->holdFrames + kSpareSteps;
    return true;
}
