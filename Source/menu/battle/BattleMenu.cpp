/*
 * Runs the pause and game-over menus. Their common base loads the sprite, holds the script through
 * m_hold from construction until Close() or Release(), and makes buttons that report to
 * OnButton(), which retries, loads or asks about going to the title. The pause menu has its
 * buttons at once and stays some frames after Close(); the game-over menu first waits for its
 * effect and releases itself as soon as it is closed.
 */
#include "menu/battle/BattleMenu.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "battle/mode/FightManager.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "game/save/History.h"
#include "menu/battle/GameOverEffect.h"
#include "menu/common/popup/PopupKit.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/TellObjects.h"
#include "ui/widgets/Notices.h"

#include <utility>

namespace
{

constexpr int kButtonWidth = 577;
constexpr int kButtonHeight = 83;
// Leaves 7 pixels between buttons 83 high.
constexpr int kButtonPitch = 90;
constexpr int kFirstButtonPattern = 21;
constexpr int kGlowPattern = 25;
constexpr int kGlowFrames = 30;

// Of the first button.
constexpr int kPauseY = 200;
constexpr int kFieldPauseY = 300;
constexpr int kGameOverY = 250;

constexpr int kClosingFrames = 10;
constexpr int kFramesBeforeButtons = 30;

// Enabled and drawn only while its menu is in front. After construction it reaches the menu
// through m_menu, tested before each use.
class CBattleMenuButton final : public CButton
{
public:
    CBattleMenuButton(CBattleMenu& menu, int kind, int x, int y, CBattleMenu::Entry entry)
        : CButton(kind), m_menu(&menu), m_entry(entry)
    {
        m_nX = x;
        m_nY = y;
        m_nWidth = kButtonWidth;
        m_nHeight = kButtonHeight;
        m_nPriority = menu.m_nPriority + 1;
        m_anime = menu.m_anime;
        m_glow.SetRange(kGlowFrames, 0, 256);
    }

    void Update() override
    {
        CButton::Update();
        m_bEnabled = m_menu && m_menu->IsInFront();
        // Swaps the ends after each run, so the glow rises over 30 frames and falls over the next
        // 30.
        if (m_glow.IsAtEnd())
            m_glow.SetRange(kGlowFrames, m_glow.GetTo(), m_glow.GetFrom());
        m_glow.Increment();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        if (!m_bEnabled)
            return;
        // The patterns follow the values of Entry: value 2 draws pattern 23.
        m_anime->Draw(target, kFirstButtonPattern + static_cast<int>(m_entry), m_nX + x, m_nY + y);
        // The opacity goes from 22 at glow 0, as (0 - 15) * 20 / 30 + 32, to about 192 at glow
        // 256.
        if (IsFocused())
            m_anime->Draw(target, kGlowPattern, m_nX + x, m_nY + y, DrawMode::Alpha,
                          (m_glow.GetValue() - 15) * 20 / 30 + 32);
    }

    void Close() override { Release(); }

    void Execute() override
    {
        if (m_menu)
            m_menu->OnButton(m_entry);
    }

private:
    TObjectPointer<CBattleMenu> m_menu;
    const CBattleMenu::Entry m_entry;
    CCounter m_glow;
};

// The script of the challenge reads the flag as the outcome, and does the rest.
void LeaveCheckerStage(bool& flag)
{
    CMenuManager::GetInstance().CloseAll();
    CMenuManager::GetInstance().OnMenuClosed();
    // Refers to a member of a global, not of the menu, so it can still be written after the menus
    // are closed.
    flag = true;
    if (m_opBattle)
        m_opBattle->EndBattle();
    g_nWaitWord = WaitWord::Run;
    GetGameManager().SelectPlayState();
}

} // namespace

CBattleMenu::CBattleMenu(int type, const char* spriteFile) : m_nType(type)
{
    m_nPriority = DrawPriority::BattleMenu;
    m_anime = LoadSpriteWithPictures(spriteFile);
    m_hold.Begin(WaitWord::Menu);
}

void CBattleMenu::CreateButtons()
{
    // Without this, a second call would leave the old buttons beside the new ones.
    CloseButtons();
    const bool isPause = m_nType == MenuType::Pause;
    const bool isOnField = isPause && g_battleMode == BattleMode::FieldMap;
    const int kind = isPause ? ButtonKind::Pause : ButtonKind::GameOver;
    int y = isOnField ? kFieldPauseY : isPause ? kPauseY : kGameOverY;
    // A slot's index is its Entry value. A pause on the field starts at Load and leaves the
    // earlier slots alone; a pause in battle puts its buttons at 200, 290, 380 and so on.
    for (int i = static_cast<int>(isOnField ? Entry::Load : Entry::RetryBattle); i < std::ssize(m_buttons); ++i)
    {
        m_buttons[i].Set(MakeChild<CBattleMenuButton>(*this, *this, kind, (g_nBaseScreenWidth - kButtonWidth) / 2, y,
                                                      static_cast<Entry>(i)));
        y += kButtonPitch;
    }
}

void CBattleMenu::CloseButtons()
{
    for (const TObjectPointer<CButton>& button : m_buttons)
        Tell(&CObject::Close, button);
}

void CBattleMenu::OnButton(Entry entry)
{
    const bool isChecker = g_gameMode == GameMode::Checker;
    switch (entry)
    {
    // Both retries work alike: checker mode ends the stage with a flag of their own, other modes
    // go back to a restore point. Without that point nothing is requested and the player is told,
    // here by a sound, for the setup by a message.
    case Entry::RetryBattle:
        if (isChecker)
            LeaveCheckerStage(g_battleMenuEndFlags.isEndRequested);
        else if (g_restorePoints.battleStart)
            RequestAction(PendingAction::RestorePoint, CurrentAction::BattleStart);
        else
            PlaySystemSe(SystemSe::Fail);
        break;
    case Entry::RetrySetup:
        if (isChecker)
            LeaveCheckerStage(g_battleMenuEndFlags.isTimeUp);
        else if (g_restorePoints.setupScreen)
            RequestAction(PendingAction::RestorePoint, CurrentAction::SetupScreen);
        else
            Refuse("セットアップ画面を通過していません");
        break;
    case Entry::Load:
        CMenuManager::GetInstance().SwitchMenu(MenuType::Load, -1);
        break;
    default:
        AskFirst(CheckKind::ToTitle, PendingConfirmation::ToTitle);
        break;
    }
}

// The hold ends here, before the menu manager can take its word for that of a command and let the script run.
void CBattleMenu::Close()
{
    CloseButtons();
    m_hold.End();
}

void CBattleMenu::Release()
{
    // Needed when Release() comes without a Close(); after one, End() is called a second time.
    m_hold.End();
    CObject::Release();
}

MenuMaker CPauseMenu::GetMaker()
{
    return {MenuType::Pause, [](int) -> CObject* { return RegisterObject(std::make_unique<CPauseMenu>()); }};
}

CPauseMenu::CPauseMenu() : CBattleMenu(MenuType::Pause, "PauseEffect.spm")
{
    // Called here and not in the base constructor, because the game-over menu makes its buttons
    // later.
    CreateButtons();
    GetSystemCommand().ClearFocus();
    UseUpInput(); // the key that has opened it chooses nothing
}

void CPauseMenu::Update()
{
    // At 0 no closing is under way. Set to 10 by Close(), it releases the menu in the tenth
    // update.
    if (m_nFramesLeft > 0 && --m_nFramesLeft == 0)
        Release();
}

void CPauseMenu::Close()
{
    CBattleMenu::Close();
    UseUpInput(); // Escape, which closes it, would open it again
    // Another Close() during the countdown does not start it anew.
    if (m_nFramesLeft == 0)
        m_nFramesLeft = kClosingFrames;
}

MenuMaker CGameOverMenu::GetMaker()
{
    return {MenuType::GameOver, [](int) -> CObject* { return RegisterObject(std::make_unique<CGameOverMenu>()); }};
}

CGameOverMenu::CGameOverMenu()
    : CBattleMenu(MenuType::GameOver, "GameOverEffect.spm"),
      m_effect(RegisterObject(std::make_unique<CGameOverEffect>()))
{
    m_wait.SetRange(kFramesBeforeButtons, 0, 256);
}

void CGameOverMenu::Update()
{
    // Skipped once the wait is over, so WaitForPicture() makes the buttons a single time.
    if (!m_wait.IsAtEnd())
        WaitForPicture();
    if (m_effect)
        m_effect->ShowLetters(IsInFront());
    CButton* first = GetButton(Entry::RetryBattle);
    // Each loss of the front asks for the focus again. The exchange stands last in the condition,
    // so the request survives until the first button exists and has enabled itself in its own
    // Update().
    if (!IsInFront())
        m_bNeedsFocus = true;
    else if (first && first->m_bEnabled && std::exchange(m_bNeedsFocus, false))
        GetSystemCommand().SetFocus(first->m_nId);
}

void CGameOverMenu::WaitForPicture()
{
    // A decision by the player cuts the effect and the wait short; without an effect there is
    // nothing to wait for. Otherwise the 30 frames count only from the moment the effect has
    // lifted.
    if (!m_effect || popup::IsDecided())
    {
        if (m_effect)
            m_effect->Skip();
        m_wait.Finish();
    }
    else if (m_effect->HasLifted())
        m_wait.Increment();
    if (m_wait.IsAtEnd())
        CreateButtons();
}

void CGameOverMenu::Close()
{
    Release();
}

void CGameOverMenu::Release()
{
    // The effect was registered on its own, not as a child of the menu, so it is closed here.
    Tell(&CObject::Close, m_effect);
    CBattleMenu::Release();
}
