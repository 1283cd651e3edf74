/*
 * Draws the trust plate in layers: plate, rank, two level digits, then the gauge with the old
 * value and the gain behind it. SetValues sets the state before the count and clears the gain, so
 * SetGain comes after it. One pulse drives both the gauge's light and the glow of a raised level.
 */
#include "reward/result/ResultTrust.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/popup/PopupKit.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace
{

constexpr int kPlatePattern = 0;
constexpr int kValuePattern = 1;
constexpr int kGainPattern = 2;
constexpr int kZeroPattern = 16;
constexpr int kRanksAnime = 1;
constexpr int kHighestRank = 4;

constexpr Point kOrigin{220, 30};
constexpr Point kLevelPlace{-26, 16};
constexpr int kPulseFrames = 30;

} // namespace

CBattleResultTrust::CBattleResultTrust(int x, int y) : m_pulse(MakePulse(kPulseFrames, 0, 256))
{
    m_nX = x;
    m_nY = y;
    m_anime = LoadSpriteWithPictures("ResultTrust.spm");
    m_nHeight = m_anime->Pattern(kPlatePattern).m_nHeight;
}

// A new rank comes with the levels 3, 5, 7 and 9.
void CBattleResultTrust::SetValues(int level, int threshold, int value)
{
    m_nLevel = level;
    m_nThreshold = threshold;
    m_nValue = value;
    m_nGain = 0;
    // Levels 1 and 2 give rank 0, level 3 gives (3 - 1) / 2 = 1, and from level 9 on it stays at
    // 4.
    m_nRankPattern = m_anime->GetPatternIndex(kRanksAnime, std::clamp((level - 1) / 2, 0, kHighestRank));
}

void CBattleResultTrust::Update()
{
    m_pulse.Increment();
    if (m_bClosing)
        Release();
}

void CBattleResultTrust::Draw(CSurface& target, int x, int y)
{
    x += m_nX + kOrigin.x;
    y += m_nY + kOrigin.y;
    m_anime->Draw(target, kPlatePattern, x, y, DrawMode::Alpha, 256);
    m_anime->Draw(target, m_nRankPattern, x, y, DrawMode::Alpha, 256);
    DrawLevel(target, x + kLevelPlace.x, y + kLevelPlace.y);
    const int light = m_pulse.GetValue();
    popup::DrawGaugeSpan(*m_anime, target, kValuePattern, x, y, {0, m_nValue, m_nThreshold}, light);
    // The gain begins where the value ends. 0LL makes the sum 64 bits wide, so that it cannot
    // overflow an int.
    popup::DrawGaugeSpan(*m_anime, target, kGainPattern, x, y, {m_nValue, 0LL + m_nValue + m_nGain, m_nThreshold},
                         light);
}

void CBattleResultTrust::DrawLevel(CSurface& target, int x, int y)
{
    // Two digits with a leading zero: level 5 takes patterns 16 and 21, level 12 takes 17 and 18.
    // The level must stay within 0 to 99, or the tens leave the ten digit patterns.
    for (const int pattern : {kZeroPattern + m_nLevel / 10, kZeroPattern + m_nLevel % 10})
    {
        m_anime->Draw(target, pattern, x, y);
        if (m_bLevelUp)
            m_anime->Draw(target, pattern, x, y, DrawMode::Add, m_pulse.GetValue());
        x += m_anime->Pattern(pattern).m_nWidth;
    }
}
