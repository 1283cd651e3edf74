#pragma once

#include "ui/LineManager.h"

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

// Lines that flash towards a point of the screen and fade where they stand. They outlive the manager.
class CRadialLineManager : public CLineManager
{
public:
    explicit CRadialLineManager(bool isAutoRelease);

    void Update() override;

    // Runs every value from its present one to the new one; `mode` is a CounterMode.
    void Start(int frames, int mode, const RadialLineValues& values);
    RadialLineValues GetValues() const;

private:
    enum
    {
        CenterX = FirstOwn,
        CenterY,
        Distance,
        FadeTime,
        Count,
    };

    void AddLine();
};

// The story's; battles have their own.
inline TObjectPointer<CRadialLineManager> g_radialLineManager;
