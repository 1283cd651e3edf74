#pragma once

class CWazaToolFile;
class ToolFields;

// How a range of frames lies against a window.
enum class RangePlace
{
    Inside = 0,
    Outside = 1,
    Same = 2,
    Overlapping = 3, // partly, or covering it
};

// A window of frames, counted from the start of a block. Both ends belong to it.
struct CFrame
{
    static constexpr const char* kTag = "Source\\waza\\CFrame";

    int start = 0;
    int end = 0;

    void Set(int first, int last) { *this = {first, last}; }
    int GetFrameLength() const { return end - start + 1; }
    bool Holds(int frame) const { return frame >= start && frame <= end; }
    RangePlace CompareRange(int first, int last) const;
    RangePlace CompareRange(const CFrame& other) const { return CompareRange(other.start, other.end); }

    // In front of frame `position`: at its own first frame a window grows instead of moving. Answers the new end.
    int InsertFrames(int position, int count);
    // False when no frame of the window is left.
    bool DeleteFrames(int position, int count);

    void Fields(ToolFields& f);
    bool operator==(const CFrame&) const = default;
};

// Repeats a window of an event group.
struct CLoop
{
    static constexpr const char* kTag = "Source\\waza\\CLoop";

    CFrame window;
    int count = 2;      // plays in all; negative: without end
    int depth = 0;      // 1 for an outermost loop
    int extraPlays = 0; // beyond the first, in the whole timeline

    void Fields(ToolFields& f);
    bool operator==(const CLoop&) const = default;
};
