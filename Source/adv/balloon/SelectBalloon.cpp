/*
 * Draws an answer's balloon as one cached picture that is stretched and lit by its growth. Update
 * moves m_nGrowPos between 0 and kGrowMax as the focus comes and goes, and both the scale and
 * m_nAlpha are derived from it. The picture is made at the first Draw and then kept, so text and
 * tail have to be settled before that.
 */
#include "adv/balloon/SelectBalloon.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"

namespace
{

constexpr int kGrowSpeed = 6;
// The sum of the steps 6 + 5 + 4 + 3 + 2 + 1 = 21.
constexpr int kGrowMax = kGrowSpeed * (kGrowSpeed + 1) / 2;
constexpr int kFocusedScale = 288;
constexpr int kRestingLight = 128;

} // namespace

CSelectBalloon::CSelectBalloon(int x, int y, const std::string& text, std::uint32_t color, int type)
    : CSystemBalloon({.position = {x, y}, .text = text, .color = color, .type = type}), m_nGrowVel(kGrowSpeed)
{
    if (m_opShadow)
        m_opShadow->Release(); // its own grows with it
}

void CSelectBalloon::Update()
{
    CBalloon::Update();
    // Until the fade has reached 256 the growth stands still, even with the focus.
    if (GetFade() < 256)
        return;
    // Up, the steps are 6, 5, ... 1 and the speed ends at 0; back, they are 1, 2, ... 6. Each step
    // undoes its counterpart, so the position meets 0 and 21 exactly, even if the focus changes
    // halfway.
    if (m_bFocused && m_nGrowPos < kGrowMax)
        m_nGrowPos += m_nGrowVel--;
    else if (!m_bFocused && m_nGrowPos > 0)
        m_nGrowPos -= ++m_nGrowVel;
    m_nAlpha = kRestingLight + (256 - kRestingLight) * m_nGrowPos / kGrowMax;
}

int CSelectBalloon::GetScale() const
{
    // After the first step, at 6, this is 256 + 32 * 6 / 21 = 265; fully grown it is 288, or 1.125
    // times the size.
    return 256 + (kFocusedScale - 256) * m_nGrowPos / kGrowMax;
}

bool CSelectBalloon::HitTestRect(int x, int y) const
{
    // The size at rest and without the tail, so growing does not change what the mouse hits.
    const Point size = GetFrameSize();
    return Rect{0, 0, size.x, size.y}.Contains(x - m_nX, y - m_nY);
}

int CSelectBalloon::GetTailHeight() const
{
    return m_anime && !GetTails().empty() ? m_anime->Pattern(GetTails().front().pattern).m_nHeight : 0;
}

void CSelectBalloon::MakeCache()
{
    RenderFrame();
    const Point size = GetFrameSize();
    m_spCache = CreateSurfaceShared(size.x, size.y + GetTailHeight(), SurfaceType::Texture | SurfaceType::RenderTarget);
    // The negative offset cancels the balloon's own position, so that the body starts at the
    // surface's corner.
    if (m_spCache)
        DrawBody(*m_spCache, {-m_nX, -m_nY}, 0, DrawMode::Normal, 256);
}

// It grows about the middle of its body.
void CSelectBalloon::Draw(CSurface& target, int x, int y)
{
    if (!m_spCache)
        MakeCache();
    if (!m_spCache || m_nAlpha <= 0)
        return;
    const RectF whole = m_spCache->GetRect();
    const float scale = GetScale() / 256.0f;
    const float left = x + m_nX + kLift - whole.Width() * (scale - 1) / 2;
    // Only the body's height counts here, not the tail's: a body of 80 pixels at scale 1.125
    // starts 5 pixels higher.
    const float top = y + m_nY + kLift - GetFrameSize().y * (scale - 1) / 2;
    const RectF place{left, top, left + whole.Width() * scale, top + whole.Height() * scale};
    const float lift = m_nZ;
    // The same picture twice: first as the shadow, shifted down and right, then as the balloon,
    // shifted the opposite way.
    m_spCache->DrawStretch(target, place.Shifted(lift, lift), whole, DrawMode::Dec, m_nAlpha);
    m_spCache->DrawStretch(target, place.Shifted(-lift, -lift), whole, GetFade() < 256 ? DrawMode::Dec : DrawMode::Dark,
                           m_nAlpha);
}
