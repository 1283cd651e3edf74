/*
 * Runs the looks of a relay point: two lights and rising sparkles while it is active, a mark while
 * the leader stands on it, and another pair of marks while it is selected. Activate and Deactivate
 * change the state first and then bring lights, stand mark and mini map cell into line with it.
 * Sprites are made invisible or faded in; Update then sets the alpha of the lights and of the mini
 * map mark anew each frame, by whether the point can be seen.
 */
#include "adv/scene/action/ActionObject.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/unit/Unit.h"
#include "ui/EaseWord.h"

namespace fieldmap
{
namespace
{

// Animations. The first three come in two looks.
constexpr int kUpperLight = 1;
constexpr int kLowerLight = 3;
constexpr int kSparkle = 5;
constexpr int kStandMark = 8;
constexpr int kSelectMark = 9;

constexpr int kFadeFrames = 8;

// The pointer is let go at once, while the sprite still has its fade before it. So Update no
// longer overrides the alpha of a fading light, and a new sprite can take the place before the old
// one is gone.
void FadeAway(TObjectPointer<CActionObject>& sprite, int drawMode)
{
    if (sprite)
    {
        sprite->Fade(kFadeFrames, 0, drawMode, 0);
        sprite->Delete();
    }
    sprite = nullptr;
}

void SetAlpha(const TObjectPointer<CActionObject>& sprite, int drawMode, int alpha)
{
    if (sprite)
        sprite->Fade(0, 0, drawMode, alpha);
}

} // namespace

CRelayPoint::CRelayPoint(Column& column, State state, int destination)
    : CThing(column, ObjectKind::RelayPoint, ColumnFlag::RelayPoint, "FieldMapRelayPoint.spm"),
      m_destination(destination)
{
    // An empty point needs no call, since m_state starts as Empty and there are no lights to
    // remove.
    if (state != State::Empty)
        Activate(state == State::Permanent);
    CreateShadow();
}

// Added to the number of an animation: the lower light is 3 on a permanent point and 4 on a placed
// one. It reads m_state, which must therefore be set before lights or sparkles are made.
int CRelayPoint::GetLook() const
{
    return m_state == State::Permanent ? 0 : 1;
}

CActionObject* CRelayPoint::CreateLight(int anime, int y)
{
    CActionObject* light = CreateSprite(anime + GetLook(), {0, y}, m_nPriority);
    if (light)
    {
        // It starts invisible; the next Update shows it if the point is seen.
        light->Fade(0, 0, DrawMode::AlphaAdd, 0);
        light->Blink(8, 192, 256, 0);
    }
    return light;
}

CActionObject* CRelayPoint::CreateMark(int anime)
{
    CActionObject* mark = CreateSprite(anime, {0, -100}, DrawPriority::FieldLabel);
    if (mark)
    {
        mark->Fade(0, 0, DrawMode::Alpha, 0);
        mark->Fade(kFadeFrames, 0, DrawMode::Alpha, kFullAlpha);
    }
    return mark;
}

void CRelayPoint::Activate(bool isPermanent)
{
    // Set before anything else, as CreateLight picks its look by it and RefreshStandMark shows no
    // mark on an empty point.
    m_state = isPermanent ? State::Permanent : State::Placed;
    m_opLowerEffect = CreateLight(kLowerLight, -35);
    m_opUpperEffect = CreateLight(kUpperLight, -64);
    if (m_opUpperEffect)
        m_opUpperEffect->Shake(0, ShakeType::Down, 8, 64, 0);
    RefreshStandMark();
    RefreshMiniMapCell(m_pColumn);
}

void CRelayPoint::Deactivate()
{
    m_state = State::Empty;
    FadeAway(m_opLowerEffect, DrawMode::AlphaAdd);
    FadeAway(m_opUpperEffect, DrawMode::AlphaAdd);
    RefreshStandMark();
    RefreshMiniMapCell(m_pColumn);
}

// Update does not repeat this test, so it has to be called again when the leader has moved or the
// state has changed. Without a manager there is no leader, and so no mark. A mark already there is
// kept rather than made twice.
void CRelayPoint::RefreshStandMark()
{
    const CUnit* leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    m_showsStandMark = leader && leader->GetColumn() == m_pColumn && m_state != State::Empty;
    if (!m_showsStandMark)
        FadeAway(m_opStandMark, DrawMode::Alpha);
    else if (!m_opStandMark)
        m_opStandMark = CreateMark(kStandMark);
}

void CRelayPoint::SetSelected(bool isOn)
{
    if (!isOn)
    {
        // The stand mark does not come back here; that takes another RefreshStandMark.
        FadeAway(m_opSelectMark, DrawMode::Alpha);
        FadeAway(m_opMiniMapMark, DrawMode::Alpha);
        return;
    }
    m_showsStandMark = false;
    FadeAway(m_opStandMark, DrawMode::Alpha);
    // Only a mark made just now is set shaking, so selecting the point twice changes nothing.
    if (!m_opSelectMark && (m_opSelectMark = CreateMark(kSelectMark)))
        m_opSelectMark->Shake(0, ShakeType::Down, 4, 16, 0);
    if (!m_opMiniMapMark)
        CreateMiniMapMark();
}

void CRelayPoint::CreateMiniMapMark()
{
    CMiniMap* miniMap = g_fieldMapManager ? g_fieldMapManager->GetMiniMap() : nullptr;
    if (!miniMap)
        return;
    const Point cell = CMiniMap::GetCellPoint(*m_pColumn);
    m_opMiniMapMark = MakeChild<CActionObject>(*this, miniMap, miniMap->m_nPriority, SpriteAnime(m_anime, kSelectMark),
                                               cell.x + 1, cell.y - 2, ActionAttribute::Ui);
    if (!m_opMiniMapMark)
        return;
    m_opMiniMapMark->Zoom(0, 0, 128, 128);
    m_opMiniMapMark->Shake(0, ShakeType::Down, 2, 16, 0);
    // Invisible until Update gives it the alpha of the mini map, with which it then fades.
    SetAlpha(m_opMiniMapMark, DrawMode::Alpha, 0);
}

void CRelayPoint::Update()
{
    const bool isSeen = IsSeen();
    const CMiniMap* miniMap = g_fieldMapManager ? g_fieldMapManager->GetMiniMap() : nullptr;
    SetAlpha(m_opLowerEffect, DrawMode::AlphaAdd, isSeen ? kFullAlpha : 0);
    SetAlpha(m_opUpperEffect, DrawMode::AlphaAdd, isSeen ? kFullAlpha : 0);
    SetAlpha(m_opMiniMapMark, DrawMode::Alpha, isSeen && miniMap ? miniMap->m_nAlpha : 0);
    // The wait runs only while an active point is seen. It starts at 0, so the first such frame
    // brings a sparkle; the next ones follow 3 to 5 frames apart.
    if (isSeen && m_state != State::Empty && --m_sparkleWait < 1)
    {
        m_sparkleWait = 3 + g_randomEngine() % 3;
        CreateSparkle();
    }
}

void CRelayPoint::CreateSparkle()
{
    // It appears up to 15 pixels to either side and 31 to 40 above the point. No member keeps it,
    // so its whole course, with its end, is laid down here.
    CActionObject* sparkle =
        CreateSprite(kSparkle + GetLook(), {g_randomEngine() % 30 - 15, g_randomEngine() % 10 - 40}, m_nPriority);
    if (!sparkle)
        return;
    sparkle->Blink(4, 128, 256, 0);
    sparkle->Fade(0, 0, DrawMode::Add, 0);
    sparkle->Fade(kFadeFrames, 0, DrawMode::Add, 192 + g_randomEngine() % 64);
    sparkle->Zoom(0, 0, 256, 0);
    sparkle->Zoom(kFadeFrames, kEaseOut, 256, 192 + g_randomEngine() % 128);
    const int rise = 32 + g_randomEngine() % 32;
    const int extraFrames = g_randomEngine() % 16;
    // The goal is a place and not a distance, hence the current Y less the rise. The extra frames
    // lengthen rise and fade alike: with 10 of them the rise takes 58 frames and the first
    // requested fade 26.
    sparkle->MoveY(48 + extraFrames, kEaseOut, sparkle->GetValue(ActionTrack::Y) - rise);
    sparkle->RequestFade(16 + extraFrames, 0, DrawMode::Add, kFullAlpha);
    sparkle->RequestFade(16, 0, DrawMode::Add, 0);
    sparkle->Delete();
}

} // namespace fieldmap
