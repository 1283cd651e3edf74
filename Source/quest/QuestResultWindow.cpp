/*
 * Shows how a quest ended and holds the script meanwhile. Update goes through three phases: it
 * waits for the player, watches the result effect, then counts down and releases the window.
 * Description and reward are drawn once onto a surface of their own, which Draw only copies.
 */
#include "quest/QuestResultWindow.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/MenuKit.h"
#include "quest/QuestKit.h"
#include "quest/effect/QuestResultEffect.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/TellObjects.h"

namespace
{

// Input is ignored for this long, so a press meant for what came before can't dismiss the window.
constexpr int kDeafFrames = 30;
constexpr int kEndFrames = 30;

constexpr Point kFramePlace{137, 67};
constexpr Point kTitlePlace{640, 164};
constexpr Point kKindPlace{1066, 164};
constexpr Point kEmblemPlace{627, 187};

// Below the emblem: the description and the reward.
constexpr Rect kDetails{375, 330, 905, 500};
constexpr Point kRewardStart{200, 132};

} // namespace

CQuestResultWindow::CQuestResultWindow(int id, const QUESTINFO& quest, bool wasPaid)
    : m_nQuest(id), m_nKind(quest.Kind), m_nCountdown(kDeafFrames)
{
    m_nPriority = DrawPriority::QuestEffect;
    m_anime = LoadSpriteWithPictures(quest::kSprite);
    m_surface =
        CreateSurfaceShared(kDetails.Width(), kDetails.Height(), SurfaceType::Texture | SurfaceType::RenderTarget);
    if (m_surface)
    {
        quest::DrawDescription(*m_surface, quest.Text, {kDetails.Width() / 2, 0});
        // A quest that wasn't paid passes 0, for which DrawReward draws nothing. The first digit
        // lands at 375 + 200 = 575 and 330 + 132 = 462 within the window.
        quest::DrawReward(*m_anime, *m_surface, wasPaid ? quest.Reward : 0, kRewardStart);
    }
    PlaySystemSe(SystemSe::Menu);
    m_hold.Begin(WaitWord::Show, CWaitHold::After::GoOn);
}

void CQuestResultWindow::Update()
{
    switch (m_phase)
    {
    case Phase::Wait:
        if (m_nCountdown > 0)
            --m_nCountdown;
        else if (IsDismissInput())
        {
            m_effect = MakeChild<CQuestResultEffect>(*this, m_nPriority);
            m_phase = Phase::Watch;
        }
        break;
    case Phase::Watch:
        // An effect that has already gone counts as done; otherwise the window would wait for
        // ever.
        if (m_effect && !m_effect->IsDone())
            break;
        CloseChildren(*this);
        m_nCountdown = kEndFrames;
        m_phase = Phase::End;
        break;
    case Phase::End:
        if (--m_nCountdown == 0)
            Release();
        break;
    }
}

void CQuestResultWindow::Release()
{
    // The hold ends here and not in the last phase, so the script also goes on when CQuestManager
    // releases the window early.
    m_hold.End();
    CObject::Release();
}

void CQuestResultWindow::Draw(CSurface& target, int x, int y)
{
    const auto draw = [&](int pattern, Point place) { m_anime->Draw(target, pattern, x + place.x, y + place.y); };
    draw(QuestPattern::ResultFrame, kFramePlace);
    draw(m_anime->GetPatternIndex(QuestAnime::Titles, m_nQuest), kTitlePlace);
    // The kinds lie one after another in the sprite: kind 2 is pattern 9.
    draw(QuestPattern::FirstResultKind + m_nKind, kKindPlace);
    draw(QuestPattern::ResultEmblem, kEmblemPlace);
    if (m_surface)
        m_surface->DrawAll(target, x + kDetails.left, y + kDetails.top);
}
