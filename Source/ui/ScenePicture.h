#pragma once

#include "base/Geometry.h"

#include <memory>

class CPicturePool;
class CSurface;

// A frame of the scene on its way through the effects on the whole screen: each one that is on draws it
// into a new surface. What is off costs nothing.
class CScenePicture
{
public:
    // The part of the scene that the present zoom shows, so that there is enough to shrink: at least the
    // screen, at most twice its width and height.
    static Rect GetVisibleArea();

    // Filled with the background colour; `area` in pixels of the scene.
    CScenePicture(CPicturePool& pool, const Rect& area);

    // Null when there was no memory for it.
    const std::shared_ptr<CSurface>& GetSurface() const { return m_surface; }

    // Shaken frames leave a gap at two edges of the screen: what lies beside it is drawn out over it.
    void CloseGaps(Point shake);

    // Everything between the objects and the filter. Afterwards the frame is as large as the screen. `before`
    // is that of the last frame, for the afterimage, and may be null.
    void ApplyEffects(CSurface* before);
    void ApplyFilter();

private:
    std::shared_ptr<CSurface> TakeSurface();
    RectF GetRect() const; // the part of the surface that counts

    template <class Draw>
    void Redraw(Draw draw);
    void Ripple();
    void Defocus();
    void Mosaic();
    void Zoom();
    void AddAfterimage(CSurface& before);

    CPicturePool& m_pool;
    Rect m_area;
    std::shared_ptr<CSurface> m_surface;
};

// Redraws a part of a frame in blocks of `block` x `block` pixels, at the same place.
void DrawMosaic(CPicturePool& pool, CSurface& from, CSurface& to, const RectF& area, int block);
