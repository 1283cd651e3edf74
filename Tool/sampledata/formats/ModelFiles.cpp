/*
 * Packs item, unit, motion and model type data into the byte layouts that the layered models are
 * loaded from. Each public writer hands a lambda to ToBytes, which runs it on a CFile over a
 * vector and returns what was written. Lists go out as a count and then their entries, so the
 * order of the calls is the file format, and moving one shifts everything behind it. The small
 * helpers fix the width of the counts and write the records that repeat inside a file.
 */
#include "sampledata/formats/ModelFiles.h"

#include "engine/platform/file/File.h"

namespace sampledata
{

namespace
{

constexpr std::uint16_t kItemVersion = 0x102;
constexpr std::uint16_t kUnitVersion = 0x105;
constexpr std::uint16_t kMotionVersion = 0x122;

template <class Write>
std::vector<std::uint8_t> ToBytes(const Write& write)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    write(file);
    file.Close();
    return bytes;
}

// Keeps the low eight bits, so a list written with it may have at most 255 entries; 256 would be
// stored as 0.
template <class List>
std::uint8_t ByteCount(const List& list)
{
    return static_cast<std::uint8_t>(list.size());
}

template <class List>
std::uint16_t WordCount(const List& list)
{
    return static_cast<std::uint16_t>(list.size());
}

// Each entry is keyed by a pair: its first half takes a word, its second a byte, followed by the
// four values as ints.
void WriteCorrections(CFile& file, const ColumnCorrections& corrections)
{
    file.WriteByte(ByteCount(corrections));
    for (const auto& [key, correction] : corrections)
    {
        file.WriteWord(key.first);
        file.WriteByte(key.second);
        for (const int value : {correction.dx, correction.dy, correction.scaleX, correction.scaleY})
            file.WriteInt(value);
    }
}

void WriteRecord(CFile& file, const MOTIONKEY& key)
{
    file.WriteInt(key.mask);
    file.WriteFloat(key.x);
    file.WriteFloat(key.y);
    for (const int value : {key.angle, key.zoomX, key.zoomY})
        file.WriteInt(value);
    file.WriteWord(static_cast<std::uint16_t>(key.alpha));
    for (const int value : {key.pattern, key.priority, key.tweenBits})
        file.WriteInt(value);
    // Packs the switches into one word: visible is bit 0, flipX bit 1, flipY bit 2, and tween
    // starts at bit 3. A key that is visible and has flipY set, with tween 0, gives 1 | 4 = 5.
    file.WriteWord(static_cast<std::uint16_t>(key.visible | key.flipX << 1 | key.flipY << 2 | key.tween << 3));
}

// Writes a mask with one bit for each channel that has shapes, then the lists of just those
// channels in ascending order. With shapes in channels 0 and 2 the mask is 5 and two lists follow.
// The mask has 32 bits, so there can be no more than 32 channels.
void WriteShapeKey(CFile& file, const std::vector<collision::CShapeList>& channels)
{
    std::uint32_t mask = 0;
    for (std::size_t channel = 0; channel < channels.size(); ++channel)
        mask |= std::uint32_t{!channels[channel].IsEmpty()} << channel;
    file.WriteDword(mask);
    for (const collision::CShapeList& shapes : channels)
    {
        if (!shapes.IsEmpty())
            shapes.Save(file);
    }
}

} // namespace

std::vector<std::uint8_t> WriteModelTypes(const std::vector<std::vector<ModelColumn>>& rows)
{
    return ToBytes([&](CFile& file) {
        file.WriteWord(WordCount(rows));
        for (const std::vector<ModelColumn>& row : rows)
        {
            file.WriteWord(WordCount(row));
            for (const ModelColumn& column : row)
            {
                file.WriteWord(column.parent);
                // The number of draw orders stands before the kind, while the orders themselves
                // come after it.
                file.WriteByte(ByteCount(column.drawOrders));
                file.WriteByte(static_cast<std::uint8_t>(column.kind));
                for (const int order : column.drawOrders)
                    file.WriteInt(order);
            }
        }
    });
}

std::vector<std::uint8_t> ItemFile::Write() const
{
    // Nothing reads the values between name and parts, nor those between parts and slots.
    constexpr int kDescriptionBytes = 3 + 10;
    // The longer of the two gaps, 56 bytes against 13, so one array of zeros serves both.
    constexpr int kAttributeBytes = 2 + 10 + 4 + 40;
    constexpr std::uint8_t kZeros[kAttributeBytes] = {};
    return ToBytes([&](CFile& file) {
        file.WriteWord(kItemVersion);
        file.WriteString(name);
        file.Write(kZeros, kDescriptionBytes);
        file.WriteByte(ByteCount(parts));
        for (const Part& part : parts)
        {
            file.WriteString(part.fileName);
            file.WriteByte(part.kind);
        }
        file.Write(kZeros, kAttributeBytes);
        file.WriteDword(slots);
        file.WriteDword(hiddenColumns);
    });
}

std::vector<std::uint8_t> WriteItemList(const std::map<int, std::string>& files)
{
    return ToBytes([&](CFile& file) {
        for (const auto& [id, name] : files)
        {
            file.WriteInt(id);
            file.WriteString(name);
        }
    });
}

std::vector<std::uint8_t> UnitFile::Write() const
{
    return ToBytes([&](CFile& file) {
        file.WriteWord(kUnitVersion);
        file.WriteDouble(bodyScale);
        file.WriteDouble(scale);
        file.WriteBool(usesAlternativeParts);
        file.WriteByte(ByteCount(items));
        for (const int id : items)
            file.WriteInt(id);
        file.WriteByte(ByteCount(parts));
        for (const std::string& name : parts)
            file.WriteString(name);
        file.WriteWord(WordCount(motions));
        for (const std::string& name : motions)
            file.WriteString(name);
        file.WriteWord(WordCount(corrections));
        for (const auto& [column, entries] : corrections)
        {
            file.WriteWord(column);
            WriteCorrections(file, entries);
        }
        // The two retained shapes come from the first motion.
        collision::CShapeList().Save(file);
        collision::CShapeList().Save(file);
    });
}

std::vector<std::uint8_t> WriteMotionFile(const MotionFile& motion)
{
    // The layer count is stored once for the whole file and taken from the first key of track 0.
    // Where that key does not exist the count is 1.
    const bool hasKeys = !motion.tracks.empty() && !motion.tracks[0].keys.empty();
    const std::uint8_t layerCount = hasKeys ? ByteCount(motion.tracks[0].keys[0].layers) : 1;
    return ToBytes([&](CFile& file) {
        file.WriteWord(kMotionVersion);
        file.WriteInt(motion.timeline.length);
        file.WriteWord(WordCount(motion.tracks));
        file.WriteByte(layerCount);
        for (const MotionTrack& track : motion.tracks)
        {
            file.WriteInt(static_cast<int>(track.keys.size()));
            for (const MotionTrack::Key& key : track.keys)
            {
                file.WriteInt(key.time);
                // Runs to the shared count and not to the key's own number of layers, since the
                // file has no count for each key.
                for (int layer = 0; layer < layerCount; ++layer)
                    WriteRecord(file, key.Layer(layer));
            }
        }
        file.WriteInt(static_cast<int>(motion.timeline.shapeKeys.size()));
        for (const auto& [time, channels] : motion.timeline.shapeKeys)
        {
            file.WriteInt(time);
            WriteShapeKey(file, channels);
        }
    });
}

} // namespace sampledata
