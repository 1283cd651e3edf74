#pragma once

#include "ui/widgets/HelpChip.h"

#include <cstdint>
#include <string>

struct SlotContents;

// The chip beside the focused save slot: a larger picture, the event, the message and the date; for an empty slot, what
// the buttons do there. Its id is the position of the slot's row on the page.
class CSaveInfo final : public CHelpChip
{
public:
    // `place`: ChipPlace.
    CSaveInfo(int pagePosition, CObject* anchor, int place);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override { Render(); }

private:
    void Render();
    void RenderSave(const SlotContents& contents);
    void RenderEmptySlot(const SlotContents& contents, bool isProtected);
    // `position` on the chip. A line ends at the chip's right margin.
    CString* Print(std::uint32_t kind, const std::string& text, Point position, std::uint32_t color);
    int GetTextX() const;
    int GetMessageLimit() const;

    const int m_nTitleHeight; // 0 without a title line
};

inline TObjectPointer<CSaveInfo> g_saveInfoChip;

// In the place of the help chip.
void ShowSaveSlotInfo(int pagePosition, CObject* anchor, int place);
// The slot that it shows has changed, or another has scrolled under it.
void RefreshFocusedSaveInfo();
