/*
 * Marks the locked target with three arms, each a bracket and four ticks, and with optional texts.
 * The marks are child action objects that animate themselves; this object follows the target's
 * body centre, and Arrange sends them to their places around it. The constructor moves them in
 * from outside, Close moves them back, and Update releases the object once that is done. Label and
 * distance are drawn directly and share the flicker in m_counter.
 */
#include "battle/hud/info/LockCursor.h"

#include "adv/scene/action/ActionObject.h"
#include "base/Format.h"
#include "battle/hud/HudKit.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/Units.h"

#include <algorithm>
#include <utility>

using namespace hud;

namespace
{

// Animations of "LockCursor.spm".
constexpr int kMarks = 1; // three brackets, then their ticks
constexpr int kUnderline = 3;

constexpr int kMoveFrames = 8;
constexpr int kFlickerFrames = 12;
constexpr int kStrength = 192;
constexpr int kGlyphWidth = 8;
constexpr std::string_view kLabel = "UNKNOWN";
constexpr double kPixelsPerMetre = 30;

} // namespace

CLockCursor::CLockCursor(CBattleObject& target, std::shared_ptr<CAnime> font)
    : m_target(&target), m_font(std::move(font))
{
    if (!GetPlayerUnit())
    {
        Release();
        return;
    }
    m_nLayer = Layer::Battle;
    m_nPriority = DrawPriority::UnitMarks;
    m_anime = LoadSpriteWithPictures("LockCursor.spm");
    m_bNear = GetPlayerUnit()->IsTargetInReach();
    m_counter = MakePulse(4, 0, kStrength);
    SetPos(GetBodyCenter(target).x, GetBodyCenter(target).y);

    for (int number = 0; number < std::ssize(m_arms); ++number)
        MakeArm(number);
    // The order matters: the first call puts the marks outside in no time, the second starts the
    // move to their places from there.
    Arrange(0, false);
    Arrange(kMoveFrames, true);
    // Comes last because it can only hide marks that have been made.
    Refresh();
}

void CLockCursor::MakeArm(int number)
{
    const auto make = [this](int frame) {
        auto* mark = MakeChild<CActionObject>(*this, this, m_nPriority, SpriteAnime(m_anime, kMarks, frame), 0, 0,
                                              ActionAttribute::Battle);
        if (mark)
            mark->Fade(kMoveFrames, kEaseOut, DrawMode::AlphaAdd, kStrength);
        return mark;
    };
    Arm& arm = m_arms[number];
    arm.bracket.Set(make(number));
    if (arm.bracket)
    {
        arm.bracket->Zoom(0, 0, 0, 0);
        arm.bracket->Zoom(kMoveFrames, kEaseOut, kFullScale, kFullScale);
        arm.bracket->Blink(4, 96, 128, 0);
    }
    for (int i = 0; i < kTickCount; ++i)
    {
        // Frames 0 to 2 are the brackets, so the ticks of arm 1 use frame 4.
        arm.ticks[i].Set(make(number + static_cast<int>(m_arms.size())));
        if (arm.ticks[i])
            arm.ticks[i]->Blink(16, 0, 128, 4 * i);
    }
}

void CLockCursor::Arrange(int frames, bool isInPlace)
{
    // Far brackets rest at 48 and come from 16; near ones rest at -20 and come from -52, where a
    // negative radius lies on the opposite side of the centre.
    const int bracketRadius = (m_bNear ? -20 : 48) - (isInPlace ? 0 : 32);
    const int firstTick = (m_bNear ? 8 : 4) + (isInPlace ? 0 : 8);
    int degrees = 90;
    for (const Arm& arm : m_arms)
    {
        if (arm.bracket)
            arm.bracket->PolarOffset(frames, kEaseOut, bracketRadius, FromDegrees(degrees));
        for (int i = 0; i < kTickCount; ++i)
        {
            if (!arm.ticks[i])
                continue;
            // Ticks lie 4 apart, from 16 to 28 when far and from 32 to 44 when near, and 32
            // further out when not in place. The far ones stand opposite their arm's angle.
            arm.ticks[i]->PolarOffset(frames, kEaseOut, 4 * (firstTick + i),
                                      FromDegrees(degrees + (m_bNear ? 0 : 180)));
            arm.ticks[i]->Rotate(frames, kEaseOut, FromDegrees(m_bNear ? 180 : 0));
        }
        degrees += 120;
    }
}

void CLockCursor::Refresh()
{
    for (const CObjectPointer& mark : GetChildren())
        Tell(IsHudOn(HudSwitch::LockCursor) ? &CObject::Show : &CObject::Hide, mark);
}

void CLockCursor::Close()
{
    // A second call would start the fade and the flicker again.
    if (std::exchange(m_bClosing, true))
        return;
    Arrange(kMoveFrames, false);
    for (const Arm& arm : m_arms)
    {
        if (arm.bracket)
            arm.bracket->Zoom(kMoveFrames, kEaseOut, 0, 0);
    }
    for (const CObjectPointer& mark : GetChildren())
    {
        // The cast holds because the children are made in MakeArm, as action objects.
        if (mark)
            static_cast<CActionObject&>(*mark).Fade(kMoveFrames, kEaseOut, DrawMode::AlphaAdd, 0);
    }
    m_counter = MakePulse(4, kStrength, 0);
    m_nFrames = 0;
}

void CLockCursor::Update()
{
    const CMeka* player = GetPlayerUnit();
    if (!m_target || !player)
        return Release();
    if (RunsAfter(*m_target))
        return;
    SetPos(GetBodyCenter(*m_target).x, GetBodyCenter(*m_target).y);
    // The texts flicker for the first 12 updates and then stay at 192; Close resets the count so
    // that they flicker again.
    m_nFrames++ < kFlickerFrames ? m_counter.Increment() : m_counter.SetValue(kStrength);

    if (m_bClosing)
    {
        // The brackets all get the same 8 frames, so the first stands for the rest; if it is
        // missing, there is no wait.
        if (!m_arms[0].bracket || !m_arms[0].bracket->IsBusy())
            Release();
    }
    else if (std::exchange(m_bNear, player->IsTargetInReach()) != m_bNear)
    {
        Arrange(kMoveFrames, true);
    }
}

void CLockCursor::DrawText(CSurface& target, std::string_view text, Point center) const
{
    // Only the steps between characters count: 7 characters start 24 pixels left of the centre.
    int x = center.x - static_cast<int>(text.size() - 1) * kGlyphWidth / 2;
    for (const char character : text)
    {
        m_font->Draw(target, character, x, center.y, DrawMode::Add, m_counter.GetValue());
        x += kGlyphWidth;
    }
}

void CLockCursor::Draw(CSurface& target, int x, int y)
{
    const CMeka* player = GetPlayerUnit();
    if (!IsHudOn(HudSwitch::LockCursor) || !m_target || !player)
        return;
    const Point line{x + m_nX, y + m_nY - 52};
    const bool hasLabel = IsHudOn(HudSwitch::LockLabel);
    const bool hasDistance = IsHudOn(HudSwitch::LockDistance);
    if (hasLabel)
        DrawText(target, kLabel, {line.x, line.y - (hasDistance ? 9 : 0)});
    if (hasLabel && hasDistance)
    {
        // For the 7 characters of the label this is 56 + 16 = 72 pixels.
        const int width = std::max(static_cast<int>(kLabel.size()) * kGlyphWidth + 16, 56);
        m_anime->DrawClipped(target, m_anime->GetPatternIndex(kUnderline, 0), line.x - width / 2, line.y - 5,
                             {0, 0, width, 1}, DrawMode::Add, m_counter.GetValue());
    }
    if (hasDistance)
    {
        const int way = FixedLength(m_target->GetX() - player->GetX(), m_target->GetY() - player->GetY());
        // The way is in fixed point; one of 450 pixels reads 15.00.
        DrawText(target, Format("%.2f", double(way) / kFixedOne / kPixelsPerMetre), line);
    }
}
