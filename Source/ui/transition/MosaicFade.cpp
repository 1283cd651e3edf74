#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "ui/ObjectManager.h"
#include "ui/ScenePicture.h"
#include "ui/transition/FadeStyle.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float kLargestBlock = 64;

// The image in blocks: `part` 0 leaves it plain, 1 is the coarsest.
std::shared_ptr<CSurface> MakeMosaic(CSurface& picture, float part)
{
    CPicturePool& pool = g_objectManager->GetPicturePool();
    const RectF screen = GetScreenRect();
    auto mosaic = pool.Take(int(screen.right), int(screen.bottom));
    // Each step up is felt as equally much coarser.
    const int block = RoundHalfAway(std::pow(kLargestBlock, part));
    if (mosaic && block > 1)
        DrawMosaic(pool, picture, *mosaic, screen, block);
    else if (mosaic)
        picture.BltAll(*mosaic, 0, 0);
    return mosaic;
}

class CMosaicFade : public CFadeTransition
{
public:
    using CFadeTransition::CFadeTransition;

    // The blocks are at their largest before the image is gone.
    void Compose(CSurface& target, CSurface& scene) override
    {
        if (const auto mosaic = MakeMosaic(scene, std::min((1 - GetShown()) * 1.5f, 1.0f)))
            DrawFaded(target, *mosaic, std::min(GetShown() * 1.5f, 1.0f), GetScreenRect());
    }
};

class CMosaicCrossFade : public CTransition
{
public:
    CMosaicCrossFade(int duration, bool isSkippable) : CTransition(Kind::CrossFade, 0, duration, isSkippable) {}

    // The old image breaks into blocks, these change, and the new one comes out of them.
    void Compose(CSurface& target, CSurface& scene) override
    {
        const float shown = GetShown();
        const float part = 1 - std::abs(2 * shown - 1);
        const float changed = std::clamp((shown - 0.3f) / 0.4f, 0.0f, 1.0f);
        const auto next = MakeMosaic(scene, part);
        const auto old = MakeMosaic(GetOldPicture(), part);
        if (!next || !old)
            return;
        next->BltAll(target, 0, 0);
        old->BltAll(target, 0, 0, DrawMode::Alpha, ToStrength(1 - changed));
    }
};

} // namespace

void StartMosaicFade(int type, int duration, bool isSkippable)
{
    StartTransition<CMosaicFade>(type, duration, isSkippable);
}

void StartMosaicCrossFade(int duration, bool isSkippable)
{
    StartTransition<CMosaicCrossFade>(duration, isSkippable);
}
