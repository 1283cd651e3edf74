#pragma once

#include <memory>

class CSurface;

// The scene as it looks now, for scripts that keep a part of it. All who ask within one frame get the same picture,
// even when objects have changed meanwhile. Null without memory for it.
std::shared_ptr<CSurface> GetScreenCopy();

// A step of the frame.
void DropScreenCopy();
