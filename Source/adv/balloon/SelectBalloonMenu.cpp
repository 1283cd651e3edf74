/*
 * Shows the answers of a choice as balloons above an anchor point. The manager makes an entry for
 * each text it finds, places one or two of them by their measured size, and aims their tails at
 * the anchor. An entry draws nothing of its own: it passes focus, position and hit tests on to the
 * CSelectBalloon that it holds as its label.
 */
#include "adv/balloon/SelectBalloonMenu.h"

#include "adv/balloon/SelectBalloon.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"

namespace
{

// From the anchor, in pixels.
constexpr int kAbove = 100;
constexpr int kLeftOf = 90;
constexpr int kRightOf = 10;

} // namespace

// The base gets zeros for now; the size is taken from the balloon as soon as that exists.
CSelectBalloonMenu::CSelectBalloonMenu(int index, const std::string& text, bool wasChosen)
    : CSelectMenu(index, text, 0, 0, 0, wasChosen)
{
    m_bHasPlate = false;
    m_label.Set(MakeChild<CSelectBalloon>(*this, 0, 0, text, GetChoiceTextColor(wasChosen), BalloonType::Speech));
    if (!m_label)
        return;
    m_nWidth = m_label->m_nWidth;
    m_nHeight = m_label->m_nHeight;
    // The balloon is made after the entry's own state is set, so it has to be told that the entry
    // is hidden.
    if (IsHidden())
        m_label->Hide();
}

CSelectBalloon* CSelectBalloonMenu::GetBalloon() const
{
    // The cast of a null label is null too, so one test by the caller covers both cases.
    return dynamic_cast<CSelectBalloon*>(m_label.Get());
}

void CSelectBalloonMenu::AimTail(Point point, std::uint32_t flags)
{
    if (CSelectBalloon* const balloon = GetBalloon())
        balloon->SetTargetPosition(point, flags);
}

void CSelectBalloonMenu::SetFocus(bool isFocused)
{
    m_bFocused = isFocused;
    if (m_label)
        m_label->SetFocus(isFocused);
}

void CSelectBalloonMenu::SetX(int x)
{
    m_nX = x;
    if (m_label)
        m_label->SetX(x);
}

void CSelectBalloonMenu::SetY(int y)
{
    m_nY = y;
    if (m_label)
        m_label->SetY(y);
}

bool CSelectBalloonMenu::HitTestRect(int x, int y) const
{
    // Without a balloon the entry cannot be hit.
    return m_label && m_label->HitTestRect(x, y);
}

void CSelectBalloonMenuManager::LayoutEntries()
{
    std::vector<CSelectBalloonMenu*> entries;
    for (int index = 0; index < kMaxEntries; ++index)
    {
        if (const std::string* const text = FindChoiceText(index))
        {
            // The entry keeps the number of its choice, not its place in the row: with texts at 0
            // and 2, entries[1] still has index 2.
            auto entry = std::make_unique<CSelectBalloonMenu>(index, *text, GetGameManager().GetScriptBankFlag(index));
            entries.push_back(static_cast<CSelectBalloonMenu*>(AddEntry(std::move(entry))));
        }
    }
    if (entries.size() == 1)
    {
        Place(*entries[0], m_anchor.x - entries[0]->m_nWidth / 2, 0);
    }
    else if (entries.size() == 2)
    {
        // With the anchor at 400 and a width of 200, the left balloon covers 110 to 310 and the
        // right one starts at 410. The left one's tail is mirrored, as it has to point the other
        // way.
        Place(*entries[0], m_anchor.x - entries[0]->m_nWidth - kLeftOf, DrawMode::MirrorX);
        Place(*entries[1], m_anchor.x + kRightOf, 0);
    }
}

void CSelectBalloonMenuManager::Place(CSelectBalloonMenu& entry, int x, std::uint32_t tailFlags) const
{
    // The lower edge is 100 pixels above the anchor, whatever the height of the text.
    entry.SetPos(x, m_anchor.y - entry.m_nHeight - kAbove);
    entry.AimTail(m_anchor, tailFlags);
}

// It may still be fading when the next choice is open, or has been loaded; the key is that one's then.
void CSelectBalloonMenuManager::Release()
{
    // A second call must not reach the key, which may belong to a newer choice by then.
    if (IsReleased())
        return;
    if (CWaitHold::GetWordBelow() != WaitWord::ChoiceMenu)
        g_stateMap.m_mapInt[key::IsBalloonChoice] = 0;
    CSelectMenuManager::Release();
}
