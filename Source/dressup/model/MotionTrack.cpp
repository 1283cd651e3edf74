/*
 * Works out what a column shows at a time between its key frames. Evaluate goes back from the
 * current key to gather each field from the latest key that sets it, then forward to move the
 * continuous fields towards the next key that sets them; FieldTimes carries their start times from
 * the first walk to the second. KeepsStepState gathers in the same way, then compares. FindLatest
 * searches by halves, so the keys have to stay in order of time, as At inserts them.
 */
#include "dressup/model/MotionTrack.h"

#include "base/Geometry.h"

#include <algorithm>
#include <array>
#include <limits>

namespace
{

constexpr int kFinished = std::numeric_limits<int>::max();

// For each continuous field, the time of the key that its value comes from.
using FieldTimes = std::array<int, 6>;

// Calls visit(bit, index in FieldTimes, field of `out`, field of `key`).
template <class Visit>
void ForContinuousFields(MOTIONKEY& out, const MOTIONKEY& key, const Visit& visit)
{
    visit(KeyField::X, 0, out.x, key.x);
    visit(KeyField::Y, 1, out.y, key.y);
    visit(KeyField::Angle, 2, out.angle, key.angle);
    visit(KeyField::ZoomX, 3, out.zoomX, key.zoomX);
    visit(KeyField::ZoomY, 4, out.zoomY, key.zoomY);
    visit(KeyField::Alpha, 5, out.alpha, key.alpha);
}

// Calls visit(bit, field of `out`, field of `key`).
template <class Visit>
void ForSteppedFields(MOTIONKEY& out, const MOTIONKEY& key, const Visit& visit)
{
    visit(KeyField::Pattern, out.pattern, key.pattern);
    visit(KeyField::Priority, out.priority, key.priority);
    visit(KeyField::Visible, out.visible, key.visible);
    visit(KeyField::FlipX, out.flipX, key.flipX);
    visit(KeyField::FlipY, out.flipY, key.flipY);
}

void MergeEarlierKey(MOTIONKEY& out, FieldTimes& times, const MOTIONKEY& key, int time)
{
    const int taken = key.mask & ~out.mask;
    ForContinuousFields(out, key, [&](int bit, int index, auto& value, auto given) {
        if (!(taken & bit))
            return;
        value = given;
        times[index] = time;
    });
    ForSteppedFields(out, key, [&](int bit, auto& value, auto given) {
        if (taken & bit)
            value = given;
    });
    // Uses out.mask before this key is added to it: a tween bit counts for fields that no later
    // key has set.
    if (key.mask & KeyField::TweenBits)
        out.tweenBits |= key.tweenBits & ~out.mask;
    out.mask |= key.mask;
}

float Lerp(float from, float to, double share)
{
    return static_cast<float>(from + share * (double(to) - from));
}

int Lerp(int from, int to, double share)
{
    // Angles are plain numbers here: from 0 to 65536 is a full turn, not a standstill.
    return from == to ? from : RoundHalfAway(from + share * (double(to) - from));
}

void TweenToLaterKey(MOTIONKEY& out, FieldTimes& times, const MOTIONKEY& key, int keyTime, double time)
{
    out.mask |= key.mask & KeyField::Continuous;
    const int moving = out.tween ? KeyField::Continuous : out.mask & KeyField::TweenBits ? out.tweenBits : 0;
    ForContinuousFields(out, key, [&](int bit, int index, auto& value, auto target) {
        if (!(key.mask & bit))
            return;
        int& since = times[index];
        const bool moves = time >= since && (moving & bit);
        // With x at 10 from time 20 and at 30 from time 30, time 25 gives a share of 0.5 and an x
        // of 20. A span of no length counts as done, as it cannot be divided by.
        if (moves)
            value = Lerp(value, target, keyTime == since ? 1.0 : (time - since) / (double(keyTime) - since));
        // kFinished lies beyond the time, so further keys leave the field alone, unless this key
        // has already been reached.
        since = moves && time >= keyTime ? keyTime : kFinished;
    });
}

bool IsComplete(int mask)
{
    return (mask & KeyField::All) == KeyField::All;
}

} // namespace

const MOTIONKEY& MotionTrack::Key::Layer(int layer) const
{
    static const MOTIONKEY nothing;
    return layer < static_cast<int>(layers.size()) ? layers[layer] : nothing;
}

int MotionTrack::FindLatest(int time) const
{
    return static_cast<int>(std::ranges::upper_bound(keys, time, {}, &Key::time) - keys.begin()) - 1;
}

MotionTrack::Key& MotionTrack::At(int time)
{
    const int latest = FindLatest(time);
    if (latest >= 0 && keys[latest].time == time)
        return keys[latest];
    // Without an earlier key latest is -1, and the new one goes to the front.
    return *keys.insert(keys.begin() + (latest + 1), Key{time, {}});
}

void MotionTrack::Remove(int time)
{
    std::erase_if(keys, [time](const Key& key) { return key.time == time; });
}

bool MotionTrack::Evaluate(MOTIONKEY& out, int layer, double time) const
{
    int current = FindLatest(Truncate(time));
    // Passes over keys that say nothing for this layer, so that the tween flag below comes from
    // one that does.
    while (current >= 0 && keys[current].Layer(layer).mask == 0)
        --current;
    if (current < 0)
        return false;

    FieldTimes times{};
    for (int i = current; i >= 0 && (i == current || !IsComplete(out.mask)); --i)
        MergeEarlierKey(out, times, keys[i].Layer(layer), keys[i].time);
    out.tween = keys[current].Layer(layer).tween;

    int seen = 0;
    // A field may skip keys: with x set to 0 at time 0 and to 100 at time 20, and only y set at
    // time 10, a tween at time 15 gives x 75.
    for (std::size_t i = current + 1; i < keys.size() && !IsComplete(seen); ++i)
    {
        const MOTIONKEY& later = keys[i].Layer(layer);
        TweenToLaterKey(out, times, later, keys[i].time, time);
        seen |= later.mask;
    }
    return true;
}

bool MotionTrack::KeepsStepState(int index, int layer, int fields) const
{
    MOTIONKEY state;
    FieldTimes times{};
    for (int i = index; i >= 0 && (state.mask & fields) != fields; --i)
        MergeEarlierKey(state, times, keys[i].Layer(layer), keys[i].time);

    bool isKept = true;
    for (std::size_t i = index + 1; i < keys.size() && fields != 0 && isKept; ++i)
    {
        const MOTIONKEY& later = keys[i].Layer(layer);
        ForSteppedFields(state, later, [&](int bit, auto value, auto next) {
            if (fields & later.mask & bit)
                isKept &= value == next;
        });
        // Only the first later key that sets a field is compared; a change after that one does not
        // count here.
        fields &= ~later.mask;
    }
    return isKept;
}
