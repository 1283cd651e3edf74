/*
 * Draws the entries of the grids and the arrows of the character viewer. All share a base that
 * fades them in and out, lights them up while focused and releases them once a closing fade has
 * ended. A thumbnail belongs to a cell of the screen, not to an entry: Refresh works out from the
 * scrolling which entry it shows, and must run again after each scroll. Pictures and scenes share
 * the thumbnail that pans over its pictures and differ in where these come from.
 */
#include "adv/menu/gallery/Thumbnail.h"

#include "adv/menu/gallery/Gallery.h"
#include "adv/scene/Visual.h"
#include "adv/scene/sound/Bgm.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/MapData.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/Units.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

namespace
{

constexpr int kFadeFrames = 8;
constexpr int kGlowFrames = 8;
constexpr int kBrightest = 192;
constexpr int kPulseFrames = 64;
constexpr int kArrowLightStep = 32;
constexpr int kArrowDimStep = 4;
constexpr int kPanFrames = 64; // along one edge, and for one picture
constexpr Point kEventPicture{40, 33};
constexpr int kInfoDistance = 20;

// By cell, not by entry: thumbnails stay in place when the gallery scrolls.
Point GetCellPosition(int gallery, int cell)
{
    const SystemData::Grid grid = GetGalleryGrid(gallery);
    return {grid.first.x + cell % grid.columns * grid.pitch.x, grid.first.y + cell / grid.columns * grid.pitch.y};
}

// The same numbering as in CExtraMode::StepCharacter: half the number is the label, odd ones lead
// forward.
Point GetArrowPosition(int number)
{
    const SystemData::ViewerLabel& label = g_systemData.viewerLabels[number / 2];
    return number % 2 ? label.forward : label.back;
}

} // namespace

// A name left out of the definition gives no sprite, which DrawSprite then passes over.
std::shared_ptr<CAnime> LoadGallerySprite(const std::string& name)
{
    return name.empty() ? nullptr : LoadAnimeShared(name);
}

CGalleryItem::CGalleryItem(int number, Point place, int frame, int fadeFrames) : m_frame(frame)
{
    m_nId = number;
    m_nPriority = DrawPriority::Gallery;
    SetPos(place.x, place.y);
    m_nWidth = m_frame.GetWidth();
    m_nHeight = m_frame.GetHeight();
    // The counter is the alpha, from 0 to 256. The glow is the height that the light may reach,
    // and the pulse lets it swell and fade below that.
    m_counter.SetRange(fadeFrames, 0, 256);
    m_glow.SetRange(kGlowFrames, 0, kBrightest);
    m_pulse.Start(CounterMode::Cycle, kPulseFrames, 0, 256);
}

void CGalleryItem::Update()
{
    // Both counters run back the way they came, so a change in mid-fade does not jump.
    m_bShown ? m_counter.Increment() : m_counter.Decrement();
    m_bFocused ? m_glow.Increment() : m_glow.Decrement();
    m_pulse.Increment();
    // Close only turns the fade around; the object lives until it is invisible.
    if (m_bClosing && m_counter.IsAtStart())
        Release();
}

void CGalleryItem::Close()
{
    m_bClosing = true;
    m_bShown = false;
}

void CGalleryItem::Show()
{
    // An item that closes must not come back, or its counter would never reach the start and it
    // would never be released.
    m_bShown = !m_bClosing;
}

void CGalleryItem::Hide()
{
    m_bShown = false;
}

void CGalleryItem::SetFocus(bool isFocused)
{
    m_bFocused = isFocused;
    // The light begins at the same point of its cycle each time.
    m_pulse.Reset();
}

// Cells behind the end of the list are disabled by CThumbnail::Refresh and cannot be hit.
bool CGalleryItem::HitTestPixel(int x, int y) const
{
    return m_bEnabled && m_frame.GetBounds().Shifted(m_nX, m_nY).Contains(x, y);
}

int CGalleryItem::GetGlow() const
{
    // The pulse runs between dark and the present glow, so the light also fades out softly when
    // the focus goes.
    return m_pulse.Interpolate(0, m_glow.GetValue());
}

std::uint32_t CGalleryItem::GetHighlight() const
{
    // No light during the fade. Afterwards the colour is scaled by the strength: a red of 255 at a
    // strength of 192 gives 192.
    const int strength = IsFullyShown() ? GetGlow() : 0;
    const SystemData::Color& color = g_systemData.highlightColor;
    return PackColor(color.red * strength / 255, color.green * strength / 255, color.blue * strength / 255);
}

void CGalleryItem::DrawFrame(CSurface& target, int x, int y) const
{
    m_frame.Draw(target, x + m_nX, y + m_nY, m_counter.GetValue());
}

void CGalleryItem::DrawFrameGlow(CSurface& target, int x, int y) const
{
    // Black would add nothing, so the second drawing is saved.
    if (const std::uint32_t light = GetHighlight())
        m_frame.DrawAs(target, x + m_nX, y + m_nY, DrawMode::AddTint, light);
}

void CGalleryItem::DrawSprite(CSurface& target, CAnime* sprite, int animation, int x, int y) const
{
    // Callers pass an offset inside the item along with x and y, as the item's own place is added
    // here.
    if (sprite)
        sprite->Draw(target, sprite->GetPatternIndex(animation, 0), float(x + m_nX), float(y + m_nY), DrawMode::Alpha,
                     m_counter.GetValue());
}

CCharaModeArrow::CCharaModeArrow(int number)
    : CGalleryItem(number, GetArrowPosition(number), number % 2 ? g_systemData.forwardArrow : g_systemData.backArrow,
                   kFadeFrames)
{
}

void CCharaModeArrow::Update()
{
    // While the arrow fades, its light is held at the start, so it never appears half lit.
    if (!IsFullyShown())
    {
        m_nLight = m_nDimming = 0;
        m_nDimStep = kArrowDimStep;
    }
    else if (!IsFocused())
        m_nLight = std::max(m_nLight - kArrowLightStep, 0);
    else if (m_nLight < kBrightest)
        m_nLight += kArrowLightStep;
    else
    {
        // Reached only at full light, six frames after the focus came. The dimming then swings
        // between 0 and 192 in steps of 4, 48 frames each way, and turns at both ends.
        m_nDimming += m_nDimStep;
        if (m_nDimming <= 0 || m_nDimming >= kBrightest)
            m_nDimStep = -m_nDimStep;
    }
    CGalleryItem::Update();
}

void CCharaModeArrow::SetFocus(bool isFocused)
{
    CGalleryItem::SetFocus(isFocused);
    // Dimming and step go back together. At 0 with a step of -4 the dimming would fall to -4 and
    // then hang between -4 and 0, turning each frame.
    m_nDimming = 0;
    m_nDimStep = kArrowDimStep;
}

void CCharaModeArrow::Draw(CSurface& target, int x, int y)
{
    DrawFrame(target, x, y);
    DrawFrameGlow(target, x, y);
}

std::unique_ptr<CThumbnail> CThumbnail::Create(int gallery, int cell)
{
    std::unique_ptr<CThumbnail> thumbnail;
    // Whatever is not one of the first three becomes an event thumbnail, so the characters, who
    // have no grid, must not be asked for.
    if (gallery == Gallery::Cg)
        thumbnail = std::make_unique<CCGThumbnail>(cell);
    else if (gallery == Gallery::Bgm)
        thumbnail = std::make_unique<CBgmThumbnail>(cell);
    else if (gallery == Gallery::Scene)
        thumbnail = std::make_unique<CReplayThumbnail>(cell);
    else
        thumbnail = std::make_unique<CEventThumbnail>(cell);
    // Not done in the constructors, because a virtual call there would not reach the derived
    // class's Refresh and GetVisuals.
    thumbnail->Refresh();
    return thumbnail;
}

CThumbnail::CThumbnail(int gallery, int cell, int frame)
    : CGalleryItem(cell, GetCellPosition(gallery, cell), frame, MenuFrames(kFadeFrames)), m_nGallery(gallery)
{
}

void CThumbnail::Refresh()
{
    // Scrolled by 2 rows in a grid of 4 columns, cell 5 shows entry 2 * 4 + 5 = 13.
    m_nEntry = g_gallery.scroll[m_nGallery] * GetGalleryGrid(m_nGallery).columns + m_nId;
    // The last row may be partly empty; its spare cells remain as objects but cannot be pointed
    // at.
    m_bEnabled = m_nEntry < GetEntryCount(m_nGallery);
    m_bUnlocked = IsEntryUnlocked(m_nGallery, m_nEntry);
}

CCGThumbnail::CCGThumbnail(int cell) : CCGThumbnail(Gallery::Cg, cell, g_systemData.cgLocked, g_systemData.cgBackdrop)
{
}

CCGThumbnail::CCGThumbnail(int gallery, int cell, int frame, int backdrop)
    : CThumbnail(gallery, cell, frame), m_backdrop(backdrop)
{
    const SystemData::Grid grid = GetGalleryGrid(gallery);
    // Staggers the cells so that they do not all change pictures at once. In a grid of 4 by 3 cell
    // 0 starts at 12 and changes after 52 frames, cell 11 starts at 1 and changes after 63.
    m_nFirstTime = (grid.columns * grid.rows - cell) % kPanFrames;
}

std::vector<int> CCGThumbnail::GetVisuals() const
{
    return GetSeenPictures(m_nEntry, true);
}

// Builds the new set completely before it replaces the old one. An entry without visuals leaves
// the set empty, which Draw takes as locked.
void CCGThumbnail::Refresh()
{
    CThumbnail::Refresh();
    std::vector<std::shared_ptr<CSurface>> pictures;
    for (const int visual : GetVisuals())
    {
        const VisualRow* const row = g_gameTables.visuals.Find(visual);
        // An unknown visual keeps its turn as an empty pointer, and Draw shows the frame for that
        // time.
        pictures.push_back(row ? LoadSurfaceByName(GetThumbnailName(*row), SurfaceType::Texture) : nullptr);
    }
    m_pictures = std::move(pictures);
    // The new entry starts with its first picture and the cell's own stagger.
    m_nTime = m_nFirstTime;
}

void CCGThumbnail::Update()
{
    ++m_nTime;
    CThumbnail::Update();
}

// Clockwise from the left top corner.
Point CCGThumbnail::GetPan(const CSurface& picture) const
{
    // How far the picture exceeds the thumbnail; a smaller one does not move. A picture of 200 by
    // 150 in a thumbnail of 160 by 120 has a range of 40 by 30, so frame 32 gives (20, 0) on the
    // first edge and (20, 30) on the third.
    const Point range{std::max(picture.GetWidth() - m_nWidth, 0), std::max(picture.GetHeight() - m_nHeight, 0)};
    const int frame = m_nTime % kPanFrames;
    const Point way{range.x * frame / kPanFrames, range.y * frame / kPanFrames};
    const Point edges[] = {{way.x, 0}, {range.x, way.y}, {range.x - way.x, range.y}, {0, range.y - way.y}};
    // Each edge lasts as long as a picture is shown, so several pictures take turns edge by edge,
    // while a single one is circled in 256 frames.
    return edges[m_nTime / kPanFrames % std::size(edges)];
}

void CCGThumbnail::Draw(CSurface& target, int x, int y)
{
    m_backdrop.Draw(target, x + m_nX, y + m_nY, m_counter.GetValue());
    // The empty set must be tested first, as the remainder by its size would divide by zero.
    CSurface* const picture = m_pictures.empty() ? nullptr : m_pictures[m_nTime / kPanFrames % m_pictures.size()].get();
    if (!picture)
    {
        DrawFrame(target, x, y);
        DrawFrameGlow(target, x, y);
        return;
    }
    const Point pan = GetPan(*picture);
    // The part ends at the picture's own edge, so one that is smaller than the thumbnail leaves
    // the backdrop visible beside it.
    const RectF part(pan.x, pan.y, std::min(pan.x + m_nWidth, picture->GetWidth()),
                     std::min(pan.y + m_nHeight, picture->GetHeight()));
    picture->Draw(target, float(x + m_nX), float(y + m_nY), part, DrawMode::Alpha, m_counter.GetValue());
    // The light lies on the same part of the picture, not on the frame as for a locked entry.
    if (const std::uint32_t light = GetHighlight())
        picture->Draw(target, float(x + m_nX), float(y + m_nY), part, DrawMode::AddTint, light);
}

CReplayThumbnail::CReplayThumbnail(int cell)
    : CCGThumbnail(Gallery::Scene, cell, g_systemData.sceneLocked, g_systemData.sceneBackdrop)
{
}

std::vector<int> CReplayThumbnail::GetVisuals() const
{
    // All else, the panning and the locked look included, comes from the CG thumbnail.
    return GetScenePictures(m_nEntry);
}

CBgmThumbnail::CBgmThumbnail(int cell)
    : CThumbnail(Gallery::Bgm, cell, g_systemData.bgmFrame),
      m_playingSprite(LoadGallerySprite(g_systemData.bgmPlayingSprite))
{
    m_anime = LoadGallerySprite(g_systemData.bgmThumbnailSprite);
}

void CBgmThumbnail::Draw(CSurface& target, int x, int y)
{
    const int bgm = GetEntryValue(Gallery::Bgm, m_nEntry);
    // The number in the state is not enough by itself; there must also be a current piece.
    const bool isPlaying = g_currentBgm && g_stateMap.GetInt(key::BgmNumber, -1) == bgm;
    DrawFrame(target, x, y);
    // The number of the music is also the animation within the sprite, whose place is the middle
    // of the frame. A locked entry shows the bare frame.
    if (m_bUnlocked)
        DrawSprite(target, (isPlaying ? m_playingSprite : m_anime).get(), bgm, x + m_nWidth / 2, y + m_nHeight / 2);
    DrawFrameGlow(target, x, y);
}

CEventThumbnail::CEventThumbnail(int cell)
    : CThumbnail(Gallery::Event, cell, g_systemData.eventFrame),
      m_pictureSprite(LoadGallerySprite(g_systemData.eventPictureSprite))
{
    m_anime = LoadGallerySprite(g_systemData.eventThumbnailSprite);
}

void CEventThumbnail::Draw(CSurface& target, int x, int y)
{
    DrawFrame(target, x, y);
    const int event = GetEntryValue(Gallery::Event, m_nEntry);
    // A locked event, or one without a row, shows only its frame.
    if (const EventRow* const row = g_gameTables.events.Find(event); row && m_bUnlocked)
    {
        // The event's first character selects the animation of the picture.
        DrawSprite(target, m_pictureSprite.get(), row->characters[0], x + kEventPicture.x, y + kEventPicture.y);
        DrawSprite(target, m_anime.get(), event, x + m_nWidth / 2, y + m_nHeight / 2);
    }
    DrawFrameGlow(target, x, y);
}

void CEventThumbnail::Refresh()
{
    CThumbnail::Refresh();
    // Scrolling can put another event under a focus that has not moved, so the info has to be
    // renewed.
    if (IsFocused())
        ShowInfo();
}

void CEventThumbnail::SetFocus(bool isFocused)
{
    CThumbnail::SetFocus(isFocused);
    isFocused ? ShowInfo() : CloseHelpChip();
}

void CEventThumbnail::ShowInfo() const
{
    // Closing matters here too: after scrolling, the info of the event shown before could still be
    // open.
    if (!m_bUnlocked)
        return CloseHelpChip();
    // Info opens towards the middle of the screen. On a height of 720 an item at 400 that is 80
    // high has it above, at 440 - 20 = 420; one at 200 has it below, at 260.
    const bool isAbove = m_nY >= g_nBaseScreenHeight / 2;
    ShowEventInfo(m_nX + m_nWidth / 2, m_nY + m_nHeight / 2 + (isAbove ? -kInfoDistance : kInfoDistance),
                  GetEntryValue(Gallery::Event, m_nEntry), isAbove);
}
