/*
 * Draws the parts, texts and numbers of the equipment menus and runs their small animations. Most
 * pictures come from one sprite of menu parts, reached through GetParts. A window paints once into
 * its own surface, begun with StartPicture or StartPictureOfOwnSize, and DrawPicture then copies
 * it to the screen each frame, asking for a Refresh when the contents are lost. Slides, flashes
 * and the blinking arrow run on counters that their owners must advance once per update.
 */
#include "menu/equip/items/EquipKit.h"

#include "base/FloatRect.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/ItemRecords.h"
#include "menu/common/ItemText.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/SystemSprites.h"
#include "ui/widgets/DrawGauge.h"
#include "ui/widgets/LabelText.h"
#include "ui/widgets/TitleBar.h"

#include <memory>

namespace
{

constexpr MenuPart kArrow{15};
constexpr int kRarityFrames = 26;
constexpr int kCellWidth = 12;
constexpr int kCellHeight = 16;
constexpr int kDimmedLight = 128;
constexpr int kSlideFrames = 5;
constexpr int kFlashFrames = 15; // each way
constexpr int kBlinkFrames = 8;
constexpr Point kHeroineTitle{140, 7};
constexpr std::uint32_t kValueColor = 0xE0E0E0;
constexpr std::uint32_t kValueEdgeColor = 0xFFF0E0;
constexpr std::uint32_t kHeroineTitleColor = 0xFFD678;

// Without the loaded sprite an empty one stands in, so callers can use the reference without a
// check.
CAnime& GetParts()
{
    static CAnime none;
    CAnime* parts = g_systemSprites[SystemSprite::MenuParts].get();
    return parts ? *parts : none;
}

int GetPattern(MenuPart part)
{
    return GetParts().GetPatternIndex(part.anime, part.frame);
}

// Blinks until Close, then fades from its present light to 0 in eight frames and releases itself
// in Update. That relies on a cycling counter not reporting an end.
class CBlinkingArrow final : public CObject
{
public:
    CBlinkingArrow(int priority, int x, int y)
    {
        m_nPriority = priority;
        SetPos(x, y);
        m_counter.Start(CounterMode::Cycle, kBlinkFrames, 128, 256);
    }

    void Update() override
    {
        m_counter.Increment();
        if (m_counter.IsAtEnd())
            Release();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        DrawMenuPart(target, kArrow, x + m_nX, y + m_nY, DrawMode::Alpha, m_counter.GetValue());
    }

    void Close() override
    {
        // A second Close finds the counter in linear mode and does not start the fade again.
        if (m_counter.GetMode() == CounterMode::Cycle)
            m_counter.StartTo(CounterMode::Linear, kBlinkFrames, 0);
    }
};

} // namespace

void DrawMenuPart(CSurface& target, MenuPart part, int x, int y, std::uint32_t mode, int alpha)
{
    GetParts().Draw(target, GetPattern(part), float(x), float(y), mode, alpha);
}

void TakePartSize(CObject& object, MenuPart part)
{
    const ANIMEPATTERN& pattern = GetParts().Pattern(GetPattern(part));
    object.m_nWidth = pattern.m_nWidth;
    object.m_nHeight = pattern.m_nHeight;
}

// For objects exactly as large as the part: their size is overwritten here. An object with a size
// of its own calls StartPictureOfOwnSize instead.
CSurface* StartPicture(CObject& object, MenuPart part)
{
    TakePartSize(object, part);
    return StartPictureOfOwnSize(object, part);
}

CSurface* StartPictureOfOwnSize(CObject& object, MenuPart part)
{
    std::shared_ptr<CSurface>& picture = object.m_surface;
    // A surface of the right size is used again, another size gets a new one, and an empty size
    // gets none. The result may thus be null, and the caller must check it before painting.
    if (object.m_nWidth <= 0 || object.m_nHeight <= 0)
        picture = nullptr;
    else if (!picture || picture->GetWidth() != object.m_nWidth || picture->GetHeight() != object.m_nHeight)
        picture =
            CreateSurfaceShared(object.m_nWidth, object.m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (picture)
    {
        // The old picture must be wiped, because the part may be smaller than the surface and
        // would leave earlier numbers standing.
        picture->Clear(0);
        GetParts().DrawOpaque(*picture, GetPattern(part), 0, 0);
    }
    return picture.get();
}

void DrawPicture(CObject& object, CSurface& target, int x, int y)
{
    // A render target can lose its contents with the graphics device, and then only painting again
    // helps. Refresh may also replace or drop the surface, so it is tested once more below.
    if (object.m_surface && object.m_surface->IsContentLost())
        object.Refresh();
    if (object.m_surface)
        object.m_surface->DrawAll(target, float(x + object.GetX()), float(y + object.GetY()), object.m_nDrawMode,
                                  object.m_nAlpha);
}

void SetDimmed(CObject& object, bool isDimmed)
{
    object.m_nDrawMode = isDimmed ? DrawMode::Dark : DrawMode::Normal;
    object.m_nAlpha = isDimmed ? kDimmedLight : 256;
}

Rect GetObjectRect(const CObject& object, int x, int y)
{
    return Rect{0, 0, object.m_nWidth, object.m_nHeight}.Shifted(x + object.GetX(), y + object.GetY());
}

void DrawMenuText(CSurface& target, int font, std::string_view text, int x, int y, std::uint32_t color)
{
    if (const auto label = MakeLabel(text, font, color))
        label->DrawAll(target, float(x), float(y));
}

void DrawMenuValue(CSurface& target, std::string_view text, int x, int y, bool isRefused)
{
    // The text is drawn nine times in the edge colour, shifted by -1 to 1 in both directions, and
    // then once on top in red. Place 0 gives (-1, -1), place 5 gives (1, 0) and place 8 gives (1,
    // 1).
    if (const auto edge = isRefused ? MakeLabel(text, SystemFont::System16, kValueEdgeColor) : nullptr)
        for (int place = 0; place < 9; ++place)
            edge->DrawAll(target, float(x + place % 3 - 1), float(y + place / 3 - 1));
    DrawMenuText(target, SystemFont::System16, text, x, y, isRefused ? kRefusedColor : kValueColor);
}

void DrawItemPicture(CSurface& target, int kind, int row, int x, int y, int scale)
{
    LoadSpriteOrEmpty(GetItemIconSheetName(kind))->DrawScaled(target, row, float(x), float(y), scale, scale);
}

void DrawRarityFrame(CSurface& target, const ItemRecord& item, int first, int x, int y)
{
    // Rarity 1 takes the frame at first, rarity 2 the one after it; other values have no frame.
    if (item.rarity == 1 || item.rarity == 2)
        DrawMenuPart(target, {kRarityFrames, first + item.rarity - 1}, x, y);
}

void DrawPowerupSlots(CSurface& target, const ItemRecord& item, int x, int y)
{
    CDrawGauge::DrawParts(target, x, y, kCellWidth, kCellHeight, item.slots);
}

void StartSlide(CCounter& slide, int from, int to)
{
    slide.Start(CounterMode::Decelerate, kSlideFrames, from, to);
}

void WhiteFlash::Start()
{
    m_phase = Phase::Rising;
    m_light.Start(CounterMode::Accelerate, kFlashFrames, 0, 255);
}

// True once in a flash, in the step where the light is at its peak. The fall begins in that same
// step, and its end returns false, as does a call when idle.
bool WhiteFlash::Step()
{
    m_light.Increment();
    if (!m_light.IsAtEnd())
        return false;
    const bool isWhite = m_phase == Phase::Rising;
    m_phase = isWhite ? Phase::Falling : Phase::Idle;
    if (isWhite)
        m_light.Start(CounterMode::Decelerate, kFlashFrames, 255, 0);
    return isWhite;
}

void WhiteFlash::Draw(CSurface& target, const Rect& area) const
{
    if (IsRunning())
        target.FillRect(ToFloat(area), 0xFFFFFF, DrawMode::Add, m_light.GetValue());
}

void CFlashWindow::Update()
{
    // The contents are exchanged while the added white covers the window, so the switch itself is
    // not seen. StartShow can therefore be called while the old values are still displayed.
    if (m_flash.Step())
        Refresh();
}

void CFlashWindow::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    m_flash.Draw(target, GetObjectRect(*this, x, y));
}

CHeroineTitle::CHeroineTitle(int heroine)
{
    m_nPriority = DrawPriority::MenuBar + 1;
    SetPos(kHeroineTitle.x, kHeroineTitle.y);
    SetHeroine(heroine);
}

void CHeroineTitle::SetHeroine(int heroine)
{
    m_nHeroine = heroine;
    Refresh();
}

void CHeroineTitle::Refresh()
{
    // The label is its own surface, so its size does not depend on m_nWidth and m_nHeight.
    // DrawPicture comes back here if its contents are lost.
    m_surface = MakeLabel(GetHeroineName(m_nHeroine), SystemFont::System18, kHeroineTitleColor);
}

// The title slides in, too.
void CHeroineTitle::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y + (g_titleBar ? g_titleBar->GetY() : 0));
}

void ChangeMarker::Show(CObject& menu, int x, int y)
{
    // Released at once, without a fade, because the new arrow takes over and starts its blinking
    // anew.
    if (m_arrow)
        m_arrow->Release();
    m_arrow.Set(MakeChild<CBlinkingArrow>(menu, menu.m_nPriority + 2, x, y));
}

void ChangeMarker::Hide()
{
    if (m_arrow)
        m_arrow->Close();
    // The arrow fades on by itself. Forgetting it here means that a Show during the fade makes a
    // new one and does not cut the old one off.
    m_arrow.Set(nullptr);
}
