/*
 * Holds one part of a layered figure in a tree and works out its frame, priority and place.
 * Setters store a value and, where asked, call UpdatePosition, which starts from the parent's
 * finished position and goes on down through the children. An overlay, marked by m_isHost, takes
 * pattern, mirroring, visibility and priority from its parent during that walk, and reports back
 * up whether its frame hides or crops the parent. Parts refer to one another by plain pointers
 * held on both sides, so links must be made and cut in pairs; Reset cuts those of a part before it
 * goes.
 */
#include "dressup/model/DressUpParts.h"

#include "dressup/model/ModelMath.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"

#include <algorithm>

using namespace model;

namespace
{

// The first frame of a plain part has this depth; another value there makes the part an overlay.
// Greater depths lower the priority.
constexpr int kPlainDepth = 3000;
constexpr int kPriorityStep = 10000; // between plain parts; overlays lie in between
constexpr int kRaisedBias = 50;
constexpr int kPivotChannel = 26;
constexpr int kRotationPivotChannel = 27;
constexpr const char* kDefaultPartsFile = "002_DEFAULT_me.prt";

CAnime& GetDefaultSprite()
{
    // One sprite serves all parts that show default patterns, so loading or releasing it affects
    // them together.
    static CAnime sprite;
    return sprite;
}

PointF GetTopLeft(const ANIMEPATTERN& pattern, int channel)
{
    // A missing channel gives (0, 0), which the placing code takes as no pivot.
    if (channel >= static_cast<int>(pattern.m_shapes.size()))
        return {};
    return {float(pattern.m_shapes[channel].GetLeft()), float(pattern.m_shapes[channel].GetTop())};
}

int WithoutDefaultBase(int pattern)
{
    return pattern >= CDressUpParts::kDefaultPatterns ? pattern - CDressUpParts::kDefaultPatterns : pattern;
}

} // namespace

bool LoadDefaultParts(CSurfaceManager& surfaces, const CPack* pack)
{
    return GetDefaultSprite().Load(surfaces, pack, kDefaultPartsFile, SurfaceType::Texture);
}

void ReleaseDefaultParts()
{
    GetDefaultSprite().Clear();
}

CDressUpParts::CDressUpParts(CSurfaceManager* surfaces)
    : m_lpSurfaceManager(surfaces), m_sprite(std::make_shared<CAnime>())
{
}

CDressUpParts::~CDressUpParts()
{
    Reset();
}

void CDressUpParts::Reset()
{
    SetParent(nullptr, true);
    // A child that loses its parent removes itself from this list, and LeaveSlotsOf likewise
    // shortens the list below, so both loops come to an end.
    while (!m_children.empty())
        m_children.back()->SetParent(nullptr, false);
    while (!m_attachedAt.empty())
        LeaveSlotsOf(*m_attachedAt.back().host);
    ReleaseSprite();

    m_pivot = m_rotationPivot = m_position = m_localPosition = {};
    m_angle = m_inheritedAngle = 0;
    m_zoom = {kWhole, kWhole};
    m_priority = -1;
    m_alpha = kWhole;
    m_isVisible = true;
    m_flipX = m_flipY = m_facing = m_isHiddenByChild = false;
    m_cropMargins = {};
}

void CDressUpParts::ReleaseSprite()
{
    // The slots are sized by the sprite's frames and go before it, taking the links on the
    // attached parts with them.
    ClearAttachSlots();
    // A duplicate may still show this sprite. Only the last user empties it; others move on to a
    // new one, so m_sprite is never null.
    if (m_sprite.use_count() == 1)
        m_sprite->Clear();
    else
        m_sprite = std::make_shared<CAnime>();
    m_isHost = false;
    m_opaqueBounds = nullptr;
    // No real pattern is -1, so the SetPattern(0) that follows a load is not taken for a
    // repetition.
    m_pattern = -1;
    m_patternFrame = 0;
    m_animationTime = 0;
}

bool CDressUpParts::Load(const CPack* pack, const std::string& name)
{
    Reset();
    m_fileName = name;
    // After a failed load these values mark the part as empty, and Duplicate goes by the row.
    m_row = m_column = kNoColumn;
    if (!m_lpSurfaceManager || !m_sprite->Load(*m_lpSurfaceManager, pack, name, SurfaceType::Texture))
        return false;
    TakeSprite();
    return true;
}

std::shared_ptr<CDressUpParts> CDressUpParts::Duplicate() const
{
    const auto part = std::make_shared<CDressUpParts>(m_lpSurfaceManager);
    part->m_fileName = m_fileName;
    // The pictures are shared, but pose and links are not: the copy starts in pattern 0 without
    // parent, children or slots.
    part->m_sprite = m_sprite;
    if (m_row != kNoColumn)
        part->TakeSprite();
    return part;
}

void CDressUpParts::TakeSprite()
{
    m_row = static_cast<std::uint16_t>(m_sprite->GetModelType());
    m_column = m_sprite->GetPartEntry();
    // The order matters here: SetPattern asks for row, column and m_isHost, and the priority of an
    // overlay needs the frame that SetPattern has chosen.
    m_isHost = m_sprite->HasPattern(0) && m_sprite->Pattern(0).m_nDepth != kPlainDepth;
    m_attachSlots.resize(m_sprite->GetPatternCount());
    SetPattern(0, true);
    SetPriority(GetBasePriority(), true);
}

void CDressUpParts::CopyState(const CDressUpParts& other)
{
    m_pattern = other.m_pattern;
    m_patternFrame = other.m_patternFrame;
    m_animationTime = other.m_animationTime;
    m_position = other.m_position;
    m_localPosition = other.m_localPosition;
    m_angle = other.m_angle;
    m_zoom = other.m_zoom;
    m_priority = other.m_priority;
    m_alpha = other.m_alpha;
    m_isVisible = other.m_isVisible;
    m_flipX = other.m_flipX;
    m_flipY = other.m_flipY;
    m_facing = other.m_facing;
    // The fields are copied past the setters, so children hear of the new angle only here. It has
    // to reach them before the positions, which are turned by it.
    PassAngleDown();
    UpdatePosition();
}

void CDressUpParts::SetColumn(std::uint16_t column, bool redraw)
{
    m_column = column;
    if (redraw)
        UpdatePosition();
}

bool CDressUpParts::HasAnimations() const
{
    return m_sprite->GetAnimeCount() > 0;
}

CAnime& CDressUpParts::GetAnime() const
{
    // Default patterns are numbered from kDefaultPatterns up and live in the shared sprite.
    return m_pattern >= kDefaultPatterns ? GetDefaultSprite() : *m_sprite;
}

bool CDressUpParts::HasPatternFrame() const
{
    return GetAnime().HasPattern(m_patternFrame);
}

// The tree

void CDressUpParts::SetParent(CDressUpParts* parent, bool redraw)
{
    // A parent that is this part or hangs below it would close a ring and make the walks endless,
    // so it counts as no parent.
    for (const CDressUpParts* above = parent; above; above = above->m_parent)
    {
        if (above == this)
            parent = nullptr;
    }
    if (parent == m_parent)
        return;

    if (m_parent)
    {
        // The old parent is told after the part has left its list but while m_parent still leads
        // there, so it works out its hiding and cropping without this part.
        std::erase(m_parent->m_children, this);
        TellParentOfPattern();
    }
    m_parent = parent;
    if (parent)
    {
        parent->m_children.push_back(this);
        TellParentOfPattern();
        SetInheritedAngle(parent->GetDerivedAngle());
    }
    UpdateFrameOwner();
    if (redraw)
        UpdatePosition();
}

void CDressUpParts::UpdateFrameOwner()
{
    // This finds the nearest ancestor that is null in the sense of IsNull, or nothing. Whole
    // branches are renewed, since a new parent can change the answer for all below.
    m_frameOwner = !m_parent || m_parent->IsNull() ? m_parent : m_parent->m_frameOwner;
    for (CDressUpParts* child : m_children)
        child->UpdateFrameOwner();
}

std::uint16_t CDressUpParts::GetAttachColumn(int pattern, int slot) const
{
    return m_sprite->Pattern(pattern).m_nPart[slot];
}

void CDressUpParts::AttachChild(int pattern, int slot, CDressUpParts* child, bool redraw)
{
    if (!m_isHost || pattern < 0 || pattern >= GetAttachPatternCount() || slot < 0 || slot > 1)
        return;
    CDressUpParts* const former = m_attachSlots[pattern][slot];
    if (former == child)
        return;
    // The old part is unlinked on both sides before its slot is overwritten, or it would go on
    // passing its priority to this overlay.
    if (former)
        former->LeaveSlotsOf(*this);
    // One entry for each overlay is enough, even when the part sits in several of its slots.
    if (child && std::ranges::find(child->m_attachedAt, this, &Attachment::host) == child->m_attachedAt.end())
        child->m_attachedAt.push_back({this, pattern});
    m_attachSlots[pattern][slot] = child;
    if (redraw)
        UpdatePosition();
}

void CDressUpParts::LeaveSlotsOf(CDressUpParts& host)
{
    std::erase_if(m_attachedAt, [&](const Attachment& attachment) { return attachment.host == &host; });
    // Slots and entries go together, so that no overlay keeps a pointer to a part that has left.
    for (auto& slots : host.m_attachSlots)
        std::ranges::replace(slots, this, nullptr);
}

void CDressUpParts::ClearAttachSlots()
{
    for (auto& slots : m_attachSlots)
    {
        for (CDressUpParts* child : slots)
        {
            if (child)
                child->LeaveSlotsOf(*this);
        }
    }
    m_attachSlots.clear();
}

void CDressUpParts::TellParentOfPattern()
{
    if (m_isHost && m_parent)
        m_parent->UpdateChildEffects();
}

void CDressUpParts::UpdateChildEffects()
{
    // Worked out afresh from the direct children, so that the effect of an overlay ends with its
    // frame. Margins do not add up: 3 and 8 on the left crop 8.
    m_isHiddenByChild = false;
    m_cropMargins = {};
    for (const CDressUpParts* child : m_children)
    {
        if (!child->m_isHost || !child->HasPatternFrame())
            continue;
        const ANIMEPATTERN& pattern = child->GetAnime().Pattern(child->m_patternFrame);
        const Rect& margins = pattern.m_rcPart;
        m_isHiddenByChild |= pattern.m_bPartFlag != 0;
        m_cropMargins = {std::max(m_cropMargins.left, margins.left), std::max(m_cropMargins.top, margins.top),
                         std::max(m_cropMargins.right, margins.right), std::max(m_cropMargins.bottom, margins.bottom)};
    }
}

// Patterns

void CDressUpParts::SetPattern(int number, bool redraw)
{
    // Default patterns are meant for eyes that are no overlays. Other parts fold such a number
    // into their own range like any other, so with 6 patterns number 8 shows pattern 2.
    if (number >= kDefaultPatterns && !m_isHost && GetModelTypeManager().GetKind(m_row, m_column) == PartKind::Eyes)
    {
        m_pattern = number;
        m_patternFrame = GetDefaultSprite().GetPatternIndex(number - kDefaultPatterns, 0);
    }
    else if (const int count = m_sprite->GetAnimeCount(); count > 0)
    {
        // Asking for the current pattern again must not restart its animation.
        if (number % count == m_pattern)
            return;
        m_pattern = number % count;
        m_patternFrame = m_sprite->GetPatternIndex(m_pattern, 0);
        TakePivots();
    }
    else
    {
        // An empty part still remembers the number, which overlays below it take over.
        m_pattern = number;
        m_patternFrame = 0;
    }
    m_animationTime = 0;
    if (redraw)
        UpdatePosition();
    TellParentOfPattern();
}

void CDressUpParts::TakePivots()
{
    const ANIMEPATTERN& pattern = m_sprite->Pattern(m_patternFrame);
    m_pivot = GetTopLeft(pattern, kPivotChannel);
    m_rotationPivot = GetTopLeft(pattern, kRotationPivotChannel);
}

void CDressUpParts::SetPatternGroup(int number)
{
    const int variants = GetModelTypeManager().GetPartId(m_row, m_column);
    if (variants == 0)
        return;
    const int base = number >= kDefaultPatterns ? kDefaultPatterns : 0;
    // With 3 variants, a part in pattern 7 shows variant 1. Number 12 starts a group, so the part
    // goes to 13; numbers from the default range keep their base.
    SetPattern(base + (number - base) / variants * variants + WithoutDefaultBase(m_pattern) % variants, true);
}

void CDressUpParts::Advance(double frames)
{
    // An empty part keeps frame 0, which the part that replaces it shows first.
    if (m_pattern < 0 || GetAnime().GetAnimeCount() == 0)
        return;
    int tick = Truncate(m_animationTime);
    const int endTick = Truncate(m_animationTime + frames);
    m_animationTime += frames;
    // Fractions of a tick add up: from 4.7, a step of 0.1 only reaches 4.8 and changes nothing,
    // while 0.5 reaches 5.2 and moves the animation on by one tick.
    if (endTick <= tick)
        return;

    const int frame = GetAnime().GetPattern(tick, WithoutDefaultBase(m_pattern), endTick - tick, 0, true);
    m_animationTime -= endTick - tick;
    if (frame == m_patternFrame)
        return;
    m_patternFrame = frame;
    UpdatePosition();
    TellParentOfPattern();
}

// The pose

int CDressUpParts::GetBasePriority() const
{
    // A part without a pattern, at -1, is ordered like pattern 0.
    return GetModelTypeManager().GetDrawOrder(m_row, m_column, std::max(WithoutDefaultBase(m_pattern), 0));
}

void CDressUpParts::SetPriority(int base, bool redraw)
{
    // The base is cut to whole steps and an overlay adds its own offset: base 31234 becomes 30000,
    // and an overlay of depth 2990 in a raised sprite gets 10 + 50 more, 30060.
    int priority = base / kPriorityStep * kPriorityStep;
    if (m_isHost && HasPatternFrame())
    {
        const CAnime& sprite = GetAnime();
        priority += kPlainDepth - sprite.Pattern(m_patternFrame).m_nDepth + (sprite.IsRaised() ? kRaisedBias : 0);
    }
    if (priority == m_priority)
        return;
    m_priority = priority;
    if (redraw)
        UpdatePosition();
    for (const Attachment& attachment : m_attachedAt)
    {
        // An overlay moves along with the parts that it is attached to, but only while it shows
        // the frame of that attachment.
        if (attachment.host->m_patternFrame == attachment.pattern)
            attachment.host->SetPriority(priority, redraw);
    }
}

void CDressUpParts::SetLocalPosition(float x, float y)
{
    if (m_localPosition == PointF{x, y})
        return;
    m_localPosition = {x, y};
    UpdatePosition();
}

void CDressUpParts::SetAngle(int angle, bool redraw)
{
    if (angle == m_angle)
        return;
    m_angle = angle;
    // Angles go down the tree before positions, because a child's place is turned by the angle
    // that it has inherited.
    PassAngleDown();
    if (redraw)
        UpdatePosition();
}

void CDressUpParts::SetInheritedAngle(int angle)
{
    m_inheritedAngle = angle;
    PassAngleDown();
}

void CDressUpParts::PassAngleDown()
{
    for (CDressUpParts* child : m_children)
        child->SetInheritedAngle(GetDerivedAngle());
}

void CDressUpParts::SetZoom(int x, int y, bool redraw)
{
    if (m_zoom == Point{x, y})
        return;
    m_zoom = {x, y};
    // For an overlay the new zoom shows at the next update of its place, which a change to the
    // parent also brings about.
    if (redraw && !m_isHost)
        UpdatePosition();
}

void CDressUpParts::SetAlpha(int alpha)
{
    if (alpha == m_alpha)
        return;
    m_alpha = alpha;
    for (CDressUpParts* child : m_children)
    {
        // Only overlays fade with the part; other children keep their own alpha.
        if (child->m_isHost)
            child->SetAlpha(alpha);
    }
}

void CDressUpParts::SetVisible(bool isVisible, bool redraw)
{
    if (isVisible == m_isVisible)
        return;
    m_isVisible = isVisible;
    if (redraw)
        UpdatePosition();
}

void CDressUpParts::SetFlips(bool x, bool y)
{
    if (x == m_flipX && y == m_flipY)
        return;
    m_flipX = x;
    m_flipY = y;
    UpdatePosition();
}

void CDressUpParts::SetFacing(bool isMirrored, bool redraw)
{
    if (isMirrored == m_facing)
        return;
    // Climbs as long as the parent still faces the other way and turns everything below that
    // point, so connected parts do not end up facing apart. Called from FollowParent the parent
    // already agrees, so the climb stops at once.
    CDressUpParts* top = this;
    while (top->m_parent && top->m_parent->m_facing != isMirrored)
        top = top->m_parent;
    top->SpreadFacing(isMirrored);
    if (!redraw)
        return;
    // Angles and positions are renewed from the root, as the turned branch may start far above
    // this part.
    while (top->m_parent)
        top = top->m_parent;
    top->PassAngleDown();
    top->UpdatePosition();
}

void CDressUpParts::SpreadFacing(bool isMirrored)
{
    m_facing = isMirrored;
    for (CDressUpParts* child : m_children)
        child->SpreadFacing(isMirrored);
}

std::uint32_t CDressUpParts::GetFlipFlags() const
{
    // Mirroring and facing cancel out: a part with both is drawn unmirrored.
    return (m_flipX != m_facing ? DrawMode::MirrorX : 0) | (m_flipY ? DrawMode::MirrorY : 0);
}

void CDressUpParts::UpdatePosition()
{
    const auto move = [this](PointF way) { m_position = {m_position.x + way.x, m_position.y + way.y}; };

    // Facing mirrors the offset from the parent, not the place in the scene. With the parent at
    // (100, 50) and no angle, (10, 5) becomes (-10, 5) and the part stands at (90, 55).
    m_position = {m_facing ? -m_localPosition.x : m_localPosition.x, m_localPosition.y};
    if (m_parent)
    {
        if (m_position != PointF{})
            m_position = Turn(m_inheritedAngle)(m_position);
        move(m_parent->m_position);
        // This comes before the zoom shift, which needs the pivot, mirroring and zoom that the
        // overlay takes over here.
        if (m_isHost)
            FollowParent();

        // A sprite whose FollowsParent is set keeps its own zoom. As an overlay it is shifted by
        // the difference to the parent's zoom, otherwise not at all; the remaining parts are
        // shifted against kWhole.
        const bool keepsOwnZoom = m_sprite->GetPatternCount() > 0 && m_sprite->FollowsParent();
        if (keepsOwnZoom && m_isHost)
            move(GetPivotShift(m_parent->m_zoom.x - m_zoom.x, m_parent->m_zoom.y - m_zoom.y));
        else if (!keepsOwnZoom)
            move(GetPivotShift(kWhole - m_zoom.x, kWhole - m_zoom.y));
    }
    if (m_rotationPivot != PointF{})
    {
        // Turning about the pivot must leave the pivot where it was. For a pivot at (10, 0) and
        // half a turn it would land at (-10, 0), so the part moves by (20, 0). An overlay counts
        // its turn from the angle that its parent inherited, and so swings with it.
        const int before = m_isHost && m_parent ? m_parent->m_inheritedAngle : m_inheritedAngle;
        const PointF pivot = Turn(before)(m_rotationPivot);
        const PointF turned = Turn(GetDerivedAngle() - before)(pivot);
        move({pivot.x - turned.x, pivot.y - turned.y});
    }
    for (CDressUpParts* child : m_children)
        child->UpdatePosition();
}

// The way of the pivot when the zoom grows by so much.
PointF CDressUpParts::GetPivotShift(int zoomX, int zoomY) const
{
    if (m_pivot == PointF{})
        return {};
    // Shrinking to half with a pivot at x 40 gives a shift of 20. The pivot, now drawn 20 from the
    // origin of the part, is back at 40.
    const float x = float(zoomX) * m_pivot.x / kWhole;
    const float y = float(zoomY) * m_pivot.y / kWhole;
    return Turn(GetDerivedAngle())({m_flipX == m_facing ? x : -x, m_flipY ? -y : y});
}

void CDressUpParts::FollowParent()
{
    // All setters here run without redraw, since UpdatePosition is already under way and would
    // otherwise call itself again.
    SetPattern(m_parent->m_pattern, false);
    m_flipX = m_parent->m_flipX;
    m_flipY = m_parent->m_flipY;
    SetFacing(m_parent->m_facing, false);
    SetVisible(m_parent->m_isVisible, false);
    // Pattern before priority: the slots and the depth that count are those of the new frame.
    SetPriority(GetHostPriorityBase(), false);
    if (!m_sprite->FollowsParent())
        m_zoom = m_parent->m_zoom;
}

// An overlay behind its parts lies behind the first of them, one in front before the last.
int CDressUpParts::GetHostPriorityBase() const
{
    // The first slot decides. When it is empty the overlay goes by its parent, whatever the second
    // holds.
    if (!HasPatternFrame() || m_patternFrame >= GetAttachPatternCount() || !m_attachSlots[m_patternFrame][0])
        return m_parent->m_priority;
    const auto [first, second] = m_attachSlots[m_patternFrame];
    if (!second)
        return first->m_priority;
    // For parts at 20000 and 40000, a depth of 3010 takes the lower one and ends at 19990, behind
    // both; 2990 takes the higher one and ends at 40010, in front of both.
    const bool isBehind = GetAnime().Pattern(m_patternFrame).m_nDepth >= kPlainDepth;
    return isBehind ? std::min(first->m_priority, second->m_priority) : std::max(first->m_priority, second->m_priority);
}
