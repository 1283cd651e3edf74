#pragma once

#include "base/Geometry.h"
#include "menu/equip/ItemList.h"
#include "ui/ObjectPointer.h"

#include <string>

// From 2 on a kind is a boost of heroine kind - 2, paid from her stock, and the value that fills the item's power-up
// slot. The others open the next slot for enigmatite.
namespace BoostKind
{
enum : int
{
    CommandSlot = -2,
    WeaponSlot = -1,
    CostumeSlot = 1,
    CommandEffect = 2,
    CommandAttack = 3,
    WeaponCapacity = 4,
    CostumeValues = 5,
    CostumeEffect = 6,
    WeaponEffect = 7,
    CommandCost = 8,
};
}

struct BoostRow
{
    int kind;
    ItemType type; // of the list in which its item is picked
    ItemAction action;
    const char* title; // of the result
    Point burst;
};

// Null for a number that is no kind.
const BoostRow* FindBoostRow(int kind);
bool IsPaidFromStock(int kind);
// 0 for the kinds that cost enigmatite.
int GetBoostStock(int kind);
// Its stock is not empty, or it needs none.
bool CanChooseBoost(int kind);

// The third button, Ctrl or the middle mouse button: power-ups go without question and result.
bool IsSkipInputHeld();

// The screen on which power-ups are bought.
class PowerupScreen
{
public:
    // The item has changed and is paid for: its detail window flashes, the counts are drawn anew.
    virtual void ShowPowerup() = 0;
    virtual bool IsShowingPowerup() const = 0;
    // The result is gone. `canGoOn`: something is left of the stock, or of the money.
    virtual void OnPowerupEnd(bool canGoOn) = 0;

protected:
    ~PowerupScreen() = default;
};

// One power-up from the press to its end: refusal or question, payment with burst and sound, the screen's flash, the
// result. A member of the menu, which updates it once a frame.
class PowerupChain
{
public:
    // Question and burst are children of `menu`.
    PowerupChain(CObject& menu, PowerupScreen& screen) : m_menu(menu), m_screen(screen) {}

    // It may follow one that is paid already, whose result is then left out. False when it was refused.
    bool Request(int kind, int item);
    void Update();
    // What is paid stays; nothing more is asked or shown.
    void Cancel();

    bool IsRunning() const { return m_step != Step::Idle; }
    // The question takes the focus from the list and gives it back; the screen must not listen meanwhile.
    bool IsAsking() const { return m_step == Step::Question; }
    // The question or the result has the cancel button.
    bool IsModal() const { return IsAsking() || m_step == Step::Result; }
    const std::string& GetResult() const { return m_strResult; }

private:
    enum class Step
    {
        Idle,
        Question,
        Flash,
        Result,
    };

    bool CanPay(const BoostRow& boost, int item) const;
    void Ask();
    void SeqQuestion();
    void SeqCheckPowerupEffect();
    void SeqEndPowerup();
    bool BuySlot();
    bool SpendStock();

    CObject& m_menu;
    PowerupScreen& m_screen;
    Step m_step = Step::Idle;
    const BoostRow* m_boost = nullptr;
    int m_nPowerupItemNo = -1;
    CObjectPointer m_opCheckWindow;
    CObjectPointer m_formerFocus;
    std::string m_strResult;
};
