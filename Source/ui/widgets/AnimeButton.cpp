/*
 * Runs and draws the buttons of an animated window, as plates or as tiles. Whether m_plate is
 * filled decides between the two, and with it the font, the time when labels are made and the way
 * of drawing. The button takes its priority and scroll from the window on each Update, and is
 * drawn and hit only inside the part of the window that is open. Focus and presses go to the
 * listener as codes built from m_nNotified; a locked button shows a refusal instead.
 */
#include "ui/widgets/AnimeButton.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "state/SystemData.h"
#include "ui/ItemIcon.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/LabelText.h"
#include "ui/widgets/Notices.h"

#include <iterator>

namespace
{

constexpr int kTilePattern = 6; // of "AnimeButton.spm"; the pressed one follows
constexpr int kGlow = 64;

// By ButtonLock.
constexpr const char* kRefusals[] = {
    "",
    "装備中アイテムは選択できません",
    "強化枠が足りません",
    "強化枠は最大です",
    "強化可能なスキルを保持していません",
};

void Shade(CSurface& target, const Rect& area, std::uint32_t color)
{
    target.FillRect(RectF(area.left, area.top, area.right, area.bottom), color, DrawMode::Alpha, 128);
}

} // namespace

// Shared by both public constructors. Only the low 16 bits of `value` are kept, so 0x12345 is
// reported as 0x2345.
CAnimeButton::CAnimeButton(CAnimeWindow& window, int kind, int x, int y, CObject* listener, int value)
    : CButton(kind), m_window(&window), m_listener(listener), m_nNotified(value & 0xFFFF)
{
    FollowCarrier();
    m_nX = window.GetX() + x;
    m_nY = window.GetRestY() + y;
    m_nPriority = window.m_nPriority;
}

CAnimeButton::CAnimeButton(CAnimeWindow& window, int kind, const std::string& label, int x, int y, int width,
                           CObject* listener, int value)
    : CAnimeButton(window, kind, x, y, listener, value)
{
    // The plate has to be there before SetLabel: without it IsTile would be true, and the label
    // would be left for DrawLabel to make in the tile font.
    m_plate = g_windowFrameCache.Get(width);
    m_nWidth = width;
    m_nHeight = CWindowFrameCache::kHeight;
    SetLabel(label);
}

CAnimeButton::CAnimeButton(CAnimeWindow& window, int kind, std::shared_ptr<CAnime> icon, int pattern, int x, int y,
                           CObject* listener, int value)
    : CAnimeButton(window, kind, x, y, listener, value)
{
    m_anime = LoadAnimeShared("AnimeButton.spm");
    // m_plate stays empty, which makes this a tile. Its size is that of the unpressed pattern.
    if (m_anime)
    {
        m_nWidth = m_anime->Pattern(kTilePattern).m_rcBound.right;
        m_nHeight = m_anime->Pattern(kTilePattern).m_rcBound.bottom;
    }
    SetIcon(std::move(icon), pattern);
}

Point CAnimeButton::GetCarrierPosition(const CObject&) const
{
    // The same origin as in the constructor, so that the offset of the button within the window
    // stays as it was given.
    return {m_window->GetX(), m_window->GetRestY()};
}

// Of a thousand tiles only a few are ever seen: theirs are made when they are drawn.
void CAnimeButton::SetText(Label& label, const std::string& text, std::uint32_t color)
{
    // The new label replaces the old picture too, so a tile cannot go on showing its former text.
    label = {text, color, IsTile() ? nullptr : MakeLabel(text, SystemFont::System14, color)};
}

void CAnimeButton::SetLabel(const std::string& text, std::uint32_t color)
{
    SetText(m_label, text, color);
}

void CAnimeButton::SetSubText(const std::string& text, std::uint32_t color)
{
    SetText(m_subText, text, color);
}

void CAnimeButton::SetCornerText(const std::string& text, std::uint32_t color)
{
    SetText(m_cornerText, text, color);
}

void CAnimeButton::StandAlone(int height)
{
    // The plate is fetched again with the present width, so the width must be set before.
    m_plate = g_windowFrameCache.Get(m_nWidth, height);
    m_nHeight = height;
    m_bCentered = true;
}

void CAnimeButton::SetIcon(std::shared_ptr<CAnime> icon, int pattern)
{
    m_icon = std::move(icon);
    m_nIconPattern = pattern;
}

void CAnimeButton::SetSecondPicture(std::shared_ptr<CAnime> sprite, int pattern, Point offset)
{
    m_second = std::move(sprite);
    m_nSecondPattern = pattern;
    m_secondOffset = offset;
}

void CAnimeButton::Update()
{
    if (m_window)
    {
        m_nPriority = m_window->m_nPriority;
        // Scrolling shifts only the picture; Draw adds this to the position and m_nY stays
        // unchanged.
        m_nPictureY = -m_window->GetButtonScroll();
    }
    CButton::Update();
}

bool CAnimeButton::HitTestPixel(int x, int y) const
{
    // A button that has scrolled out of the window, or that the opening window has not reached
    // yet, must not take the mouse.
    return m_window && m_window->GetOpenRect().Contains(x, y) && CButton::HitTestPixel(x, y);
}

void CAnimeButton::Notify(int code)
{
    if (m_listener)
        m_listener->OnNotify(code, this);
}

void CAnimeButton::SetFocus(bool isFocused)
{
    if (isFocused)
        PlaySystemSe(SystemSe::Cursor);
    CButton::SetFocus(isFocused);
    // Comes after the base has changed the focus, so that a listener asking IsFocused gets the new
    // state.
    Notify(m_nNotified);
}

void CAnimeButton::Execute()
{
    if (m_nLock == ButtonLock::None)
    {
        PlaySystemSe(SystemSe::Select);
        Notify(m_nNotified + kButtonPressed);
    }
    else
        Refuse(m_nLock > 0 && m_nLock < std::ssize(kRefusals) ? kRefusals[m_nLock] : "");
}

void CAnimeButton::Draw(CSurface& target, int x, int y)
{
    const bool isUnused = IsTile() && !m_bEnabled && m_nIconPattern < 0;
    if (!m_window || isUnused)
        return;
    const int left = x + GetX();
    const int top = y + GetY() + m_nPictureY;
    const Rect area{left, top, left + m_nWidth, top + m_nHeight};
    // Leaving before anything is drawn also spares hidden tiles the making of their labels.
    if (area.Intersected(m_window->GetOpenRect(x, y)).IsEmpty())
        return;
    // The clip lasts as long as this object, so it also holds for the shading below.
    const ClipScope clip = m_window->SetClipToWindow(target, x, y);
    IsTile() ? DrawTile(target, area) : DrawPlate(target, area);
    // Shading comes after the button so that it darkens the label and the icon as well; the tint
    // goes over both.
    if (!m_bEnabled || m_bDisabled || m_nLock != ButtonLock::None)
        Shade(target, area, 0);
    if (m_bTinted)
        Shade(target, area, m_nTint);
}

void CAnimeButton::DrawPlate(CSurface& target, const Rect& area)
{
    m_plate[m_bSelected]->DrawAll(target, float(area.left), float(area.top));
    DrawGlow(target, area, kGlow);
    // This is the lower left corner of the label, since it is drawn with isBottom. Centred on a
    // plate 40 high, a label 16 high ends at (40 + 16) / 2 = 28 and begins at 12. A pressed button
    // moves it by one pixel right and down.
    Point corner{12, 20};
    if (m_bCentered && m_label.picture)
        corner = {(m_nWidth - m_label.picture->GetWidth()) / 2, (m_nHeight + m_label.picture->GetHeight()) / 2};
    DrawLabel(target, m_label, {area.left + corner.x + m_bSelected, area.top + corner.y + m_bSelected}, false, true);
}

void CAnimeButton::DrawTile(CSurface& target, const Rect& area)
{
    if (m_anime)
        m_anime->Draw(target, kTilePattern + m_bSelected, float(area.left), float(area.top));
    DrawGlow(target, area, kGlow);
    // The icon, the second picture and the texts move with the pressed tile by one pixel. They are
    // drawn from back to front, so the texts stay readable over the pictures.
    const Point middle{(area.left + area.right) / 2 + m_bSelected, (area.top + area.bottom) / 2 + m_bSelected};
    if (m_icon && m_nIconPattern >= 0)
    {
        DrawItemIcon(target, m_nRarity, middle.x, middle.y);
        m_icon->Draw(target, m_nIconPattern, float(middle.x), float(middle.y));
    }
    if (m_second && m_nSecondPattern >= 0)
        m_second->Draw(target, m_nSecondPattern, float(middle.x + m_secondOffset.x),
                       float(middle.y + m_secondOffset.y));
    DrawLabel(target, m_label, {area.right - 4 + m_bSelected, area.bottom - 4 + m_bSelected}, true, true);
    DrawLabel(target, m_subText, {area.left + 4 + m_bSelected, area.bottom - 4 + m_bSelected}, false, true);
    DrawLabel(target, m_cornerText, {area.left + 2 + m_bSelected, area.top + 2 + m_bSelected}, false, false);
}

void CAnimeButton::DrawLabel(CSurface& target, Label& label, Point corner, bool isRight, bool isBottom)
{
    // For a plate this makes the picture anew at once. For a tile it only drops the lost one, and
    // the next step makes it, so the two checks must keep this order.
    if (label.picture && label.picture->IsContentLost())
        SetText(label, std::string(label.text), label.color);
    if (!label.picture && IsTile())
        label.picture = MakeLabel(label.text, SystemFont::Ascii16B, label.color);
    if (label.picture)
        label.picture->DrawAll(target, float(corner.x - (isRight ? label.picture->GetWidth() : 0)),
                               float(corner.y - (isBottom ? label.picture->GetHeight() : 0)));
}
