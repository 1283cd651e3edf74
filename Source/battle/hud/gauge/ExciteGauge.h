#pragma once

#include "battle/hud/HudKit.h"
#include "ui/Object.h"

#include <memory>
#include <vector>

class CExciteGaugeStock;
class CMeka;
class CWave;

// A unit's excite value: a bar that fills once for each stock, and an icon for every full one.
//
// The large one stands at the bottom left by itself, with a spinner that turns faster while the value rises, and
// with sounds. The small one is placed by a mini gauge.
class CExciteGauge : public CObject
{
public:
    enum class Kind
    {
        Main = 0,
        Mini = 1,
    };

    // `parent` is for the small one.
    CExciteGauge(CObject* parent, CMeka& unit, bool isAnimated, Kind kind);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Goes at once, unless it is still sliding in.
    void Close() override;
    void Show() override;
    void Hide() override;
    void Refresh() override;

    // The unit wanted to spend more than it has: a flash and a sound. The second form lets a running flash end.
    void OnActionFailed();
    void OnActionFailedOnce();

    // Where its bar begins.
    int GetX() const override;
    int GetY() const override;
    bool IsShown() const;
    bool IsFlashing() const;
    int GetShownValue() const { return m_shown.GetValue(); }
    int CountShownStocks() const;

private:
    void FollowValue();
    void TurnSpinner(bool isFalling);
    void MatchStocks(bool isAnimated);
    bool IsFull() const { return GetShownValue() >= m_nMaximum; }
    int FindPattern(int anime, int frame) const;
    void DrawFill(CSurface& target, Point at) const;
    void DrawBadge(CSurface& target, Point at, hud::Paint paint) const;

    TObjectPointer<CMeka> m_unit;
    Kind m_kind;
    std::shared_ptr<CWave> m_stockSound;
    std::shared_ptr<CWave> m_failSound;
    std::vector<TObjectPointer<CExciteGaugeStock>> m_stocks;

    CCounter m_slide;   // its y while it comes in
    CCounter m_lowered; // for menus
    CCounter m_shown;
    CCounter m_rise; // what is left of the last change
    CCounter m_fullPulse;
    int m_nValue; // as last read
    int m_nMaximum;
    int m_nFlashFrames = 0; // left
    int m_nSpinnerDegrees = 0;
};

// The icon of one full stock.
class CExciteGaugeStock : public CObject
{
public:
    CExciteGaugeStock(CExciteGauge& gauge, int pattern, Point offset, bool isAnimated);

    void Update() override { m_counter.Increment(); }
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { Release(); }

private:
    TObjectPointer<CExciteGauge> m_gauge;
};
