#pragma once

#include "ui/widgets/Button.h"

// The scroll bar of the list on screen: a track with a thumb, and two arrows below it.
//
// The newest one is the current one (g_scrollBar). It only keeps the position: the list asks for it, the system
// command turns keys, wheel and mouse into new ones and tells the list.
class CScrollBar final : public CButton
{
public:
    // `x` is its right edge, `height` reaches to the lower edge of the arrows. `page` of `total` can be seen.
    CScrollBar(int x, int y, int height, int position, int page, int total);

    // Brought into its range.
    void SetPosition(int position);
    int GetPosition() const { return m_nPosition; }
    int GetPage() const { return m_nPage; }
    int GetTotal() const { return m_nTotal; }
    int GetLastPosition() const { return m_nTotal > m_nPage ? m_nTotal - m_nPage : 0; }

    // -1 above the thumb, 0 on it, 1 below it.
    int CompareThumb(int mouseY) const;
    // How far the thumb can move, and its length.
    int GetThumbWay() const { return m_nHeight - m_nThumb; }
    int GetThumbLength() const { return m_nThumb; }

    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    int GetThumbY() const;

    int m_nPosition = 0;
    int m_nPage;
    int m_nTotal;
    int m_nThumb;
};

inline TObjectPointer<CScrollBar> g_scrollBar;

// Makes the current scroll bar, at the right edge of the screen. `page` and `position` are brought into range.
void CreateScrollBar(int position, int page, int total);
