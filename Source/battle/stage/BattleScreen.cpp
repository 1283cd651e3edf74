#include "battle/stage/BattleScreen.h"

#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/ScreenEffectManager.h"
#include "engine/graphics/DrawMode.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"
#include "ui/SpeedLineManager.h"

#include <cstdint>

namespace
{

struct ZoomRequest
{
    int framesLeft = 0;
    int length = 0;
    int from = 0;
    int to = 0;
};

struct ShakeRequest
{
    int framesLeft = 0;
    int length = 0;
    int type = 0;
    int level = 0;
    int angle = 0; // 65536 a turn
};

ZoomRequest g_zoom;
ShakeRequest g_shake;
const GlobalState kState(g_zoom, g_shake, g_screenEffectFrames, g_speedLineFrames, g_radialLineFrames);

constexpr int kWhite = 0xFFFFFF;
constexpr int kSpeedLineEndFrames = 100;
constexpr int kRadialLineEndFrames = 60;
constexpr int kRadialLineFadeFrames = 30;

// True in the step in which it runs out.
bool CountDown(int& frames)
{
    return frames > 0 && --frames == 0;
}

void EndSpeedLines(CSpeedLineManager& lines)
{
    lines.Start(kSpeedLineEndFrames, CounterMode::Linear, {.angle = lines.GetAngle().GetValue(), .color = kWhite});
}

void EndRadialLines(CRadialLineManager& lines)
{
    const RadialLineValues now = lines.GetValues();
    lines.Start(kRadialLineEndFrames, CounterMode::Linear,
                {.centerX = now.centerX,
                 .centerY = now.centerY,
                 .length = now.length,
                 .fadeTime = kRadialLineFadeFrames,
                 .color = kWhite});
}

} // namespace

bool IsBattleSceneLive()
{
    return IsBattleScrollLimited(false) && CBattleCommon::g_battleStatus.battleSuspended == 0;
}

void CBattleCommon::StartCameraZoom(int frames, int from, int to)
{
    g_zoom = {frames, frames, from == kKeepZoom ? GetZoomX() : from, to == kKeepZoom ? GetZoomX() : to};
}

void CBattleCommon::StartScreenShake(int frames, int type, int level, double degrees)
{
    const std::int64_t turned = Truncate(degrees + 450);
    g_shake = {frames, frames, type, level, static_cast<int>(turned * 65536 / 360 & 0xFFFF)};
}

void TintMap(int color)
{
    if (!m_opMap)
        return;
    m_opMap->m_nDrawMode = DrawMode::Tint;
    m_opMap->m_nAlpha = color;
}

void FlashAfterimage(int strength, int frames)
{
    GetScreenEffects().SetScreenAfterimage(0, strength, 0, 0, strength);
    GetScreenEffects().SetScreenAfterimage(frames, 0, 0, 0, 0);
}

void CountDownScreenEffects()
{
    if (CountDown(g_screenEffectFrames) && m_opScreenEffectManager)
    {
        m_opScreenEffectManager->StopSpeed();
        m_opScreenEffectManager->StopFlame();
        m_opScreenEffectManager->StopExplosion();
    }
    if (CountDown(g_speedLineFrames) && m_opSpeedLineManager)
        EndSpeedLines(*m_opSpeedLineManager);
    if (CountDown(g_radialLineFrames) && m_opRadialLineManager)
        EndRadialLines(*m_opRadialLineManager);
}

void StepCameraZoom()
{
    if (g_zoom.framesLeft < 1)
        return;
    const std::int64_t way = (std::int64_t{g_zoom.to} - g_zoom.from) * (g_zoom.length - g_zoom.framesLeft);
    if (m_opCamera)
        m_opCamera->m_nZoomRequest = static_cast<int>(g_zoom.from + way / g_zoom.length);
    --g_zoom.framesLeft;
}

void StepScreenShake()
{
    if (g_shake.framesLeft < 1)
        return;
    SetShakeLevel(static_cast<int>(std::int64_t{g_shake.framesLeft} * g_shake.level / g_shake.length));
    SetShakeParam2(g_shake.type | ShakeType::Scene);
    SetShakeParam1(1);
    if (g_shake.type == ShakeType::Angle)
        SetScreenEffectFlag(g_shake.angle);
    --g_shake.framesLeft;
}

void ResetFrameEffects()
{
    SetShakeLevel(0);
    SetBattleAfterimageLevel(256);
    SetBattleAfterimageZoom(0);
    SetBattleAfterimageAngle(0);
}

void ResetScreenColors()
{
    if (m_opMap)
    {
        m_opMap->m_nDrawMode = DrawMode::Normal;
        m_opMap->m_nAlpha = 256;
    }
    SetFilterType(FilterType::None);
}

void ClearScreenEffects()
{
    g_zoom = {};
    g_shake = {};
    ResetFrameEffects();
    ResetScreenColors();
    if (m_opScreenEffectManager)
        m_opScreenEffectManager->StopAll();
    if (m_opSpeedLineManager)
        m_opSpeedLineManager->Clear();
    if (m_opRadialLineManager)
        m_opRadialLineManager->Clear();
}
