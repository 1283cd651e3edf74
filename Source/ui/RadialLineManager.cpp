/*
 * Spawns short-lived lines around a centre at a rate that can be a fraction of a line a frame.
 * Update first steps the running parameters, then hands the present length, thickness and colour
 * to the living lines, and last adds the new ones, whose brightness and fade time are fixed at
 * birth. The lines are registered as objects of their own and release themselves when their fade
 * ends.
 */
#include "ui/RadialLineManager.h"

#include "base/FixedMath.h"
#include "base/Random.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

constexpr int kLineParts = 16;
constexpr int kMaxNewLines = 1000; // in one frame

class CRadialLine : public CScreenLine
{
public:
    CRadialLine(std::shared_ptr<CAnime> sprite, int brightness, int fadeTime) : CScreenLine(std::move(sprite))
    {
        m_nPriority = DrawPriority::RadialLines;
        m_nBrightness = brightness;
        m_counter.Start(CounterMode::Linear, fadeTime, brightness, 0);
    }

    void Update() override
    {
        m_counter.Increment();
        m_nBrightness = m_counter.GetValue();
        if (m_counter.IsAtEnd())
            Release();
    }
};

} // namespace

CRadialLineManager::CRadialLineManager(bool isAutoRelease) : CLineManager("RadialLine.spm", Count, isAutoRelease)
{
    m_parameters[CenterX].SetValue(g_nBaseScreenWidth / 2);
    m_parameters[CenterY].SetValue(g_nBaseScreenHeight / 2);
}

void CRadialLineManager::Start(int frames, int mode, const RadialLineValues& values)
{
    // The order is that of the parameter numbers: the last four follow this class's own enum, so a
    // new value has to go into both at the same place.
    StartAll(frames, mode,
             {values.rate, values.length, values.thickness, values.brightness, values.color >> 16 & 0xFF,
              values.color >> 8 & 0xFF, values.color & 0xFF, values.centerX, values.centerY, values.distance,
              values.fadeTime});
}

void CRadialLineManager::Update()
{
    StepAll();
    for (const auto& line : m_lines)
    {
        line->m_nLength = Get(Length);
        line->m_nThickness = Get(Thickness);
        line->m_nColor = GetColor();
    }

    // What is left below 16 waits for the next frame: a rate of 24 adds one line, then two. A
    // negative rate adds none.
    m_nAccumulated += std::clamp(Get(Rate), 0, kMaxNewLines * kLineParts);
    for (; m_nAccumulated >= kLineParts; m_nAccumulated -= kLineParts)
        AddLine();
    ReleaseWhenSpent();
}

void CRadialLineManager::AddLine()
{
    const int angle = g_randomEngine() & 0xFFFF;
    const std::int64_t distance = Get(Distance);
    auto line = std::make_unique<CRadialLine>(m_anime, Get(Brightness), Get(FadeTime));
    // The product is taken in 64 bits so that a large distance does not overflow; adding 512
    // before the shift rounds to the nearest pixel.
    line->m_nX = Get(CenterX) - static_cast<int>((distance * g_cosTable[angle] + 512) >> 10);
    line->m_nY = Get(CenterY) - static_cast<int>((distance * g_sinTable[angle] + 512) >> 10);
    line->m_nAngle = angle;
    line->m_nLength = Get(Length);
    line->m_nThickness = Get(Thickness);
    line->m_nColor = GetColor();
    m_lines.emplace_back(RegisterObject(std::move(line)));
}

RadialLineValues CRadialLineManager::GetValues() const
{
    return {Get(Rate),      Get(CenterX),    Get(CenterY),  Get(Distance), Get(Length),
            Get(Thickness), Get(Brightness), Get(FadeTime), GetColor()};
}
