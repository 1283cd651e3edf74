#pragma once

#include "ui/LineManager.h"

struct SpeedLineValues
{
    int rate = 0;  // thousandths of a line for each pixel that they fly
    int angle = 0; // 65536 a turn, 0 flies to the right
    int speed = 0; // pixels a frame
    int length = 0;
    int thickness = 0;
    int brightness = 0; // 0 to 256
    int color = 0;      // 0xRRGGBB
};

// Lines that cross the screen side by side. Those on their way follow its values, and go with it.
class CSpeedLineManager : public CLineManager
{
public:
    explicit CSpeedLineManager(bool isAutoRelease);

    void Update() override;

    // Runs every value from its present one to the new one; `mode` is a CounterMode.
    void Start(int frames, int mode, const SpeedLineValues& values);

    // The direction alone: battles turn the lines with the fighters.
    CCounter& GetAngle() { return m_parameters[Angle]; }

private:
    enum
    {
        Angle = FirstOwn,
        Speed,
        Count,
    };

    void AddLine();
    void ApplyValues(CScreenLine& line) const;
};

// The story's; battles have their own.
inline TObjectPointer<CSpeedLineManager> g_speedLineManager;
