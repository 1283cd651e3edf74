#include "battle/hud/info/ComboInfo.h"

#include "adv/scene/action/ActionObject.h"
#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeSubject.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "state/SystemData.h"
#include "ui/EaseWord.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <algorithm>
#include <utility>

using namespace hud;

namespace
{

// Animations of "BattleInfo.spm". Digits have their label behind them.
enum Anime
{
    HitDigits,
    DamageDigits,
    Banner,
};
constexpr int kLabelFrame = 10;

constexpr int kFrames = 8; // of every movement
constexpr int kLingerFrames = 128;

// Of the running combo; on the player's side the partner's count too.
int SumCombo(const CMeka& unit, ComboCount CAttackResultManager::*count, int most)
{
    std::int64_t sum = (unit.GetResults().*count).combo;
    if (unit.GetSide() == Side::Player && unit.m_opPartner)
        sum += (unit.m_opPartner->GetResults().*count).combo;
    return static_cast<int>(std::clamp<std::int64_t>(sum, 0, most));
}

// Calls visit(position, digit), units first.
template <class Visit>
void ForEachDigit(int value, const Visit& visit)
{
    for (int position = 0; position == 0 || value > 0; ++position, value /= 10)
        visit(position, value % 10);
}

} // namespace

CComboValue::CComboValue(const CMeka& unit, std::shared_ptr<CAnime> sprite, int y, int width)
    : m_bRight(unit.GetSide() != Side::Player)
{
    m_anime = std::move(sprite);
    m_slide.Start(CounterMode::Decelerate, kFrames, m_bRight ? g_nBaseScreenWidth : -kSlideWay,
                  m_bRight ? g_nBaseScreenWidth - width : 0);
    SetPos(m_slide.GetValue(), y);
}

CActionObject* CComboValue::MakeSprite(int priority, int anime, int frame, Point at)
{
    auto* sprite = MakeChild<CActionObject>(*this, this, priority, SpriteAnime(m_anime, anime, frame), at.x, at.y,
                                            ActionAttribute::Ui);
    if (sprite)
        sprite->Fade(0, 0, DrawMode::Alpha, kFullAlpha);
    return sprite;
}

void CComboValue::Update()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    if (m_bClosing && (!m_label || !m_label->IsBusy()))
        Release();
}

void CComboValue::Close()
{
    if (std::exchange(m_bClosing, true))
        return;
    const auto fold = [](const TObjectPointer<CActionObject>& sprite) {
        if (!sprite)
            return;
        sprite->FinishAll();
        sprite->Fade(kFrames, 0, DrawMode::Alpha, 0);
        sprite->ZoomY(kFrames, kEaseOut, 0);
    };
    fold(m_label);
    std::ranges::for_each(m_digits, fold);
}

void CComboValue::Burst()
{
    const auto burst = [](const TObjectPointer<CActionObject>& sprite) {
        if (!sprite)
            return;
        sprite->Afterimage(0, 0, 2, 1, 8, DrawMode::Add, kFullAlpha, 384, 384);
        sprite->Afterimage(16, 0, 2, 1, 8, DrawMode::Add, 0, kFullScale, kFullScale);
    };
    burst(m_label);
    std::ranges::for_each(m_digits, burst);
}

CComboHitValue::CComboHitValue(CMeka& unit, std::shared_ptr<CAnime> sprite)
    : CComboValue(unit, std::move(sprite), 310, 250), m_unit(&unit)
{
    m_label.Set(MakeSprite(DrawPriority::ComboHitLabel, HitDigits, kLabelFrame, {165, -13}));
    m_nValue = GetHitCount();
    RebuildDigits();
}

int CComboHitValue::GetHitCount() const
{
    return m_unit ? SumCombo(*m_unit, &CAttackResultManager::m_hits, 999) : 0;
}

void CComboHitValue::Freeze()
{
    m_unit.Set(nullptr);
}

// The old digits drift away upwards while the new ones rise into their place.
void CComboHitValue::RebuildDigits()
{
    ForEachDigit(m_nValue, [this](int position, int value) {
        const int x = 105 - 40 * position;
        m_digits.resize(std::max<std::size_t>(m_digits.size(), position + 1));
        TObjectPointer<CActionObject>& digit = m_digits[position];
        if (digit)
        {
            digit->FinishAll();
            digit->Fade(kFrames, kEaseOut, DrawMode::Alpha, 0);
            digit->Move(kFrames, kEaseOut, x, -48);
            digit->Delete();
        }
        digit.Set(MakeSprite(DrawPriority::ComboHits - position, HitDigits, value, {x, 0}));
        if (!digit)
            return;
        digit->Move(kFrames, kEaseOut, x, -24);
        digit->Shake(16, ShakeType::Up, 8, 4, 0);
        digit->Fade(0, 0, DrawMode::Alpha, 0);
        digit->Fade(kFrames, kEaseOut, DrawMode::Alpha, kFullAlpha);
    });
}

void CComboHitValue::Update()
{
    if (GetHitCount() > m_nValue)
    {
        m_nValue = GetHitCount();
        RebuildDigits();
    }
    CComboValue::Update();
}

CComboCommonValue::CComboCommonValue(const CMeka& unit, std::shared_ptr<CAnime> sprite)
    : CComboValue(unit, std::move(sprite), 360, kSlideWay)
{
    m_label.Set(MakeSprite(DrawPriority::ComboDamageLabel, DamageDigits, kLabelFrame, {155, -14}));
    m_banner.Set(MakeSprite(DrawPriority::ComboDamageLabel, Banner, 0, {m_bRight ? kSlideWay : 0, -40}));
    if (m_banner && m_bRight)
        m_banner->m_nMirror = DrawMode::MirrorX;
    m_nValue = SumCombo(unit, &CAttackResultManager::m_damage, 99999);
    ForEachDigit(m_nValue, [this](int position, int value) {
        m_digits.emplace_back(
            MakeSprite(DrawPriority::ComboDamage - position, DamageDigits, value, {115 - 19 * position, -14}));
    });
}

void CComboCommonValue::Close()
{
    CComboValue::Close();
    if (m_banner)
        m_banner->ZoomY(kFrames, kEaseOut, 0);
}

CComboInfo::CComboInfo(CMeka& unit, std::shared_ptr<CAnime> sprite) : m_unit(&unit)
{
    m_anime = std::move(sprite);
    m_hits.Set(MakeChild<CComboHitValue>(*this, unit, m_anime));
}

void CComboInfo::Finish()
{
    if (!IsCounting())
        return;
    if (m_unit && IsHudOn(HudSwitch::ComboDamage))
        m_damage.Set(MakeChild<CComboCommonValue>(*this, *m_unit, m_anime));
    if (m_hits)
        m_hits->Freeze();
    m_step = Step::WaitingForDamage;
}

void CComboInfo::Close()
{
    if (std::exchange(m_step, Step::Closing) == Step::Closing)
        return;
    if (m_hits)
        m_hits->Freeze();
    Tell(&CObject::Close, m_hits, m_damage);
}

void CComboInfo::Update()
{
    const bool isLeaving = IsBeingRemoved(m_unit.Get());
    switch (m_step)
    {
    case Step::Counting:
        if (!m_unit || isLeaving)
            Close();
        break;
    case Step::WaitingForDamage:
        if (m_damage && m_damage->IsSlidingIn())
            break;
        if (m_hits)
            m_hits->Burst();
        if (m_damage)
            m_damage->Burst();
        m_step = Step::Lingering;
        break;
    case Step::Lingering:
        if (++m_nLingered == kLingerFrames || isLeaving)
            Close();
        break;
    case Step::Closing:
        if (!m_hits)
            Release();
        break;
    }
}
