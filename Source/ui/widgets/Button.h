#pragma once

#include "state/ControllerState.h"
#include "ui/Object.h"
#include "ui/widgets/ButtonKind.h"
#include "ui/widgets/HighlightPulse.h"

#include <array>
#include <cstdint>

// Something that the player can focus and press.
//
// The system command moves the focus by keys, pad and mouse, and runs the button's action. A button takes part
// while its masks share a bit with the state word and with the wait word (AcceptsInput) and while its enabled
// flag is set; a disabled one can be focused, but refuses to be pressed.
//
// Buttons of the system (bars, story menus) have fixed ids: the rows of the button table, which also says where
// they stand and what they look like. All others get the next free id, which falls when an older button goes.
class CButton : public CObject
{
public:
    // A system button at its table's place on `parent`, whose movement and alpha it follows. It draws with the
    // cursor sprite. One whose id lies behind the table is like the row `row`.
    CButton(CObject* parent, int id, int row = -1);
    ~CButton() override;

    int GetRow() const { return m_nRow; } // of the button table; -1 none
    int GetKind() const { return m_nKind; }
    int GetStateMask() const { return m_nStateMask; }
    int GetWaitMask() const { return m_nWaitMask; }
    // The settings word that it edits, null without one, and the value that it writes there; a slider's maximum.
    std::int32_t* GetSetting() const { return m_lpSetting; }
    int GetValue() const { return m_nValue; }

    // For buttons that are there for more than one thing.
    void SetStateMask(int mask) { m_nStateMask = mask; }
    void SetWaitMask(int mask) { m_nWaitMask = mask; }
    void SetSetting(std::int32_t* setting) { m_lpSetting = setting; }
    void SetSetting(std::int32_t* setting, int value)
    {
        m_lpSetting = setting;
        m_nValue = value;
    }

    bool AcceptsInput() const { return g_nControllerState & m_nStateMask && g_nWaitWord & m_nWaitMask; }
    bool IsFocused() const { return m_bFocused; }
    // It is drawn on top where the two overlap.
    bool IsOver(const CButton& other) const;
    virtual bool IsSlider() const { return false; }
    // Plays its own sounds when it is focused or pressed.
    virtual bool HasOwnSound() const { return false; }

    // Its place in the list is free from now on, and it takes no input any more.
    void RemoveFromButtonList();
    // A button of a menu comes back, with the next free id.
    void AddToButtonList();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void SetFocus(bool isFocused) override;
    void Release() override;
    // Takes its looks from the table and the cursor sprite anew.
    void Refresh() override;
    int GetX() const override;
    int GetY() const override;
    // Settings stay between the title and the tabs of their menu.
    Rect GetClipRect() const override;
    bool HitTestPixel(int x, int y) const override;

    bool m_bDisabled = false; // refuses to be pressed

protected:
    // Where most menus take input: while the script waits for the player, and a menu has the input.
    static constexpr int kMenuWaits =
        WaitWord::Stopped | WaitWord::Message | WaitWord::ChoiceMenu | WaitWord::ChoiceButtons | WaitWord::Menu;

    // A button with the next free id. The rest is up to the class.
    explicit CButton(int kind, int waitMask = kMenuWaits, int stateMask = ControllerState::Menu);

    // It fades in, as the buttons of the table do.
    void StartOpening();
    // One frame of appearing and of vanishing; the second ends with Release.
    virtual void OpenStep();
    virtual void CloseStep();

    // What it moves with; null when it stands on its own.
    virtual const CObject* GetCarrier() const { return m_parent.Get(); }
    virtual Point GetCarrierPosition(const CObject& carrier) const { return {carrier.GetX(), carrier.GetY()}; }
    // From now on it moves as its carrier does.
    void FollowCarrier();
    // How opaque it is, together with its carrier.
    int GetShownAlpha() const;

    int GetLookAnime(int look) const { return m_looks[look]; }
    bool IsOnScreen(int x, int y) const; // where the button may be seen

    // The light of the focus over a rectangle, from `strength` up; nothing without the focus.
    void DrawGlow(CSurface& target, const Rect& area, int strength) const;

    HighlightPulse m_pulse;

private:
    friend class ButtonList;

    enum class Step
    {
        Open,
        Rest,
        Close,
    };

    Point GetCarried() const;
    int GetLookPattern(int look) const;

    const unsigned m_nSerial = ++s_nLastSerial; // order of creation
    int m_nRow = -1;
    int m_nKind = 0;
    int m_nWaitMask = 0;
    int m_nStateMask = 0;
    std::int32_t* m_lpSetting = nullptr;
    int m_nValue = 0;
    std::array<int, 3> m_looks{-1, -1, -1}; // animations: always, in focus, while its setting is on
    int m_nLookTime = 0;
    Point m_carrierAtStart;
    bool m_bFromTable = false;
    bool m_bFocused = false;
    static inline unsigned s_nLastSerial = 0;
    Step m_step = Step::Open;
};

// The button that keys and pad act on. Change it with CSystemCommand::SetFocus.
inline TObjectPointer<CButton> g_focus;
