/*
 * Shows a frozen copy of an object, either a sprite frame or a picture rendered once from a model,
 * and lets events change and end it. CreateUnitParts copies the source's look into a parameter
 * record and registers the copy. The Add functions build events, which Play stores in the copy and
 * enters in its event slots. Update then steps the clock once a frame, refreshes the look and
 * moves the copy, waiting where needed for the object it follows.
 */
#include "battle/shot/Parts.h"

#include "battle/object/EventSlots.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/Surface.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventChange.h"
#include "waza/event/body/EventSprite.h"

#include <algorithm>
#include <bit>

namespace
{

// The picture of a model has soft edges, so it needs blending at the least.
SpriteAttrType GetAttrType(std::uint32_t mode, bool isOfModel)
{
    // The highest set bit decides the type: a mode of 4 gives 3, and 0 gives 0. Mirror bits are
    // removed first so that they cannot be taken for it, and Alpha only decides when the mode has
    // no higher bit.
    mode &= ~DrawMode::MirrorMask;
    return static_cast<SpriteAttrType>(std::bit_width(isOfModel ? mode | DrawMode::Alpha : mode));
}

} // namespace

CParts::CParts(const CBattleObjectParam& param, std::shared_ptr<CAnime> sprite)
    : CBattleObject(param, ObjectType::Parts)
{
    // The sprite has to be in place before ChooseSpritePattern looks for the frame. For a model it
    // is null, and Draw uses the surface instead.
    m_anime = std::move(sprite);
    m_look.drawScale = param.scale;
    ChooseSpritePattern();
}

CParts::CParts(const CBattleObjectParam& param, CDressUpUnit& model) : CParts(param, nullptr)
{
    // The model is rendered only here, so later poses do not reach the copy. The origin stored
    // with the picture is what DrawModel places on the map.
    model.RenderToSurface(m_surface, &m_origin);
}

// The header only declares CEventObject, and deleting the owned events needs the full type.
CParts::~CParts() = default;

void CParts::Update()
{
    const bool isHeld = IsHeld();
    SetFlag(ObjectFlag::Active, !isHeld);
    // FrameBegun stays set while the copy has to wait, so that a repeated call goes on below and
    // does not step the clock twice in the same frame.
    if (!HasFlag(ObjectFlag::FrameBegun) && !BeginCopyFrame())
        return;

    const bool isFollowing = IsFollowing();
    // What it follows has not had its turn yet, so its position would be a frame old. A copy that
    // follows itself must not wait, or it would never go on.
    if (isFollowing && GetLink(Link::Followed) != this && RunsAfter(*GetLink(Link::Followed)))
        return;
    if (!isHeld)
        Refresh();
    // A held copy still moves along with the object it follows; only its look stands still.
    if (isFollowing || !isHeld)
    {
        GetVectors().Update(m_move.speedDivisor);
        UpdatePosition();
    }
    if (!isFollowing || RunLateChanges())
        SetFlag(ObjectFlag::FrameBegun, false);
}

// It takes no notice of hit-stops.
bool CParts::BeginCopyFrame()
{
    m_input.held = g_inputState.held[0];
    m_input.pressed = g_inputState.trigger[0];
    // The result divides speeds, so it must not fall below 1.
    m_move.speedDivisor = std::max(Percent(m_lpScreenSpeed ? m_lpScreenSpeed->GetDivisor() : 1, m_move.slowRate), 1);
    // Change events come before the test of the command, so that a command they set is carried out
    // in this frame, in place of a step of the clock.
    RunChangeEvents();
    if (!m_move.command)
        AdvanceMoveClock();
    else if (!ExecPendingCommand())
        return false;
    TakeFollowedPlace();
    SetFlag(ObjectFlag::FrameBegun);
    return true;
}

void CParts::Draw(CSurface& target, int x, int y)
{
    // The picture sits half the body height above the given point: a height of 100 lifts it by 50
    // pixels.
    y -= m_contact.bodyHeight / 2;
    if (m_surface)
        DrawModel(target, x, y);
    else if (m_anime && m_nPattern >= 0)
        DrawPattern(target, GetDrawPoint(x, y), m_nDrawMode, m_nAlpha);
}

void CParts::DrawModel(CSurface& target, int x, int y)
{
    const Point size{m_surface->GetWidth(), m_surface->GetHeight()};
    // Mirroring moves the origin to the other side of the picture, which keeps the model's anchor
    // on the same place. In a picture 100 wide, an origin of 30 becomes 70. At a drawScale of 512,
    // which is 2.0, and a place of 400, the picture then runs from 400 - 140 = 260 to 460.
    const Point origin{m_nDrawMode & DrawMode::MirrorX ? size.x - m_origin.x : m_origin.x,
                       m_nDrawMode & DrawMode::MirrorY ? size.y - m_origin.y : m_origin.y};
    const PointF scale{m_look.drawScale.x / 256.0f, m_look.drawScale.y / 256.0f};
    const Point place = GetDrawPoint(x, y);
    const float left = place.x - origin.x * scale.x;
    const float top = place.y - origin.y * scale.y;
    m_surface->DrawStretch(target, {left, top, left + size.x * scale.x, top + size.y * scale.y},
                           {0, 0, static_cast<float>(size.x), static_cast<float>(size.y)}, m_nDrawMode, m_nAlpha);
}

void CParts::Play(EventKind kind, std::unique_ptr<CEventObject> event, int start, int end)
{
    event->frame.Set(start, end);
    // The slots are given a reference to the event, which m_events owns. Each event has its own
    // allocation, so its address holds when the vector grows.
    GetSlots().AddEvent(kind, *m_events.emplace_back(std::move(event)));
    // It may be drawn before its first update.
    if (kind != EventKind::Change)
        Refresh();
}

void CParts::AddScaleEvent(int start, int end, ValueBase startType, int startValue, ValueBase endType, int endValue)
{
    auto event = std::make_unique<CEventValRandom>();
    event->value.startType = startType;
    event->value.startValue = startValue;
    event->value.endType = endType;
    event->value.endValue = endValue;
    Play(EventKind::Scale, std::move(event), start, end);
}

void CParts::AddSpriteAttrStrengthEvent(int start, int end, std::uint32_t mode, ValueBase startType, int startStrength,
                                        ValueBase endType, int endStrength)
{
    auto event = std::make_unique<CEventSpriteAttr>();
    event->type = GetAttrType(mode, m_surface != nullptr);
    event->startType = startType;
    event->start.strength = startStrength;
    event->endType = endType;
    event->end.strength = endStrength;
    Play(EventKind::SpriteAttr, std::move(event), start, end);
}

void CParts::AddSpriteAttrEvent(int start, int end, std::uint32_t mode, int startRed, int startGreen, int startBlue,
                                int endRed, int endGreen, int endBlue)
{
    auto event = std::make_unique<CEventSpriteAttr>();
    event->type = GetAttrType(mode, m_surface != nullptr);
    event->start = {.red = startRed, .green = startGreen, .blue = startBlue};
    event->end = {.red = endRed, .green = endGreen, .blue = endBlue};
    Play(EventKind::SpriteAttr, std::move(event), start, end);
}

void CParts::AddChangeEvent(int frame)
{
    auto event = std::make_unique<CEventChange>();
    event->change.action = CTerm(kTermAction, {kActionRemove});
    event->change.Add(CTerm(kTermRoot, {0}));
    // One that is overdue would never come.
    frame = std::max(frame, 0);
    // Start and end are the same frame, so the removal is due at a single moment; a frame of -5
    // has become 0 by now.
    Play(EventKind::Change, std::move(event), frame, frame);
}

CParts* CBattleCommon::CreateUnitParts(CBattleObject& source, int x, int y, int z)
{
    CBattleObjectParam param;
    param.position = {x, y, z};
    param.touchRules = {};
    param.spriteGroup = source.m_look.spriteGroup;
    param.anime = source.m_look.anime;
    param.frame = source.m_look.frame;
    param.scale = source.m_look.drawScale;
    param.direction = source.GetDirection();
    // A dressed-up unit is drawn from its model, so its present pose is rendered; any other source
    // hands over its sprite.
    if (source.HasDressUpModel())
        return RegisterObject(std::make_unique<CParts>(param, *source.m_model.unit));
    return RegisterObject(std::make_unique<CParts>(param, source.m_anime));
}
