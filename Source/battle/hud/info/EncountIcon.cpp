/*
 * Draws the encounters that are displayed and not yet done, from right to left, as a frame, a unit
 * icon and a time. ListWaves works out places and times anew for each Draw, while the icons are
 * cached and Update asks for more when the number of encounters changes. Show and Hide set the
 * range of the vertical slide that Update advances and Draw adds to the height.
 */
#include "battle/hud/info/EncountIcon.h"

#include "battle/rule/EncountManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/ControllerState.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"

#include <algorithm>
#include <span>

using namespace hud;

namespace
{

// Animations of "EncountIcon.spm".
enum Anime
{
    Frame,
    Digits,
    Colon,
};

constexpr int kMostWaves = 12;
constexpr int kGap = 12;
constexpr int kFrameAlpha = 160;
constexpr int kFramesPerSecond = 60;

std::span<const CEncount> GetEncounters()
{
    // Without a manager the list is empty, so the callers need no test of their own.
    return m_lpEncountManager ? m_lpEncountManager->GetEncounters() : std::span<const CEncount>();
}

} // namespace

CEncountIcon::CEncountIcon()
{
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::Radar;
    m_anime = LoadSpriteWithPictures("EncountIcon.spm");
    SetPos(g_nBaseScreenWidth - 80, g_nBaseScreenHeight - 70);
    Refresh();
}

void CEncountIcon::Refresh()
{
    m_nKnown = GetEncounters().size();
    // Groups seen before are passed again, but the cache skips those it holds.
    for (const CEncount& encounter : GetEncounters())
        m_icons.Add(encounter.GetMechaGroup());
}

// Scripts may add waves in the middle of a fight.
void CEncountIcon::Update()
{
    m_counter.Increment();
    if (GetEncounters().size() != m_nKnown)
        Refresh();
}

void CEncountIcon::Show()
{
    m_counter.SetRange(kSlideFrames, kSlideWay, 0);
}

void CEncountIcon::Hide()
{
    m_counter.SetRange(kSlideFrames, 0, kSlideWay);
}

std::vector<CEncountIcon::Wave> CEncountIcon::ListWaves() const
{
    std::vector<Wave> waves;
    std::int64_t frames = 0;
    int place = 0;
    for (const CEncount& encounter : GetEncounters())
    {
        if (encounter.isDone || !encounter.isDisplayed || place == kMostWaves)
            continue;
        // One without an icon is a bare frame, and the next one lies over it.
        const int group = encounter.GetMechaGroup();
        // A negative group counts as a wave with a time although it has no icon; other groups need
        // theirs.
        Wave& wave =
            waves.emplace_back(Wave{group, encounter.GetCpuAlgorithm(), place, group < 0 || m_icons.Has(group), 0, 0});
        // Leaves before the sum, so a bare frame takes no place and adds no delay to the waves
        // behind it.
        if (!wave.hasTime)
            continue;
        // In the stage challenge each one waits for those before it.
        frames = (g_gameMode == GameMode::Checker ? frames : 0) + std::max(encounter.delay, 0);
        // Delays of 600 and 900 frames give 0:10 and 0:25 in the stage challenge, 0:10 and 0:15
        // elsewhere. Minutes stop at 99 because DrawTime has two digits for them.
        wave.minutes = static_cast<int>(std::min<std::int64_t>(frames / kFramesPerSecond / 60, 99));
        wave.seconds = static_cast<int>(frames / kFramesPerSecond % 60);
        ++place;
    }
    return waves;
}

void CEncountIcon::DrawTime(CSurface& target, const Wave& wave, Point at) const
{
    const auto digit = [this](int value) { return m_anime->GetPatternIndex(Digits, value); };
    for (const int glyph : {digit(wave.minutes / 10), digit(wave.minutes % 10), m_anime->GetPatternIndex(Colon, 0),
                            digit(wave.seconds / 10), digit(wave.seconds % 10)})
    {
        m_anime->Draw(target, glyph, at.x, at.y, DrawMode::Alpha);
        at.x += m_anime->Pattern(glyph).m_nWidth - 2;
    }
}

void CEncountIcon::Draw(CSurface& target, int x, int y)
{
    const int frame = m_anime->GetPatternIndex(Frame, 0);
    const Point size{m_anime->Pattern(frame).m_nWidth, m_anime->Pattern(frame).m_nHeight};
    for (const Wave& wave : ListWaves())
    {
        // With a frame 60 wide, place 2 lies 144 pixels left of place 0.
        const Point at{m_nX + x - (size.x + kGap) * wave.place, m_nY + y + m_counter.GetValue()};
        m_anime->Draw(target, frame, at.x, at.y, DrawMode::Alpha, kFrameAlpha);
        m_icons.Draw(target, wave.group, wave.pattern, {at.x + size.x / 2, at.y + size.y - 14}, {});
        if (wave.hasTime)
            DrawTime(target, wave, {at.x, at.y + 50});
    }
}
