#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <array>
#include <memory>
#include <vector>

// Lines that flash towards a point of the screen and fade where they stand.
struct RadialLineValues
{
    int rate = 0; // sixteenths of a line a frame
    int centerX = 0;
    int centerY = 0;
    int distance = 0; // of a line from the centre
    int length = 0;
    int thickness = 0;
    int brightness = 0; // 0 to 256
    int fadeTime = 0;   // frames
    int color = 0;      // 0xRRGGBB
};

// Sends them out for as long as its rate and brightness last. Lines that are on screen outlive it.
class CRadialLineManager : public CObject
{
public:
    // With `isAutoRelease` it goes by itself when nothing more can come of it.
    explicit CRadialLineManager(bool isAutoRelease);

    void Update() override;

    // Runs every value from its present one to the new one. `mode` is a CounterMode. Does nothing while the
    // manager is disabled.
    void Start(int frames, int mode, const RadialLineValues& values);
    void FadeOut(int frames);
    // No lines and no rate from now on.
    void Clear();

private:
    enum Parameter
    {
        Rate,
        CenterX,
        CenterY,
        Distance,
        Length,
        Thickness,
        Brightness,
        FadeTime,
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
extern TObjectPointer<CRadialLineManager> g_radialLineManager;
