#include "battle/work/show/WorkBlink.h"

#include "battle/object/WorkOutputs.h"
#include "battle/shot/Parts.h"
#include "engine/graphics/DrawMode.h"
#include "waza/move/Val.h"

namespace
{

constexpr int kFirstStrength = 192;
constexpr int kLastStrength = 8;
constexpr int kLastColor = 0x080808;

bool TakesColor(std::uint32_t mode)
{
    using namespace DrawMode;
    return mode == Color || mode == Tint || mode == AddColor || mode == Sepia || mode == AddTint || mode == DecTint;
}

} // namespace

bool CWorkBlink::Update(int frame, int total, int remaining)
{
    if (remaining != 0)
        return true;
    CWorkObject* const startTrack = m_sub.Update(CEventBlink::kStartAttr, total, 0, false);
    CWorkObject* const endTrack = m_sub.Update(CEventBlink::kEndAttr, total, 0, false);
    if (m_event->period == 0 || frame % m_event->period == 0)
        LeaveCopy(ChooseFade(startTrack, endTrack));
    return true;
}

CWorkBlink::Fade CWorkBlink::ChooseFade(CWorkObject* startTrack, CWorkObject* endTrack) const
{
    if (m_event->type == CEventBlink::Type::BySubEvents && (startTrack || endTrack))
    {
        const AttrOutput& start = (startTrack ? startTrack : endTrack)->As<AttrOutput>();
        const AttrOutput& end = (endTrack ? endTrack : startTrack)->As<AttrOutput>();
        return {start.GetAttrFlags(), start.GetAttrValue(), end.GetAttrValue()};
    }

    const CBattleObject& owner = GetOwner();
    if (m_event->flags & CEventBlink::kTakesOwnersAttr)
        return {owner.m_nDrawMode, owner.m_nAlpha, TakesColor(owner.m_nDrawMode) ? kLastColor : kLastStrength};
    if (m_event->type == CEventBlink::Type::Add)
        return {DrawMode::Add, kFirstStrength, kLastStrength};
    const bool isBlended = m_event->type == CEventBlink::Type::Normal && owner.HasDressUpModel();
    return {isBlended ? DrawMode::Alpha : DrawMode::Normal, kFirstStrength, kLastStrength};
}

void CWorkBlink::LeaveCopy(const Fade& fade) const
{
    CBattleObject& owner = GetOwner();
    CParts* const copy = CBattleCommon::CreateUnitParts(owner, owner.m_nX, owner.m_nY - 1, owner.m_nZ + 1);
    if (!copy)
        return;

    const int life = m_event->lifetime;
    if (TakesColor(fade.mode))
        copy->AddSpriteAttrEvent(0, life, fade.mode, fade.from >> 16 & 0xFF, fade.from >> 8 & 0xFF, fade.from & 0xFF,
                                 fade.to >> 16 & 0xFF, fade.to >> 8 & 0xFF, fade.to & 0xFF);
    else
        copy->AddSpriteAttrStrengthEvent(0, life, fade.mode, ValueBase::Zero, fade.from, ValueBase::Zero, fade.to);
    if (m_event->flags & CEventBlink::kGrows)
        copy->AddScaleEvent(0, life, ValueBase::Zero, owner.m_look.scale.x, ValueBase::Zero, 2 * owner.m_look.scale.x);
    copy->AddChangeEvent(life);
}
