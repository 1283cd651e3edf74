#pragma once

#include "ui/Object.h"

#include <optional>
#include <vector>

class CCostumeDetailWindow;
class CCostumeEquipSet;
class CCostumeInfoWindow;
class CostumeScreen;

// The sums of toughness and extremeness of what a heroine wears.
class CCostumeStatusWindow final : public CObject
{
public:
    struct Totals
    {
        int toughness;
        int extremeness;

        bool operator==(const Totals&) const = default;
    };

    explicit CCostumeStatusWindow(int heroine);

    // Beside them, what the costume in that slot would change; a negative one empties it.
    void ShowChange(int slot, int candidate);
    void HideChange();
    const std::optional<Totals>& GetChange() const { return m_change; }

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;

private:
    const int m_nCharNo;
    std::optional<Totals> m_change;
};

// A board with the cards of some costume slots.
class CCostumeBoard : public CObject
{
public:
    // Null for a slot that it does not show.
    CCostumeInfoWindow* FindCard(int slot) const;

    void Draw(CSurface& target, int x, int y) override;

protected:
    CCostumeBoard(int background, int x, int y, int firstSlot);
    // For the next slot, at a height on the screen.
    void AddCard(CostumeScreen& menu, int item, int y);

private:
    const int m_nBackground;
    const int m_nFirstSlot;
    std::vector<TObjectPointer<CCostumeInfoWindow>> m_cards;
};

// Upper and lower body. A one-piece costume is on both cards.
class CDressWindow final : public CCostumeBoard
{
public:
    CDressWindow(CostumeScreen& menu, int x, int y, const CCostumeEquipSet& worn);
};

// As many accessories as she may wear.
class CAcceWindow final : public CCostumeBoard
{
public:
    CAcceWindow(CostumeScreen& menu, int x, int y, const CCostumeEquipSet& worn, int count);
};

// The overview of the costume menu: her cards, their totals, the boosts, and the detail of the card in focus.
class CCostumeWindow final : public CObject
{
public:
    CCostumeWindow(CostumeScreen& menu, int heroine);

    void OpenDetail(int slot, bool isShown);
    // Null for a slot that she does not have yet.
    CCostumeInfoWindow* FindCard(int slot) const;

private:
    CostumeScreen& m_menu;
    const int m_nCharNo;
    TObjectPointer<CDressWindow> m_dress;
    TObjectPointer<CAcceWindow> m_accessories;
    CObjectPointer m_detail;
};
