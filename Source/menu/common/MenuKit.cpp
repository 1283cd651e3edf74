/*
 * Draws numbers and a small mark from the shared system sprites, reads the input that dismisses
 * something, and passes equipment changes on to the practice. Nothing is kept between calls, and
 * the drawing functions draw nothing while their sprite is missing.
 */
#include "menu/common/MenuKit.h"

#include "battle/mode/Practice.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/InputState.h"
#include "ui/SystemSprites.h"

#include <cstdlib>

namespace
{

constexpr int kDigitWidth = 12;
constexpr int kPlus = 10; // frames behind the digits of a row
constexpr int kMinus = 11;
constexpr int kNewMarkAnime = 28;

int GetRowOffset(ValueStyle style, int value)
{
    // BySign is resolved to a real row before it serves as an offset: 5 gives 1, -5 gives 2 and 0
    // gives 0.
    if (style == ValueStyle::BySign)
        style = value > 0 ? ValueStyle::Gain : value < 0 ? ValueStyle::Loss : ValueStyle::Plain;
    return static_cast<int>(style);
}

} // namespace

void DrawValueNumber(CSurface& target, int x, int y, int digitRow, int value, bool withSign, ValueStyle style)
{
    CAnime* sprite = g_systemSprites[SystemSprite::Value].get();
    if (!sprite)
        return;
    const int row = digitRow + GetRowOffset(style, value);
    const auto put = [&](int glyph) {
        x -= kDigitWidth;
        sprite->Draw(target, sprite->GetPatternIndex(row, glyph), float(x), float(y));
    };
    // Widened before abs, because the amount of the smallest int does not fit into an int. Digits
    // are put from the last to the first, and 0 still gets one.
    std::int64_t rest = std::abs(std::int64_t{value});
    do
        put(static_cast<int>(rest % 10));
    while ((rest /= 10) > 0);
    if (withSign)
        put(value < 0 ? kMinus : kPlus);
}

void DrawNewMark(CSurface& target, int x, int y)
{
    if (CAnime* parts = g_systemSprites[SystemSprite::MenuParts].get())
        parts->Draw(target, parts->GetPatternIndex(kNewMarkAnime, 0), float(x), float(y));
}

bool IsDismissInput()
{
    const InputState& input = g_inputState;
    return input.LeftClick() || input.RightClick() || input.IsTriggered(InputBit::Decide | InputBit::Cancel);
}

void NotifyPracticeEquipChanged(int heroine)
{
    CBattleCommon::RequestPracticeRestart(heroine);
}
