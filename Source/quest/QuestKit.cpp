/*
 * Supplies what quest screens share: a pulsing focus alpha, a centred description of up to two
 * lines, and a reward drawn in sprite digits. FocusBlink moves only when its owner calls Step.
 */
#include "quest/QuestKit.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <memory>

namespace quest
{

namespace
{

constexpr int kBlinkFrames = 30;
constexpr int kDigitPitch = 24;

} // namespace

FocusBlink::FocusBlink()
{
    m_swing.SetRange(kBlinkFrames, 0, 256);
}

void FocusBlink::Step()
{
    m_swing.Increment();
    // At either end the range is turned round, so the light swings back without a jump.
    if (m_swing.IsAtEnd())
        m_swing.SetRange(kBlinkFrames, m_swing.GetTo(), m_swing.GetFrom());
}

int FocusBlink::GetAlpha() const
{
    // Maps the swing of 0 to 256 onto an alpha of 28 to 96, so the light never goes out
    // completely.
    return (m_swing.GetValue() - 15) * 8 / 30 + 32;
}

void DrawDescription(CSurface& target, const std::string& text, Point top)
{
    const std::size_t feed = text.find('\n');
    const std::string lines[] = {text.substr(0, feed), feed == std::string::npos ? "" : text.substr(feed + 1)};
    for (int i = 0; i < 2; ++i)
        if (const std::shared_ptr<CSurface> line = MakeTightLabel(lines[i], SystemFont::System24B, 0xFFFFFF))
            line->DrawAll(target, top.x - line->GetWidth() / 2, top.y + i * line->GetHeight());
}

void DrawReward(CAnime& sprite, CSurface& target, int reward, Point start)
{
    // This also keeps a minus sign out of the loop, where digit - '0' would give a negative index.
    if (reward < 1)
        return;
    for (const char digit : std::to_string(reward))
    {
        sprite.Draw(target, sprite.GetPatternIndex(QuestAnime::Digits, digit - '0'), start.x, start.y);
        start.x += kDigitPitch;
    }
}

} // namespace quest
