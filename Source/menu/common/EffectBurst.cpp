/*
 * Shows a short burst of sparks and a ring that lives for 30 frames and then releases itself. The
 * two public functions differ just in how far the starting points scatter; both go through
 * CreateBurst, which limits the count and registers the object. Every spark's way is drawn at
 * random once, in the constructor, and Draw afterwards only interpolates along it.
 */
#include "menu/common/EffectBurst.h"

#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSprites.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

// Animations of "SystemEffect.spm".
constexpr int kSparkAnime = 3;
constexpr int kRingAnime = 4;

constexpr int kFrames = 30;
constexpr int kMostSparks = 500; // counts come from amounts of money
constexpr int kSpread = 60;

class CEffectBurst final : public CObject
{
public:
    CEffectBurst(int x, int y, int priority, int count, int spread)
    {
        m_anime = g_systemSprites[SystemSprite::Effect];
        m_nX = x;
        m_nY = y;
        m_nPriority = priority;
        // This counter is both the fading strength and the lifetime. The flight has the same
        // length, so the sparks reach their ends as they vanish.
        m_counter.Start(CounterMode::Linear, kFrames, 256, 0);
        m_flight.Start(CounterMode::Decelerate, kFrames, 0, 256);
        // The angles divide the circle evenly: 4 sparks fly at 0, 90, 180 and 270 degrees. A count
        // of 0 or less skips the loop, so nothing is divided by it and the ring appears alone.
        for (int i = 0; i < count; ++i)
            AddSpark(2 * std::numbers::pi * i / count, spread);
    }

    void Update() override
    {
        m_counter.Increment();
        m_flight.Increment();
        if (m_counter.IsAtEnd())
            Release();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const auto draw = [&](int anime, int dx, int dy, int scale) {
            m_anime->DrawScaled(target, m_anime->GetPatternIndex(anime, 0), float(x + m_nX + dx), float(y + m_nY + dy),
                                scale, scale, DrawMode::AlphaAdd, m_counter.GetValue());
        };
        draw(kRingAnime, 0, 0, m_flight.Interpolate(384, 640));
        for (const Spark& spark : m_sparks)
            draw(kSparkAnime, m_flight.Interpolate(spark.from.x, spark.to.x),
                 m_flight.Interpolate(spark.from.y, spark.to.y), spark.scale);
    }

private:
    struct Spark
    {
        Point from;
        Point to;
        int scale;
    };

    void AddSpark(double angle, int spread)
    {
        // A spread of 0 puts each start on the point itself. The end is measured from the start,
        // so the way is 60 to 160 long whatever the scatter.
        const Point from{g_randomEngine.Between(-spread, spread), g_randomEngine.Between(-spread, spread)};
        const int way = g_randomEngine.Between(60, 160);
        const Point to{from.x + RoundHalfAway(way * std::cos(angle)), from.y + RoundHalfAway(way * std::sin(angle))};
        m_sparks.push_back({from, to, g_randomEngine.Between(128, 320)});
    }

    std::vector<Spark> m_sparks;
    CCounter m_flight;
};

void CreateBurst(CObject* parent, int x, int y, int priority, int count, int spread)
{
    // Draw uses the sprite without a test, so no burst may be made without it.
    if (!g_systemSprites[SystemSprite::Effect])
        return;
    // The limit is applied before the angles are worked out, so 2000 becomes 500 sparks that still
    // fill the whole circle.
    auto burst = std::make_unique<CEffectBurst>(x, y, priority, std::min(count, kMostSparks), spread);
    parent ? RegisterChildObject(*parent, std::move(burst)) : RegisterObject(std::move(burst));
}

} // namespace

void CreateEffectObjects(CObject* parent, int x, int y, int priority, int count)
{
    CreateBurst(parent, x, y, priority, count, 0);
}

void CreateEffectObjectsRandom(CObject* parent, int x, int y, int priority, int count)
{
    CreateBurst(parent, x, y, priority, count, kSpread);
}
