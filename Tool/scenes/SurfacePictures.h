#pragma once

#include "engine/graphics/Surface.h"

#include <memory>

// Pictures for the pages about drawing: the same on every run.
namespace scenes
{

// A glowing quill with soft edges and a half-transparent shadow of light around it.
std::shared_ptr<CSurface> PaintQuill(int size);

// Opaque: an evening sky with light and dark bands, so that every kind of mixing shows.
std::shared_ptr<CSurface> PaintBackdrop(int width, int height);

} // namespace scenes
