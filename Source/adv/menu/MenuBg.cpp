/*
 * Covers the frozen scene with a colour and a pattern, both faded by one counter from 0 to 256.
 * Close only starts the way back; Update releases the object when the counter has returned to its
 * start.
 */
#include "adv/menu/MenuBg.h"

#include "adv/scene/Scene.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/Settings.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectSlots.h"
#include "ui/Units.h"

#include <algorithm>

namespace
{

constexpr int kFadeFrames = 16;

std::uint32_t GetColor()
{
    std::uint32_t color = 0;
    // The first part ends up in the highest byte; parts 1, 2 and 16 give 0x1020FF, as 256 is
    // capped.
    for (const int part : g_settings.backdropColor)
        color = color << 8 | std::min(part * 16, 255);
    return color;
}

} // namespace

CMenuBg::CMenuBg()
{
    m_nPriority = DrawPriority::MenuBackground;
    m_surface = LoadSurfaceByName("Interlace.png", SurfaceType::Texture);
    m_counter.SetRange(MenuFrames(kFadeFrames), 0, 256);
    FreezeScene();
}

void CMenuBg::Update()
{
    if (!m_bClosing)
        m_counter.Increment();
    else if (m_counter.IsAtStart())
        Release();
    else
        m_counter.Decrement();
}

void CMenuBg::Close()
{
    m_bClosing = true;
    // Released at once, while the colour still fades.
    if (g_snap)
        g_snap->Release();
}

void CMenuBg::Draw(CSurface& target, int x, int y)
{
    const int strength = m_counter.GetValue();
    // Multiplied before dividing, to keep precision: a setting of 16 at half fade gives 16 * 8 *
    // 128 / 256 = 64.
    target.FillAll(GetColor(), DrawMode::Alpha, g_settings.backdropStrength * 8 * strength / 256);
    if (m_surface)
        m_surface->DrawAll(target, float(x), float(y), DrawMode::Alpha,
                           g_settings.backdropPattern * 8 * strength / 256);
}
