/*
 * Sets up an object that shows a picture: the attributes decide its layer, scrolling and shaking,
 * then the Open overload for its source fetches the picture and its size. A movie file passes
 * through three of them, from file to shared movie to shared picture. When an Open returns false
 * the constructor releases the object. Classes that draw for themselves use the constructor
 * without a source. The place is kept in 256ths of a pixel and read back in whole ones, with the
 * parent's added.
 */
#include "adv/scene/action/ActionObject.h"

#include "adv/scene/PlaneObjects.h"
#include "base/Random.h"
#include "engine/graphics/GFont.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/Trace.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t kDrawable = SurfaceType::Texture | SurfaceType::RenderTarget;

} // namespace

CActionObject::CActionObject(CObject* parent, int priority, int attributes) : m_nAttributes(attributes)
{
    m_parent.Set(parent);
    m_nPriority = priority;
    m_bEnabled = false;
    // 256 is one whole, the natural size.
    for (const ActionTrack track : {ActionTrack::ViewZoom, ActionTrack::ZoomX, ActionTrack::ZoomY})
        SetValue(track, 256);

    m_nLayer = ChooseLayer(attributes);
    m_bShakes = !(attributes & (ActionAttribute::NoShake | ActionAttribute::Ui));
    if (attributes & (ActionAttribute::NoScroll | ActionAttribute::Ui))
        m_scrollRate = {};
    m_bFollowsPlane = !(attributes & (ActionAttribute::NoPlane | ActionAttribute::Ui));
    // Comes last and overwrites the scroll rate, so where the plane has a visual, WithVisual wins
    // over NoScroll. Ui and NoPlane keep it from running.
    if (m_bFollowsPlane && attributes & ActionAttribute::WithVisual)
        ScrollWithVisual();
}

CActionObject::CActionObject(CObject* parent, int priority, const ActionSource& source, int x, int y, int attributes,
                             const PictureFilter& filter)
    : CActionObject(parent, priority, attributes)
{
    SetX(x);
    SetY(y);
    if (!std::visit([this](const auto& opened) { return Open(opened); }, source))
        Release();
    else if (!filter.IsNone() && m_surface && !m_movie)
        ApplyEffect(filter);
}

CActionObject::~CActionObject() = default;

// The order of the rows is the order of precedence: 0x82, Ui and Message together, gives the Ui
// layer. For the battle layer either of its two bits is enough.
std::uint32_t CActionObject::ChooseLayer(int attributes)
{
    struct Row
    {
        int attribute;
        std::uint32_t layer;
    };
    static constexpr Row rows[] = {
        {ActionAttribute::Ui, Layer::Ui},
        {ActionAttribute::Message, Layer::Message},
        {ActionAttribute::SceneFront, Layer::SceneFront},
        {ActionAttribute::Afterimage, Layer::Afterimage},
        {ActionAttribute::Battle | ActionAttribute::BattleBack, Layer::Battle},
    };
    for (const Row& row : rows)
        if (attributes & row.attribute)
            return row.layer;
    return Layer::Scene;
}

// Copies the values once: a visual that comes later, or changes its scrolling, is not followed.
// Without a visual the object keeps what it has.
void CActionObject::ScrollWithVisual()
{
    if (const CObject* visual = GetCurrentPlaneObjects().visual.CObjectPointer::Get())
    {
        m_planeOffset = visual->m_planeOffset;
        m_scrollRate = visual->m_scrollRate;
    }
}

bool CActionObject::Open(const PictureFile& source)
{
    if (IsEngineMovie(source.name))
    {
        const std::shared_ptr<CVostrelMovie> movie = CreateVostrelMovie(source.name);
        if (!movie)
        {
            Trace("ムービー(%s)の初期化に失敗しました", source.name.c_str());
            return false;
        }
        if (m_nAttributes & ActionAttribute::PlayOnce)
            movie->Play();
        else
            movie->PlayLoop();
        return Open(SharedMovie{movie});
    }
    // The split form is tried only when no single surface could be loaded, so just one of the two
    // is set.
    m_surface = LoadSurfaceByName(source.name, SurfaceType::Texture);
    if (!m_surface)
        m_splitSurface = LoadSplitSurface(source.name, SurfaceType::Texture);
    if (!m_surface && !m_splitSurface)
    {
        Trace("サーフェース(%s)の初期化に失敗しました", source.name.c_str());
        return false;
    }
    if (m_surface)
        SetPictureSize(m_surface->GetWidth(), m_surface->GetHeight());
    else
        SetPictureSize(m_splitSurface->GetWidth(), m_splitSurface->GetHeight());
    return true;
}

bool CActionObject::Open(const SpriteAnime& source)
{
    m_anime = source.sprite;
    m_nAnime = source.anime;
    m_nFixedFrame = source.frame;
    if (m_anime && source.anime >= 0 && source.anime < m_anime->GetAnimeCount())
    {
        if (source.frame >= 0)
        {
            m_nPattern = m_anime->GetPatternIndex(source.anime, source.frame);
        }
        else
        {
            const int length = m_anime->GetAnimeLength(source.anime);
            // The test of the length keeps the remainder from dividing by zero. A draw of 130 in
            // an animation of 60 frames starts it at frame 10.
            if (m_nAttributes & ActionAttribute::RandomStart && length > 0)
                m_nAnimeTime = g_randomEngine() % length;
            m_nPattern = m_anime->GetPattern(m_nAnimeTime, source.anime, 1, 0, true);
        }
    }
    if (m_anime && m_anime->HasPattern(m_nPattern))
    {
        // Stored directly, since SetPictureSize would move both centres from the animation's
        // origin to the middle.
        m_nWidth = m_anime->Pattern(m_nPattern).m_nWidth;
        m_nHeight = m_anime->Pattern(m_nPattern).m_nHeight;
        return true;
    }
    // Who shares a sprite may ask for a frame that it does not have: nothing is shown then.
    if (m_anime && source.name.empty() && source.frame >= 0)
        return true;
    Trace("アニメ(%s:%d)の初期化に失敗しました", source.name.c_str(), source.anime);
    return false;
}

// The text box need not begin at 0. With a left edge of -2 the text is drawn 2 pixels further
// right, so that it fits the surface, and m_drawOffset takes it back by 2 on the screen. An empty
// box still gets a picture of one pixel, as a size of 0 would be refused.
bool CActionObject::Open(const FontText& source)
{
    const Rect box = source.font ? source.font->GetTextRect(source.text) : Rect{};
    if (!source.font || !CreatePicture(std::max(box.Width(), 1), std::max(box.Height(), 1), SurfaceType::Texture))
        return false;
    m_drawOffset = {box.left, box.top};
    source.font->Draw(*m_surface, source.text, -box.left, -box.top, source.color);
    return true;
}

bool CActionObject::Open(const ColorField& source)
{
    m_nAttributes |= ActionAttribute::Opaque;
    if (!CreatePicture(source.width, source.height, kDrawable))
        return false;
    // The colour's own alpha is overridden: 0x00123456 fills the picture with 0xFF123456.
    m_surface->Clear(0xFF000000 | source.color);
    return true;
}

bool CActionObject::Open(const PicturePixels& source)
{
    if (!CreatePicture(source.width, source.height, SurfaceType::Texture))
        return false;
    std::vector<std::uint32_t> pixels = source.pixels;
    // Makes the count fit the surface: missing pixels become 0, which is transparent, and surplus
    // ones are dropped. CreatePicture has already refused sizes below 1.
    pixels.resize(std::size_t(source.width) * source.height);
    return m_surface->CopyToPixels(pixels);
}

bool CActionObject::Open(const SharedPicture& source)
{
    m_surface = source.surface;
    if (!m_surface)
        return false;
    SetPictureSize(m_surface->GetWidth(), m_surface->GetHeight());
    return true;
}

// The movie is kept along with its surface, so it lives as long as the object shows it.
bool CActionObject::Open(const SharedMovie& source)
{
    m_movie = source.movie;
    return m_movie && Open(SharedPicture{m_movie->GetSurface()});
}

bool CActionObject::IsPictureSize(int width, int height)
{
    constexpr int largest = 16384;
    return width > 0 && height > 0 && width <= largest && height <= largest;
}

// A refused size takes the same way out as a surface that could not be made.
bool CActionObject::CreatePicture(int width, int height, std::uint32_t type)
{
    if (IsPictureSize(width, height))
        m_surface = CreateSurfaceShared(width, height, type);
    if (!m_surface)
    {
        TraceDetail("サーフェースの初期化に失敗しました");
        return false;
    }
    SetPictureSize(width, height);
    return true;
}

// Overwrites centres that were set before, so a caller's own centre must be set after the picture
// is there. Halves are rounded down: a width of 101 gives 50.
void CActionObject::SetPictureSize(int width, int height)
{
    m_nWidth = width;
    m_nHeight = height;
    m_zoomCenter = m_rotationCenter = {width / 2, height / 2};
}

// The size stays that of the plain picture, which keeps its place inside a blurred one.
void CActionObject::ApplyEffect(const PictureFilter& filter)
{
    const std::shared_ptr<CSurface> filtered = FilterPicture(*m_surface, filter);
    if (!filtered)
        return;
    // Filter and margin change only together with the surface. If filtering fails, the plain
    // picture stays and neither claims an effect that is not there.
    m_surface = filtered;
    m_filter = filter;
    m_margin = {filter.GetBlurX(), filter.GetBlurY()};
}

void CActionObject::SetX(int x)
{
    SetValue(ActionTrack::X, x * 256);
}

void CActionObject::SetY(int y)
{
    SetValue(ActionTrack::Y, y * 256);
}

// The shift rounds down, below zero too: -384, one and a half pixels to the left, reads as -2,
// where a division would give -1.
int CActionObject::GetX() const
{
    return (m_parent ? m_parent->GetX() : 0) + (GetValue(ActionTrack::X) >> 8);
}

int CActionObject::GetY() const
{
    return (m_parent ? m_parent->GetY() : 0) + (GetValue(ActionTrack::Y) >> 8);
}

// Each axis is a fraction: 50 of 200 moves the object by a quarter of the scroll. With a whole of
// 0 the given share is ignored and 100 of 100 is stored, which also avoids a zero divisor.
void CActionObject::SetScrollRate(int x, int y, int maxX, int maxY)
{
    m_scrollRate = {maxX ? x : 100, maxY ? y : 100};
    m_scrollRateMax = {maxX ? maxX : 100, maxY ? maxY : 100};
}

void CActionObject::SetBgmSyncMove(int start, int end, int x, int y)
{
    m_bgmLink = {start, end, {x, y}};
}
