/*
 * Lets the player pick a checker stage and hands the choice to the waiting script. The buttons
 * report to the screen through OnNotify: the bare stage number when focused, kButtonPressed plus
 * the stage when pressed. Focus changes the detail window; a press stores the choice and closes
 * the menus. The constructor stops the script, and Release gives it the result and lets it run
 * again.
 */
#include "challenge/checker/CheckerStageSelect.h"

#include "adv/menu/MenuManager.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResult.h"
#include "challenge/checker/CheckerStageDetail.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/script/Script.h"
#include "state/DataTables.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/ScrollBar.h"

#include <memory>

namespace
{

constexpr Point kFirstButton{737, 30};
constexpr int kButtonWidth = 512;
constexpr int kButtonHeight = 60;
constexpr int kPitch = 65;
constexpr int kTitleHeight = 35;
constexpr int kUnfocusedAlpha = 205;

class CCheckerStageSelectButton final : public CButton
{
public:
    CCheckerStageSelectButton(CObject& screen, int stage)
        : CButton(ButtonKind::CheckerStage), m_screen(&screen), m_nStage(stage),
          m_titles(LoadSpriteOrEmpty("CheckerStageTitle.spm"))
    {
        m_nPriority = DrawPriority::Window;
        m_anime = screen.m_anime;
        SetPos(kFirstButton.x, kFirstButton.y + kPitch * stage);
        m_nWidth = kButtonWidth;
        m_nHeight = kButtonHeight;
        m_bDisabled = !IsCheckerStageOpen(stage);
    }

    // Scrolling shifts the picture and leaves m_nY as it is. At position 130 the button of stage
    // 2, placed at 30 + 2 * 65 = 160, is drawn at 30.
    void Refresh() override { m_nPictureY = g_scrollBar ? -g_scrollBar->GetPosition() : 0; }

    void SetFocus(bool isFocused) override
    {
        CButton::SetFocus(isFocused);
        if (isFocused && m_screen)
            m_screen->OnNotify(m_nStage, this);
    }

    void Execute() override
    {
        if (m_bDisabled || !m_screen)
            return;
        // The offset tells a press from a mere focus, which sends the plain stage.
        m_screen->OnNotify(kButtonPressed + m_nStage, this);
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const int top = m_nY + m_nPictureY;
        // Buttons scrolled out of view above or below are not drawn.
        if (top < -kPitch || top > g_nBaseScreenHeight + 5)
            return;
        const auto draw = [&](CAnime& sprite, int pattern, Point at, int alpha = 256) {
            sprite.Draw(target, pattern, float(x + m_nX + at.x), float(y + top + at.y), DrawMode::Alpha, alpha);
        };
        draw(*m_anime, m_anime->GetPatternIndex(CheckerPart::ButtonFrame, IsFocused()), {0, 0},
             IsFocused() ? 256 : kUnfocusedAlpha);
        draw(*m_titles, GetStageTitlePattern(*m_titles, m_nStage), {10, 15});
        if (m_bDisabled)
            return;
        const int grade = CCheckerRecords::GetInstance().GetBestRankGrade(m_nStage);
        const int type = g_gameTables.checkerStages.Find(m_nStage)->typePicture;
        // Grades count from 1 and the frames of the small icons from 0, so grade 3 shows frame 2.
        draw(*m_anime, m_anime->GetPatternIndex(CheckerPart::GradeIcon, grade - 1), {370, 50});
        draw(*m_anime, m_anime->GetPatternIndex(CheckerPart::TypeIcon, type), {447, 5});
    }

private:
    const CObjectPointer m_screen;
    const int m_nStage;
    const std::shared_ptr<CAnime> m_titles;
};

} // namespace

MenuMaker CCheckerStageSelect::GetMaker()
{
    return {MenuType::CheckerStage,
            [](int) -> CObject* { return RegisterObject(std::make_unique<CCheckerStageSelect>()); }};
}

CCheckerStageSelect::CCheckerStageSelect()
{
    m_nPriority = DrawPriority::Window;
    m_anime = LoadSpriteOrEmpty("CheckerParts.spm");
    const int stages = g_gameTables.checkerStages.GetCount();
    for (int stage = 0; stage < stages; ++stage)
        MakeChild<CCheckerStageSelectButton>(*this, *this, stage);
    // A scroll bar left by another screen is closed before this one creates its own, as the
    // buttons read their position from the shared g_scrollBar.
    if (g_scrollBar)
        g_scrollBar->Close();
    // The last value is where a further button would begin: with ten stages, 30 + 65 * 10 = 680.
    CreateScrollBar(0, g_nBaseScreenHeight - kTitleHeight, kFirstButton.y + kPitch * stages);
    m_detail.Set(MakeChild<CCheckerStageSelectDetailWindow>(*this, m_anime));
    // Fills the window at once, without waiting for a button to report its focus.
    if (m_detail)
        m_detail->ShowStage(0);
    g_nWaitWord = WaitWord::Stopped;
}

int CCheckerStageSelect::OnNotify(int code, CObject*)
{
    if (code >= kButtonPressed)
    {
        // Stored before the menus are closed, because Release reads it.
        m_nChosen = code - kButtonPressed;
        PrepareCheckerResult();
        CMenuManager::GetInstance().CloseAll();
        CMenuManager::GetInstance().OnMenuClosed();
        g_nControllerState = ControllerState::MenuClosed;
    }
    else if (m_detail)
        m_detail->ShowStage(code);
    return 0;
}

// The buttons work out their scroll offset in their own Refresh, so the call is passed on to the
// children.
void CCheckerStageSelect::Refresh()
{
    for (const CObjectPointer& child : GetChildren())
        if (child)
            child->Refresh();
}

void CCheckerStageSelect::Release()
{
    // A second call must not write the script's register again.
    if (IsReleased())
        return;
    // The script is answered only while it still stands at the stop set by the constructor. If the
    // wait word has changed since, its register is left alone.
    if (g_nWaitWord == WaitWord::Stopped && g_mainScript)
    {
        g_mainScript->m_nRegisterA = m_nChosen;
        g_nWaitWord = WaitWord::Run;
    }
    // Done with or without a waiting script, and with -1 when nothing was chosen.
    SetCheckerStageWrapped(m_nChosen);
    CObject::Release();
}
