/*
 * Turns a filter's kind and three values into the mode and parameter of a single draw, and makes
 * filtered copies of pictures with them. The low 16 bits of the kind pick a table row, which holds
 * a mode and a function that works out the parameter. Mirror bits join the mode separately, and
 * blur is a second pass onto a larger surface.
 */
#include "adv/scene/PictureFilter.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/SurfaceManager.h"
#include "ui/Units.h"

#include <algorithm>
#include <cstddef>

namespace
{

int Share(const PictureFilter& filter)
{
    return FromPercent(filter.value1);
}

int SepiaColor(const PictureFilter& filter)
{
    // A value1 of 50 gives 127, 120 and 100. The product is taken in 64 bits, so a large value
    // from a script can't overflow it.
    const auto part = [&](int full) { return static_cast<int>(std::int64_t{filter.value1} * full / 100); };
    return PackColor(part(255), part(240), part(200));
}

int OwnColor(const PictureFilter& filter)
{
    return PackColor(filter.value1, filter.value2, filter.value3);
}

// Gives a constant the signature of the other functions, so that it fits into the table.
template <int Value>
int Fixed(const PictureFilter&)
{
    return Value;
}

struct Effect
{
    std::uint32_t mode;
    int (*param)(const PictureFilter&);
};

// By FilterKind.
constexpr Effect kEffects[] = {
    {DrawMode::Normal, Fixed<256>},     {DrawMode::Dark, Share},
    {DrawMode::Light, Share},           {DrawMode::Sepia, SepiaColor},
    {DrawMode::Gray, Fixed<256>},       {DrawMode::Sepia, Fixed<0xFF0000>},
    {DrawMode::Sepia, Fixed<0x00FF00>}, {DrawMode::Sepia, Fixed<0x0000FF>},
    {DrawMode::Sepia, OwnColor},        {DrawMode::Tint, OwnColor},
    {DrawMode::AddColor, OwnColor},     {DrawMode::Negative, Fixed<256>},
};

const Effect& FindEffect(int kind)
{
    // The flags above the low 16 bits must go before the lookup. A kind beyond the table is drawn
    // like None.
    const std::size_t row = kind & FilterKind::Mask;
    return kEffects[row < std::size(kEffects) ? row : 0];
}

} // namespace

int PictureFilter::GetBlurX() const
{
    return IsBlurred() ? std::clamp(value1, 0, 255) : 0;
}

int PictureFilter::GetBlurY() const
{
    return IsBlurred() ? std::clamp(value2, 0, 255) : 0;
}

std::uint32_t PictureFilter::GetDrawMode() const
{
    return FindEffect(kind).mode | (kind & FilterKind::MirrorX ? DrawMode::MirrorX : 0) |
           (kind & FilterKind::MirrorY ? DrawMode::MirrorY : 0);
}

int PictureFilter::GetDrawParam() const
{
    return FindEffect(kind).param(*this);
}

std::shared_ptr<CSurface> FilterPicture(CSurface& picture, const PictureFilter& filter)
{
    const int width = picture.GetWidth();
    const int height = picture.GetHeight();
    const auto colored = CreateSurfaceShared(width, height, SurfaceType::Texture);
    if (!colored)
        return nullptr;
    picture.BltAll(*colored, 0, 0, filter.GetDrawMode(), filter.GetDrawParam());
    if (!filter.IsBlurred())
        return colored;

    const int x = filter.GetBlurX();
    const int y = filter.GetBlurY();
    // The blur spreads to both sides, hence twice its reach: a picture 100 wide with a blur of 10
    // gets 120.
    const auto blurred = CreateSurfaceShared(width + 2 * x, height + 2 * y, SurfaceType::Texture);
    if (blurred)
        colored->DrawBlurAll(*blurred, x, y, x, y);
    return blurred;
}
