/*
 * Turns a motion file into tracks by column and a timeline with the length, key times and shapes.
 * ReadMotionFile takes the version word first and hands the rest to a Reader, which picks one of
 * two layouts by version and compares versions again to know which fields follow. Each read moves
 * the shared position in m_file on, so the order of the calls is the format. A failed read is
 * noted in the file itself; the loops ask for it before each step, and track records are stored
 * only when it has not happened.
 */
#include "dressup/model/MotionFile.h"

#include "dressup/model/ModelTypeManager.h"
#include "dressup/model/ShapeChannel.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <iterator>

namespace
{

// Each version is named for what it brought.
enum Version : std::uint16_t
{
    First = 0x100,
    WithOldShapes = 0x101,
    WithAlpha = 0x102, // and a list of names, which went again
    WithoutOldShapes = 0x103,
    WithShapes = 0x104,
    WithLength = 0x105,
    ByTrack = 0x110,
    WithFloats = 0x111,
    WithLayers = 0x120,
    WithTweenBits = 0x121,
    WithTweenFlags = 0x122,
};

// ReadMotionFile turns away a number that is not listed here, such as 0x106, since the comparisons
// in Reader would take it for a neighbour.
constexpr Version kVersions[] = {First,   WithOldShapes, WithAlpha,  WithoutOldShapes, WithShapes,    WithLength,
                                 ByTrack, WithFloats,    WithLayers, WithTweenBits,    WithTweenFlags};

constexpr int kOldShapeSize = 28;

enum RecordFlag
{
    IsVisible = 1,
    IsFlippedX = 2,
    IsFlippedY = 4,
    Tweens = 8,
};

class Reader
{
public:
    Reader(CFile& file, Version version) : m_file(file), m_version(version) {}

    MotionFile Read()
    {
        if (m_version == WithAlpha)
            SkipNames();
        if (m_version >= WithLength)
            m_motion.timeline.length = m_file.ReadInt();
        if (m_version < ByTrack)
            ReadByTime();
        else
            ReadByTrack();
        m_motion.hasTweenFlags = m_version == WithTweenFlags;
        return std::move(m_motion);
    }

private:
    using ShapeKey = std::vector<collision::CShapeList>;

    // Reading ends with the data, or at a count below 0.
    template <class Step>
    void Repeat(int count, const Step& step)
    {
        // Failing the file instead of just leaving also ends the loops around this one, as nothing
        // after a bad count can be placed.
        if (count < 0)
            m_file.SetFailed();
        for (int i = 0; i < count && !m_file.HasFailed(); ++i)
            step();
    }

    void SkipNames()
    {
        Repeat(m_file.ReadInt(), [&] {
            m_file.SkipString();
            m_file.ReadInt();
        });
    }

    void SkipOldShapes()
    {
        const std::uint32_t count = m_file.ReadCount(kOldShapeSize);
        // The product is made in 64 bits: 200 million shapes of 28 bytes are 5.6 billion, too many
        // for 32.
        m_file.SetPosition(m_file.GetPosition() + std::uint64_t{count} * kOldShapeSize);
    }

    // The older layout: key after key, each with the records of the columns that it moves.
    void ReadByTime()
    {
        std::vector<int>& times = m_motion.timeline.keyTimes;
        Repeat(m_file.ReadInt(), [&] {
            const int time = m_file.ReadInt();
            if (m_file.HasFailed())
                return;
            times.push_back(time);
            if (m_version == WithOldShapes || m_version == WithAlpha)
                SkipOldShapes();
            if (m_version >= WithShapes)
                ReadShapeKey(time);
            Repeat(m_file.ReadByte(), [&] { ReadColumnRecord(time); });
        });
        // These versions store no length, so the last key read gives it; without keys it stays 0.
        if (m_version < WithLength && !times.empty())
            m_motion.timeline.length = times.back();
    }

    void ReadColumnRecord(int time)
    {
        const int mask = m_file.ReadInt();
        const std::uint16_t column = m_file.ReadWord();
        // Read before the column is judged, so that the next record starts at its place even when
        // this one is dropped.
        const MOTIONKEY record = ReadFields(mask);
        if (column == kNoColumn || m_file.HasFailed())
            return;
        if (column >= m_motion.tracks.size())
            m_motion.tracks.resize(column + 1);
        // Replaces the layers, so of two records for one column and time the later in the file
        // counts.
        m_motion.tracks[column].At(time).layers = {record};
    }

    // The newer layout: track after track, then the shapes.
    void ReadByTrack()
    {
        std::vector<int>& times = m_motion.timeline.keyTimes;
        m_motion.tracks.resize(m_file.ReadWord());
        const int layerCount = m_version >= WithLayers ? m_file.ReadByte() : 1;
        for (MotionTrack& track : m_motion.tracks)
            Repeat(m_file.ReadInt(), [&] { ReadKey(track, layerCount); });
        Repeat(m_file.ReadInt(), [&] {
            const int time = m_file.ReadInt();
            if (m_file.HasFailed())
                return;
            times.push_back(time);
            ReadShapeKey(time);
        });
        // Tracks and shapes may share times, and unique only drops equal neighbours: 10, 0, 10 has
        // to become 0, 10, 10 first.
        std::ranges::sort(times);
        times.erase(std::unique(times.begin(), times.end()), times.end());
    }

    void ReadKey(MotionTrack& track, int layerCount)
    {
        const int time = m_file.ReadInt();
        std::vector<MOTIONKEY> layers;
        Repeat(layerCount, [&] { layers.push_back(ReadFields(m_file.ReadInt())); });
        if (m_file.HasFailed())
            return;
        track.At(time).layers = std::move(layers);
        m_motion.timeline.keyTimes.push_back(time);
    }

    float ReadPosition() { return m_version >= WithFloats ? m_file.ReadFloat() : float(m_file.ReadInt()); }

    MOTIONKEY ReadFields(int mask)
    {
        MOTIONKEY key;
        // Marked even in versions without tween bits, whose value then stays 0. A record from a
        // file so never has an empty mask, which MotionTrack::Evaluate would pass over.
        key.mask = mask | KeyField::TweenBits;
        key.x = ReadPosition();
        key.y = ReadPosition();
        key.angle = m_file.ReadInt();
        key.zoomX = m_file.ReadInt();
        key.zoomY = m_file.ReadInt();
        if (m_version >= WithAlpha)
            key.alpha = m_file.ReadWord();
        key.pattern = m_file.ReadInt();
        key.priority = m_file.ReadInt();
        if (m_version >= WithTweenBits)
            key.tweenBits = m_file.ReadInt();
        const int flags = m_file.ReadWord();
        key.visible = flags & IsVisible;
        key.flipX = flags & IsFlippedX;
        key.flipY = flags & IsFlippedY;
        key.tween = m_version < ByTrack || (flags & Tweens);
        return key;
    }

    void ReadShapeKey(int time)
    {
        auto& keys = m_motion.timeline.shapeKeys;
        // Taken before keys[time] may add a node; pointers into a std::map survive that.
        const ShapeKey* earlier = keys.empty() ? nullptr : &keys.rbegin()->second;
        ShapeKey& key = keys[time];
        if (m_version < ByTrack)
            earlier = keys.size() > 1 ? &std::next(keys.rbegin())->second : nullptr;

        // Bit n announces the shapes of channel n: 0x2400 is followed by channels 10 and 13,
        // Standing and Body.
        const std::uint32_t channels = m_file.ReadDword();
        for (int channel = 0; channel < ShapeChannel::Count && !m_file.HasFailed(); ++channel)
        {
            if (channels >> channel & 1)
                GetChannel(key, channel).Load(m_file);
        }
        // Up to ByTrack a key without a valid body takes that of the earlier key, which was filled
        // the same way, so one body lasts over many keys.
        if (m_version <= ByTrack && earlier && HasBody(*earlier) && !HasBody(key))
            GetChannel(key, ShapeChannel::Body) = (*earlier)[ShapeChannel::Body];
    }

    static collision::CShapeList& GetChannel(ShapeKey& key, int channel)
    {
        if (channel >= static_cast<int>(key.size()))
            key.resize(channel + 1);
        return key[channel];
    }

    static bool HasBody(const ShapeKey& key)
    {
        return ShapeChannel::Body < static_cast<int>(key.size()) && key[ShapeChannel::Body].IsValid();
    }

    CFile& m_file;
    Version m_version;
    MotionFile m_motion;
};

} // namespace

std::optional<MotionFile> ReadMotionFile(CFile& file)
{
    const auto version = static_cast<Version>(file.ReadWord());
    if (std::ranges::find(kVersions, version) == std::end(kVersions))
        return std::nullopt;
    return Reader(file, version).Read();
}
