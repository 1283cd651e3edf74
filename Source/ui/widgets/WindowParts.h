#pragma once

#include "base/Geometry.h"

class CSurface;

// Frames, plates and grooves of any size: the animations of "Window.spm". Each has nine frames, from the left top
// corner to the right bottom one; corners keep their size, the rest is stretched.
enum class WindowPart
{
    Window,
    Value,
    Label,
    Inner,
    ValueBar,
    LabelBar,
    Button,
    ButtonPressed,
    Groove, // below gauges
    Track,  // below thumbs and knobs
    Thumb,
    Chip,
    Panel,  // of texts with an edge, light on dark
    Shadow, // of windows
    Count,
};

// In a game without such a picture it is a plain rectangle.
void DrawWindowPart(CSurface& target, WindowPart part, const Rect& area, int alpha = 256);
