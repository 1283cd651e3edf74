/*
 * Plays a movie in place of the game's picture. The constructor opens it, fits its size to the
 * screen, shows black and starts it; Update() releases the object when playing stops. The script's
 * wait asks HasMovieEnded(), which also ends the movie early for input or skipping and goes by
 * whether g_currentMovie is still set.
 */
#include "adv/scene/Movie.h"

#include "engine/graphics/Draw.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/Trace.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t kBlack = 0xFF000000;

// Nothing is left of the scene until the movie's first picture.
void ShowBlack()
{
    GetGameManager().DeleteLoadingThread();
    if (!g_draw || !g_draw->BeginScene())
        return;
    g_screenSurface->Clear(kBlack);
    g_draw->EndScene();
    GetGameManager().Present(GetMainWindow().GetViewRect(), {0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight});
}

} // namespace

Rect FitInto(const Rect& area, int width, int height)
{
    if (width < 1 || height < 1)
        return area;
    // Tries the full width first, then the full height. In 1280 by 720, a 1440 by 1080 picture
    // would be 960 high, so it becomes 960 by 720 with margins of 160 left and right. The products
    // are 64-bit so that they cannot overflow.
    Point size{area.Width(), static_cast<int>(std::int64_t{area.Width()} * height / width)};
    if (size.y > area.Height())
        size = {static_cast<int>(std::int64_t{area.Height()} * width / height), area.Height()};
    const Point margin{(area.Width() - size.x) / 2, (area.Height() - size.y) / 2};
    return {area.left + margin.x, area.top + margin.y, area.right - margin.x, area.bottom - margin.y};
}

CMovie::CMovie(const std::string& name, int volume, int startMs, bool isSkippable) : m_bSkippable(isSkippable)
{
    m_movie = CreateVostrelMovie(name);
    // Update() and Draw() use m_movie without testing it, so an object without a movie must not go
    // on.
    if (!m_movie)
    {
        Trace("ムービー（%s）の初期化に失敗しました", name.c_str());
        Release();
        return;
    }
    const Rect screen{0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight};
    m_nWidth = m_movie->GetWidth();
    m_nHeight = m_movie->GetHeight();
    // Only shrinks; a smaller movie keeps its own size.
    if (m_nWidth > screen.Width() || m_nHeight > screen.Height())
    {
        const Rect fitting = FitInto(screen, m_nWidth, m_nHeight);
        m_nWidth = fitting.Width();
        m_nHeight = fitting.Height();
    }
    // The player's master volume comes on top, as with every sound.
    m_movie->SetVolume(std::clamp(volume * g_settings.bgmVolume * 256 / 3200, 0, 256));
    ShowBlack();
    m_movie->Play(startMs);
}

void CMovie::Update()
{
    m_movie->Update();
    if (!m_movie->IsPlaying())
        Release();
}

void CMovie::Draw(CSurface& target, int x, int y)
{
    const RectF area{float(x), float(y), float(x + m_nWidth), float(y + m_nHeight)};
    m_movie->Update();
    // Stays visible as long as the movie has no picture to give.
    target.FillRect(area, kBlack);
    if (const std::shared_ptr<CSurface> picture = m_movie->GetSurface())
        picture->DrawStretch(target, area, picture->GetRect());
}

bool CMovie::SaveScreenshot(const std::string& path)
{
    return m_movie->SaveFrame(path);
}

bool HasMovieEnded()
{
    auto* const movie = static_cast<CMovie*>(g_currentMovie.Get());
    // Input can end any movie, but skipping only a skippable one, and only at the Forced level.
    if (movie && (IsCutShortByInput() || (movie->IsSkippable() && g_nSkipLevel == SkipLevel::Forced)))
        movie->Release();
    return !g_currentMovie;
}
