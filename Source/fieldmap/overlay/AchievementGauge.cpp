/*
 * Shows the share of revealed areas on a plate that slides in at the top and out again. The
 * constructor counts the areas of the current map once; after that the number grows only through
 * AddProgress. The free functions keep at most one open gauge in g_achievementGauge, and a closing
 * one releases itself in Update when its slide has ended.
 */
#include "fieldmap/overlay/AchievementGauge.h"

#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/object/FieldMapObject.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/party/BattleStatus.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

// Patterns.
constexpr int kPlate = 1;
constexpr int kComplete = 2;
constexpr int kDigits = 3;
constexpr int kPercentSign = 13;

constexpr int kFromRight = 200;
constexpr int kShownY = 25;
constexpr int kGap = 15;
constexpr int kDigitPitch = 19;
constexpr int kSlideFrames = 8;

} // namespace

CFieldMapAchievementGauge::CFieldMapAchievementGauge(bool isAnimated)
{
    m_nPriority = DrawPriority::FieldOverlay;
    m_anime = LoadSpriteOrEmpty("FieldMapAchievement.spm");
    if (const MapState* map = CFieldMapData::GetInstance().EnsureMapState(CBattleCommon::g_battleStatus.fieldMap))
    {
        // Without a map state both counts stay 0, which GetPercent takes as complete.
        m_areaCount = static_cast<int>(map->areaStates.size());
        m_revealedCount = std::ranges::count_if(map->areaStates, [](int state) { return state & AreaState::Revealed; });
    }
    // Without animation the slide has 0 frames.
    m_slide.Start(CounterMode::Decelerate, isAnimated ? ScaleWindowFrames(kSlideFrames) : 0, 0, kShownY);
}

void CFieldMapAchievementGauge::Update()
{
    m_slide.Increment();
    if (m_isClosing && m_slide.IsAtEnd())
        Release();
}

void CFieldMapAchievementGauge::Close()
{
    // A second Close must not start the slide again.
    if (!std::exchange(m_isClosing, true))
        m_slide.StartTo(CounterMode::Decelerate, ScaleWindowFrames(kSlideFrames), 0);
}

int CFieldMapAchievementGauge::GetPercent() const
{
    // The comparison also keeps a map without areas from dividing by 0. Division rounds down, so
    // 199 of 200 give 99, and 100 is shown only when nothing is missing.
    return m_revealedCount >= m_areaCount ? 100 : m_revealedCount * 100 / m_areaCount;
}

void CFieldMapAchievementGauge::Draw(CSurface& target, int x, int y)
{
    if (!g_fieldMapManager || IsFieldCovered())
        return;
    x += g_nBaseScreenWidth - kFromRight;
    y += m_slide.GetValue();
    m_anime->Draw(target, kPlate, x, y);
    x += m_anime->Pattern(kPlate).m_nWidth + kGap;

    const int percent = GetPercent();
    if (percent == 100)
        return m_anime->Draw(target, kComplete, x, y);
    for (const char digit : std::to_string(percent))
    {
        // The ten digits lie in a row from pattern 3: for 47, patterns 7 and 10 are drawn, 19
        // pixels apart, and then the percent sign.
        m_anime->Draw(target, kDigits + digit - '0', x, y);
        x += kDigitPitch;
    }
    m_anime->Draw(target, kPercentSign, x, y);
}

void OpenAchievementGauge(bool isAnimated)
{
    // An open gauge stays as it is, whatever isAnimated says.
    if (!g_achievementGauge)
        g_achievementGauge = RegisterObject(std::make_unique<CFieldMapAchievementGauge>(isAnimated));
}

void CloseAchievementGauge(bool isAnimated)
{
    if (g_achievementGauge)
        isAnimated ? g_achievementGauge->Close() : g_achievementGauge->Release();
    // Let go even while it still slides out, so that a new one can be opened meanwhile and
    // progress no longer goes to the old one.
    g_achievementGauge = nullptr;
}

void AddAchievementProgress(int areas)
{
    // Without a gauge nothing needs to be noted, as the next one counts the map's states itself.
    if (g_achievementGauge)
        g_achievementGauge->AddProgress(areas);
}

} // namespace fieldmap
