#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <cstdint>
#include <string_view>

// What the screens for weapons, costumes, conversion and storage draw with. Main thread only.

struct ItemRecord;

// A picture of "WeaponMenuParts.spm". One that the sprite lacks measures 0 and draws nothing.
struct MenuPart
{
    int anime;
    int frame = 0;
};

void DrawMenuPart(CSurface& target, MenuPart part, int x, int y, std::uint32_t mode = 0, int alpha = 256);
// The object becomes as large as the part.
void TakePartSize(CObject& object, MenuPart part);

// For an object that paints itself once, in its Refresh: it takes the part's size, and its surface shows the part and
// nothing else. Null without such a part.
CSurface* StartPicture(CObject& object, MenuPart part);
// The same, but the object keeps its size.
CSurface* StartPictureOfOwnSize(CObject& object, MenuPart part);
// That surface at the object's place, with its draw mode and alpha. A picture that the GPU has lost is painted anew.
void DrawPicture(CObject& object, CSurface& target, int x, int y);
// The look of what cannot be chosen now.
void SetDimmed(CObject& object, bool isDimmed);
// On a target whose origin is drawn at (x, y).
Rect GetObjectRect(const CObject& object, int x = 0, int y = 0);

// Of a number that says why something cannot be done.
inline constexpr std::uint32_t kRefusedColor = 0xFF0000;

// `font`: SystemFont. (x, y) is the upper left corner.
void DrawMenuText(CSurface& target, int font, std::string_view text, int x, int y, std::uint32_t color);
// Small numbers on a dark ground. A refused one has a pale edge: red alone is hard to read there.
void DrawMenuValue(CSurface& target, std::string_view text, int x, int y, bool isRefused = false);
// The icon of a row of that ItemKind around (x, y); 256 is its own size.
void DrawItemPicture(CSurface& target, int kind, int row, int x, int y, int scale = 256);
// The frame of a rarer item: frame `first` of the rarity frames for grade 1, the next one for grade 2.
void DrawRarityFrame(CSurface& target, const ItemRecord& item, int first, int x, int y);
void DrawPowerupSlots(CSurface& target, const ItemRecord& item, int x, int y);

// Windows slide for five frames, fast first.
void StartSlide(CCounter& slide, int from, int to);

// A window turns white, changes meanwhile, and comes back.
//
//     if (m_flash.Step())  // in Update
//         Refresh();
class WhiteFlash
{
public:
    // One that runs begins again.
    void Start();
    // True in the frame in which it is all white.
    bool Step();
    bool IsRunning() const { return m_phase != Phase::Idle; }
    void Draw(CSurface& target, const Rect& area) const;

private:
    enum class Phase
    {
        Idle,
        Rising,
        Falling,
    };

    Phase m_phase = Phase::Idle;
    CCounter m_light;
};

// A window that paints itself once and can flash: it turns white, and shows the item as it is then.
class CFlashWindow : public CObject
{
public:
    virtual void StartShow() { m_flash.Start(); }
    bool IsAnimating() const { return m_flash.IsRunning(); }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    WhiteFlash m_flash;
};

// Whose things the open menu lists: her name, behind the menu's title.
class CHeroineTitle final : public CObject
{
public:
    explicit CHeroineTitle(int heroine);

    void SetHeroine(int heroine);

    void Refresh() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    int m_nHeroine;
};

// The blinking arrow between what is equipped and what would take its place.
class ChangeMarker
{
public:
    // As a child of `menu`, in place of the one that is shown.
    void Show(CObject& menu, int x, int y);
    // It fades out.
    void Hide();
    bool IsShown() const { return static_cast<bool>(m_arrow); }

private:
    CObjectPointer m_arrow;
};
