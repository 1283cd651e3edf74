#pragma once

#include "ui/Object.h"

namespace fieldmap
{

// In the upper right corner: how many of the current map's areas are revealed, in percent.
class CFieldMapAchievementGauge final : public CObject
{
public:
    explicit CFieldMapAchievementGauge(bool isAnimated);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

    void AddProgress(int areas) { m_revealedCount += areas; }
    // 100 when it is complete, also without any area.
    int GetPercent() const;

private:
    int m_revealedCount = 0;
    int m_areaCount = 0;
    CCounter m_slide;
    bool m_isClosing = false;
};

// The open one.
inline TObjectPointer<CFieldMapAchievementGauge> g_achievementGauge;

void OpenAchievementGauge(bool isAnimated);
void CloseAchievementGauge(bool isAnimated);
void AddAchievementProgress(int areas);

} // namespace fieldmap
