#pragma once

#include "base/Geometry.h"
#include "ui/Counter.h"

// Which way something shakes: the values can be joined, two neighbouring sides give the diagonal. Without a
// direction each swing takes a new one at random.
namespace ShakeType
{
enum : int
{
    Random = 0x1,
    Left = 0x2,
    Right = 0x4,
    Up = 0x8,
    Down = 0x10,
    Circle = 0x20,
    CircleBack = 0x40,
    Angle = 0x80, // the angle that is given with it
    BounceLeft = 0x100,
    BounceRight = 0x200,
    BounceUp = 0x400,
    BounceDown = 0x800,

    // Shaking of the screen: what takes part.
    Scene = 0x1000,
    Messages = 0x2000,
};
}

// The shaking of a picture: a swing from side to side every `period` frames.
class CShake
{
public:
    // Fades out over `frames`; 0 or less goes on until it is stopped. A shake of the same type that runs
    // already keeps its rhythm. `strength` in pixels, `angle` in 65536ths of a turn.
    void Start(int frames, int type, int strength, int period, int angle = 0);
    void Stop() { m_strength.SetValue(0); }
    // A shake that fades out stops, an endless one goes on.
    void Finish() { m_strength.Finish(); }

    // One frame.
    void Step();
    // Where the picture stands in this frame.
    Point GetOffset() const { return m_offset; }

    int GetType() const { return m_nType; }
    int GetStrength() const { return m_strength.GetValue(); }
    // An endless shake counts as ended.
    bool IsAtEnd() const { return m_strength.IsAtEnd(); }

private:
    void BeginSwing();
    Point GetUnitOffset() const;

    CCounter m_strength;
    int m_nType = 0;
    int m_nPeriod = 1;
    int m_nAngle = 0;
    int m_nCountdown = 0;
    bool m_bBack = false;
    Point m_from; // ends of the swing, 256 = full strength
    Point m_to;
    Point m_offset;
};
