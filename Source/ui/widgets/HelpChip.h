#pragma once

#include "ui/Object.h"

#include <cstdint>
#include <string>

class CString;

// Where a chip stands beside what it belongs to, 8 pixels away from it.
namespace ChipPlace
{
enum : int
{
    Above = 0,
    Below = 1,
    Left = 2,
    Right = 3,
    BelowFromLeft = 4,
    AboveFromLeft = 5,
    AboveFromRight = 6,
    BelowFromRight = 7,
};
}

// A small plate with a line of help beside an object. It moves with the object, and goes when that goes.
class CHelpChip : public CObject
{
public:
    CHelpChip(const std::string& text, CObject* anchor, int place);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Refresh() override;

protected:
    // Contents and place are up to the class: its size first, then Follow or SetPos.
    CHelpChip();

    // Adds a text below what is there; the chip grows with it. `kind`: TextKind.
    CString* AddText(std::uint32_t kind, const std::string& text, std::uint32_t color);
    // From now on it stands beside `anchor`, inside the screen.
    void Follow(CObject* anchor, int place);
    void SetPos(int x, int y) override;

    bool IsClosing() const { return m_bClosing; }

private:
    void PlaceBeside(const CObject& anchor, int place);

    CObjectPointer m_anchor;
    int m_nPlace = ChipPlace::Above;
    bool m_bAnchored = false;
    bool m_bClosing = false;
};
