/*
 * Keeps a sprite's tables of images, patterns and animations, and answers which pattern shows at a
 * time or angle, what it covers and what a point hits. Time leads to a frame, the frame to a
 * pattern, the pattern to its chips, and a chip to an image entry. Images are counted under
 * m_surfaceLock; a queued load stays unfinished until FinishImage completes it and sets m_lpReady.
 * The same tables can be filled at run time with the Add operations.
 */
#include "engine/graphics/sprite/Anime.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/thread/LoadsBesideGame.h"

#include <algorithm>

namespace
{

// Truncates towards zero.
int Scaled(int value, int scale)
{
    // For -3 at scale 128 this gives -1, where ScaledDown gives -2. The two differ for negative
    // values that do not divide evenly.
    return static_cast<int>(std::int64_t{value} * scale / 256);
}

// Rounds down.
int ScaledDown(int value, int scale)
{
    return static_cast<int>(std::int64_t{value} * scale >> 8);
}

template <class T>
const T& EntryOrEmpty(const std::vector<T>& table, int index)
{
    // Static, because the caller gets a reference that must outlive this call.
    static const T empty{};
    return index >= 0 && index < static_cast<int>(table.size()) ? table[index] : empty;
}

} // namespace

void CAnime::Clear()
{
    const std::lock_guard guard(m_surfaceLock);
    m_surfaces.clear();
    m_patterns.clear();
    m_sequences.clear();
}

const ANIMEPATTERN& CAnime::Pattern(int pattern) const
{
    return EntryOrEmpty(m_patterns, pattern);
}

const ANIMESEQUENCE& CAnime::Sequence(int anime) const
{
    return EntryOrEmpty(m_sequences, anime);
}

const std::string& CAnime::GetSurfaceName(int entry) const
{
    return EntryOrEmpty(m_surfaces, entry).m_strName;
}

template <class Function>
void CAnime::ForEachPattern(int pattern, Function function)
{
    // A negative number means all patterns; one past the end calls nothing.
    if (pattern < 0)
        std::ranges::for_each(m_patterns, function);
    else if (HasPattern(pattern))
        function(m_patterns[pattern]);
}

// Images. The private operations expect the lock to be held.

void CAnime::ANIMESURFACE::Unload()
{
    m_lpSurface.reset();
    m_lpSurface2.reset();
    m_nUseCount = 0;
    m_lpReady = nullptr;
}

CAnime::ANIMESURFACE* CAnime::FindImage(int entry)
{
    return entry >= 0 && entry < GetSurfaceCount() ? &m_surfaces[entry] : nullptr;
}

bool CAnime::LoadImage(ANIMESURFACE& image, bool fresh, bool queued)
{
    // An image without a name has no file to load from. EnsureSurface takes such an image straight
    // to FinishImage.
    if (image.m_strName.empty())
        return false;
    // The first user fetches the image and later ones just raise the count, so `fresh` has no
    // effect on an image already in use.
    if (image.m_nUseCount == 0)
    {
        image.m_lpSurface = fresh ? m_lpSurfaceManager->Load(m_lpPack, image.m_strName, m_nSurfaceType, queued)
                                  : m_lpSurfaceManager->GetSurface(m_lpPack, image.m_strName, m_nSurfaceType, queued);
        image.m_bFailed = !image.m_lpSurface;
        // A failed load is not counted, so it needs no release.
        if (image.m_bFailed)
            return false;
    }
    ++image.m_nUseCount;
    // A queued load stops here with m_lpReady still null. That pointer belongs to the main thread,
    // which sets it when it finishes the image.
    return queued || FinishImage(image);
}

// Waits for a load in the background, and tries once more when that has failed or takes too long.
bool CAnime::FinishImage(ANIMESURFACE& image)
{
    if (image.m_strName.empty())
        image.m_lpSurface->Prepare();
    else if (!FinishLoadSoon(*image.m_lpSurface))
        image.m_lpSurface = m_lpSurfaceManager->Load(m_lpPack, image.m_strName, m_nSurfaceType);
    if (image.m_lpSurface && image.m_lpSurface->GetLoadState() == LoadState::Failed)
    {
        image.m_lpSurface.reset();
        if (!image.m_strName.empty())
            image.m_lpSurface = m_lpSurfaceManager->GetSurface(m_lpPack, image.m_strName, m_nSurfaceType);
    }
    image.m_bFailed = !image.m_lpSurface;
    if (image.m_bFailed)
    {
        image.m_nUseCount = 0;
        return false;
    }
    // Splitting replaces m_lpSurface, so it must come before m_lpReady is taken from it.
    if (m_bSplit)
        SplitImage(image);
    image.m_lpReady = image.m_lpSurface.get();
    return true;
}

bool CAnime::LoadSurface(int entry, bool fresh, bool queued)
{
    const std::lock_guard guard(m_surfaceLock);
    ANIMESURFACE* image = FindImage(entry);
    return image && LoadImage(*image, fresh, queued);
}

void CAnime::ReleaseSurface(int entry)
{
    const std::lock_guard guard(m_surfaceLock);
    ANIMESURFACE* image = FindImage(entry);
    // The last release drops the image; one release too many is ignored.
    if (image && image->m_nUseCount > 0 && --image->m_nUseCount == 0)
        image->Unload();
}

bool CAnime::LoadPatternSurfaces(int pattern, bool fresh, bool queued)
{
    bool loaded = true;
    ForEachPattern(pattern, [&](const ANIMEPATTERN& each) {
        for (const ANIMECHIP& chip : each.m_chips)
            loaded &= LoadSurface(chip.m_nSurface, fresh, queued);
    });
    return loaded;
}

void CAnime::ReleasePatternSurfaces(int pattern)
{
    ForEachPattern(pattern, [&](const ANIMEPATTERN& each) {
        for (const ANIMECHIP& chip : each.m_chips)
            ReleaseSurface(chip.m_nSurface);
    });
}

void CAnime::ReleaseAllSurfaces()
{
    const std::lock_guard guard(m_surfaceLock);
    for (ANIMESURFACE& image : m_surfaces)
        image.Unload();
}

CSurface* CAnime::EnsureSurface(int entry)
{
    ANIMESURFACE* image = FindImage(entry);
    // Read without the lock, as this pointer is written on the main thread alone.
    if (!image || image->m_lpReady)
        return image ? image->m_lpReady : nullptr;
    const std::lock_guard guard(m_surfaceLock);
    // A surface that is already there, perhaps queued, is finished without another count.
    // Otherwise LoadImage adds one use, which keeps the image until a release takes it back. An
    // image that failed is tried again with the next call.
    if (image->m_lpSurface)
        FinishImage(*image);
    else
        LoadImage(*image, false, false);
    return image->m_lpReady;
}

std::shared_ptr<CSurface> CAnime::FindSurface(int entry) const
{
    const std::lock_guard guard(m_surfaceLock);
    return entry >= 0 && entry < GetSurfaceCount() ? m_surfaces[entry].m_lpSurface : nullptr;
}

bool CAnime::HasSurfaceFailed(int entry) const
{
    const std::lock_guard guard(m_surfaceLock);
    return entry >= 0 && entry < GetSurfaceCount() && m_surfaces[entry].m_bFailed;
}

void CAnime::SplitCheckerboard()
{
    const std::lock_guard guard(m_surfaceLock);
    // Images that load later are split as well, since FinishImage looks at this flag.
    m_bSplit = true;
    for (ANIMESURFACE& image : m_surfaces)
    {
        if (image.m_lpSurface)
            FinishImage(image);
    }
}

// Both halves get pixels of their own: the picture in the cache belongs to others too.
void CAnime::SplitImage(ANIMESURFACE& image)
{
    // FinishImage can run several times for one image, and a second half shows that the split is
    // done. An image without a name cannot be read twice, so it stays whole.
    if (image.m_lpSurface2 || image.m_strName.empty())
        return;
    const auto loadHalf = [&](int field) -> std::shared_ptr<CSurface> {
        const std::shared_ptr<CSurface> half = m_lpSurfaceManager->Load(m_lpPack, image.m_strName, m_nSurfaceType);
        if (!half || !half->Lock())
            return nullptr;
        for (int y = 0; y < half->GetPhysicalHeight(); ++y)
        {
            std::uint32_t* row = half->GetBits() + std::ptrdiff_t{y} * half->GetPitch();
            // Clears alpha on every second pixel and shifts the start by one from row to row.
            // Field 0 clears x = 0, 2, 4 in row 0 and x = 1, 3, 5 in row 1, which keeps the pixels
            // where x + y is odd; field 1 keeps the others.
            for (int x = (y + field) & 1; x < half->GetPhysicalWidth(); x += 2)
                row[x] &= 0x00FFFFFF;
        }
        half->Unlock();
        return half;
    };
    const std::shared_ptr<CSurface> odd = loadHalf(0);
    const std::shared_ptr<CSurface> even = loadHalf(1);
    // Nothing is replaced unless both halves are there, so a failure leaves the whole picture in
    // use.
    if (!odd || !even)
        return;
    image.m_lpSurface = odd;
    image.m_lpSurface2 = even;
}

void CAnime::SetDefaultChipBlend(int pattern)
{
    ForEachPattern(pattern, [](ANIMEPATTERN& each) {
        for (ANIMECHIP& chip : each.m_chips)
        {
            if (chip.m_nMode != 0)
                continue;
            chip.m_nMode = DrawMode::Alpha;
            chip.m_nParam = 256;
        }
    });
}

// Timing

int CAnime::GetAnimeLength(int anime) const
{
    int length = 0;
    // Durations 2, 0 and 4 make 3 + 1 + 5 = 9 ticks.
    for (const ANIMEFRAME& frame : Sequence(anime).m_frames)
        length += frame.m_nDuration + 1;
    return length;
}

int CAnime::GetFrameIndex(int anime, int time) const
{
    const std::vector<ANIMEFRAME>& frames = Sequence(anime).m_frames;
    int index = 0;
    // Takes whole frames off the time until the rest falls inside one. With durations 2, 0 and 4,
    // time 3 leaves 0 in frame 1, and time 4 leaves 0 in frame 2. The last frame also takes any
    // time past the end; without frames the answer is 0.
    while (index + 1 < static_cast<int>(frames.size()) && time > frames[index].m_nDuration)
        time -= frames[index++].m_nDuration + 1;
    return index;
}

int CAnime::GetPattern(int& time, int anime, int step, int layer, bool loop) const
{
    const int length = GetAnimeLength(anime);
    // Leaves the caller's time alone, and keeps the modulo below from dividing by zero.
    if (length <= 0)
        return -1;
    // The time moves first, so the answer belongs to the new tick. With a length of 9, time 8 and
    // step 1 give 0 in a loop and 8 without one.
    time = loop ? (time + step) % length : std::min(time + step, length - 1);
    return GetPatternIndex(anime, GetFrameIndex(anime, time), layer);
}

bool CAnime::IsLastTick(int time, int anime) const
{
    // True for one tick of each round in a loop; without a loop it stays true once GetPattern has
    // stopped the time there.
    return time == GetAnimeLength(anime) - 1;
}

int CAnime::GetPatternIndex(int anime, int frame, int layer) const
{
    const std::vector<int>& layers = EntryOrEmpty(Sequence(anime).m_frames, frame).m_layers;
    return layer >= 0 && layer < static_cast<int>(layers.size()) ? layers[layer] : -1;
}

int CAnime::GetPatternByAngle(std::uint32_t& flags, int degrees, int anime, int frame, int layer) const
{
    static constexpr int kDirections[] = {1, 2, 4, 8, 16, 24, 40};
    const ANIMESEQUENCE& sequence = Sequence(anime);
    const int first = GetPatternIndex(anime, frame, layer);
    // Without directions, or with a mode outside the table, the frame's own pattern serves all
    // angles.
    if (first < 0 || sequence.m_nDirMode < 0 || sequence.m_nDirMode >= static_cast<int>(std::size(kDirections)))
        return first;

    // Whole degrees for each direction, which stands in the middle of its share.
    const int count = kDirections[sequence.m_nDirMode];
    const int share = 360 / count;
    // The remainder keeps the sign of the angle, so -90 becomes 270 here.
    int angle = degrees % 360 + (degrees % 360 < 0 ? 360 : 0);
    // Half a share is added so that a direction reaches to both sides of its angle: with 8
    // directions, 338 to 359 and 0 to 22 degrees are direction 0. One or two directions are not
    // centred; with two, 0 to 179 is the first.
    if (share < 180)
        angle = (angle + share / 2) % 360;
    // Sixteen directions have 22 whole degrees each, 352 in all. The last angles would give
    // direction 16, which the modulo turns into 0: 345 degrees becomes 356, and 356 / 22 is 16.
    const int direction = angle / share % count;

    switch (sequence.m_nMirrorMode)
    {
    case 0:
        return first + direction;
    case 2:
        // Stores one quadrant, patterns 0 to count / 4. With 8 directions, 1 and 2 are stored; 3
        // and 4 use patterns 1 and 0 with MirrorY; 5 and 6 use 1 and 2 with both bits; 7 uses 1
        // with MirrorX. Direction 0, and counts below 4, go on to the left-right case.
        if (count >= 4 && direction > 0)
        {
            switch ((direction - 1) / (count / 4))
            {
            case 0:
                return first + direction;
            case 1:
                flags |= DrawMode::MirrorY;
                return first + count / 2 - direction;
            case 2:
                flags |= DrawMode::MirrorX | DrawMode::MirrorY;
                return first + direction - count / 2;
            default:
                flags |= DrawMode::MirrorX;
                return first + count - direction;
            }
        }
        [[fallthrough]];
    case 1:
        // With 8 directions, 0 to 4 are stored, and 5, 6 and 7 show patterns 3, 2 and 1 with
        // MirrorX. With two, the second is the first one mirrored. Bits are only added to `flags`,
        // so the caller starts with a clean value.
        if (direction <= (count == 2 ? 0 : count / 2))
            return first + direction;
        flags |= DrawMode::MirrorX;
        return first + (count == 2 ? 0 : count - direction);
    default:
        return -1;
    }
}

// Geometry

Rect CAnime::GetDestRect(int pattern, int x, int y, int scaleX, int scaleY) const
{
    if (!HasPattern(pattern))
    {
        Trace("【CAnime::GetDestRect】%s に存在しないページ(%d)を参照しようとしました", m_strFileName.c_str(), pattern);
        return {};
    }
    const Rect& bound = m_patterns[pattern].m_rcBound;
    return {x + Scaled(bound.left, scaleX), y + Scaled(bound.top, scaleY), x + Scaled(bound.right, scaleX),
            y + Scaled(bound.bottom, scaleY)};
}

bool CAnime::IsInside(int pattern, int px, int py, int x, int y, int scaleX, int scaleY) const
{
    // HasPattern comes first so that a missing pattern answers false without the trace message of
    // GetDestRect.
    return HasPattern(pattern) && GetDestRect(pattern, x, y, scaleX, scaleY).Contains(px, py);
}

bool CAnime::GetChipRect(Rect& rect, int pattern, int chip, std::uint32_t flags, int scaleX, int scaleY) const
{
    const std::vector<ANIMECHIP>& chips = Pattern(pattern).m_chips;
    if (chip < 0 || chip >= static_cast<int>(chips.size()))
        return false;
    const Rect& dest = chips[chip].m_rcDest;
    rect = {ScaledDown(dest.left, scaleX), ScaledDown(dest.top, scaleY), ScaledDown(dest.right, scaleX),
            ScaledDown(dest.bottom, scaleY)};
    // Mirroring swaps the two sides as well as their signs, so left stays below right: 2 to 10
    // becomes -10 to -2.
    if (flags & DrawMode::MirrorX)
        rect = {-rect.right, rect.top, -rect.left, rect.bottom};
    if (flags & DrawMode::MirrorY)
        rect = {rect.left, -rect.bottom, rect.right, -rect.top};
    return true;
}

bool CAnime::HitTestPixel(int pattern, int px, int py, int x, int y) const
{
    const std::lock_guard guard(m_surfaceLock);
    const ANIMEPATTERN& hit = Pattern(pattern);
    // The point is mirrored back instead of the chips. With x = 100 and px = 95 a mirrored pattern
    // is tested at 5, an unmirrored one at -5.
    const int dx = hit.m_nFlags & DrawMode::MirrorX ? x - px : px - x;
    const int dy = hit.m_nFlags & DrawMode::MirrorY ? y - py : py - y;
    for (const ANIMECHIP& chip : hit.m_chips)
    {
        const std::shared_ptr<CSurface>& surface = EntryOrEmpty(m_surfaces, chip.m_nSurface).m_lpSurface;
        if (!surface)
            continue;
        const Rect& src = chip.m_rcSrc;
        const int fromLeft = dx - chip.m_rcDest.left;
        const int fromTop = dy - chip.m_rcDest.top;
        const int sx = chip.m_nMode & DrawMode::MirrorX ? src.right - fromLeft : src.left + fromLeft;
        const int sy = chip.m_nMode & DrawMode::MirrorY ? src.bottom - fromTop : src.top + fromTop;
        if (!src.Contains(sx, sy))
            continue;
        // Source rectangles count full-size pixels, while a half surface stores one for two:
        // column 101 is read at 50.
        const int stored = surface->IsHalf() ? 2 : 1;
        // Larger than 0x00FFFFFF means that the alpha byte is not 0, so even a faint pixel counts
        // as hit.
        if (surface->GetPixel(sx / stored, sy / stored) > 0x00FFFFFF)
            return true;
    }
    return false;
}

bool CAnime::IsInsideDrawSprite(int pattern, int px, int py, int x, int y)
{
    // Loading comes before the hit test, because EnsureSurface and HitTestPixel each take the
    // lock. An image that fails is reported and then passed over by the test.
    for (const ANIMECHIP& chip : Pattern(pattern).m_chips)
    {
        if (!EnsureSurface(chip.m_nSurface))
            Trace("【CAnime::IsInsideDrawSprite】%s が参照している画像ファイル(%s)の読み込みに失敗しました",
                  m_strFileName.c_str(), GetSurfaceName(chip.m_nSurface).c_str());
    }
    return HitTestPixel(pattern, px, py, x, y);
}

bool CAnime::GetCollision(int pattern, int channel) const
{
    return EntryOrEmpty(Pattern(pattern).m_shapes, channel).IsValid();
}

bool CAnime::GetCollisionShape(collision::CShapeList& shapes, int pattern, int channel, std::uint32_t flags, int scaleX,
                               int scaleY, int scaleZ, int angle) const
{
    if (!GetCollision(pattern, channel))
        return false;
    // Works on a copy, so the stored shapes stay as they are. GetCollision has checked both
    // numbers, which allows direct indexing here.
    shapes = m_patterns[pattern].m_shapes[channel];
    shapes.Scale(scaleX, scaleY, scaleZ);
    if (flags & DrawMode::MirrorX)
        shapes.FlipX();
    if (flags & DrawMode::MirrorY)
        shapes.FlipY();
    // Turned last: a flip after the turn would reverse the angle.
    shapes.Rotate(angle);
    return true;
}

bool CAnime::HitTestShape(int pattern, int channel, int px, int py, int x, int y, std::uint32_t flags, int scaleX,
                          int scaleY, int angle) const
{
    collision::CShapeList shapes;
    // The point is moved to the pattern's origin, so the shapes need not be shifted. A depth scale
    // of 256 leaves that axis unchanged.
    return GetCollisionShape(shapes, pattern, channel, flags, scaleX, scaleY, 256, angle) &&
           shapes.IsHitPoint2D(px - x, py - y);
}

// Building

int CAnime::AddPattern()
{
    // The table may move when it grows, so references from Pattern do not survive this call.
    m_patterns.emplace_back();
    return GetPatternCount() - 1;
}

void CAnime::AddChip(int pattern, std::shared_ptr<CSurface> surface, const Rect& dest, const Rect& src,
                     std::uint32_t mode, int param)
{
    if (!HasPattern(pattern))
        return;
    ANIMECHIP chip;
    {
        const std::lock_guard guard(m_surfaceLock);
        // Chips cut from one surface share its entry. A null surface matches none and gets an
        // empty entry of its own.
        const auto known = std::ranges::find_if(
            m_surfaces, [&](const ANIMESURFACE& image) { return surface && image.m_lpSurface == surface; });
        // Taken before push_back, which invalidates the iterator. When nothing was found this is
        // the old size, the number of the new entry.
        chip.m_nSurface = static_cast<int>(known - m_surfaces.begin());
        if (known == m_surfaces.end())
            m_surfaces.push_back({{}, std::move(surface), nullptr, 1});
    }
    chip.m_rcDest = dest;
    chip.m_rcSrc = src;
    chip.m_nDestWidth = dest.Width();
    chip.m_nDestHeight = dest.Height();
    chip.m_nMode = mode;
    chip.m_nParam = param;

    ANIMEPATTERN& grown = m_patterns[pattern];
    grown.m_chips.push_back(chip);
    Rect& bound = grown.m_rcBound;
    bound = {std::min(bound.left, dest.left), std::min(bound.top, dest.top), std::max(bound.right, dest.right),
             std::max(bound.bottom, dest.bottom)};
    grown.m_nWidth = bound.Width();
    grown.m_nHeight = bound.Height();
}

void CAnime::AddChipSurface(int pattern, CAnime& source, int sourcePattern, int dx, int dy, std::uint32_t mode,
                            int param)
{
    // A copy, because `source` may be this very sprite and AddChip would then grow the list that
    // is being read.
    const std::vector<ANIMECHIP> chips = source.Pattern(sourcePattern).m_chips;
    for (const ANIMECHIP& chip : chips)
    {
        const bool isThere = source.EnsureSurface(chip.m_nSurface);
        // The surface is shared, so it stays alive here after the source releases it. A chip whose
        // image failed is still added, with no surface, which keeps its place and size in the
        // pattern. A given mode replaces the chip's mode and strength together.
        AddChip(pattern, isThere ? source.m_surfaces[chip.m_nSurface].m_lpSurface : nullptr,
                chip.m_rcDest.Shifted(dx, dy), chip.m_rcSrc, mode != 0 ? mode : chip.m_nMode,
                mode != 0 ? param : chip.m_nParam);
    }
}

int CAnime::AddAnime(const std::string& name)
{
    m_sequences.emplace_back().m_strName = name;
    return GetAnimeCount() - 1;
}

int CAnime::AddFrame(int anime, int pattern, int duration)
{
    if (anime < 0 || anime >= GetAnimeCount())
        return -1;
    std::vector<ANIMEFRAME>& frames = m_sequences[anime].m_frames;
    // The new frame has one layer. A duration of 0 still lasts one tick.
    frames.push_back({{pattern}, duration});
    return static_cast<int>(frames.size()) - 1;
}

void CAnime::CreateFromGrid(std::shared_ptr<CSurface> surface)
{
    constexpr int kColumns = 16;
    constexpr int kRows = 8;
    if (!surface)
        return;
    const int width = surface->GetWidth();
    const int height = surface->GetHeight();
    // Whole pixels: a picture 260 wide has cells of 16, and the last 4 columns are left out.
    const Rect cell{0, 0, width / kColumns, height / kRows};
    // For a picture 256 wide, this moves a cell from 0 to 16 to -8 to 8.
    const Rect dest = cell.Shifted(-(width / (2 * kColumns)), -(height / (2 * kRows)));
    for (int row = 0; row < kRows; ++row)
    {
        for (int column = 0; column < kColumns; ++column)
        {
            // Numbers go row by row, so in a sprite that was empty row 2, column 3 is pattern and
            // animation 35. In a sprite that already has entries, they follow on from those.
            const int pattern = AddPattern();
            AddChip(pattern, surface, dest, cell.Shifted(column * cell.right, row * cell.bottom), 0, 256);
            AddFrame(AddAnime(""), pattern, 0);
        }
    }
}
