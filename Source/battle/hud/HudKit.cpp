#include "battle/hud/HudKit.h"

#include "battle/object/BattleObject.h"
#include "engine/graphics/GFont.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/sound/Wave.h"
#include "game/party/BattleStatus.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/SystemFonts.h"

bool IsHudOn(int number)
{
    constexpr int kShown = 4;
    return g_hudSwitch[number] & kShown;
}

namespace hud
{

std::shared_ptr<CAnime> LoadSprite(const std::string& name)
{
    const std::shared_ptr<CAnime> sprite = LoadAnimeShared(name);
    if (!sprite)
        return std::make_shared<CAnime>();
    for (int entry = 0; entry < sprite->GetSurfaceCount(); ++entry)
        sprite->EnsureSurface(entry);
    return sprite;
}

std::shared_ptr<CSurface> RenderLine(int fontNumber, const std::string& text, std::uint32_t colour)
{
    const std::shared_ptr<CGFont>& font = g_glyphFonts[fontNumber];
    const Rect box = font ? font->GetTextRect(text) : Rect{};
    const auto picture = box.IsEmpty() ? nullptr : CreateSurfaceShared(box.Width(), box.Height(), SurfaceType::Texture);
    if (picture)
        font->Draw(*picture, text, -box.left, -box.top, colour);
    return picture;
}

void PlaySound(const std::shared_ptr<CWave>& sound)
{
    if (!sound)
        return;
    sound->SetVolume(GetVolume(g_settings.systemSeVolume));
    sound->Play();
}

CCounter MakePulse(int period, int from, int to)
{
    CCounter pulse;
    pulse.Start(CounterMode::Cycle, period, from, to);
    return pulse;
}

Paint GetFlashPaint(const CBattleObject* unit, int alpha)
{
    Paint paint{DrawMode::Alpha, alpha};
    if (unit)
        unit->GetFlashColor(paint.mode, paint.param);
    return paint;
}

int Edge::At(int distance) const
{
    return isRight ? g_nBaseScreenWidth - distance : distance;
}

void DrawSpan(CAnime& sprite, CSurface& target, int pattern, Point at, int from, int to, Paint paint)
{
    const Rect& bound = sprite.Pattern(pattern).m_rcBound;
    if (from < to)
        sprite.DrawClipped(target, pattern, at.x, at.y, {from, bound.top, to, bound.bottom}, paint.mode, paint.param);
}

ClipScope::ClipScope(CSurface& target, const Rect& area) : m_target(target), m_saved(target.GetClipRect())
{
    const float stored = target.IsHalf() ? 2 : 1;
    target.SetClipRect(
        m_saved.Intersected({area.left / stored, area.top / stored, area.right / stored, area.bottom / stored}));
}

ClipScope::~ClipScope()
{
    m_target.SetClipRect(m_saved);
}

Point GetBodyCentre(const CBattleObject& unit)
{
    return {unit.GetX(), -unit.GetCenterY() - unit.GetZ()};
}

} // namespace hud
