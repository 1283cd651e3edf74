#pragma once

#include "state/WaitHold.h"
#include "ui/widgets/Button.h"

#include <array>

class CGameOverEffect;
struct MenuMaker;

// What the pause and the game-over menu share: four large buttons, and a script that waits until the menu closes.
// While the load menu lies over it, the buttons are put away.
class CBattleMenu : public CObject
{
public:
    enum class Entry
    {
        RetryBattle,
        RetrySetup,
        Load,
        Leave,
        Count,
    };

    // Null where there is none.
    CButton* GetButton(Entry entry) const { return m_buttons[static_cast<int>(entry)].Get(); }
    bool IsInFront() const { return g_currentMenuType == m_nType; }
    void OnButton(Entry entry);

    void Close() override;
    void Release() override;

protected:
    // `type`: MenuType. The buttons are patterns 21 to 24 of the sprite.
    CBattleMenu(int type, const char* spriteFile);

    void CreateButtons();

private:
    void CloseButtons();

    const int m_nType;
    std::array<TObjectPointer<CButton>, static_cast<int>(Entry::Count)> m_buttons;
    CWaitHold m_hold;
};

// A battle stands still behind it. On the field map there is no retry.
class CPauseMenu final : public CBattleMenu
{
public:
    static MenuMaker GetMaker();

    CPauseMenu();

    void Update() override;
    void Close() override;

private:
    int m_nFramesLeft = 0; // once it closes
};

// The game-over picture, and the buttons when it is finished or skipped. There is no way back from it.
class CGameOverMenu final : public CBattleMenu
{
public:
    static MenuMaker GetMaker();

    CGameOverMenu();

    void Update() override;
    void Close() override;
    void Release() override;

private:
    void WaitForPicture();

    TObjectPointer<CGameOverEffect> m_effect;
    CCounter m_wait;
    bool m_bNeedsFocus = true;
};
