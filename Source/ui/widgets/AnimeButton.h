#pragma once

#include "ui/widgets/AnimeWindow.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/WindowFrameCache.h"

#include <cstdint>
#include <memory>
#include <string>

// Why a button cannot be chosen. It takes the focus all the same, and says so when it is pressed.
namespace ButtonLock
{
enum : int
{
    None = 0,
    Equipped = 1,
    NoSlots = 2,
    SlotsAtMost = 3,
    NothingToBoost = 4,
};
}

// The button of animated windows: a plate with a label (CAnimeWindow::AddButton), or a tile with an icon
// (CreateAnimeButton).
//
// Its listener hears the value when the focus comes and when it goes (IsFocused tells which), and the value
// + kButtonPressed when the button is chosen.
class CAnimeButton final : public CButton
{
public:
    CAnimeButton(CAnimeWindow& window, int kind, const std::string& label, int x, int y, int width, CObject* listener,
                 int value);
    // `icon` may be null.
    CAnimeButton(CAnimeWindow& window, int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                 CObject* listener, int value);

    // The label stands on the plate, or at the lower right of a tile. Tiles also have room at the lower and at the
    // upper left.
    void SetLabel(const std::string& text, std::uint32_t color = CAnimeWindow::kTextColor);
    void SetSubText(const std::string& text, std::uint32_t color);
    void SetCornerText(const std::string& text, std::uint32_t color);

    // A plate of that height, with its label in the middle.
    void StandAlone(int height);

    // A pattern below 0 shows nothing. `offset` is the way from the middle of the tile.
    void SetIcon(std::shared_ptr<CAnime> icon, int pattern);
    void SetSecondPicture(std::shared_ptr<CAnime> sprite, int pattern, Point offset);

    int m_nLock = ButtonLock::None;
    int m_nRarity = 0;        // of the item in the icon
    bool m_bSelected = false; // the window's mark: drawn pressed
    bool m_bTinted = false;
    std::uint32_t m_nTint = 0;

    bool HasOwnSound() const override { return true; }
    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { RemoveFromButtonList(); }
    void SetFocus(bool isFocused) override;
    void Execute() override;
    bool HitTestPixel(int x, int y) const override;

private:
    struct Label
    {
        std::string text;
        std::uint32_t color = 0;
        std::shared_ptr<CSurface> picture;
    };

    CAnimeButton(CAnimeWindow& window, int kind, int x, int y, CObject* listener, int value);

    const CObject* GetCarrier() const override { return m_window.Get(); }
    Point GetCarrierPosition(const CObject& carrier) const override;

    bool IsTile() const { return m_plate[0] == nullptr; }
    void SetText(Label& label, const std::string& text, std::uint32_t color);
    void DrawTile(CSurface& target, const Rect& area);
    void DrawPlate(CSurface& target, const Rect& area);
    void DrawLabel(CSurface& target, Label& label, Point corner, bool isRight, bool isBottom);
    void Notify(int code);

    WindowPointer m_window;
    CObjectPointer m_listener;
    int m_nNotified;
    CWindowFrameCache::Plate m_plate;
    bool m_bCentered = false;
    std::shared_ptr<CAnime> m_icon;
    int m_nIconPattern = -1;
    std::shared_ptr<CAnime> m_second;
    int m_nSecondPattern = -1;
    Point m_secondOffset;
    Label m_label;
    Label m_subText;
    Label m_cornerText;
};
