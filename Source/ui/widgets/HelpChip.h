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

// A small plate with a line of help beside an object. It goes when the object goes.
class CHelpChip : public CObject
{
public:
    CHelpChip(const std::string& text, CObject* anchor, int place);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Refresh() override;

protected:
    // Contents and place are up to the class: Build, then PlaceBeside or SetPos.
    CHelpChip();

    // Adds a text below what is there; the chip grows with it. `kind`: TextKind.
    CString* AddText(std::uint32_t kind, const std::string& text, std::uint32_t color);
    // Keeps it inside the screen.
    void PlaceBeside(const CObject& anchor, int place);
    void SetPos(int x, int y) override;

    bool IsClosing() const { return m_bClosing; }

private:
    CObjectPointer m_anchor;
    bool m_bAnchored = false;
    bool m_bClosing = false;
};
