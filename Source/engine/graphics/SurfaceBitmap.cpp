/*
 * Turns pictures and masks into the 32-bit pixels of a surface and writes those pixels out again.
 * Load streams a JPEG row by row into the locked surface; failing that, it decodes a bitmap, which
 * passes through CreateFromBitmap to CopyBitmapRect. There a full-size surface gets its rows from
 * ConvertRow, and a half-size one takes each pixel from MeanOfFour. Pictures without alpha end in
 * WithBlackClear, so a pixel of value 0 is the transparent one. Pixels are touched only under a
 * SurfaceLock, after they have been created or waited for where a method needs that.
 */
#include "engine/graphics/Surface.h"

#include "base/Sjis.h"
#include "engine/graphics/Bitmap.h"
#include "engine/graphics/kernels/Block.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>

// How surfaces get their pixels from files and give them back: pictures, alpha masks, screenshots.

namespace
{

// Serves as a mask too: with ~ it strips the alpha, without it it keeps nothing else.
constexpr std::uint32_t kOpaque = 0xFF000000;

// Depths without an alpha know one transparent colour: black.
std::uint32_t WithBlackClear(std::uint32_t color)
{
    return color ? color | kOpaque : 0;
}

// Spreads 5 red, 6 green and 5 blue bits over three bytes. The low bits stay 0, so the word 0xFFFF
// becomes 0xF8FCF8.
std::uint32_t FromWord(unsigned word)
{
    return (word >> 11) << 19 | (word >> 5 & 63) << 10 | (word & 31) << 3;
}

// Low byte first, put together from single bytes, so the row needs no alignment.
unsigned WordAt(const std::uint8_t* row, int x)
{
    return row[x * 2] | row[x * 2 + 1] << 8;
}

// The colour with alpha 0, as WithBlackClear needs it to recognise black. Callers handle 32 bits
// themselves, since the default case steps three bytes a pixel.
std::uint32_t ColorAt(const BitmapInfo& info, const std::uint8_t* row, int x)
{
    switch (info.bitCount)
    {
    case 8:
        // The top byte of a palette entry is dropped, or a black entry with something in it would
        // not count as black.
        return info.palette[row[x]] & ~kOpaque;
    case 16:
        return FromWord(WordAt(row, x));
    default:
        return row[x * 3] | row[x * 3 + 1] << 8 | row[x * 3 + 2] << 16;
    }
}

// `count` must be at least 1: the branch for 24 bits writes the last pixel without asking. Pixels
// of 32 bits are copied with their alpha, black ones included.
void ConvertRow(const BitmapInfo& info, const std::uint8_t* row, int first, int count, std::uint32_t* target)
{
    if (info.bitCount == 32)
        std::memcpy(target, row + std::size_t(first) * 4, std::size_t(count) * 4);
    else if (info.bitCount == 24)
    {
        // Black stays opaque where the surface was. Most pictures come this way, so three bytes are read as
        // four, but for the last ones.
        const std::uint8_t* bytes = row + std::size_t(first) * 3;
        // The old alpha joins the colour before the test for 0. Black over 0x80123456 gives
        // 0x80000000 and so becomes 0xFF000000; over a pixel of alpha 0 it stays 0, as on a newly
        // created surface.
        const auto put = [&target](int i, std::uint32_t color) {
            target[i] = WithBlackClear((color & ~kOpaque) | (target[i] & kOpaque));
        };
        for (int i = 0; i < count - 1; ++i, bytes += 3)
        {
            std::uint32_t color;
            // The fourth byte already belongs to the next pixel; put masks it away.
            std::memcpy(&color, bytes, sizeof color);
            put(i, color);
        }
        // Reading four bytes here could run past the end of the bitmap, so the last pixel is put
        // together from its own three.
        put(count - 1, ColorAt(info, row, first + count - 1));
    }
    else
        for (int i = 0; i < count; ++i)
            target[i] = WithBlackClear(ColorAt(info, row, first + i));
}

// The mean of four pixels. With an alpha, each counts as much as it is opaque; words of 16 bits are averaged
// byte by byte.
std::uint32_t MeanOfFour(const BitmapInfo& info, const std::uint8_t* upper, const std::uint8_t* lower, int left,
                         int right)
{
    if (info.bitCount == 16)
    {
        unsigned low = 0, high = 0;
        for (const unsigned word :
             {WordAt(upper, left), WordAt(upper, right), WordAt(lower, left), WordAt(lower, right)})
        {
            low += word & 0xFF;
            high += word >> 8;
        }
        // Four bytes add up to 1020 at most, so a quarter of the low sum never spills into the
        // high byte.
        return WithBlackClear(FromWord(low / 4 | high / 4 << 8));
    }

    // Three colour sums, lowest byte first, then the alpha. The largest weighted sum is 4 * 255 *
    // 255 = 260100.
    std::array<unsigned, 4> sums{};
    for (const std::uint8_t* row : {upper, lower})
        for (const int x : {left, right})
        {
            std::uint32_t pixel;
            if (info.bitCount == 32)
                std::memcpy(&pixel, row + std::size_t(x) * 4, 4);
            else
                pixel = ColorAt(info, row, x) | kOpaque;
            const unsigned alpha = pixel >> 24;
            for (int channel = 0; channel < 3; ++channel)
                sums[channel] += (pixel >> channel * 8 & 0xFF) * (info.bitCount == 32 ? alpha : 1);
            sums[3] += alpha;
        }
    // The test for black comes after the rounding: three black pixels and one 0x030303 average to
    // 0 and turn transparent.
    if (info.bitCount != 32)
        return WithBlackClear(sums[0] / 4 | sums[1] / 4 << 8 | sums[2] / 4 << 16);
    const std::uint32_t alpha = sums[3] / 4;
    // 1024 is four pixels times 256 for the weight, a shade more than the highest alpha: four
    // opaque white pixels give 260100 / 1024 = 254 a channel.
    return alpha ? sums[0] / 1024 | sums[1] / 1024 << 8 | sums[2] / 1024 << 16 | alpha << 24 : 0;
}

// Most backgrounds are such pictures. Half-size surfaces need two rows at once, so a bitmap is made for them.
bool LoadJpeg(CSurface& surface, CFile& file, std::uint32_t type)
{
    // Declared outside the callbacks so that one lock spans all rows. It ends on return, before
    // Load goes on to its bitmap or releases the surface.
    std::optional<SurfaceLock> lock;
    const auto create = [&](int width, int height) {
        // The pixels must exist before they can be locked. A half-size surface or a failed lock
        // answers false, which leaves the picture to the bitmap path in Load.
        return surface.Create(width, height, type) && !surface.IsHalf() && lock.emplace(surface);
    };
    const auto takeRow = [&surface](int y, std::span<const std::uint32_t> row) {
        std::ranges::transform(row, surface.GetRow(y),
                               [](std::uint32_t color) { return WithBlackClear(color & ~kOpaque); });
    };
    return ReadJpegRows(file, create, takeRow);
}

} // namespace

bool CSurface::Load(const CPack* pack, const std::string& name, std::uint32_t type)
{
    ReleaseOld();
    CFile file;
    if (!file.OpenFromPack(pack, name))
        return false;
    if (!LoadJpeg(*this, file, type))
    {
        // The JPEG attempt has already read from the file, and the bitmap decoder needs it from
        // the start.
        file.Rewind();
        CBitmap bitmap;
        if (!bitmap.LoadFromStream(file) || !CreateFromBitmap(bitmap.Info(), bitmap.Bits(), type))
        {
            Release(); // a damaged JPEG leaves some of its rows
            return false;
        }
    }
    m_strName = sjis::ToLower(name);
    return true;
}

bool CSurface::LoadFile(const std::string& path, std::uint32_t type)
{
    return Load(nullptr, path, type);
}

bool CSurface::LoadResource(int id, std::uint32_t type)
{
    ReleaseOld();
    CBitmap bitmap;
    return bitmap.LoadFromResource(id) && CreateFromBitmap(bitmap.Info(), bitmap.Bits(), type);
}

// A surface that is being loaded keeps what it has until the new pixels are there.
void CSurface::ReleaseOld()
{
    // Neither holds while the loader is running Load on this surface; Create then replaces the
    // pixels.
    if (IsLoaded() || HasLoadFailed())
        Release();
}

bool CSurface::CreateFromBitmap(const BitmapInfo& info, const std::uint8_t* bits, std::uint32_t type)
{
    ReleaseOld();
    if (!Create(info.width, info.height, type))
        return false;
    // Create has left every pixel 0, so black of 24 bits comes out transparent here, while
    // CopyBitmap onto an opaque picture keeps it opaque.
    CopyBitmap(info, bits, 0, 0);
    return true;
}

void CSurface::CopyBitmap(const BitmapInfo& info, const std::uint8_t* bits, int x, int y)
{
    CopyBitmapRect(info, bits, x, y, {0, 0, info.width, info.height});
}

void CSurface::CopyBitmapRect(const BitmapInfo& info, const std::uint8_t* bits, int x, int y, const Rect& source)
{
    static constexpr int depths[] = {8, 16, 24, 32};
    // Only the part of the source inside the bitmap is read. Other depths and empty areas leave
    // the surface as it is.
    const Rect area = source.Intersected({0, 0, info.width, info.height});
    if (std::find(std::begin(depths), std::end(depths), info.bitCount) == std::end(depths) || area.IsEmpty())
        return;
    const SurfaceLock lock(*this);
    if (!lock)
        return;

    // What was cut off at the left and top moves the target along: a source starting at -10 and
    // placed at x = 5 begins at 15.
    x += area.left - source.left;
    y += area.top - source.top;
    // Bitmap rows are stored bottom up: with a height of 100, row 0 starts 99 pitches into the
    // bits.
    const auto row = [&](int index) { return bits + (info.height - 1 - index) * info.Pitch(); };
    if (!m_bHalf)
    {
        // Both runs are cut to the surface and the bitmap. The clip rectangle plays no part in
        // copying.
        Run across{x, area.left, area.Width(), 1};
        Run down{y, area.top, area.Height(), 1};
        across.Limit(m_nWidth, info.width);
        down.Limit(m_nHeight, info.height);
        if (across.count > 0)
            for (int i = 0; i < down.count; ++i)
                ConvertRow(info, row(down.source + i), across.source, across.count,
                           GetRow(down.target + i) + across.target);
        return;
    }

    // Each stored pixel shows four of the picture; at its edge the last ones count twice.
    for (int top = area.top; top < area.bottom; top += 2)
    {
        // Positions are full-size: with y = 10 and area.top = 4, picture row 8 lands in stored row
        // (10 + 4) / 2 = 7.
        const int targetY = (y + top - area.top) / 2;
        if (targetY < 0 || targetY >= m_nHeight)
            continue;
        const std::uint8_t* upper = row(top);
        // The limit is the bitmap's edge, not the area's, so an area of odd height also averages
        // in the row just below it.
        const std::uint8_t* lower = row(std::min(top + 1, info.height - 1));
        for (int left = area.left, targetX = x / 2; left < area.right && targetX < m_nWidth; left += 2, ++targetX)
            if (targetX >= 0)
                GetRow(targetY)[targetX] = MeanOfFour(info, upper, lower, left, std::min(left + 1, info.width - 1));
    }
}

bool CSurface::SaveBmp(const std::string& path)
{
    Prepare();
    CBitmap bitmap;
    if (!bitmap.Create(m_nWidth, m_nHeight, 24))
        return false;
    {
        // The block ends the lock before the file is written.
        const SurfaceLock lock(*this, LockFor::Reading);
        if (!lock)
        {
            TraceDetail("【CSurface::SaveBmp】Lock失敗");
            return false;
        }
        for (int y = 0; y < m_nHeight; ++y)
        {
            const std::uint32_t* pixels = GetRow(y);
            std::uint8_t* bytes = bitmap.Row(y);
            // Lowest byte first gives blue, green, red, the order of a 24-bit bitmap.
            for (int x = 0; x < m_nWidth; ++x)
                for (int channel = 0; channel < 3; ++channel)
                    *bytes++ = static_cast<std::uint8_t>(pixels[x] >> channel * 8);
        }
    }
    m_strName = sjis::ToLower(path);
    return bitmap.SaveBmp(path);
}

bool CSurface::CreateAlphaChannel(const CPack* pack, const std::string& name, bool mirrorX, bool mirrorY, bool invert)
{
    CFile file;
    if (!file.OpenFromPack(pack, name))
        return false;
    const std::uint32_t width = file.ReadDword();
    const std::uint32_t height = file.ReadDword();
    // Multiplied in 64 bits: 65536 by 65536 would wrap to 0 in 32 and pass the test.
    if (std::uint64_t{width} * height > file.GetRemaining())
        return false;
    const std::vector<std::uint8_t> alphas = file.ReadArray<std::uint8_t>(width * height);

    Prepare();
    const SurfaceLock lock(*this);
    if (!lock)
    {
        TraceDetail("【CSurface::CreateAlphaChannel】Lock失敗");
        return false;
    }
    // Mask and surface are laid corner to corner; pixels beyond the smaller of the two keep their
    // alpha.
    const std::uint32_t rows = std::min<std::uint32_t>(height, m_nHeight);
    const std::uint32_t columns = std::min<std::uint32_t>(width, m_nWidth);
    for (std::uint32_t y = 0; y < rows; ++y)
    {
        std::uint32_t* pixels = GetRow(y);
        // Mirroring counts from the mask's own edge: of a mask 100 high, a surface 60 high gets
        // rows 99 down to 40.
        const std::uint8_t* row = alphas.data() + std::size_t(mirrorY ? height - 1 - y : y) * width;
        for (std::uint32_t x = 0; x < columns; ++x)
        {
            const std::uint32_t alpha = row[mirrorX ? width - 1 - x : x];
            pixels[x] = (pixels[x] & ~kOpaque) | (invert ? 255 - alpha : alpha) << 24;
        }
    }
    return true;
}

bool CSurface::MergeAlphaChannel(CSurface& mask, CSurface& target, float x, float y, const RectF& source,
                                 std::uint32_t mirror)
{
    // Sizes are known only after loading, so all three surfaces are waited for before they are
    // compared.
    Prepare();
    target.Prepare();
    mask.Prepare();
    if (target.GetStoredSize() != GetStoredSize())
        return false;

    const SurfaceLock targetLock(target);
    const SurfaceLock maskLock(mask, LockFor::Reading);
    const SurfaceLock lock(*this, LockFor::Reading);
    if (!lock || !targetLock || !maskLock)
    {
        TraceDetail("【CSurface::MergeAlphaChannel】Lock失敗");
        return false;
    }
    // Takes over this surface's alpha and leaves the target's colours, whatever the clip
    // rectangle. When the target is this surface, there is nothing to copy.
    for (int row = 0; row < m_nHeight && &target != this; ++row)
        std::transform(GetRow(row), GetRow(row) + m_nWidth, target.GetRow(row), target.GetRow(row),
                       [](std::uint32_t own, std::uint32_t other) { return (other & ~kOpaque) | (own & kOpaque); });

    // Unlike the copy above, the mask is held to the target's clip rectangle.
    const auto [across, down, pattern] =
        PlaceBlock(source, x, y, mirror, mask.GetStoredSize(), target.GetClipRect(), target.GetStoredSize());
    for (int i = 0; i < down.count; ++i)
    {
        const std::uint32_t* from = mask.GetRow(down.source + i * down.step) + across.source;
        std::uint32_t* to = target.GetRow(down.target + i) + across.target;
        // The mask's alpha replaces the target's and is not mixed with it: 0x40 over 0xFF leaves
        // 0x40. The step applies to the mask alone; the target advances pixel by pixel.
        for (int j = 0; j < across.count; ++j)
            if (const std::uint32_t alpha = from[j * across.step] & kOpaque)
                to[j] = (to[j] & ~kOpaque) | alpha;
    }
    return true;
}
