#pragma once

#include <cstdint>
#include <vector>

// The fields of a key, as bits of its mask and of its tween bits.
namespace KeyField
{
constexpr int X = 0x001;
constexpr int Y = 0x002;
constexpr int Angle = 0x004;
constexpr int ZoomX = 0x008;
constexpr int ZoomY = 0x010;
constexpr int Pattern = 0x020;
constexpr int Priority = 0x040;
constexpr int Visible = 0x080;
constexpr int FlipX = 0x100;
constexpr int FlipY = 0x200;
constexpr int Alpha = 0x400;
constexpr int TweenBits = 0x800; // the tween bits are valid

constexpr int Continuous = X | Y | Angle | ZoomX | ZoomY | Alpha;
constexpr int All = 0xFFF;
} // namespace KeyField

// What a key frame says about one part. Fields outside the mask come from earlier keys.
struct MOTIONKEY
{
    int mask = 0;
    bool tween = true; // the continuous fields move towards the next key
    float x = 0;       // from the parent
    float y = 0;
    int angle = 0;
    int zoomX = 256;
    int zoomY = 256;
    int alpha = 256;
    int pattern = 0;
    int priority = 0;
    bool visible = true;
    bool flipX = false;
    bool flipY = false;
    int tweenBits = 0; // fields that move even without `tween`

    bool operator==(const MOTIONKEY&) const = default;
};

// The key frames of one column, earliest first. Each holds a record for every layer.
class MotionTrack
{
public:
    struct Key
    {
        int time = 0;
        std::vector<MOTIONKEY> layers;

        // A record that the key lacks sets nothing.
        const MOTIONKEY& Layer(int layer) const;
    };

    std::vector<Key> keys;

    // Index of the latest key at or before a time; -1 without one.
    int FindLatest(int time) const;
    bool IsLast(int index) const { return index + 1 == static_cast<int>(keys.size()); }
    // The key at that time, which is made when it is not there.
    Key& At(int time);
    void Remove(int time);

    // Fills the fields that the keys set; the others keep what `out` held. False before the first key.
    bool Evaluate(MOTIONKEY& out, int layer, double time) const;
    // False when one of the stepped `fields` changes at the next key that sets it.
    bool KeepsStepState(int index, int layer, int fields) const;
};
