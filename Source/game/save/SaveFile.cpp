/*
 * Turns a saved game into the bytes of a save file and back, all in memory. The writing and
 * reading helpers mirror each other and must go through the same blocks in the same order, since
 * nothing in the file tells where a block lies. Backlogs and game data are passed on as compressed
 * blocks, without being unpacked. The checksum is added last; a full read or a change of header
 * checks it first, while reading just the header does without it.
 */
#include "game/save/SaveFile.h"

#include "engine/platform/file/File.h"
#include "state/StateKeys.h"
#include "state/SystemData.h"

#include <zlib.h>

namespace
{

constexpr std::size_t kChecksumSize = sizeof(std::uint32_t);

std::uint32_t GetChecksum(std::span<const std::uint8_t> bytes)
{
    return static_cast<std::uint32_t>(crc32(0, bytes.data(), static_cast<uInt>(bytes.size())));
}

template <class T>
void WriteBlock(CFile& file, const std::vector<T>& elements)
{
    file.WriteCompressed(elements.data(), static_cast<std::uint32_t>(elements.size() * sizeof(T)));
}

// For blocks that are compressed already: they go out as they are, so nothing is packed twice.
void WriteBytes(CFile& file, std::span<const std::uint8_t> bytes)
{
    file.Write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
}

// A block as it stands in the file.
std::vector<std::uint8_t> TakeBlock(CFile& file, std::span<const std::uint8_t> bytes)
{
    // The positions before and after the skip bound the block: with 100 and 160, bytes 100 to 159
    // are copied. This holds only if `bytes` is the very memory that `file` reads.
    const std::uint32_t start = file.GetPosition();
    file.SkipCompressed();
    return {bytes.begin() + start, bytes.begin() + file.GetPosition()};
}

void WriteHeader(CFile& file, const SaveHeader& header)
{
    file.WriteMapData(header.texts);
    WriteBlock(file, header.thumbnails.small);
    WriteBlock(file, header.thumbnails.large);
}

bool ReadHeader(CFile& file, SaveHeader& header)
{
    return file.ReadMapData(header.texts) && file.ReadCompressedVector(header.thumbnails.small) &&
           file.ReadCompressedVector(header.thumbnails.large);
}

void WriteEntry(CFile& file, const HISTORYENTRY& entry)
{
    file.WriteMapData(entry.scene);
    WriteBytes(file, entry.backlog);
    WriteBlock(file, entry.values);
    WriteBytes(file, entry.gameData);
}

HISTORYENTRY ReadEntry(CFile& file, std::span<const std::uint8_t> bytes)
{
    HISTORYENTRY entry;
    file.ReadMapData(entry.scene);
    entry.backlog = TakeBlock(file, bytes);
    file.ReadCompressedVector(entry.values);
    entry.gameData = TakeBlock(file, bytes);
    return entry;
}

void WritePoint(CFile& file, const std::optional<HISTORYENTRY>& point)
{
    // The flag tells the reader whether an entry follows; a missing point takes up just this
    // number.
    file.WriteInt(point.has_value());
    if (point)
        WriteEntry(file, *point);
}

std::optional<HISTORYENTRY> ReadPoint(CFile& file, std::span<const std::uint8_t> bytes)
{
    return file.ReadInt() != 0 ? std::optional(ReadEntry(file, bytes)) : std::nullopt;
}

void WriteChecksum(std::vector<std::uint8_t>& bytes)
{
    // Computed before the file grows by it, then written at the old end, so that it does not cover
    // itself.
    const std::uint32_t checksum = GetChecksum(bytes);
    CFile file(bytes);
    file.SetPosition(bytes.size());
    file.WriteDword(checksum);
}

// What the checksum vouches for; empty for a damaged file.
std::span<const std::uint8_t> CheckFile(std::span<const std::uint8_t> bytes)
{
    if (bytes.size() < kChecksumSize)
        return {};
    // Of 1000 bytes, 996 are content and the last 4 the checksum.
    const auto content = bytes.first(bytes.size() - kChecksumSize);
    CFile file;
    file.OpenMemory(bytes.last(kChecksumSize));
    return file.ReadDword() == GetChecksum(content) ? content : std::span<const std::uint8_t>();
}

} // namespace

std::vector<std::uint8_t> WriteSaveFile(const SavedGame& saved)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    WriteHeader(file, saved.header);
    // Not WriteEntry: the game's `values` are left out, and its game data follow only after the
    // history and the restore points.
    file.WriteMapData(saved.game.scene);
    WriteBytes(file, saved.game.backlog);
    file.WriteInt(static_cast<std::int32_t>(saved.history.size()));
    for (const HISTORYENTRY& entry : saved.history)
        WriteEntry(file, entry);
    WritePoint(file, saved.restorePoints.battleStart);
    WritePoint(file, saved.restorePoints.setupScreen);
    WriteBytes(file, saved.game.gameData);
    WriteChecksum(bytes);
    return bytes;
}

bool ReadSaveFile(std::span<const std::uint8_t> bytes, SavedGame& saved)
{
    const std::span<const std::uint8_t> content = CheckFile(bytes);
    CFile file;
    file.OpenMemory(content);
    // Empty content means that CheckFile refused the file. The title is compared before the game
    // itself is read, but `saved.header` is filled by then.
    if (content.empty() || !ReadHeader(file, saved.header) ||
        saved.header.texts.GetString(key::GameTitle) != g_systemData.title)
        return false;
    file.ReadMapData(saved.game.scene);
    saved.game.backlog = TakeBlock(file, content);
    // Entries are added to those in `saved.history`, so it must come in empty. A failure ends the
    // loop, however large the count.
    for (std::uint32_t count = file.ReadCount(1); count > 0 && !file.HasFailed(); --count)
        saved.history.push_back(ReadEntry(file, content));
    saved.restorePoints.battleStart = ReadPoint(file, content);
    saved.restorePoints.setupScreen = ReadPoint(file, content);
    saved.game.gameData = TakeBlock(file, content);
    // Failures behind the header are asked for only here; on false, `saved` may be half filled.
    return !file.HasFailed();
}

bool ReadSaveHeader(std::span<const std::uint8_t> bytes, SaveHeader& header)
{
    CFile file;
    file.OpenMemory(bytes);
    return !bytes.empty() && ReadHeader(file, header);
}

bool ReadSaveHeader(CFile& file, SaveHeader& header)
{
    return file.GetSize() > 0 && ReadHeader(file, header);
}

std::vector<std::uint8_t> ReplaceSaveHeader(std::span<const std::uint8_t> bytes, const SaveHeader& header)
{
    const std::span<const std::uint8_t> content = CheckFile(bytes);
    CFile former;
    former.OpenMemory(content);
    SaveHeader skipped;
    // The former header is read just to learn where it ends; the new one may be longer or shorter.
    if (content.empty() || !ReadHeader(former, skipped))
        return {};
    std::vector<std::uint8_t> replaced;
    CFile file(replaced);
    WriteHeader(file, header);
    // If the former header ended at 300 of 996 bytes, the other 696 are copied unchanged. The old
    // checksum is not among them.
    WriteBytes(file, content.subspan(former.GetPosition()));
    WriteChecksum(replaced);
    return replaced;
}
