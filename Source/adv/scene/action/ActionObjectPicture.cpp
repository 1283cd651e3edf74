/*
 * Loads a named picture and draws it into the object's own picture, either of which may be one
 * surface or tiles. When the object has none yet, the first call makes one of the source's size;
 * later calls draw into what is there, so a picture can be put together from several files. The
 * object's filter mirrors the position and gives the draw mode and its parameter.
 */
#include "adv/scene/action/ActionObject.h"

#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"

// Pictures that are put together from files.

namespace
{

// A picture as one surface or, when it is too large for that, as tiles.
struct Picture
{
    // When both are set, the surface wins. The size methods need at least one of them, so test the
    // picture with operator bool first.
    std::shared_ptr<CSurface> surface;
    std::shared_ptr<CSplitSurface> tiles;

    explicit operator bool() const { return surface || tiles; }
    int GetWidth() const { return surface ? surface->GetWidth() : tiles->GetWidth(); }
    int GetHeight() const { return surface ? surface->GetHeight() : tiles->GetHeight(); }

    // Only between two single surfaces is the family itself passed on. The other three pairings
    // know just two ways: Blt takes the replacing call, everything else the blending one.
    void DrawTo(const Picture& target, DrawFamily family, int left, int top, std::uint32_t mode, int param) const
    {
        const bool replaces = family == DrawFamily::Blt;
        const auto x = static_cast<float>(left);
        const auto y = static_cast<float>(top);
        if (surface && target.surface)
            surface->DrawAs(family, *target.surface, x, y, surface->GetRect(), mode, param);
        else if (surface)
            replaces ? surface->BltAllToSplit(*target.tiles, x, y, mode, param)
                     : surface->DrawAllToSplit(*target.tiles, x, y, mode, param);
        else if (target.surface)
            replaces ? tiles->DrawWhole(*target.surface, x, y, mode, param)
                     : tiles->BlendWhole(*target.surface, x, y, mode, param);
        else
            replaces ? tiles->DrawToSplitWhole(*target.tiles, x, y, mode, param)
                     : tiles->BlendToSplitWhole(*target.tiles, x, y, mode, param);
    }
};

// Both are empty when there is no such picture, or no memory for it.

Picture OpenSource(const std::string& name)
{
    if (auto surface = LoadSurfaceByName(name, SurfaceType::Texture))
        return {surface, nullptr};
    return {nullptr, LoadSplitSurface(name, SurfaceType::Texture)};
}

Picture MakePicture(int width, int height)
{
    if (auto surface = CreateSurfaceShared(width, height, SurfaceType::Texture))
        return {surface, nullptr};
    return {nullptr, CreateSplitSurface(width, height, SurfaceType::Texture)};
}

} // namespace

bool CActionObject::LoadPicture(const std::string& name, int x, int y, DrawFamily family)
{
    const Picture source = OpenSource(name);
    if (!source)
        return false;
    // The source is loaded before this point, so a name that cannot be opened leaves the object
    // unchanged.
    if (!m_surface && !m_splitSurface)
    {
        const Picture own = MakePicture(source.GetWidth(), source.GetHeight());
        if (!own)
            return false;
        m_surface = own.surface;
        m_splitSurface = own.tiles;
        SetPictureSize(source.GetWidth(), source.GetHeight());
    }
    // Mirroring turns the distance from the left edge into the same distance from the right: in an
    // object 800 wide, a source 200 wide at x 50 goes to 800 - 200 - 50 = 550.
    if (m_filter.kind & FilterKind::MirrorX)
        x = m_nWidth - source.GetWidth() - x;
    if (m_filter.kind & FilterKind::MirrorY)
        y = m_nHeight - source.GetHeight() - y;
    source.DrawTo({m_surface, m_splitSurface}, family, x, y, m_filter.GetDrawMode(), m_filter.GetDrawParam());
    return true;
}
