#pragma once

#include "engine/graphics/Surface.h"
#include "scenes/Page.h"

#include <cstddef>
#include <memory>
#include <string>

class CSurfaceManager;

// What pages draw with: surfaces of the memory or, after UseGpu, of the GPU.
namespace scenes
{

// Before the first page. Throws when there is no GPU.
void UseGpu();

// Can be drawn onto and from.
std::shared_ptr<CSurface> NewSurface(int width, int height);
std::unique_ptr<CSurfaceManager> NewSurfaceManager(std::size_t budgetBytes);

void Show(Canvas& canvas, int x, int y, CSurface& surface);

// How many of 1000 pixels of two picture files look different. Throws when one cannot be read, or is larger.
int Compare(const std::string& path, const std::string& other);

} // namespace scenes
