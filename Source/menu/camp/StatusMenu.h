#pragma once

#include "menu/common/MenuCharManager.h"

#include <vector>

class CHeroineWindow;
class CLevelUpButton;

// One heroine: her picture and the level-up button at the left, a scrolling column of status windows at the right.
// When the character bar selects another one, the pictures change with a wipe, and the windows below her skills slide
// to their new places.
class CStatusMenu final : public CObject, public HeroineMenu
{
public:
    CStatusMenu();

    int GetCharNo() const { return m_nCharNo; }
    void SetCharNo(int heroine) override;
    // After her values have changed.
    void Restack();

    // From the top down.
    const std::vector<TObjectPointer<CHeroineWindow>>& GetWindows() const { return m_windows; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    int OnNotify(int code, CObject* sender) override;

private:
    // A way that is slow at both ends.
    struct Slide
    {
        int steps = 0;
        int step = 0;
        int speed = 1;
        int from = 0;
        int to = 0;

        bool IsRunning() const { return step < steps; }
        int Advance();
    };

    template <class Window, class... Arguments>
    void AddWindow(Arguments... arguments);
    int GetBottom() const;
    void StartSlide();
    void SeqRestack();
    void SeqScroll();
    bool LeadFocus();
    void LoadStand();

    int m_nCharNo;
    std::vector<TObjectPointer<CHeroineWindow>> m_windows;
    TObjectPointer<CLevelUpButton> m_levelUp; // null where levels cannot be bought
    Slide m_slide;
    std::shared_ptr<CSurface> m_oldStand; // the present one is its surface
    CCounter m_wipe;
    bool m_bWipesRight = false;
    // In the last frame.
    bool m_bUpHeld = false;
    bool m_bHadFocus = false;
    bool m_bClosing = false;
};
