/*
 * Builds a mood mark from a main sprite and its parts, moves them according to the kind and fades
 * them with the owner. The constructor creates the sprites invisible and sets up the motions that
 * run by themselves. Update then drives the remaining motions, advances the fades and gives each
 * sprite its alpha. Close starts the fade to nothing, after which Update releases the balloon.
 */
#include "fieldmap/object/Balloon.h"

#include "adv/scene/action/ActionObject.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"

namespace fieldmap
{
namespace
{

constexpr int kFadeFrames = 8;
constexpr int kLoopPause = 20; // between the going of the dots and their next round

// Takes null, so the result of AddPart can be passed on unchecked.
void Jolt(CActionObject* sprite)
{
    if (sprite)
        sprite->Shake(16, ShakeType::Random, 8, 1, 0);
}

// It grows upwards from nothing, and hops.
void Pop(CActionObject& part, int low, int high)
{
    // The width is full from the start and the height grows from 0. With 12 and -4 the part rises
    // 16 pixels in 8 frames, then drops back to 12.
    part.Zoom(0, 0, 256, 0);
    part.Zoom(16, kEaseOut, 256, 256);
    part.Move(0, 0, 0, low);
    part.Move(8, kEaseOut, 0, high);
    part.RequestMove(8, kEaseIn, 0, low);
}

} // namespace

CBalloon::CBalloon(CFieldMapObject& owner, BalloonKind kind) : m_opOwner(&owner), m_kind(kind)
{
    m_nLayer = Layer::Scene;
    m_nPriority = DrawPriority::FieldBalloon;
    m_anime = LoadSpriteOrEmpty("FieldMapBalloon.spm");

    m_main.fade.SetRange(kFadeFrames, 0, kFullAlpha);
    // The parts of these two kinds keep their fades unstarted, because RunTimeline brings them in
    // one by one.
    if (kind != BalloonKind::Bored && kind != BalloonKind::Asleep)
        for (Piece& part : m_parts)
            part.fade = m_main.fade;

    const Point center = GetScreenCenter();
    // Each kind has two animations, an even one for the main sprite and the next odd one for its
    // parts.
    m_main.sprite = CreateSprite(&owner, 2 * static_cast<int>(kind), -1, {center.x + 30, center.y - 80});
    if (!m_main.sprite)
        return;
    StartMainMotion(*m_main.sprite);
    CreateParts();
}

CActionObject* CBalloon::CreateSprite(CObject* parent, int anime, int frame, Point at)
{
    auto* sprite =
        MakeChild<CActionObject>(*this, parent, m_nPriority, SpriteAnime(m_anime, anime, frame), at.x, at.y, 0);
    // Hidden until Update works out the real alpha, so the sprite does not flash up at full
    // strength.
    if (sprite)
        sprite->Fade(0, 0, DrawMode::Alpha, 0);
    return sprite;
}

CActionObject* CBalloon::AddPart(Point at, int frame)
{
    CActionObject* part = CreateSprite(m_main.sprite.Get(), 2 * static_cast<int>(m_kind) + 1, frame, at);
    // The slot is used up even when no sprite was made, so later parts keep their index. No kind
    // adds more than the three that fit.
    m_parts[m_nPartCount++].sprite = part;
    return part;
}

void CBalloon::StartMainMotion(CActionObject& main)
{
    const Point center = GetScreenCenter();
    switch (m_kind)
    {
    case BalloonKind::Surprise:
    case BalloonKind::Shocked:
    case BalloonKind::Chasing:
        Jolt(&main);
        break;
    case BalloonKind::Strolling:
    case BalloonKind::Asleep:
        main.ZoomCycle(m_kind == BalloonKind::Asleep ? 64 : 32, 248, 264, 248, 264);
        break;
    case BalloonKind::Sigh:
        // Replaces the position from the constructor: the sigh begins lower and drifts 10 pixels
        // right and 25 up.
        main.Move(0, 0, center.x + 20, center.y - 35);
        main.Move(16, kEaseOut, center.x + 30, center.y - 60);
        break;
    default:
        break;
    }
}

void CBalloon::CreateParts()
{
    switch (m_kind)
    {
    case BalloonKind::Surprise:
        if (CActionObject* mark = AddPart({}))
        {
            Pop(*mark, 12, -4);
            mark->RequestZoomCycle(16, 256, 288, 256, 288);
        }
        break;
    case BalloonKind::Strolling:
        // The order matters to SwayParts, which takes the first part as the right one and the
        // second as the left.
        AddPart({8, 8}, 0);
        AddPart({-8, 8}, 1);
        break;
    case BalloonKind::Question:
        if (CActionObject* mark = AddPart({}))
        {
            Pop(*mark, 8, -8);
            mark->QueueWaitMove();
            mark->RequestRotateCycle(32, -1024, 1024);
        }
        break;
    case BalloonKind::Bored:
        for (const int x : {-12, 0, 12})
            AddPart({x, 0});
        break;
    case BalloonKind::Asleep:
        // The letters stand at -10, 0 and 10, and their shakes differ by 30, 32 and 34 so that
        // they do not move in step.
        for (int i = 0; i < 3; ++i)
            if (CActionObject* letter = AddPart({10 * (i - 1), 0}))
                letter->Shake(0, ShakeType::Random, 2, 30 + 2 * i, 0);
        break;
    case BalloonKind::Afraid:
        AddPart({}, 0);
        break;
    case BalloonKind::Angry:
        if (CActionObject* mark = AddPart({-8, 8}))
            mark->ZoomCycle(16, 224, 288, 224, 288);
        break;
    case BalloonKind::Shocked:
    case BalloonKind::Chasing:
        Jolt(AddPart({}));
        break;
    default:
        break;
    }
}

void CBalloon::Update()
{
    // While the field is covered, fades and timelines stand still and go on afterwards from where
    // they were. A closing balloon is not released before that.
    const bool isCovered = IsFieldCovered();
    if (!isCovered)
    {
        UpdateKind();
        m_main.fade.Increment();
        for (Piece& part : m_parts)
            part.fade.Increment();
    }

    // A lost owner or a hidden area gives 0, which hides the pieces without touching their own
    // fades.
    const int ownerAlpha = !isCovered && m_opOwner && m_opOwner->IsAreaVisible() ? m_opOwner->m_nAlpha : 0;
    ShowPiece(m_main, ownerAlpha);
    for (Piece& part : m_parts)
        ShowPiece(part, ownerAlpha);

    if (m_isClosing && m_main.fade.IsAtEnd())
        Release();
}

void CBalloon::ShowPiece(Piece& piece, int ownerAlpha)
{
    // Multiplied before dividing, as whole numbers would otherwise drop to 0: half a fade on a
    // half faint owner gives a quarter.
    if (piece.sprite)
        piece.sprite->Fade(0, 0, DrawMode::Alpha, piece.fade.GetValue() * ownerAlpha / kFullAlpha);
}

void CBalloon::UpdateKind()
{
    // The part may be missing, hence the checks below. The timelines stop on closing, since they
    // could start a fade in against the one of Close.
    CActionObject* first = m_parts[0].sprite.Get();
    if (m_kind == BalloonKind::Strolling && first && !first->IsBusy())
        SwayParts();
    else if (m_kind == BalloonKind::Bored && !m_isClosing)
        RunTimeline(20, 160);
    else if (m_kind == BalloonKind::Asleep && !m_isClosing)
        RunTimeline(40, 240);
    else if (m_kind == BalloonKind::Afraid && first && m_nFrame++ % 8 == 0)
    {
        // A new size of 192 to 255 and a new angle every eighth frame make the mark flicker.
        const int zoom = 192 + g_randomEngine() % 64;
        first->Zoom(0, 0, zoom, zoom);
        first->Rotate(0, 0, g_randomEngine() % FromDegrees(180));
    }
}

void CBalloon::SwayParts()
{
    for (const auto& [part, side] : {std::pair(m_parts[0].sprite.Get(), 1), std::pair(m_parts[1].sprite.Get(), -1)})
    {
        if (!part)
            continue;
        // The side mirrors the motion. Each part swings out to 12 and returns to 8, where it was
        // created, so that the next round joins on without a jump.
        part->Rotate(16, kEaseOut, 2048 * side);
        part->MoveX(16, kEaseOut, 12 * side);
        part->RequestRotate(16, kEaseIn, 0);
        part->RequestMoveX(16, kEaseIn, 8 * side);
        // The target is where the part already stands, so this just waits 32 frames before the
        // shake.
        part->RequestMoveX(32, 0, 8 * side);
        part->RequestShake(8, ShakeType::Random, 4, 1, 0);
    }
}

// The parts come one after the other, and go together.
void CBalloon::RunTimeline(int gap, int hideFrame)
{
    for (int i = 0; i < std::ssize(m_parts); ++i)
    {
        // With a gap of 20 the parts start at frames 0, 20 and 40, and all leave at 160.
        if (m_nFrame == i * gap)
            m_parts[i].fade.SetRange(kFadeFrames, 0, kFullAlpha);
        else if (m_nFrame == hideFrame)
            m_parts[i].fade.StartTo(CounterMode::Linear, kFadeFrames, 0);
    }
    // Hidden at 160, the round restarts after frame 180. The pause is longer than the fade, so the
    // parts are gone by then.
    m_nFrame = m_nFrame == hideFrame + kLoopPause ? 0 : m_nFrame + 1;
}

void CBalloon::Close()
{
    // A second call must not start the fade over, or the release would be put off.
    if (std::exchange(m_isClosing, true))
        return;
    m_main.fade.StartTo(CounterMode::Linear, kFadeFrames, 0);
    for (Piece& part : m_parts)
        part.fade.StartTo(CounterMode::Linear, kFadeFrames, 0);
}

} // namespace fieldmap
