#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <array>
#include <memory>
#include <vector>

// Lines that cross the screen side by side.
struct SpeedLineValues
{
    int rate = 0;
    int angle = 0; // 65536 a turn, 0 flies to the right
    int speed = 0; // pixels a frame
    int length = 0;
    int thickness = 0;
    int brightness = 0; // 0 to 256
    int color = 0;      // 0xRRGGBB
};

// Sends them out, and changes those that are on their way with its own values. They go with it.
class CSpeedLineManager : public CObject
{
public:
    // With `isAutoRelease` it goes by itself when nothing more can come of it.
    explicit CSpeedLineManager(bool isAutoRelease);

    void Update() override;

    // Runs every value from its present one to the new one. `mode` is a CounterMode. Does nothing while the
    // manager is disabled.
    void Start(int frames, int mode, const SpeedLineValues& values);
    void FadeOut(int frames);
    // No lines and no rate from now on.
    void Clear();

    // The direction alone: battles turn the lines with the fighters.
    CCounter& GetAngle() { return m_parameters[Angle]; }

private:
    enum Parameter
    {
        Rate,
        Angle,
        Speed,
        Length,
        Thickness,
        Brightness,
        Red,
        Green,
        Blue,
        ParameterCount,
    };

    std::array<CCounter, ParameterCount> m_parameters;
    std::vector<CObjectPointer> m_lines;
    int m_nAccumulated = 0;
    bool m_bAutoRelease;
};

// The story's; battles have their own.
extern TObjectPointer<CSpeedLineManager> g_speedLineManager;
