#pragma once

#include <string>

// How a sprite is blended. The renderer knows type t as the bit 1 << (t - 1).
enum class SpriteAttrType : int
{
    Normal = 0,
    Fill = 1,
    Monotone = 2,
    Film = 3,
    Mesh = 4,
    Fade = 5,
    Flash = 6,
    Translucent = 7,
    Alpha = 8,
    Add = 9,
    Subtract = 10,
    FadeColor = 11,
    FlashColor = 12,
    MonotoneColor = 13,
    AddColor = 14,
    SubtractColor = 15,
    Negative = 16,
    Blur = 17,
    Mask = 18,
};

// A way of blending, and which of its values count.
struct AttrTypeInfo
{
    const char* name;
    bool hasStrength;
    bool isColor;
};

// A row without name and values for an unknown type.
const AttrTypeInfo& GetSpriteAttrInfo(SpriteAttrType type);

// The renderer's bit; 0 for normal drawing and for a type that has none.
int GetAttrFlags(SpriteAttrType type);

// One end of an attribute's run.
struct AttrValues
{
    int strength = 256;
    int red = 0;
    int green = 0;
    int blue = 0;

    // 0xRRGGBB of the low bytes.
    int GetColor() const { return (red & 0xFF) << 16 | (green & 0xFF) << 8 | (blue & 0xFF); }
};

std::string DescribeAttr(const AttrTypeInfo& type, const AttrValues& start, const AttrValues& end, int frameLength);

// How a sprite or the screen shakes.
enum class YureType : int
{
    Random = 0,
    Right = 1,
    Left = 2,
    Up = 3,
    Down = 4,
    CircleRight = 5,
    CircleLeft = 6,
    Angle = 7, // along the event's term
};

// The bit 1 << type by which the screen knows it; 0 for a type that has none.
int GetYureBit(YureType type);

std::string DescribeYure(YureType type, int startLevel, int endLevel, int period, int frameLength);
