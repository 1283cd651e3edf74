#pragma once

#include "ui/widgets/Button.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CAnime;
class CAnimeWindow;

// Why a button cannot be chosen; it says so when it is pressed.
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

// The button of animated windows: a labelled plate (CAnimeWindow::AddButton) or a tile with an icon
// (CreateAnimeButton). Its listener hears `value` when it gets the focus and `value` + 0x10000 when it is chosen.
class CAnimeButton final : public CButton
{
public:
    // A plate of the window's frame parts.
    CAnimeButton(CAnimeWindow& window, int kind, const std::string& label, int x, int y, int width, CObject* listener,
                 int value);
    // A tile; `icon` may be null.
    CAnimeButton(CAnimeWindow& window, int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                 CObject* listener, int value);

    // On a plate, or at the lower right of a tile; at the lower left; at the upper left.
    void SetLabel(const std::string& text, std::uint32_t color);
    void SetSubText(const std::string& text, std::uint32_t color);
    void SetCornerText(const std::string& text, std::uint32_t color);

    // Beside the icon, measured from the middle; a negative pattern takes it away.
    void SetSecondPicture(std::shared_ptr<CAnime> sprite, int pattern, Point offset);

    void SetIcon(std::shared_ptr<CAnime> icon, int pattern);

    int GetButtonValue() const { return m_nNotifiedValue; }

    int m_nLock = ButtonLock::None;
    int m_nRarity = 0;        // of the item that the icon shows: its background
    bool m_bSelected = false; // the window's mark: it looks pressed
    bool m_bTinted = false;
    std::uint32_t m_nTint = 0;

    bool HasOwnSound() const override { return true; }
    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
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

    void SetText(Label& label, const std::string& text, std::uint32_t color);

    TObjectPointer<CAnimeWindow> m_window;
    CObjectPointer m_listener;
    int m_nNotifiedValue;
    std::shared_ptr<CAnime> m_icon;
    int m_nIconPattern = -1;
    std::shared_ptr<CAnime> m_second;
    int m_nSecondPattern = -1;
    Point m_secondOffset;
    std::array<std::shared_ptr<CSurface>, 2> m_plate; // normal and pressed; none on a tile
    Label m_label;
    Label m_subText;
    Label m_cornerText;
};
