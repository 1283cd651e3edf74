#pragma once

#include "engine/collision/ShapeList.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CDressUpParts;
class CDressUpUnit;
class CPack;
class MotionTrack;
struct MOTIONKEY;
struct MotionTimeline;

// "0000_0100_00000001.mot"
std::string MakeMotionFileName(int modelType, int group, int number);

// A key-framed animation of a layered model: a track for each column, and collision shapes over time.
//
// Times are frames. A motion plays from time 1 to its length; key 0 is the pose that the unit had before.
// A copy is cheap: it shares the keys until it writes into them, which it does when a unit takes it. So each
// unit gets a copy of its own. Loading may happen on any thread; all that touches a unit on the main thread.
class CDressUpMotion
{
public:
    CDressUpMotion();

    // False when the file is missing (the motion stays) or of an unknown version (it is empty then).
    bool Load(const CPack* pack, const std::string& name);
    void Clear();

    const std::string& GetFileName() const { return m_fileName; }
    int GetLength() const;
    // Moves name key frames by their place in this list.
    const std::vector<int>& GetKeyTimes() const;
    int GetTrackCount() const;
    // Layers are variants of the whole motion; one that it does not have counts as layer 0.
    int GetLayerCount() const;
    int ClampLayer(int layer) const;

    // By channel, from the latest shape key at or before the time; empty without one.
    const std::vector<collision::CShapeList>& FindShapeKey(int time) const;
    collision::CShapeList GetShapeSet(int time, int channel) const;

    // Fills what the keys set into `out`. False when the track has nothing to say at that time.
    bool Evaluate(int track, MOTIONKEY& out, int layer, double time) const;

    // False without tracks.
    bool ApplyToUnit(int layer, double time, CDressUpUnit& unit) const;
    // Only pattern group, alpha and visibility of eyes, mouth and lashes.
    bool ApplyFaceParts(CDressUpUnit& unit, int layer, double time) const;
    void ApplyShapes(int time, CDressUpUnit& unit) const;

    // Works the unit's corrections into the keys, in place of those of an earlier binding.
    void BindToUnit(const CDressUpUnit& unit);
    void RestoreTracks();
    // The unit's pose becomes key 0, so that the motion starts from where the last one was.
    void CapturePose(CDressUpUnit& unit);

    // A key does not slide towards one that changes the picture: pattern, priority or mirroring.
    void UpdateTweenFlag(std::uint16_t row, int time, int track, int layer);
    void UpdateTweenFlags(std::uint16_t row);

private:
    struct Tracks;

    // The tracks for writing: no longer shared.
    Tracks& Detach();
    void CorrectTrack(const CDressUpUnit& unit, std::uint16_t column);
    bool MaySlide(std::uint16_t row, int time, int track, int layer);

    std::string m_fileName;
    std::shared_ptr<Tracks> m_tracks;                 // never null
    std::shared_ptr<const MotionTimeline> m_timeline; // never null
    bool m_needsFlags = false;                        // the file did not hold the tween flags
};
