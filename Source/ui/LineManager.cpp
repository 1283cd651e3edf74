/*
 * Draws streaks of light and runs the eased values behind a crowd of them. StartAll sends the
 * parameters to new values, StepAll moves them one step and forgets lines that are gone, and
 * ReleaseWhenSpent lets the manager go once nothing is left to see.
 */
#include "ui/LineManager.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"

#include <algorithm>

CScreenLine::CScreenLine(std::shared_ptr<CAnime> sprite)
{
    m_nLayer = Layer::SceneFront;
    m_scrollRate = {0, 0};
    m_anime = std::move(sprite);
}

void CScreenLine::Draw(CSurface& target, int x, int y)
{
    if (!m_anime)
        return;
    const ANIMEPATTERN& pattern = m_anime->Pattern(0);
    if (pattern.m_nWidth < 1 || pattern.m_nHeight < 1)
        return;
    std::uint32_t light = 0;
    // Scales each channel by itself: 0xFF at brightness 128 gives 127.
    for (const int shift : {16, 8, 0})
        light |= std::clamp((m_nColor >> shift & 0xFF) * m_nBrightness / 256, 0, 255) << shift;
    // A scale of 256 is the pattern's own size: length 128 over width 64 gives 512, twice as long.
    m_anime->DrawRotated(target, 0, m_nX + x, m_nY + y, m_nLength * 256 / pattern.m_nWidth,
                         m_nThickness * 256 / pattern.m_nHeight, {m_nAngle}, DrawMode::AddTint, light);
}

CLineManager::CLineManager(const std::string& sprite, int parameterCount, bool isAutoRelease)
    : m_parameters(parameterCount), m_bAutoRelease(isAutoRelease)
{
    m_nLayer = Layer::SceneFront;
    m_anime = LoadAnimeShared(sprite);
}

void CLineManager::StartAll(int frames, int mode, std::initializer_list<int> values)
{
    if (!m_bEnabled)
        return;
    auto parameter = m_parameters.begin();
    // There must be no more values than parameters; the parameters left over run on unchanged.
    for (const int value : values)
        (parameter++)->StartTo(mode, frames, value);
}

void CLineManager::FadeOut(int frames)
{
    m_parameters[Brightness].StartTo(CounterMode::Linear, frames, 0);
}

void CLineManager::Clear()
{
    for (const auto& line : m_lines)
        if (line)
            line->Release();
    m_lines.clear();
    m_nAccumulated = 0;
    for (CCounter& parameter : m_parameters)
        parameter.SetValue(0);
}

void CLineManager::StepAll()
{
    for (CCounter& parameter : m_parameters)
        parameter.Increment();
    std::erase_if(m_lines, [](const CObjectPointer& line) { return !line; });
}

int CLineManager::GetColor() const
{
    const auto channel = [&](int parameter) { return std::clamp(Get(parameter), 0, 255); };
    return channel(Red) << 16 | channel(Green) << 8 | channel(Blue);
}

void CLineManager::ReleaseWhenSpent()
{
    // A rate of 0 is not enough while lines are still there; without brightness, length or
    // thickness they could not be seen anyway.
    const bool hasStopped = IsSpent(Rate) && m_lines.empty();
    if (m_bAutoRelease && (hasStopped || IsSpent(Brightness) || IsSpent(Length) || IsSpent(Thickness)))
        Release();
}

bool CLineManager::IsSpent(int parameter) const
{
    // Also true of a parameter that was never started, since a new counter stands at its end with
    // 0.
    return m_parameters[parameter].IsAtEnd() && Get(parameter) == 0;
}
