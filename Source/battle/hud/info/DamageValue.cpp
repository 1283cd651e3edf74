/*
 * Pops a damage figure up over a hit, holds it and lets it vanish. GetLook turns the damage into
 * value, hold time and size; the constructor composes one sprite from the value and hands it to a
 * child action object, which does the zooming, fading and shaking. Update watches that child and
 * goes from popping to holding to vanishing, and Close starts the last step, whoever calls it.
 */
#include "battle/hud/info/DamageValue.h"

#include "adv/scene/action/ActionObject.h"
#include "battle/hud/HudKit.h"
#include "battle/stage/BattleScreen.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/EaseWord.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

using namespace hud;

namespace
{

// Animations of "DamageValue.spm".
enum Anime
{
    Digits,
    NoDamage,
};

constexpr int kAboveHit = 30;

// One pattern of the glyphs in a row, centred on its origin.
std::shared_ptr<CAnime> ComposeNumber(CAnime& digits, int value)
{
    std::vector<int> glyphs;
    // Zero is the single character "0", so it becomes exactly one NoDamage pattern.
    for (const char digit : std::to_string(value))
        glyphs.push_back(value > 0 ? digits.GetPatternIndex(Digits, digit - '0') : digits.GetPatternIndex(NoDamage, 0));
    int width = 0;
    for (const int glyph : glyphs)
        width += digits.Pattern(glyph).m_rcBound.right;

    const auto number = std::make_shared<CAnime>();
    const int pattern = number->AddPattern();
    number->AddFrame(number->AddAnime(""), pattern, 0);
    // Three glyphs 20 wide start at -30, -10 and 10.
    int x = -(width / 2);
    for (const int glyph : glyphs)
    {
        number->AddChipSurface(pattern, digits, glyph, x, -10);
        x += digits.Pattern(glyph).m_rcBound.right;
    }
    return number;
}

} // namespace

CDamageValue::Look CDamageValue::GetLook(int damage)
{
    if (damage <= 0)
        return {0, 30, 180};
    const int value = std::min(damage, 99999);
    // 200 damage holds for 41 frames at size 240; the hold stops growing at 384 damage, the size
    // at 1020.
    return {value, std::min(value / 8 + 16, 64), std::min(value / 2 + 140, 650)};
}

CDamageValue::CDamageValue(CAnime& digits, Point hit, int damage) : m_look(GetLook(damage))
{
    m_nLayer = Layer::Battle;
    m_number.Set(MakeChild<CActionObject>(*this, nullptr, DrawPriority::DamageValues,
                                          SpriteAnime(ComposeNumber(digits, m_look.value), 0, 0), hit.x,
                                          hit.y - kAboveHit, ActionAttribute::Battle));
    if (!m_number)
    {
        Release();
        return;
    }
    const int size = m_look.size;
    m_number->Fade(0, 0, DrawMode::AlphaAdd, kFullAlpha);
    m_number->Blink(4, 128, 256, 0);
    m_number->Zoom(0, 0, 0, 0);
    m_number->RequestZoom(2, kEaseIn, 3 * size, 3 * size);
    m_number->RequestZoom(4, kEaseOut, size, size);
    m_number->RequestZoom(5, kEaseIn, 2 * size, 2 * size);
    m_number->RequestZoom(10, kEaseOut, size, size);
    m_number->Shake(20, ShakeType::Random, 4, 4, 0);
    m_number->RequestShake(40, ShakeType::Random, 0, 0, 0);
}

void CDamageValue::Close()
{
    // The step changes even without a number, so that Update can release the object; a second call
    // must not restart the fade.
    if (std::exchange(m_step, Step::Vanishing) == Step::Vanishing || !m_number)
        return;
    // Larger numbers take longer to go: size 240 gives 15 frames, the largest 40.
    const int frames = m_look.size / 16;
    m_number->Fade(frames, 0, DrawMode::AlphaAdd, 0);
    m_number->Zoom(frames, 0, 2 * m_look.size, 2 * m_look.size);
}

void CDamageValue::Update()
{
    const bool isMoving = m_number && (m_number->IsBusy() || m_number->HasQueuedActions());
    if (m_step == Step::Popping && !isMoving)
        m_step = Step::Holding;
    else if (m_step == Step::Holding && ++m_nHeld == m_look.holdFrames)
        Close();
    else if (m_step == Step::Vanishing && (!isMoving || !IsBattleSceneLive()))
        Release();
}
