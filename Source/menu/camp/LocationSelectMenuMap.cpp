/*
 * Paints the map with its drifting clouds and, when the menu closes, zooms into it while it fades.
 * Counters advanced in Update hold the fade, the view's centre and the zoom; Draw only reads them.
 * At rest the layers go straight to the target, while during a fade or zoom they are first painted
 * on a surface of their own, from which the part given by GetView is stretched over the screen.
 * AimAt is to be called before Close, so that centre and zoom move together.
 */
#include "menu/camp/LocationSelectMenuMap.h"

#include "base/Random.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/LocationSprite.h"
#include "state/SystemData.h"

#include <algorithm>

namespace
{

constexpr int kFadeFrames = 30;
constexpr int kDiveFrames = 45;
constexpr int kWholeMap = 100;
constexpr int kDiveZoom = 512;
constexpr Rect kDiveArea{320, 180, 960, 540};

constexpr Point kDriftEnd{-400, 1000};
constexpr int kCloudFrames = 3000;
constexpr int kFlyerFrames = 850;
constexpr int kFlyerOdds = 36000; // against it, in each frame

int DrawHundreds(int most)
{
    return 100 * g_randomEngine.Between(0, most);
}

int DrawCloudPause()
{
    return 100 + 50 * g_randomEngine.Between(0, 3);
}

Point DrawEntrance()
{
    return {640 + DrawHundreds(11), -270};
}

} // namespace

// The two axes draw their lengths separately, so clouds cross at different slopes and speeds. The
// shorter axis stops first, and the drift is under way until both have ended.
void CLocationSelectMenuMap::Drift::Start(Point from, int leastFrames)
{
    x.Start(CounterMode::Linear, leastFrames + DrawHundreds(4), from.x, kDriftEnd.x);
    y.Start(CounterMode::Linear, leastFrames + DrawHundreds(4), from.y, kDriftEnd.y);
}

void CLocationSelectMenuMap::Drift::Step()
{
    x.Increment();
    y.Increment();
}

CLocationSelectMenuMap::CLocationSelectMenuMap(std::shared_ptr<CAnime> sprite)
    : m_centerX(640), m_centerY(360), m_zoom(kWholeMap), m_nCloudPause(DrawCloudPause())
{
    m_anime = std::move(sprite);
    m_counter.Start(CounterMode::Linear, kFadeFrames, 0, 256);
    // Only the first five of the ten clouds start here, scattered over the map so that the sky is
    // not empty at first. The rest enter from above, one by one, through Update.
    for (std::size_t i = 0; i < m_clouds.size() / 2; ++i)
        m_clouds[i].Start({DrawHundreds(11), DrawHundreds(9) - 200}, kCloudFrames);
}

void CLocationSelectMenuMap::AimAt(Point place)
{
    // Places near the edge are pulled inwards: an x of 100 aims at 320.
    m_centerX.StartTo(CounterMode::Decelerate, kDiveFrames, std::clamp(place.x, kDiveArea.left, kDiveArea.right));
    m_centerY.StartTo(CounterMode::Decelerate, kDiveFrames, std::clamp(place.y, kDiveArea.top, kDiveArea.bottom));
}

void CLocationSelectMenuMap::Close()
{
    // The fade takes 30 frames and the zoom 45, so the picture is gone while the view is still
    // moving in.
    m_zoom.StartTo(CounterMode::Accelerate, kDiveFrames, kDiveZoom);
    m_counter.Start(CounterMode::Accelerate, kFadeFrames, 256, 0);
}

void CLocationSelectMenuMap::Update()
{
    for (CCounter* counter : {&m_counter, &m_centerX, &m_centerY, &m_zoom})
        counter->Increment();
    m_nCloudPause = std::max(m_nCloudPause - 1, 0);
    for (Drift& cloud : m_clouds)
    {
        cloud.Step();
        // Starting a cloud renews the pause, which is at least 100, so other idle clouds in the
        // same pass have to wait and no two enter in the same frame.
        if (!cloud.IsUnderWay() && m_nCloudPause == 0)
        {
            cloud.Start(DrawEntrance(), kCloudFrames);
            m_nCloudPause = DrawCloudPause();
        }
    }
    if (m_flyer.IsUnderWay())
        m_flyer.Step();
    else if (g_randomEngine.Between(1, kFlyerOdds) == 1)
        m_flyer.Start(DrawEntrance(), kFlyerFrames);
}

void CLocationSelectMenuMap::Paint(CSurface& target, int x, int y)
{
    const auto drawDrift = [&](const Drift& drift, int pattern) {
        if (drift.IsUnderWay())
            m_anime->Draw(target, pattern, float(x + drift.x.GetValue()), float(y + drift.y.GetValue()), DrawMode::Add);
    };
    m_anime->DrawOpaque(target, LocationPattern::Map, float(x), float(y));
    // There may be more clouds than patterns, so the patterns are used in turn.
    for (int i = 0; i < std::ssize(m_clouds); ++i)
        drawDrift(m_clouds[i], LocationPattern::FirstCloud + i % LocationPattern::CloudCount);
    drawDrift(m_flyer, LocationPattern::Flyer);
    m_anime->Draw(target, m_anime->GetPatternIndex(LocationAnime::Frame, 0), float(x), float(y));
}

// The part of the map that fills the screen.
RectF CLocationSelectMenuMap::GetView() const
{
    // A higher zoom shows a smaller part: at 200 percent, half the screen's width and height. The
    // clamps keep that part within the map; at 100 percent they leave only 0, wherever the centre
    // is.
    const int width = g_nBaseScreenWidth * kWholeMap / m_zoom.GetValue();
    const int height = g_nBaseScreenHeight * kWholeMap / m_zoom.GetValue();
    const int left = std::clamp(m_centerX.GetValue() - width / 2, 0, g_nBaseScreenWidth - width);
    const int top = std::clamp(m_centerY.GetValue() - height / 2, 0, g_nBaseScreenHeight - height);
    return RectF(left, top, left + width, top + height);
}

void CLocationSelectMenuMap::Draw(CSurface& target, int x, int y)
{
    // Fading each layer by itself would let the map show through the clouds differently, so
    // outside the rest state the finished picture is faded as a whole.
    if (m_counter.GetValue() == 256 && m_zoom.GetValue() == kWholeMap)
        return Paint(target, x, y);
    if (!m_surface)
        m_surface = CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight,
                                        SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    // Painted at 0, 0 because GetView counts from the map's own corner; the offset x, y is applied
    // only when stretching.
    Paint(*m_surface, 0, 0);
    m_surface->DrawStretch(target, m_surface->GetDrawRect(float(x), float(y)), GetView(), DrawMode::Alpha,
                           m_counter.GetValue());
}
