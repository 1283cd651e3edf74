#pragma once

#include "ui/Object.h"

#include <array>
#include <vector>

class CWave;

// The panel with the party's enigmatite, in battles and wherever it is spent. It counts smoothly to every new amount.
class CStockExpGauge : public CObject
{
public:
    // Outside a battle it lies over the menus.
    CStockExpGauge(bool slidesIn, bool isInBattle, int x, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // As far as its eight digits can tell.
    int GetShownAmount() const;

private:
    CCounter m_slide; // pixels up and to the left
    CCounter m_amount;
    bool m_bClosing = false;
};

// Seven cells that count the enigmatite up piece by piece, with sounds and sparkles. A new one goes on from where
// the last one was.
class CAnveltGauge : public CObject
{
public:
    static constexpr int kCellCount = 7;

    // `margin` keeps it away from its edge of the screen.
    CAnveltGauge(int y, bool isRight, bool isAnimated, int margin);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

    static int GetShownAmount();

    // After a load: what the loaded game owns was not gained just now.
    static void SkipCounting();

private:
    struct FloatingText
    {
        Point place;
        int age = 0;
        std::shared_ptr<CSurface> picture;
    };

    void Count();
    void AddPiece();
    void ShowGain();

    std::shared_ptr<CWave> m_getSound;
    std::shared_ptr<CWave> m_unionSound;
    std::vector<FloatingText> m_texts;
    CCounter m_slide;
    int m_nOutside; // its x there
    int m_nFrames = 0;
    int m_nGain = 0; // counted, and not yet told
    bool m_bClosing = false;
};
