#pragma once

#include "menu/equip/ItemList.h"
#include "ui/widgets/Button.h"

#include <string>
#include <vector>

class CItemSortWindow;
class CItemWindow;

// One order of an item list. The chosen one looks pressed and shows its direction.
class CItemSortButton final : public CButton
{
public:
    enum Direction : int
    {
        NotChosen = -1,
        Ascending = 0,
        Descending = 1,
    };

    CItemSortButton(CItemSortWindow& row, int width, const std::string& label, int order);

    int GetOrder() const { return m_nOrder; }
    Direction GetDirection() const { return m_direction; }
    void SetDirection(Direction direction);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void Execute() override;
    void Close() override { RemoveFromButtonList(); }

private:
    CItemSortWindow& m_row; // its parent
    const std::string m_label;
    const int m_nOrder;
    Direction m_direction = NotChosen;
};

// The row of sort buttons above an item list; a child of the CItemWindow, which it tells of presses.
class CItemSortWindow final : public CObject
{
public:
    CItemSortWindow(CItemWindow& owner, int x, int y, int width, ItemType type);

    void SelectOrder(int order, bool isDescending);
    // The first press sorts ascending, the next one descending.
    void OnButtonPress(const CItemSortButton& button);
    const std::vector<TObjectPointer<CItemSortButton>>& GetButtons() const { return m_buttons; }

    // Makes the buttons anew.
    void Refresh() override;
    void SetX(int x) override;

private:
    void KillButtons();

    CItemWindow& m_owner;
    const ItemType m_type;
    std::vector<TObjectPointer<CItemSortButton>> m_buttons;
};
