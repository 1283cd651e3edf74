#pragma once

#include "engine/graphics/MemorySurface.h"

// Pictures for the pages about drawing: the same on every run.
namespace scenes
{

// A glowing quill with soft edges and a half-transparent shadow of light around it.
void PaintQuill(CMemorySurface& surface, int size);

// Opaque: an evening sky with light and dark bands, so that every kind of mixing shows.
void PaintBackdrop(CMemorySurface& surface, int width, int height);

} // namespace scenes
