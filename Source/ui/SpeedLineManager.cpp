/*
 * Sends lines across the screen at a rate that grows with their speed. Each frame the manager
 * moves its eased values on, hands them to the lines in flight and then adds new ones, so old and
 * new lines turn and speed up together. A line starts at an edge, flies along the shared angle and
 * releases itself once it is well outside.
 */
#include "ui/SpeedLineManager.h"

#include "base/FixedMath.h"
#include "base/Random.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cstdlib>

namespace
{

constexpr int kLineParts = 1000;
constexpr int kMaxNewLines = 1000; // in one frame

class CSpeedLine : public CScreenLine
{
public:
    // Comes in over the edges that it flies away from, over each as often as its direction asks for.
    CSpeedLine(std::shared_ptr<CAnime> sprite, int angle, int thickness) : CScreenLine(std::move(sprite))
    {
        m_nPriority = DrawPriority::SpeedLines;
        const int upright = (g_sinTable[angle] * 100 + 512) >> 10; // percent
        // A level direction gives 0 percent and always uses a side edge; a straight upright one
        // gives 100 and never does.
        const bool isLevel = g_randomEngine() % 100 >= std::abs(upright);
        const auto along = [&](int side) { return g_randomEngine() % std::max(thickness + side, 1) - thickness; };
        if (isLevel)
        {
            m_fineX = g_cosTable[angle] > 0 ? 0 : g_nBaseScreenWidth * kOne;
            m_fineY = along(g_nBaseScreenHeight) * kOne;
        }
        else
        {
            m_fineX = along(g_nBaseScreenWidth) * kOne;
            m_fineY = upright > 0 ? 0 : g_nBaseScreenHeight * kOne;
        }
        Place();
    }

    void Update() override
    {
        // Speed 3 along a cosine of 1024 adds 768, which is 3 pixels. The fractions are kept, so
        // slow slanting lines hold their direction.
        m_fineX += (std::int64_t{g_cosTable[m_nAngle]} * m_nSpeed * kOne + 512) >> 10;
        m_fineY += (std::int64_t{g_sinTable[m_nAngle]} * m_nSpeed * kOne + 512) >> 10;
        Place();
        // The margin covers the line's length and thickness, so it doesn't vanish while part of it
        // may still show.
        const int margin = m_nLength + m_nThickness;
        if (m_nX < -margin || m_nY < -margin || m_nX > g_nBaseScreenWidth + margin ||
            m_nY > g_nBaseScreenHeight + margin)
            Release();
    }

    int m_nSpeed = 0;

private:
    static constexpr int kOne = 256;

    void Place()
    {
        m_nX = static_cast<int>(m_fineX / kOne);
        m_nY = static_cast<int>(m_fineY / kOne);
    }

    std::int64_t m_fineX; // 256ths of a pixel
    std::int64_t m_fineY;
};

} // namespace

CSpeedLineManager::CSpeedLineManager(bool isAutoRelease) : CLineManager("SpeedLine.spm", Count, isAutoRelease) {}

void CSpeedLineManager::Start(int frames, int mode, const SpeedLineValues& values)
{
    StartAll(frames, mode,
             {values.rate, values.length, values.thickness, values.brightness, values.color >> 16 & 0xFF,
              values.color >> 8 & 0xFF, values.color & 0xFF, values.angle, values.speed});
}

void CSpeedLineManager::Update()
{
    StepAll();
    for (const auto& line : m_lines)
        ApplyValues(*line);

    const bool isVisible = std::min({Get(Brightness), Get(Length), Get(Thickness)}) >= 1;
    // Counted in thousandths of a line: rate 50 at speed 30 adds 1500, which makes one line and
    // carries 500 over. A negative product adds nothing.
    m_nAccumulated += std::clamp<std::int64_t>(std::int64_t{Get(Rate)} * Get(Speed), 0, kMaxNewLines * kLineParts);
    // The count is used up even while the lines are invisible, so they don't burst out together
    // later.
    for (; m_nAccumulated >= kLineParts; m_nAccumulated -= kLineParts)
        if (isVisible)
            AddLine();
    ReleaseWhenSpent();
}

void CSpeedLineManager::AddLine()
{
    auto line = std::make_unique<CSpeedLine>(m_anime, Get(Angle) & 0xFFFF, Get(Thickness));
    ApplyValues(*line);
    m_lines.emplace_back(RegisterChildObject(*this, std::move(line)));
}

void CSpeedLineManager::ApplyValues(CScreenLine& line) const
{
    line.m_nAngle = Get(Angle) & 0xFFFF;
    line.m_nLength = Get(Length);
    line.m_nThickness = Get(Thickness);
    line.m_nBrightness = Get(Brightness);
    line.m_nColor = GetColor();
    // The cast relies on AddLine, which puts CSpeedLine objects into m_lines.
    static_cast<CSpeedLine&>(line).m_nSpeed = Get(Speed);
}
