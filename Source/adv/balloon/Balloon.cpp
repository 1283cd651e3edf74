/*
 * Builds, moves, saves and draws speech balloons. Both CBalloon constructors fix place, size and
 * priority first and then call Open, which creates the text and the shadow as children and starts
 * the counters of lift and fade. Update copies these counters to Z and alpha and moves the balloon
 * along with its figure, if it follows one. Body, shadow and text all find their place through
 * ToScreenX and ToScreenY, so they stay together under scroll and zoom. A balloon without text
 * never gets that far and has no children, hence the checks of m_opString.
 */
#include "adv/balloon/Balloon.h"

#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/BalloonRecord.h"
#include "dressup/costume/CostumeManager.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/Units.h"
#include "ui/text/String.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int kOpenFrames = 16;
constexpr int kLargestText = 4096;
constexpr int kMarkRoom = 20;  // behind the longest line
constexpr int kLineSlack = 30; // so that the text breaks its lines where it did when it was measured

// Any number outside the table becomes Speech. GetBalloonShape only asserts the range, so a type
// from a script or a record has to pass through here before it is used as an index.
int CheckType(int type)
{
    return type >= 0 && type < BalloonType::Count ? type : BalloonType::Speech;
}

int CheckSize(int size)
{
    return std::clamp(size, 0, kLargestText);
}

// A zoom of 256 changes nothing. With center 400 and zoom 512, place 500 comes out at 400 + (512 *
// 100 >> 8) = 600. The product is formed in 64 bits so that it cannot overflow.
int Zoom(int place, int center, int zoom)
{
    return center + static_cast<int>(std::int64_t{zoom} * (place - center) >> 8);
}

// Stands at its balloon's X and Y, and is drawn inside the border, wherever the balloon is seen.
class CBalloonString final : public CString
{
public:
    CBalloonString(const CBalloon& owner, std::uint32_t kind, const std::string& text, const TextFormat& format)
        : CString(kind, text, owner.GetX(), owner.GetY(), format), m_owner(owner)
    {
        m_nPriority = owner.m_nPriority + 1;
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const Point shift = m_owner.ToScreen({x, y});
        CString::Draw(target, shift.x, shift.y);
    }

    // The end of the message does not empty a balloon that stays.
    void Close() override
    {
        if (!IsComplete())
            ShowAll();
    }

private:
    const CBalloon& m_owner;
};

// Draws the owner's body a second time, at a quarter of its alpha. While Z goes from 0 to 4, the
// shift of the shadow goes from 4 to 8 and that of the body from 4 to 0: they start on top of each
// other and end 8 pixels apart.
class CBalloonShadow final : public CObject
{
public:
    CBalloonShadow(const CBalloon& owner, int rest) : m_owner(owner), m_nRest(rest)
    {
        m_nLayer = Layer::Message;
        m_nPriority = owner.m_nPriority - 1;
    }

    void Draw(CSurface& target, int x, int y) override
    {
        m_owner.DrawBody(target, {x, y}, m_nRest + m_owner.GetZ(), DrawMode::Dec, m_owner.m_nAlpha / 4);
    }

private:
    const CBalloon& m_owner;
    const int m_nRest; // where body and shadow lie on each other
};

} // namespace

CBalloon::CBalloon(const BALLOONARGS& args)
    : m_nType(CheckType(args.type)), m_nTextColor(args.color), m_nFollowCharId(args.followCharId)
{
    if (args.text.empty() && args.extraText.empty())
    {
        Release();
        return;
    }
    // The offset in the arguments leads to the text, the one kept here to the corner of the body.
    // The border of a Speech balloon is 25 + 10 = 35, so an offset of 100 is kept as 65.
    const int border = GetShape().GetBorder();
    m_offset = {args.offset.x - border, args.offset.y - border};
    m_nX = args.position.x + m_offset.x;
    m_nY = args.position.y + m_offset.y;
    // This has to stand before Open, because text and shadow take their priorities from it when
    // they are made.
    m_nPriority = args.priority;
    Measure(args.text + args.extraText);
    Open(TextKind::Message, args.text, args.character);
}

CBalloon::CBalloon(const CMapData& record)
    : m_nType(CheckType(record.GetInt(balloonKey::Type))), m_nTextColor(record.GetInt(balloonKey::TextColor)),
      m_nFollowCharId(record.GetInt(balloonKey::FollowCharId))
{
    const std::string text = record.GetString(balloonKey::Message);
    if (text.empty())
    {
        Release();
        return;
    }
    m_offset = {record.GetInt(balloonKey::OffsetX), record.GetInt(balloonKey::OffsetY)};
    m_nX = record.GetInt(balloonKey::X);
    m_nY = record.GetInt(balloonKey::Y);
    m_nWidth = CheckSize(record.GetInt(balloonKey::Width));
    m_nHeight = CheckSize(record.GetInt(balloonKey::Height));
    m_nPriority = record.GetInt(balloonKey::Priority);
    // Tails are numbered from 0, and the first missing number ends the list. The mask lets only
    // mirror bits through, since the flags are later combined with the draw mode.
    for (int n = 0; const CMapData* const tail = record.FindChild(balloonKey::Numbered(balloonKey::Tail, n)); ++n)
    {
        m_tails.push_back({tail->GetInt(balloonKey::TailPattern),
                           {tail->GetInt(balloonKey::X), tail->GetInt(balloonKey::Y)},
                           tail->GetInt(balloonKey::TailRotates) != 0,
                           tail->GetInt(balloonKey::TailFlags) & DrawMode::MirrorMask});
    }
    Open(TextKind::Complete, text, 0);
    if (m_opString)
        m_opString->GoOnAsMessage();
}

// X and Y are written as they are now, after all following and shifting, and together with the
// offset they still yield the anchor. Lift and fade are not written: a restored balloon opens
// anew.
void CBalloon::Save(CMapData& record) const
{
    record.m_mapString[balloonKey::Message] = m_opString ? m_opString->GetLayout().GetText() : "";
    record.m_mapInt[balloonKey::TextColor] = m_nTextColor;
    record.m_mapInt[balloonKey::Type] = m_nType;
    record.m_mapInt[balloonKey::X] = m_nX;
    record.m_mapInt[balloonKey::Y] = m_nY;
    record.m_mapInt[balloonKey::OffsetX] = m_offset.x;
    record.m_mapInt[balloonKey::OffsetY] = m_offset.y;
    record.m_mapInt[balloonKey::Width] = m_nWidth;
    record.m_mapInt[balloonKey::Height] = m_nHeight;
    record.m_mapInt[balloonKey::Priority] = m_nPriority;
    record.m_mapInt[balloonKey::FollowCharId] = m_nFollowCharId;
    int n = 0;
    for (const BALLOONTAIL& tail : m_tails)
    {
        auto& values = record.m_mapChild[balloonKey::Numbered(balloonKey::Tail, n++)].m_mapInt;
        values[balloonKey::TailPattern] = tail.pattern;
        values[balloonKey::X] = tail.position.x;
        values[balloonKey::Y] = tail.position.y;
        values[balloonKey::TailRotates] = tail.rotates;
        values[balloonKey::TailFlags] = tail.flags;
    }
}

// A body with such a line is as wide as the screen.
int CBalloon::GetLongestLine() const
{
    // On a screen 800 wide a Speech balloon gets 800 - 70 - 20 = 710. Measure adds the 20 again
    // and GetFrameSize the 70.
    return g_nBaseScreenWidth - 2 * GetShape().GetBorder() - kMarkRoom;
}

void CBalloon::Measure(const std::string& text)
{
    TextLayout layout(TextKind::Measure, text, {.width = GetLongestLine()});
    layout.Run();
    m_nWidth = CheckSize(layout.GetWidth() + kMarkRoom);
    m_nHeight = CheckSize(layout.GetHeight());
}

void CBalloon::Open(std::uint32_t textKind, const std::string& text, int character)
{
    m_nLayer = Layer::Message;
    m_nAlpha = 0;
    m_anime = LoadAnimeShared("Balloon.spm");
    // A longest line of 200 gives a width of 220 and lets the text run to 250, but never past the
    // limit that it was measured with.
    const TextFormat format{
        .width = std::min(m_nWidth + kLineSlack, GetLongestLine()), .color = m_nTextColor, .character = character};
    m_opString = MakeChild<CBalloonString>(*this, *this, textKind, text, format);
    m_opShadow.Set(MakeChild<CBalloonShadow>(*this, *this, kLift));
    // FollowCharacter moves by differences, so it needs the figure's place at the opening;
    // otherwise the first Update would make the balloon jump.
    if (m_nFollowCharId >= 0)
        m_followed = GetFieldUnitScreenPos(m_nFollowCharId);
    StartMove(State::Opening, kLift, 256);
}

// The counters' values are copied at once, so that Z and alpha agree with them even before the
// next Update. While the player skips, the move is given 0 frames.
void CBalloon::StartMove(State state, int lift, int alpha)
{
    const int frames = g_nSkipLevel != SkipLevel::None ? 0 : ScaleWindowFrames(kOpenFrames);
    m_state = state;
    m_lift.StartTo(CounterMode::Linear, frames, lift);
    m_fade.StartTo(CounterMode::Linear, frames, alpha);
    m_nZ = m_lift.GetValue();
    m_nAlpha = m_fade.GetValue();
}

void CBalloon::Show()
{
    if (m_state != State::Opening)
        StartMove(State::Opening, kLift, 256);
    if (m_opString)
        m_opString->Show();
}

void CBalloon::Hide()
{
    // A second call must not start the move again or raise g_bInputReset once more.
    if (m_state != State::Opening)
        return;
    StartMove(State::Hiding, 0, 0);
    if (m_opString)
        m_opString->Hide();
    g_bInputReset = true; // the click that hid it does not turn the page
}

void CBalloon::Update()
{
    m_lift.Increment();
    m_fade.Increment();
    m_nZ = m_lift.GetValue();
    m_nAlpha = m_fade.GetValue();
    if (m_nFollowCharId >= 0)
        FollowCharacter();
}

// Adds only the way that the figure has gone since the last call: from 300 to 310 it takes a
// balloon at 450 to 460. Shifts made by SetOffset in between are therefore kept.
void CBalloon::FollowCharacter()
{
    const Point now = GetFieldUnitScreenPos(m_nFollowCharId);
    const Point before = std::exchange(m_followed, now);
    SetPos(m_nX + now.x - before.x, m_nY + now.y - before.y);
}

// Closes every balloon of the latest speaker, not just this one, unless that speaker is kept.
void CBalloon::OnMessageEnded()
{
    CBalloonManager::GetInstance().CloseLatestUnlessKept();
}

// The text has a position of its own and must be told of each move. The shadow needs no word,
// since DrawBody reads X and Y of the balloon.
void CBalloon::SetPos(int x, int y)
{
    m_nX = x;
    m_nY = y;
    if (m_opString)
        m_opString->SetPos(x, y);
}

// With X at 300 and an offset of 50 the anchor is at 250. A new offset of 80 moves X to 330, and
// 330 - 80 is still 250.
void CBalloon::SetOffset(int x, int y)
{
    const Point before = std::exchange(m_offset, {x, y});
    SetPos(m_nX + x - before.x, m_nY + y - before.y);
}

// The tail sits on the upper line of the body if the point is above its center, otherwise on the
// lower one: at 25 or 105 in a Speech frame 130 high. The horizontal place is stored without
// limits, because GetTailX applies them at each drawing.
void CBalloon::SetTargetPosition(Point point, std::uint32_t flags)
{
    const BalloonShape& shape = GetShape();
    if (shape.tailPattern < 0)
        return;
    const int y = point.y < GetCenter().y ? shape.margin : GetFrameSize().y - shape.margin;
    m_tails.push_back({shape.tailPattern, {point.x - m_nX, y}, false, flags});
}

// The new text starts where the old one ends. With a body offset of 65, a border of 35 and a
// height of 60, the old text covers 100 to 160 below the anchor and the new one begins at 160,
// plus the shift. The caller fills in text, color and voice.
BALLOONARGS CBalloon::GetContinuation(Point shift) const
{
    const int border = GetShape().GetBorder();
    return {.position = {m_nX - m_offset.x, m_nY - m_offset.y},
            .offset = {m_offset.x + border + shift.x, m_offset.y + border + m_nHeight + shift.y},
            .type = m_nType,
            .followCharId = m_nFollowCharId,
            .priority = m_nPriority};
}

std::vector<BALLOONTAIL> CBalloon::TakeTails()
{
    return std::exchange(m_tails, {});
}

CString* CBalloon::GetText() const
{
    return m_opString.Get();
}

Point CBalloon::GetFrameSize() const
{
    const int border = GetShape().GetBorder();
    return {m_nWidth + 2 * border, m_nHeight + 2 * border};
}

Point CBalloon::GetCenter() const
{
    const Point size = GetFrameSize();
    return {m_nX + size.x / 2, m_nY + size.y / 2};
}

// Moving the center by the offset makes the zoom act on the anchor alone. With no scroll, center
// 400, offset 50 and zoom 512, X at 550 has its anchor at 500; that is seen at 600, and the body
// at 650.
int CBalloon::ToScreenX(int x) const
{
    return Zoom(x - GetScrollXClamped(true), g_screenZoom.centerX.GetValue() + m_offset.x, GetZoomX());
}

int CBalloon::ToScreenY(int y) const
{
    return Zoom(y - GetScrollYClamped(true), g_screenZoom.centerY.GetValue() + m_offset.y, GetZoomY());
}

// Only the corner is zoomed; the way from it is added pixel by pixel. If X 300 is seen at 340 and
// the border is 35, position 310 lands on 385.
Point CBalloon::ToScreen(Point position) const
{
    const int border = GetShape().GetBorder();
    return {ToScreenX(m_nX) + border + position.x - m_nX, ToScreenY(m_nY) + border + position.y - m_nY};
}

int CBalloon::GetTextRight() const
{
    return ToScreenX(m_nX) + GetShape().GetBorder() + m_nWidth;
}

int CBalloon::GetTextBottom() const
{
    return ToScreenY(m_nY) + GetShape().GetBorder() + m_nHeight;
}

// Painted at the first Draw and then kept, because the random outline would change with each
// painting. A later change of width or height does not reach the picture. If no surface was to be
// had, the next Draw tries again.
void CBalloon::RenderFrame()
{
    if (!m_surface)
        m_surface = PaintBalloonFrame(m_nType, GetFrameSize(), m_anime.get());
}

// It follows the zoom around the anchor, but never leaves the edge that it stands on.
int CBalloon::GetTailX(const BALLOONTAIL& tail) const
{
    // Needs m_anime, which DrawBody has checked before it calls this.
    const Rect& bound = m_anime->Pattern(tail.pattern).m_rcBound;
    const int first = GetShape().margin - bound.left;
    const int last = GetFrameSize().x - bound.right - GetShape().margin;
    // Position plus offset is the tail's distance from the anchor, the part that the zoom may
    // change.
    const int x = GetShare(tail.position.x + m_offset.x, GetZoomX()) - m_offset.x;
    // In a very narrow body `last` can be less than `first`, which std::clamp does not allow.
    return x < first ? first : std::min(x, last);
}

void CBalloon::DrawBody(CSurface& target, Point origin, int shift, std::uint32_t mode, int alpha) const
{
    if (!m_surface || alpha <= 0)
        return;
    const Point corner{ToScreenX(m_nX + origin.x) + shift, ToScreenY(m_nY + origin.y) + shift};
    m_surface->DrawAll(target, corner.x, corner.y, mode, alpha);
    if (!m_anime)
        return;
    for (const BALLOONTAIL& tail : m_tails)
        m_anime->Draw(target, tail.pattern, corner.x + GetTailX(tail), corner.y + tail.position.y, tail.flags | mode,
                      alpha);
}

void CBalloon::Draw(CSurface& target, int x, int y)
{
    RenderFrame();
    DrawBody(target, {x, y}, kLift - m_nZ, DrawMode::Add, m_nAlpha);
}

// The layer is set after the base constructor, because Open has put the balloon on Layer::Message.
CSystemBalloon::CSystemBalloon(const BALLOONARGS& args) : CBalloon(args)
{
    m_nLayer = Layer::Ui;
}
