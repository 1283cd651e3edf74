#pragma once

#include "ui/Object.h"

struct CommandItem;

// What a plate shows, and for whom.
struct CommandView
{
    int slot = -1; // of the heroine's techniques; -1 none
    int item = -1;
    int heroine = -1;
    bool hasCommand = false;     // else it is the empty plate
    bool checksCapacity = false; // the cost is red when her weapon cannot carry it

    bool operator==(const CommandView&) const = default;
};

// A technique in one line: icon, name, kind of slot, cost, power-up slots and attack.
class CCommandPlate final : public CObject
{
public:
    CCommandPlate(int priority, int x, int y, const CommandView& view);

    bool HasNewMark() const { return m_bNewMark; }
    // The menu shows something else now.
    void UpdateNewMark() { m_bNewMark = IsNew(); }
    // How strongly it glows while its button has the focus.
    void SetHighlightAlpha(int alpha) { m_nHighlightAlpha = alpha; }

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void SetFocus(bool isFocused) override { m_bHighlight = isFocused; }
    bool HitTestPixel(int x, int y) const override;

private:
    void Paint(CSurface& picture, const CommandItem& command) const;
    bool IsNew() const;

    const CommandView m_view;
    bool m_bNewMark;
    bool m_bHighlight = false;
    int m_nHighlightAlpha = 0;
};
