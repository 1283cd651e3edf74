/*
 * Registers full-screen effects, holds the script until they let it go, and steps each once a
 * frame, or four times in a forced skip if it hurries.
 */
#include "reward/effect/PhaseEffect.h"

#include "menu/common/popup/PopupKit.h"

#include <utility>

namespace
{

constexpr int kStepsWhileSkipping = 4;

std::vector<CObjectPointer> g_effects; // some may be null

} // namespace

CPhaseEffect::CPhaseEffect(bool hurries) : m_bHurries(hurries)
{
    std::erase(g_effects, CObjectPointer());
    g_effects.emplace_back(this);
    m_hold.Begin(WaitWord::Show, CWaitHold::After::GoOn);
}

void CPhaseEffect::ReleaseAll()
{
    // The list is emptied first, so nothing a Release does to g_effects can disturb the loop.
    for (const CObjectPointer& effect : std::exchange(g_effects, {}))
        if (effect)
            effect->Release();
}

void CPhaseEffect::TakeInput()
{
    if (popup::IsDecided())
        Close();
}

void CPhaseEffect::Update()
{
    TakeInput();
    const int steps = m_bHurries && g_nSkipLevel == SkipLevel::Forced ? kStepsWhileSkipping : 1;
    for (int i = 0; i < steps && !IsReleased(); ++i)
        Step();
}

void CPhaseEffect::Release()
{
    m_hold.End();
    CObject::Release();
}
