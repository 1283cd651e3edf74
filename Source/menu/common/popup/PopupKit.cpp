/*
 * Small helpers for popups: sounds that may be missing, the test for the player's decision, and
 * numbers and gauges drawn from sprite patterns.
 */
#include "menu/common/popup/PopupKit.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/InputState.h"
#include "state/Settings.h"

#include <algorithm>

namespace popup
{

Sound::Sound(const std::string& name) : m_wave(LoadSoundForLater(name)) {}

void Sound::Play() const
{
    if (!m_wave)
        return;
    // Set before each start, so that a changed setting counts from the next sound on.
    m_wave->SetVolume(GetVolume(g_settings.seVolume));
    m_wave->Play();
}

void Sound::Stop() const
{
    if (m_wave)
        m_wave->Stop();
}

bool Sound::IsPlaying() const
{
    return m_wave && m_wave->IsPlaying();
}

bool IsDecided()
{
    return g_inputState.LeftClick() || g_inputState.IsTriggered(InputBit::Decide);
}

int DrawDigitsLeftOf(CAnime& sprite, CSurface& target, int zeroPattern, int value, int right, int y)
{
    // A negative value is shown as 0, and the loop draws at least one digit. For 120 it draws 0, 2
    // and 1, from right to left.
    value = std::max(value, 0);
    do
    {
        const int pattern = zeroPattern + value % 10;
        right -= sprite.Pattern(pattern).m_nWidth;
        sprite.Draw(target, pattern, right, y);
        value /= 10;
    } while (value > 0);
    return right;
}

void DrawGaugeSpan(CAnime& sprite, CSurface& target, int pattern, int x, int y, const GaugeSpan& span, int light,
                   int scaleX)
{
    const auto& chips = sprite.Pattern(pattern).m_chips;
    if (span.maximum < 1 || chips.empty())
        return;
    const Rect& whole = chips.front().m_rcDest;
    // Out of 200 on a chip 100 wide, 25 lies at 12 and 50 at 25. Equal values give equal edges, so
    // neighbouring spans meet without a gap. The product is computed in long long.
    const auto edgeAt = [&](long long value) {
        return whole.left +
               static_cast<int>(whole.Width() * std::clamp<long long>(value, 0, span.maximum) / span.maximum);
    };
    const Rect part{edgeAt(span.from), whole.top, edgeAt(span.to), whole.bottom};
    if (part.IsEmpty())
        return;
    sprite.DrawScaledClipped(target, pattern, x, y, scaleX, 256, part);
    if (light > 0)
        sprite.DrawScaledClipped(target, pattern, x, y, scaleX, 256, part, DrawMode::Add, light);
}

} // namespace popup
