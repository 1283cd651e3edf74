#pragma once

#include "ui/Object.h"

#include <string>

// Where a chip stands beside what it belongs to, 8 pixels away.
namespace ChipPlace
{
enum : int
{
    AboveCentered = 0,
    BelowCentered = 1,
    Left = 2,
    Right = 3,
    BelowFromLeft = 4,
    AboveFromLeft = 5,
    AboveFromRight = 6,
    BelowFromRight = 7,
};
}

// One line of help beside an object; it goes with the object. Chips that hold more override Build.
class CHelpChip : public CObject
{
public:
    CHelpChip(const std::string& text, CObject* anchor, int place);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

protected:
    CHelpChip();

    // Makes the contents and sets width and height.
    virtual void Build(const std::string& text);
    // Beside the anchor, inside the screen.
    void PlaceBeside(const CObject& anchor, int place);
    void DrawPlate(CSurface& target, int x, int y) const;

    CObjectPointer m_anchor;
    bool m_hasAnchor = false;

private:
    bool m_bClosing = false;
};
