/*
 * Drives the parts of a layered unit from key-framed tracks, where the number of a track is the
 * column of its part. Load fills tracks and timeline, BindToUnit works the unit's corrections into
 * the keys, CapturePose stores the present pose as key 0, and ApplyToUnit evaluates the tracks at
 * a time and hands the results to the parts. Copies share their tracks, so later changes to keys
 * go through Detach, while the timeline is only read. Capture comes after binding: binding again
 * brings back the saved tracks of corrected columns, with the key 0 they had then.
 */
#include "dressup/model/DressUpMotion.h"

#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "dressup/model/ModelMath.h"
#include "dressup/model/MotionFile.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <cstdio>
#include <ranges>

using namespace model;

struct CDressUpMotion::Tracks
{
    std::vector<MotionTrack> current;
    std::vector<MotionTrack> base; // as they were before a binding; empty where it changed nothing
};

namespace
{

// The parent's pattern and mirroring pick the correction of the part below it, so a step in them
// concerns the child too. Its priority does not.
constexpr int kParentSteps = KeyField::Pattern | KeyField::FlipX | KeyField::FlipY;
constexpr int kOwnSteps = kParentSteps | KeyField::Priority;

// How the two scales of a unit reach a part.
enum class Scaling
{
    Marker,
    Unzoomed,
    UnderMarker,
    Locator,
    Body,
};

// The kind in the type table decides first, so a marker or an unzoomed part keeps its own rule
// wherever it hangs. Only the rest is told apart by place and by being null.
Scaling GetScaling(std::uint16_t row, const CDressUpParts& part)
{
    const CModelTypeManager& types = GetModelTypeManager();
    const int kind = types.GetKind(row, part.GetColumn());
    if (kind == PartKind::Marker)
        return Scaling::Marker;
    if (kind >= PartKind::Unzoomed)
        return Scaling::Unzoomed;
    if (types.IsUnderMarker(part.GetColumn(), row))
        return Scaling::UnderMarker;
    return part.IsNull() ? Scaling::Locator : Scaling::Body;
}

struct UnitScales
{
    // With a unit scale of 0.5 and a body scale of 0.8, head is 0.5 and body 0.4: a key at x 100
    // puts a part under a marker at 50 and others at 40.
    explicit UnitScales(const CDressUpUnit& unit) : head(unit.GetScale()), body(head * unit.GetBodyScale()) {}

    double head;
    double body;
};

void ApplyKeyToPart(const MOTIONKEY& key, std::uint16_t row, const UnitScales& scales, CDressUpParts& part)
{
    const Scaling scaling = GetScaling(row, part);
    const double scale = scaling == Scaling::UnderMarker ? scales.head : scales.body;
    part.SetLocalPosition(float(key.x * scale), float(key.y * scale));
    // Unzoomed parts and locators take the zoom of the key unscaled although their place is
    // scaled, and the zoom of a marker is left alone.
    if (scaling == Scaling::UnderMarker || scaling == Scaling::Body)
        part.SetZoom(Truncate(key.zoomX * scale), Truncate(key.zoomY * scale), true);
    else if (scaling != Scaling::Marker)
        part.SetZoom(key.zoomX, key.zoomY, true);
    part.SetAngle(key.angle, true);
    part.SetAlpha(key.alpha);
    // The pattern goes before the priority, because the priority of an overlay is worked out from
    // the depth of the frame that the pattern selects.
    part.SetPattern(key.pattern, true);
    part.SetPriority(key.priority, true);
    part.SetVisible(key.visible, true);
    part.SetFlips(key.flipX, key.flipY);
}

MOTIONKEY CapturePart(const CDressUpParts& part, std::uint16_t row, const UnitScales& scales)
{
    const Scaling scaling = GetScaling(row, part);
    const bool isHead = scaling == Scaling::Marker || scaling == Scaling::UnderMarker;
    const double placeScale = scaling == Scaling::UnderMarker ? scales.head
                              : scaling == Scaling::Locator   ? 1
                                                              : scales.body;
    const double zoomScale = isHead ? scales.head : scaling == Scaling::Body ? scales.body : 1;
    // A scale of zero cannot be divided out, so the value then stays as it is.
    const auto divided = [](double value, double scale) { return scale != 0 ? value / scale : value; };

    MOTIONKEY key;
    key.mask = KeyField::All;
    key.x = float(divided(part.GetLocalPosition().x, placeScale));
    key.y = float(divided(part.GetLocalPosition().y, placeScale));
    key.angle = part.GetAngle();
    key.zoomX = Truncate(divided(part.GetZoom().x, zoomScale));
    key.zoomY = Truncate(divided(part.GetZoom().y, zoomScale));
    key.alpha = part.GetAlpha();
    key.pattern = part.GetPattern();
    key.priority = part.GetPriority();
    key.visible = part.IsVisible();
    key.flipX = part.IsFlippedX();
    key.flipY = part.IsFlippedY();
    return key;
}

// Angles tween as plain numbers, so the start is moved by whole turns to where the way is shortest.
int GetNearestAngle(int angle, const MotionTrack& track)
{
    // Going from the last key to the first lets the first one settle the angle, and that is where
    // the pose tweens to. At 0.9 of a turn against a target of 0 the way is longer than half a
    // turn, so the angle becomes -0.1 and the part turns a tenth instead of nine.
    for (auto key = track.keys.rbegin(); key != track.keys.rend(); ++key)
    {
        if (key->layers.empty())
            continue;
        const int target = key->layers.back().angle;
        if (const int way = angle - target; way > kHalfTurn || way < -kHalfTurn)
            angle = target + Reduced(way) - (Reduced(way) > kHalfTurn ? kTurn : 0);
    }
    return angle;
}

// Under a locator the correction turns with the part.
PartCorrection Turned(const PartCorrection& correction, int angle)
{
    const Turn turn(angle);
    const PointF way = turn({float(correction.dx), float(correction.dy)});
    // Only what the scale has beyond kWhole is turned, so a correction without growth stays
    // neutral at any angle.
    const PointF growth = turn({float(correction.scaleX - kWhole), float(correction.scaleY - kWhole)});
    return {Truncate(way.x), Truncate(way.y), Truncate(kWhole + growth.x), Truncate(kWhole + growth.y)};
}

void Correct(MOTIONKEY& key, const PartCorrection& correction)
{
    // A mirrored key is shifted the other way: a dx of 5 moves it by -5. Scales count in 256ths,
    // so a scale of 384 turns a zoom of 200 into 300; the product is formed in 64 bits so that it
    // cannot overflow.
    key.x += key.flipX ? -float(correction.dx) : float(correction.dx);
    key.y += key.flipY ? -float(correction.dy) : float(correction.dy);
    key.zoomX = static_cast<int>(std::int64_t{correction.scaleX} * key.zoomX >> 8);
    key.zoomY = static_cast<int>(std::int64_t{correction.scaleY} * key.zoomY >> 8);
}

const PartCorrection* FindCorrection(const ColumnCorrections& corrections, const MOTIONKEY& parent, int variants)
{
    // With 3 variants, pattern 7 of a parent that is mirrored only vertically looks for variant 1
    // with flags 2, then for variant 1 unmirrored. The caller must rule out 0 variants, which
    // would divide by zero.
    const std::uint16_t variant = static_cast<std::uint8_t>(parent.pattern % variants);
    auto entry = corrections.find({variant, static_cast<std::uint8_t>(parent.flipX | parent.flipY << 1)});
    if (entry == corrections.end())
        entry = corrections.find({variant, 0});
    return entry != corrections.end() ? &entry->second : nullptr;
}

} // namespace

std::string MakeMotionFileName(int modelType, int group, int number)
{
    // Numbers wider than their padding lengthen the name. Three of 11 characters with separators,
    // suffix and terminator take 40 bytes, so nothing is cut off.
    char name[48];
    std::snprintf(name, sizeof name, "%04d_%04d_%08d.mot", modelType, group, number);
    return name;
}

CDressUpMotion::CDressUpMotion()
{
    Clear();
}

void CDressUpMotion::Clear()
{
    m_fileName.clear();
    // New objects take the place of the old ones, which copies of this motion may still be using.
    m_tracks = std::make_shared<Tracks>();
    m_timeline = std::make_shared<MotionTimeline>();
    m_needsFlags = false;
}

bool CDressUpMotion::Load(const CPack* pack, const std::string& name)
{
    CFile file;
    if (name.empty() || !file.OpenFromPack(pack, name))
        return false;
    std::string ownName = name; // may be the member
    Clear();
    m_fileName = std::move(ownName);
    std::optional<MotionFile> read = ReadMotionFile(file);
    if (!read)
        return false;
    // Clear has just made these tracks, so nobody shares them and no Detach is needed.
    m_tracks->current = std::move(read->tracks);
    m_timeline = std::make_shared<MotionTimeline>(std::move(read->timeline));
    // The flags depend on the parents in the model type, which is known only once there is a unit.
    // CapturePose makes up for them.
    m_needsFlags = !read->hasTweenFlags;
    return true;
}

CDressUpMotion::Tracks& CDressUpMotion::Detach()
{
    // Saved and current tracks are copied together. References from before the call may still lead
    // to the shared tracks, so callers take theirs from the result; further calls return the same
    // object until the motion is copied again.
    if (m_tracks.use_count() > 1)
        m_tracks = std::make_shared<Tracks>(*m_tracks);
    return *m_tracks;
}

int CDressUpMotion::GetLength() const
{
    return m_timeline->length;
}

const std::vector<int>& CDressUpMotion::GetKeyTimes() const
{
    return m_timeline->keyTimes;
}

int CDressUpMotion::GetTrackCount() const
{
    return static_cast<int>(m_tracks->current.size());
}

int CDressUpMotion::GetLayerCount() const
{
    const std::vector<MotionTrack>& tracks = m_tracks->current;
    // The last key of track 0 speaks for the whole motion.
    return tracks.empty() || tracks[0].keys.empty() ? 0 : static_cast<int>(tracks[0].keys.back().layers.size());
}

int CDressUpMotion::ClampLayer(int layer) const
{
    return layer > 0 && layer < GetLayerCount() ? layer : 0;
}

const std::vector<collision::CShapeList>& CDressUpMotion::FindShapeKey(int time) const
{
    static const std::vector<collision::CShapeList> none;
    // With keys at 1 and 10, time 9 finds the first and time 10 the second, while time 0 lies
    // before both and finds none.
    auto later = m_timeline->shapeKeys.upper_bound(time);
    return later == m_timeline->shapeKeys.begin() ? none : (--later)->second;
}

collision::CShapeList CDressUpMotion::GetShapeSet(int time, int channel) const
{
    const std::vector<collision::CShapeList>& key = FindShapeKey(time);
    return channel >= 0 && channel < static_cast<int>(key.size()) ? key[channel] : collision::CShapeList();
}

bool CDressUpMotion::Evaluate(int track, MOTIONKEY& out, int layer, double time) const
{
    return track >= 0 && track < GetTrackCount() && m_tracks->current[track].Evaluate(out, ClampLayer(layer), time);
}

bool CDressUpMotion::ApplyToUnit(int layer, double time, CDressUpUnit& unit) const
{
    if (GetTrackCount() == 0)
        return false;
    ApplyShapes(Truncate(time), unit);
    const UnitScales scales(unit);
    for (int track = 0; track < GetTrackCount(); ++track)
    {
        CDressUpParts* part = unit.GetPart(track);
        // A part keeps its pose when its track yields nothing at this time.
        if (MOTIONKEY key; part && Evaluate(track, key, layer, time))
            ApplyKeyToPart(key, unit.GetModelType(), scales, *part);
    }
    return true;
}

bool CDressUpMotion::ApplyFaceParts(CDressUpUnit& unit, int layer, double time) const
{
    for (int track = 0; track < GetTrackCount(); ++track)
    {
        const int kind = GetModelTypeManager().GetKind(unit.GetModelType(), static_cast<std::uint16_t>(track));
        CDressUpParts* part = kind >= PartKind::Eyes && kind <= PartKind::Lashes ? unit.GetPart(track) : nullptr;
        MOTIONKEY key;
        if (!part || !Evaluate(track, key, layer, time))
            continue;
        part->SetAlpha(key.alpha);
        // The group changes the picture but keeps the variant that the part shows, which a plain
        // SetPattern would overwrite.
        part->SetPatternGroup(key.pattern);
        part->SetVisible(key.visible, true);
    }
    return GetTrackCount() > 0;
}

void CDressUpMotion::ApplyShapes(int time, CDressUpUnit& unit) const
{
    // Channels past the end of the key's list are not set, and without a key none is.
    int channel = 0;
    for (const collision::CShapeList& shapes : FindShapeKey(time))
        unit.SetCollisionShapes(channel++, shapes);
}

void CDressUpMotion::RestoreTracks()
{
    // Looking before Detach spares a shared motion the copy when there is nothing to restore.
    if (m_tracks->base.empty())
        return;
    Tracks& tracks = Detach();
    for (std::size_t i = 0; i < tracks.base.size(); ++i)
    {
        if (!tracks.base[i].keys.empty())
            tracks.current[i] = std::move(tracks.base[i]);
    }
    tracks.base.clear();
}

void CDressUpMotion::BindToUnit(const CDressUpUnit& unit)
{
    // Without this, a second binding would add its corrections to those of the first. The order of
    // the columns does not matter: a correction is chosen by the parent's pattern and mirroring
    // and changes only place and zoom.
    RestoreTracks();
    for (const std::uint16_t column : std::views::keys(unit.GetOffsetTable()))
        CorrectTrack(unit, column);
}

void CDressUpMotion::CorrectTrack(const CDressUpUnit& unit, std::uint16_t column)
{
    const CModelTypeManager& types = GetModelTypeManager();
    const std::uint16_t row = unit.GetModelType();
    const std::uint16_t parent = types.GetParent(row, column);
    const int variants = types.GetPartId(row, parent);
    // Leaving here also keeps a variant count of 0 away from the division in FindCorrection.
    if (column >= GetTrackCount() || parent >= GetTrackCount() || variants == 0)
        return;

    Tracks& tracks = Detach();
    tracks.base.resize(tracks.current.size());
    tracks.base[column] = tracks.current[column];
    const bool isUnderLocator = types.GetKind(row, parent) == PartKind::Locator;
    for (MotionTrack::Key& key : tracks.current[column].keys)
    {
        // Key 0 is a pose taken from a unit and is not corrected. Other keys may hold fewer layers
        // than the motion has.
        const int layerCount = key.time == 0 ? 0 : std::min(GetLayerCount(), static_cast<int>(key.layers.size()));
        for (int layer = 0; layer < layerCount; ++layer)
        {
            MOTIONKEY parentKey;
            // The parent need not have a key at this time, so its state is worked out from its
            // track.
            if (!Evaluate(parent, parentKey, layer, key.time))
                continue;
            MOTIONKEY& own = key.layers[layer];
            if (const PartCorrection* found = FindCorrection(unit.GetOffsetTable().at(column), parentKey, variants))
                Correct(own, isUnderLocator && Reduced(own.angle) != 0 ? Turned(*found, own.angle) : *found);
        }
    }
}

void CDressUpMotion::CapturePose(CDressUpUnit& unit)
{
    const std::uint16_t row = unit.GetModelType();
    std::vector<MotionTrack>& tracks = Detach().current;
    tracks.resize(std::max(GetTrackCount(), GetModelTypeManager().GetPartCount(row)));
    // Counted before the loop replaces key 0 of track 0, which can be the very key that the count
    // is read from. A motion without layers gets one.
    const int layerCount = std::max(GetLayerCount(), 1);
    const UnitScales scales(unit);
    for (int column = 0; column < GetTrackCount(); ++column)
    {
        CDressUpParts* part = unit.GetPart(column);
        if (!part)
            continue;
        MOTIONKEY key = CapturePart(*part, row, scales);
        // The former key 0 has to go first, or the nearest angle would be measured against the
        // pose that is being replaced.
        tracks[column].Remove(0);
        key.angle = GetNearestAngle(key.angle, tracks[column]);
        // The part takes the moved angle too. It differs by whole turns, so the part looks the
        // same and agrees with its key.
        part->SetAngle(key.angle, true);
        tracks[column].At(0).layers.assign(layerCount, key);
    }

    // This waits until all poses are stored, because the flag of a part at time 0 also depends on
    // key 0 of its parent, which may be a later track.
    for (int track = 0; track < GetTrackCount(); ++track)
    {
        for (int layer = 0; layer < layerCount; ++layer)
            UpdateTweenFlag(row, 0, track, layer);
    }
    // For a file without flags the other keys are done once in each copy; after that only key 0
    // changes.
    if (m_needsFlags)
        UpdateTweenFlags(row);
    m_needsFlags = false;
}

void CDressUpMotion::UpdateTweenFlag(std::uint16_t row, int time, int track, int layer)
{
    if (track < 0 || track >= GetTrackCount())
        return;
    MotionTrack& own = Detach().current[track];
    const int index = own.FindLatest(time);
    layer = ClampLayer(layer);
    // Only a key at exactly this time has a flag to set; an earlier one that is still in effect is
    // left alone.
    if (index >= 0 && own.keys[index].time == time && layer < static_cast<int>(own.keys[index].layers.size()))
    {
        // MaySlide can come back here for the parent and call Detach again. The tracks are no
        // longer shared by then, so this reference stays valid.
        bool& tween = own.keys[index].layers[layer].tween;
        tween = true;
        tween = MaySlide(row, time, track, layer);
    }
}

bool CDressUpMotion::MaySlide(std::uint16_t row, int time, int track, int layer)
{
    const std::vector<MotionTrack>& tracks = m_tracks->current;
    const int index = tracks[track].FindLatest(time);
    // After the last key there is nothing to slide towards, so the flag does no harm.
    if (tracks[track].IsLast(index))
        return true;
    if (!tracks[track].KeepsStepState(index, layer, kOwnSteps))
        return false;

    const CModelTypeManager& types = GetModelTypeManager();
    const int parent = types.GetParent(row, static_cast<std::uint16_t>(track));
    // Without a parent, or without a track for it, the part's own keys have decided.
    if (parent >= types.GetPartCount(row) || parent >= GetTrackCount())
        return true;
    // The parent's key may be older than this time; what counts is whether its state steps on the
    // way to its next key.
    const int parentIndex = tracks[parent].FindLatest(time);
    if (parentIndex < 0 || tracks[parent].IsLast(parentIndex))
        return true;
    if (!tracks[parent].KeepsStepState(parentIndex, layer, kParentSteps))
        return false;

    // From the captured pose a part slides only when its parent does.
    if (time != 0)
        return true;
    // CapturePose goes through the tracks upwards, so a parent with a lower number has its flag
    // already. For track 3 under track 8 the flag of 8 is worked out first, and so on up the tree.
    if (parent > track)
        UpdateTweenFlag(row, 0, parent, layer);
    return tracks[parent].keys[parentIndex].Layer(layer).tween;
}

void CDressUpMotion::UpdateTweenFlags(std::uint16_t row)
{
    // A track without a key at one of these times is passed over by UpdateTweenFlag.
    for (const int time : GetKeyTimes())
    {
        for (int track = 0; track < GetTrackCount(); ++track)
        {
            for (int layer = 0; layer < GetLayerCount(); ++layer)
                UpdateTweenFlag(row, time, track, layer);
        }
    }
}
