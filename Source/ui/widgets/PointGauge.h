#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <cstdint>

// Marks in a row inside a window, the first ones filled: "PointGauge.spm" has a pair for each kind. Its place is
// relative to the window.
class CPointGauge final : public CObject
{
public:
    CPointGauge(CAnimeWindow& window, int kind, int x, int y, int spacing, int filled, int total);

    // "3/5" beside the marks.
    void SetText(bool isRight, int font, std::uint32_t color);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    WindowPointer m_window;
    int m_nKind;
    int m_nSpacing;
    int m_nFilled;
    int m_nTotal;
    bool m_bTextRight = false;
};
