/*
 * Shows a balloon beside a mob's head, with up to two moving marks on it. SetState picks the mob
 * and kind and builds the marks; then Update follows the mob, raises the alpha and passes it to
 * the marks, and Draw uses the position and alpha that Update left. A negative m_nMobId means
 * closed, and Update and Draw then do nothing. How strongly a balloon shows also depends on the
 * shared freeAction flag and on the current talk target.
 */
#include "fieldmap/talk/MobTalkableIcon.h"

#include "adv/scene/action/ActionObject.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/object/FieldMapObject.h"
#include "fieldmap/talk/MobTalk.h"
#include "game/party/BattleStatus.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"

#include <algorithm>

using fieldmap::kFullAlpha;

namespace
{

// Indexed by Kind, so a new kind needs an entry here. Pulsing and Swaying share a balloon and
// differ in their decorations.
constexpr int kBalloonOfKind[CMobTalkableIcon::KindCount] = {0, 4, 4, 2, 7}; // animations
constexpr int kFadeSpeed = 32;
constexpr int kBesideHead = 10;

} // namespace

CMobTalkableIcon::CMobTalkableIcon(bool isTalkIcon) : m_isTalkIcon(isTalkIcon)
{
    m_nPriority = isTalkIcon ? DrawPriority::MobTalkIcon : DrawPriority::MobSign;
    m_nLayer = Layer::Battle;
    m_nDrawMode = DrawMode::Alpha;
    m_nAlpha = 0;
    m_anime = LoadSpriteOrEmpty("ADVMapBalloon.spm");
}

void CMobTalkableIcon::SetState(int mobId, int kind)
{
    // CheckTalk sets the same state again in call after call; without this return the fade and the
    // bounce would start over each time.
    if (mobId == m_nMobId && kind == m_nKind)
        return;
    Close();
    if (mobId < 0)
        return;
    m_nMobId = mobId;
    m_nKind = kind;
    m_bounce.Start(CounterMode::Bounce, 30, -20, -40);
    // The range test also guards the table index. An unknown kind gets pattern -1, and
    // CreateDecorations adds nothing for it.
    m_nPattern = kind >= 0 && kind < KindCount ? m_anime->GetPatternIndex(kBalloonOfKind[kind], 0) : -1;
    CreateDecorations();
}

void CMobTalkableIcon::Close()
{
    m_nMobId = -1;
    // The next opening fades in from nothing.
    m_nAlpha = 0;
    for (const TObjectPointer<CActionObject>& decoration : m_decorations)
        if (decoration)
            decoration->Release();
}

CActionObject* CMobTalkableIcon::AddDecoration(int anime, int frame, int x, int y)
{
    auto* decoration = MakeChild<CActionObject>(*this, this, m_nPriority, SpriteAnime(m_anime, anime, frame), x, y, 0);
    // Invisible until Update gives it the balloon's alpha.
    if (decoration)
        decoration->Fade(0, 0, DrawMode::Alpha, 0);
    // The first decoration takes slot 0 and the next one slot 1. A kind can have two at most: a
    // third would overwrite the pointer to the second, and Close could no longer release that one.
    m_decorations[m_decorations[0] ? 1 : 0] = decoration;
    return decoration;
}

void CMobTalkableIcon::CreateDecorations()
{
    switch (m_nKind)
    {
    case Talk:
        AddDecoration(1, -1, 0, 0);
        break;
    case Pulsing:
        if (CActionObject* mark = AddDecoration(5, -1, -7, 14))
            mark->ZoomCycleX(60, 256, 224);
        break;
    case Swaying:
        if (CActionObject* mark = AddDecoration(6, -1, -10, 14))
            mark->RotateCycle(60, -1024, 512);
        break;
    case Popping:
        if (CActionObject* mark = AddDecoration(3, -1, 0, 0))
        {
            mark->Zoom(0, 0, 256, 0);
            mark->Zoom(16, kEaseOut, 320, 320);
            mark->Move(8, kEaseOut, 0, -16);
            mark->RequestMove(8, kEaseIn, 0, 0);
            mark->RequestZoomCycle(60, 288, 224, 288, 224);
        }
        break;
    case Drifting:
        if (CActionObject* mark = AddDecoration(8, 0, 0, 0))
            mark->RotateCycle(60, -2048, 2048);
        if (CActionObject* mark = AddDecoration(9, -1, 14, -10))
            mark->Move(60, kEaseIn, 24, -24);
        break;
    default:
        break;
    }
}

bool CMobTalkableIcon::FollowMob()
{
    const std::shared_ptr<CostumeUnit> mob = GetCostumeManager().FindUnit(m_nMobId);
    // Null for a missing mob as well as for a model of another class; Update closes the icon in
    // both cases.
    auto* const model = mob ? dynamic_cast<CDressUpUnit*>(mob->model) : nullptr;
    if (!model)
        return false;
    Point head[4];
    model->GetMarkerPoints(&head[0], &head[1], &head[2], &head[3]);
    const auto [left, right] = std::ranges::minmax(head, {}, &Point::x);
    const bool isFacingRight = model->GetFacing();

    m_bounce.Increment();
    const Point feet = GetFieldUnitScreenPos(m_nMobId);
    // Stands 10 beyond the outermost head point on the side the mob faces: with right.x at 30 it
    // is at feet.x + 40, and facing left with left.x at -30 it is at feet.x - 40.
    m_nX = feet.x + (isFacingRight ? right.x + kBesideHead : left.x - kBesideHead);
    m_nY = feet.y + m_bounce.GetValue() + std::ranges::min(head, {}, &Point::y).y;
    m_nDrawMode = DrawMode::Alpha | (isFacingRight ? 0 : DrawMode::MirrorX);
    return true;
}

void CMobTalkableIcon::Update()
{
    if (m_nMobId < 0)
        return;
    if (!FollowMob())
        return Close();

    // Asked anew in each update, so a sign gives way or returns as soon as the talk icon changes
    // its mob.
    const bool showsSign = CBattleCommon::g_battleStatus.freeAction && GetFieldMobState().GetTalkTarget() != m_nMobId;
    // Only the rise is gradual: 32, 64, 96 and on up to the limit. When the limit falls, the
    // minimum takes effect at once, so a sign vanishes in a single update.
    m_nAlpha = std::min(m_nAlpha + kFadeSpeed, m_isTalkIcon ? kFullAlpha : showsSign ? kFullAlpha / 2 : 0);
    for (const TObjectPointer<CActionObject>& decoration : m_decorations)
        if (decoration)
            decoration->Fade(0, 0, DrawMode::Alpha, m_nAlpha);
}

void CMobTalkableIcon::Draw(CSurface& target, int x, int y)
{
    if (m_nMobId >= 0 && m_nAlpha > 0)
        m_anime->Draw(target, m_nPattern, m_nX + x, m_nY + y, m_nDrawMode, m_nAlpha);
}
