/*
 * Assembles a layered figure from parts files and items, poses it by a motion and gathers its
 * collision shapes. The first part or item with a known model type fills m_columns with an empty
 * skeleton; plain parts then replace its columns, while overlays hang under them. m_activeParts
 * lists what is advanced and asked for shapes, whereas m_namedParts and m_items record where parts
 * came from, so that they can be taken off again. Update applies the motion first, then forced
 * patterns, then the parts' own animation, and last the blink, each step building on the patterns
 * left by the one before.
 */
#include "dressup/model/DressUpUnit.h"

#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/ModelMath.h"
#include "engine/graphics/SurfaceManager.h"

#include <algorithm>
#include <ctime>
#include <optional>
#include <utility>

namespace
{

constexpr int kDefaultGroupBit = 0x1000; // of a forced pattern group: it is one of the default part

// Eyes come in groups of five variants. The first five groups blink, through a group of half closed eyes and
// the closed ones of the default part.
constexpr int kEyeVariants = 5;
// Five groups of five variants are the patterns 0 to 24.
constexpr int kLastBlinkingEyes = 24;
constexpr int kHalfClosedEyes = 30;
constexpr int kClosedEyes = CDressUpParts::kDefaultPatterns + 5;

// The timer counts down through a blink.
constexpr double kLidsFall = 9;
constexpr double kLidsMeet = 7;
constexpr double kLidsRise = 2;

// One generator serves all units, so each pause that one unit draws also shifts the sequence for
// the others.
std::optional<std::uint32_t> g_blinkState;

// Steps the generator, whose unsigned overflow simply wraps, and maps 15 of its upper bits to a
// pause of 180 to 599. The same seed gives the same pauses; without one, the clock seeds it on
// first use.
int DrawBlinkPause()
{
    constexpr int kShortest = 180;
    constexpr int kSpread = 420;
    if (!g_blinkState)
        SeedBlinking(static_cast<std::uint32_t>(std::time(nullptr)));
    *g_blinkState = *g_blinkState * 1103515245 + 12345;
    return static_cast<int>(*g_blinkState >> 16 & 0x7FFF) % kSpread + kShortest;
}

// As the timer falls, the lids are half closed from below 9 down to 7, closed from below 7 down to
// 2, and half closed again below 2.
bool AreLidsClosed(double timer)
{
    return timer >= kLidsRise && timer < kLidsMeet;
}

// Other patterns are expressions that a blink must not disturb.
bool MayBlink(int pattern, double timer)
{
    const auto isInGroup = [pattern](int first) { return pattern >= first && pattern < first + kEyeVariants; };
    if (pattern <= kLastBlinkingEyes)
        return true;
    // During a blink the eyes already show a pattern that Blink set. It is accepted only if it
    // fits the timer's present stage; a half closed pattern while the lids should be closed came
    // from elsewhere.
    return timer < kLidsFall && isInGroup(AreLidsClosed(timer) ? kClosedEyes : kHalfClosedEyes);
}

double WrapTime(double time, int length)
{
    // The length itself still counts as inside, and the negated test also hands back a NaN
    // unchanged. For length 30, a time of 31.5 becomes 1.5. Lengths up to 1 are answered with 1,
    // which also keeps a zero out of the division.
    if (!(time > length))
        return time;
    return length <= 1 ? 1.0 : time - double(length) * (Truncate(time) / length);
}

} // namespace

void SeedBlinking(std::uint32_t seed)
{
    g_blinkState = seed;
}

CDressUpUnit::CDressUpUnit() : CDressUpUnit(g_surfaceManager.get()) {}

CDressUpUnit::CDressUpUnit(CSurfaceManager* surfaces) : m_lpSurfaceManager(surfaces) {}

CDressUpUnit::~CDressUpUnit() = default;

void CDressUpUnit::Reset()
{
    m_lpPack = nullptr;
    m_fileName.clear();

    m_nModelType = kNoColumn;
    m_items.clear();
    // The slots are plain pointers to items that m_items owns, so the two must be emptied
    // together.
    m_slots = {};
    m_namedParts.clear();
    m_activeParts.clear();
    m_columns.clear();
    m_hiddenColumns.clear();
    m_altParts = false;

    m_motionNames.clear();
    m_offsetTable.clear();
    m_bodyScale = m_scale = 1;
    m_spMotion.reset();
    m_motionTime = 1;
    m_nLayer = 0;
    m_loop = true;
    m_timeHeld = false;

    m_channelShapes.clear();
    m_shapes13.Clear();
    m_shapes10.Clear();
    m_patternOverrides.clear();
    m_blinkTimer = 0;
    m_facing = m_hideSlotItems = false;

    m_spWorkSurface.reset();
    m_dirty = false;
}

// Parts

const CDressUpParts* CDressUpUnit::GetPart(int column) const
{
    // A negative column wraps, -1 to 65535, and so fails the range check without a test of its
    // own.
    const auto index = static_cast<std::uint16_t>(column);
    return index < m_columns.size() ? m_columns[index].get() : nullptr;
}

CDressUpParts* CDressUpUnit::GetPart(int column)
{
    // The caller may change the part it gets, so the unit counts as changed even if nothing
    // happens to it. Code that only reads should use the const overload or m_columns.
    m_dirty = true;
    return const_cast<CDressUpParts*>(std::as_const(*this).GetPart(column));
}

// The first part decides. Empty parts form the skeleton until others replace them.
void CDressUpUnit::ChooseModelType(std::uint16_t row)
{
    const CModelTypeManager& types = GetModelTypeManager();
    if (types.HasRow(m_nModelType))
        return;
    m_nModelType = row;
    m_columns.resize(types.GetPartCount(row));
    for (std::uint16_t column = 0; column < m_columns.size(); ++column)
    {
        PartPointer& part = m_columns[column];
        // Locators enter m_columns only, so they are neither advanced nor asked for collision
        // shapes.
        if (types.GetKind(row, column) == PartKind::Locator)
            part = std::make_shared<CDressUpNullObjectParts>(m_lpSurfaceManager);
        else
            part = m_activeParts.emplace_back(std::make_shared<CDressUpParts>(m_lpSurfaceManager));
        part->SetRow(row);
        part->SetColumn(column, false);
    }
    // Linking waits until all columns are filled, so that a parent is found whichever of the two
    // has the lower number.
    for (std::uint16_t column = 0; column < m_columns.size(); ++column)
    {
        LinkPart(*m_columns[column]);
        RelinkColumn(column);
    }
}

std::uint16_t CDressUpUnit::GetParentColumn(const CDressUpParts& part) const
{
    // An existing link takes precedence over the body plan. Without one, an overlay in column 7
    // hangs under the plain part of column 7, while a plain part follows the plan.
    if (part.GetParent())
        return part.GetParent()->GetColumn();
    return part.IsHost() ? part.GetColumn() : GetModelTypeManager().GetParent(part.GetRow(), part.GetColumn());
}

void CDressUpUnit::LinkPart(CDressUpParts& part)
{
    for (int pattern = 0; part.IsHost() && pattern < part.GetAttachPatternCount(); ++pattern)
    {
        for (const int slot : {0, 1})
            part.AttachChild(pattern, slot, GetPart(part.GetAttachColumn(pattern, slot)), false);
    }
    // The slots above are filled without a redraw; this last step asks for one when everything is
    // in place.
    part.SetParent(GetPart(GetParentColumn(part)), true);
}

// Locators and emptied columns are not active, but others hang under them: they move over as well.
void CDressUpUnit::RelinkColumn(std::uint16_t column)
{
    CDressUpParts* const changed = GetPart(column);
    // Most of the tree is reached through both lists: a plain active part is also in its column
    // and is given the same parent twice.
    for (const std::vector<PartPointer>* parts : {&m_activeParts, &m_columns})
    {
        for (const PartPointer& part : *parts)
        {
            if (part && GetParentColumn(*part) == column)
                part->SetParent(changed, true);
        }
    }
    // Overlays never stand in m_columns, so the active list is enough to find their slots.
    for (const PartPointer& part : m_activeParts)
    {
        for (int pattern = 0; part->IsHost() && pattern < part->GetAttachPatternCount(); ++pattern)
        {
            for (const int slot : {0, 1})
            {
                if (part->GetAttachColumn(pattern, slot) == column)
                    part->AttachChild(pattern, slot, changed, true);
            }
        }
    }
}

void CDressUpUnit::AttachPart(const PartPointer& part)
{
    if (!part || part->GetColumn() == kNoColumn)
        return;
    // Linking looks parents up in m_columns, so the model type has to be chosen before a part is
    // attached.
    LinkPart(*part);
    if (!part->IsHost())
        ReplaceColumn(part);
    m_activeParts.push_back(part);
    m_dirty = true;
}

void CDressUpUnit::ReplaceColumn(const PartPointer& part)
{
    const std::uint16_t column = part->GetColumn();
    if (column >= m_columns.size())
        m_columns.resize(column + 1);
    const PartPointer former = m_columns[column]; // lives until its children have moved over
    if (former)
    {
        // The pose is copied first, because DetachPart makes the part in the column give up its
        // sprite and pattern.
        part->CopyState(*former);
        DetachPart(former);
        std::erase(m_namedParts, former);
    }
    // The new part enters the column only after DetachPart, which releases the sprite of whichever
    // part stands there and would otherwise empty the newcomer.
    m_columns[column] = part;
    RelinkColumn(column);
}

void CDressUpUnit::DetachPart(const PartPointer& part)
{
    // A part that was replaced earlier is no longer active. Stopping here lets its item be removed
    // later without emptying the part that now holds the column.
    if (std::erase(m_activeParts, part) == 0)
        return;
    // An emptied plain part stays in m_columns, so that the parts hanging under it keep their
    // parent. An overlay just leaves the active list.
    if (CDressUpParts* inColumn = GetPart(part->GetColumn()); inColumn && !part->IsHost())
        inColumn->ReleaseSprite();
    m_dirty = true;
}

bool CDressUpUnit::AddPartByName(const std::string& name)
{
    auto part = std::make_shared<CDressUpParts>(m_lpSurfaceManager);
    // Loading comes before any change to the unit, so a missing file leaves it as it was.
    if (!part->Load(m_lpPack, name))
        return false;
    AddNamedPart(std::move(part));
    return true;
}

void CDressUpUnit::AddNamedPart(PartPointer part)
{
    m_namedParts.push_back(part);
    ChooseModelType(part->GetRow());
    AttachPart(part);
}

bool CDressUpUnit::RemovePartsByColumn(int column)
{
    const auto isOfColumn = [column](const PartPointer& part) { return part->GetColumn() == column; };
    // Only parts added by name are looked at; those of items stay. DetachPart does not touch
    // m_namedParts, so the loop can walk it, and the entries are erased afterwards.
    for (const PartPointer& part : m_namedParts)
    {
        if (isOfColumn(part))
            DetachPart(part);
    }
    return std::erase_if(m_namedParts, isOfColumn) > 0;
}

// Items

bool CDressUpUnit::AddItem(int id)
{
    auto item = std::make_shared<CDressUpItem>(m_lpSurfaceManager);
    if (!item->LoadById(m_lpPack, id))
        return false;
    Wear(std::move(item));
    return true;
}

void CDressUpUnit::Wear(std::shared_ptr<CDressUpItem> item)
{
    for (int slot = 0; slot < kSlotCount; ++slot)
    {
        if (!item->TakesSlot(slot))
            continue;
        // The former item is removed whole and leaves all its slots. If it held slots 2 and 3 and
        // the new one takes both, it goes at slot 2 and slot 3 is already free.
        RemoveSlotItem(slot);
        m_slots[slot] = item.get();
    }
    m_items.push_back(item);

    ChooseModelType(item->GetPartCount() > 0 ? item->GetPart(0)->GetRow() : kNoColumn);
    // Parts of the other kinds are attached in either mode.
    const int unwanted = m_altParts ? CDressUpItem::kRegularPart : CDressUpItem::kAlternativePart;
    for (int i = 0; i < item->GetPartCount(); ++i)
    {
        if (item->GetPartKind(i) != unwanted)
            AttachPart(item->GetPart(i));
    }
    // A column is entered once for each item that hides it. With two items hiding column 4 there
    // are two entries, and removing one item leaves the column hidden.
    for (std::uint16_t column = 0; column < GetModelTypeManager().GetPartCount(m_nModelType); ++column)
    {
        if (item->HidesColumn(column))
            m_hiddenColumns.push_back(column);
    }
    m_dirty = true;
}

void CDressUpUnit::RemoveItemEntry(const CDressUpItem& item)
{
    for (int i = 0; i < item.GetPartCount(); ++i)
        DetachPart(item.GetPart(i));
    std::ranges::replace(m_slots, &item, nullptr);
    for (int column = 0; column < CDressUpItem::kHideableColumns; ++column)
    {
        const auto hidden = std::ranges::find(m_hiddenColumns, column);
        // One entry goes for each column, not all equal ones, since the rest belong to other
        // items.
        if (item.HidesColumn(column) && hidden != m_hiddenColumns.end())
            m_hiddenColumns.erase(hidden);
    }
    // The item must be in m_items. Erasing its entry can destroy it, so `item` must not be used
    // after this line.
    m_items.erase(std::ranges::find(m_items, &item, &std::shared_ptr<CDressUpItem>::get));
    m_dirty = true;
}

bool CDressUpUnit::RemoveItem(int id)
{
    const auto item = std::ranges::find(m_items, id, &CDressUpItem::GetId);
    if (item == m_items.end())
        return false;
    RemoveItemEntry(**item);
    return true;
}

bool CDressUpUnit::RemoveSlotItem(int slot)
{
    if (slot < 0 || slot >= kSlotCount || !m_slots[slot])
        return false;
    RemoveItemEntry(*m_slots[slot]);
    return true;
}

int CDressUpUnit::GetSlotItem(int slot) const
{
    return slot >= 0 && slot < kSlotCount && m_slots[slot] ? m_slots[slot]->GetId() : -1;
}

// Motions

const std::string& CDressUpUnit::GetMotionFileName(unsigned number) const
{
    static const std::string none;
    return number < m_motionNames.size() ? m_motionNames[number] : none;
}

void CDressUpUnit::ChangeMotion(unsigned number, bool loop)
{
    // An unknown number, an empty name or a file that fails to load leaves the current motion
    // running.
    if (GetMotionFileName(number).empty())
        return;
    auto motion = std::make_shared<CDressUpMotion>();
    if (motion->Load(m_lpPack, GetMotionFileName(number)))
        SetMotion(std::move(motion), loop);
}

void CDressUpUnit::SetMotion(std::shared_ptr<CDressUpMotion> motion, bool loop)
{
    if (!motion)
        return;
    const bool isFirst = !m_spMotion;
    // Starting the current motion object again skips the binding, but still captures the pose and
    // rewinds the time.
    if (motion != m_spMotion)
        motion->BindToUnit(*this);
    if (!isFirst)
        motion->CapturePose(*this);

    m_spMotion = std::move(motion);
    // The first motion has no earlier pose to come from and starts at 1. Later ones start at 0,
    // after the pose was captured above.
    m_motionTime = isFirst ? 1 : 0;
    m_loop = loop;
    m_timeHeld = false;
    // Poses the unit at once. Update finds m_spMotion already set, so it does not choose a motion
    // again and the calls do not recurse further.
    if (isFirst)
        Update(1);
    m_dirty = true;
}

bool CDressUpUnit::SetMotionTime(double time)
{
    m_motionTime = time;
    // Stops the clock: from now on Update leaves the time alone. This holds even without a motion,
    // when the call returns false.
    m_timeHeld = true;
    if (!m_spMotion)
        return false;
    if (m_loop)
        m_motionTime = WrapTime(time, m_spMotion->GetLength());
    // The shapes of the former time are dropped, but the copies in m_shapes13 and m_shapes10
    // survive until valid ones replace them.
    m_channelShapes.clear();
    const bool isPosed = m_spMotion->ApplyToUnit(m_nLayer, m_motionTime, *this);
    // Forced patterns follow the motion, since it may just have set others on the same parts.
    ApplyPatternOverrides();
    m_dirty = true;
    return isPosed;
}

void CDressUpUnit::ApplyCurrentMotion()
{
    if (m_spMotion)
        m_spMotion->CapturePose(*this);
}

void CDressUpUnit::SetMotionRange(double bodyScale, double scale)
{
    m_bodyScale = bodyScale;
    m_scale = scale;
    // SetCollisionShapes multiplies by the scales when it is given shapes, so the motion is
    // applied again at the same time to bring new ones in.
    SetMotionTime(m_motionTime);
}

void CDressUpUnit::Update(double frames)
{
    if (!m_spMotion)
        ChangeMotion(0, true);
    if (!m_timeHeld)
    {
        SetMotionTime(m_motionTime + frames);
        // SetMotionTime has just set the flag; clearing it keeps the clock running for the next
        // call.
        m_timeHeld = false;
    }
    else if (m_spMotion)
    {
        // While the time is held the face parts are still applied, and a time below 1 takes them
        // from the end of the motion.
        m_spMotion->ApplyFaceParts(*this, m_nLayer, m_motionTime < 1 ? m_spMotion->GetLength() : m_motionTime);
        ApplyPatternOverrides();
    }
    for (const PartPointer& part : m_activeParts)
        part->Advance(frames);
    // Runs last so that it judges the eye pattern left by the motion, the forced patterns and the
    // animation.
    Blink(frames);
    m_dirty = true;
}

// The face

void CDressUpUnit::Blink(double frames)
{
    // A negative or NaN timer turns blinking off, and only model type 0 blinks at all.
    if (!(m_blinkTimer >= 0) || m_nModelType != 0)
        return;
    CDressUpParts* eyes = GetPart(GetModelTypeManager().FindPart(0, PartKind::Eyes));
    if (!eyes || !eyes->HasAnimations() || !MayBlink(eyes->GetPattern(), m_blinkTimer))
    {
        // At zero the next permitted frame draws a new pause, instead of resuming in the middle of
        // a blink.
        m_blinkTimer = 0;
        return;
    }
    m_blinkTimer -= frames;
    // The loop covers steps longer than a pause and ends because each pause is at least 180. A
    // timer of 0.5 less 1 frame plus a pause of 300 gives 299.5.
    while (m_blinkTimer < 0)
        m_blinkTimer += DrawBlinkPause();
    if (m_blinkTimer < kLidsFall)
    {
        // Both groups start at a multiple of five, so the variant survives each change: pattern 13
        // becomes 33, then 10008, then 33 again.
        const int variant = eyes->GetPattern() % kEyeVariants;
        eyes->SetPattern(variant + (AreLidsClosed(m_blinkTimer) ? kClosedEyes : kHalfClosedEyes), true);
    }
}

void CDressUpUnit::SetPartPattern(int column, int group)
{
    const auto index = static_cast<std::uint16_t>(column);
    if (group < 0)
    {
        m_patternOverrides.erase(index);
        return;
    }
    CDressUpParts* part = GetPart(column);
    // The number that GetPartId returns serves as the count of variants in a group; at zero the
    // column cannot be forced.
    const int variants = GetModelTypeManager().GetPartId(m_nModelType, index);
    if (!part || variants == 0)
        return;
    const int defaultBit = group & kDefaultGroupBit;
    const int base = defaultBit ? CDressUpParts::kDefaultPatterns : 0;
    // With 5 variants, group 0x1002 loses its bit and becomes 10000 + 5 * 2 = 10010.
    part->SetPatternGroup(base + variants * (group ^ defaultBit));
    // The group is read back from the pattern that the part now has, so the entry records what was
    // reached: 10013 gives 13 / 5 = 2, stored as 0x1002.
    m_patternOverrides[index] = (part->GetPattern() - base) / variants | defaultBit;
}

void CDressUpUnit::SetPatternOfKind(int kind, int group)
{
    SetPartPattern(GetModelTypeManager().FindPart(m_nModelType, kind), group);
}

void CDressUpUnit::ApplyPatternOverrides()
{
    for (auto next = m_patternOverrides.begin(); next != m_patternOverrides.end();)
    {
        const auto [column, group] = *next++; // a group below 0 removes its entry
        SetPartPattern(column, group);
    }
}

void CDressUpUnit::SetFacing(bool isMirrored)
{
    if (isMirrored == m_facing)
        return;
    m_facing = isMirrored;
    if (CDressUpParts* root = GetPart(0))
        root->SetFacing(isMirrored, true);
}

void CDressUpUnit::SetVisible(bool showsSlotItems)
{
    // The two flags have opposite senses, so equal values mean that the visibility is about to
    // change.
    m_dirty |= m_hideSlotItems == showsSlotItems;
    m_hideSlotItems = !showsSlotItems;
}

void CDressUpUnit::GetMarkerPoints(Point* topLeft, Point* topRight, Point* bottomRight, Point* bottomLeft)
{
    const std::uint16_t column = GetModelTypeManager().FindPart(m_nModelType, PartKind::Marker);
    // Reads m_columns directly, because GetPart would mark the unit as changed. Without a marker
    // all corners are (0, 0), and null pointers are skipped.
    const bool hasMarker = column < m_columns.size() && m_columns[column];
    const PartCorners corners = hasMarker ? m_columns[column]->GetCorners() : PartCorners{};
    const std::array points{topLeft, topRight, bottomRight, bottomLeft};
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        if (points[i])
            *points[i] = corners[i];
    }
}

// Collision shapes

void CDressUpUnit::SetCollisionShapes(int channel, const collision::CShapeList& shapes)
{
    // For these two channels an invalid list is ignored, so the last valid shapes remain in force.
    // Other channels store it, and GetCollisionShapes then passes over it.
    const bool isRetained = channel == ShapeChannel::Body || channel == ShapeChannel::Standing;
    if (channel < 0 || channel >= ShapeChannel::Count || (isRetained && !shapes.IsValid()))
        return;
    if (channel >= static_cast<int>(m_channelShapes.size()))
        m_channelShapes.resize(channel + 1);
    // The scaling works on the stored copy; the caller's list keeps its size.
    collision::CShapeList& scaled = m_channelShapes[channel] = shapes;
    const int scale = Truncate(m_scale * model::kWhole * m_bodyScale);
    scaled.Scale(scale, scale, scale);
    if (channel == ShapeChannel::Standing)
        StoreChannel10Shapes(scaled);
    else if (channel == ShapeChannel::Body)
        m_shapes13 = scaled;
}

void CDressUpUnit::StoreChannel10Shapes(const collision::CShapeList& shapes)
{
    if (!shapes.IsValid())
        return;
    m_shapes10 = shapes;
    // Sets the shapes on the origin: a list 80 high gets its top at -80, which brings its lower
    // edge to 0.
    m_shapes10.SetTop(-m_shapes10.GetHeight());
}

collision::CShapeList& CDressUpUnit::GetCollisionShapes(collision::CShapeList& shapes, int channel, int sources) const
{
    shapes.Clear();
    if (channel < 0)
        return shapes;
    if (sources & ShapeSource::Motion)
    {
        if (channel == ShapeChannel::Body)
            shapes = m_shapes13;
        else if (channel == ShapeChannel::Standing)
            shapes = m_shapes10;
        else if (channel < static_cast<int>(m_channelShapes.size()) && m_channelShapes[channel].IsValid())
            shapes = m_channelShapes[channel];
        // Only the motion's shapes are flipped here, before the parts add theirs. Those arrive
        // with their own mirroring from CollectShapes and would otherwise be turned twice.
        if (m_facing)
            shapes.FlipX();
    }
    if (sources & ShapeSource::Parts)
    {
        for (const PartPointer& part : m_activeParts)
            part->CollectShapes(shapes, channel);
    }
    return shapes;
}
