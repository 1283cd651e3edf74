/*
 * Fills a sprite from a binary file: a header that tells kind and version, then tables of
 * patterns, image names and sequences, and for PRT files a trailer. Load resets the sprite, opens
 * the file and leaves the rest to Read, clearing everything again if that fails. The data has no
 * field markers, so the order of the reads is the format, and the version decides which fields are
 * there at all. Read failures are kept by the file object and asked for after each pattern and
 * sequence and at the end.
 */
#include "engine/graphics/sprite/Anime.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <limits>

// Reading sprite files. docs/sprites.md shows their layout.

namespace
{

constexpr int kShapeChannels = 32;
constexpr std::uint16_t kNoPart = 0xFFFF;

// What a record takes at least, to hold a count against the rest of the file.
constexpr std::uint32_t kPatternBytes = 44;
// A surface number, two rectangles of 16 bytes and five more fields of four: 4 + 32 + 20 = 56.
constexpr std::uint32_t kChipBytes = 56;
constexpr std::uint32_t kSequenceBytes = 13;

// "SPM VER-2.00", "PRT VER-2.06". 206 for the latter; 0 when the header is shorter.
int VersionOf(const std::string& header)
{
    return header.size() < 12 ? 0 : (header[8] - '0') * 100 + (header[10] - '0') * 10 + header[11] - '0';
}

// A file may end where a table would begin; that table is then empty.
std::uint32_t ReadTableSize(CFile& file, std::uint32_t elementSize)
{
    return file.IsAtEnd() ? 0 : file.ReadCount(elementSize);
}

Rect ReadRect(CFile& file)
{
    Rect rect;
    for (int* edge : {&rect.left, &rect.top, &rect.right, &rect.bottom})
        *edge = file.ReadInt();
    return rect;
}

// Files before version 203 name the pattern's body part once, in the trailer.
void ReadPartFields(CFile& file, ANIMEPATTERN& pattern, int version)
{
    pattern.m_nDepth = file.ReadInt();
    // A field the version lacks must not be read, or everything after it would shift. Before 203
    // kNoPart only holds the place until ReadPartsTrailer fills it in.
    pattern.m_nPart[0] = version >= 203 ? file.ReadWord() : kNoPart;
    pattern.m_nPart[1] = version >= 206 ? file.ReadWord() : kNoPart;
    if (version >= 204)
    {
        pattern.m_bPartFlag = file.ReadByte();
        pattern.m_rcPart = ReadRect(file);
    }
}

ANIMECHIP ReadChip(CFile& file)
{
    ANIMECHIP chip;
    chip.m_nSurface = file.ReadInt();
    chip.m_rcDest = ReadRect(file);
    chip.m_nDestWidth = file.ReadInt();
    chip.m_nDestHeight = file.ReadInt();
    chip.m_rcSrc = ReadRect(file);
    chip.m_nMode = file.ReadDword();
    chip.m_nParam = file.ReadInt();
    chip.m_nReserved = file.ReadInt();
    return chip;
}

ANIMEPATTERN ReadPattern(CFile& file, bool isParts, int version)
{
    ANIMEPATTERN pattern;
    // The chip count comes first but the chips come last, so the list gets its size here and its
    // contents after the shapes.
    pattern.m_chips.resize(file.ReadCount(kChipBytes));
    pattern.m_nWidth = file.ReadInt();
    pattern.m_nHeight = file.ReadInt();
    pattern.m_rcBound = ReadRect(file);
    pattern.m_nFlags = file.ReadDword();
    pattern.m_nReserved1 = file.ReadInt();
    pattern.m_nReserved2 = file.ReadInt();
    if (isParts)
        ReadPartFields(file, pattern, version);
    // A mask with one bit for each channel. With no bit set the list stays empty; otherwise it has
    // all 32 entries, and a mask of 5 loads channels 0 and 2.
    if (const std::uint32_t channels = file.ReadDword())
    {
        pattern.m_shapes.resize(kShapeChannels);
        for (int channel = 0; channel < kShapeChannels; ++channel)
        {
            if (channels >> channel & 1)
                pattern.m_shapes[channel].Load(file);
        }
    }
    std::ranges::generate(pattern.m_chips, [&] { return ReadChip(file); });
    return pattern;
}

ANIMESEQUENCE ReadSequence(CFile& file, std::uint32_t layerCount)
{
    ANIMESEQUENCE sequence;
    file.ReadString(sequence.m_strName);
    // A duration and one number for each layer. The layer count comes from the file, and in 32
    // bits a count of 0x40000000 would wrap the size to 4 and let far too many frames through.
    const std::uint64_t frameBytes = 4 + std::uint64_t{4} * layerCount;
    const std::uint64_t largest = std::numeric_limits<std::uint32_t>::max();
    sequence.m_frames.resize(file.ReadCount(static_cast<std::uint32_t>(std::min(frameBytes, largest))));
    sequence.m_nDirMode = file.ReadInt();
    sequence.m_nMirrorMode = file.ReadInt();
    for (ANIMEFRAME& frame : sequence.m_frames)
    {
        frame.m_nDuration = file.ReadInt();
        frame.m_layers = file.ReadArray<int>(layerCount);
    }
    return sequence;
}

} // namespace

bool CAnime::Load(CSurfaceManager& surfaces, const CPack* pack, const std::string& name, std::uint32_t surfaceType)
{
    Clear();
    m_lpSurfaceManager = &surfaces;
    m_lpPack = pack;
    m_nSurfaceType = surfaceType;
    m_strFileName = name;
    // These two values remain for files without a trailer.
    m_nModelType = -1;
    m_nPartEntry = kNoPart;

    // Images on the disk lie beside the file that names them.
    std::string folder;
    // In Shift-JIS the second byte of a character can equal a backslash, so a plain byte search
    // could split a name in the wrong place.
    if (const std::size_t separator = sjis::FindLastSeparator(name); !pack && separator != std::string::npos)
        folder = name.substr(0, separator + 1);

    CFile file;
    if (!file.OpenFromPack(pack, name))
        return false;
    if (Read(file, folder))
        return true;
    Clear();
    return false;
}

bool CAnime::Read(CFile& file, const std::string& folder)
{
    const std::string header = file.GetString();
    const bool isParts = header.starts_with("PRT");
    if (!isParts && !header.starts_with("SPM"))
        return false;
    const int version = VersionOf(header);

    m_patterns.resize(ReadTableSize(file, kPatternBytes));
    for (ANIMEPATTERN& pattern : m_patterns)
    {
        pattern = ReadPattern(file, isParts, version);
        if (file.HasFailed())
            return false;
    }
    // A name takes at least one byte.
    m_surfaces.resize(ReadTableSize(file, 1));
    for (ANIMESURFACE& image : m_surfaces)
        image.m_strName = folder + file.GetString();
    // A file that ends here has one layer and, by the rule of ReadTableSize, no sequences.
    const std::uint32_t layerCount = file.IsAtEnd() ? 1 : file.ReadDword();
    m_nLayerCount = static_cast<int>(layerCount);
    m_sequences.resize(ReadTableSize(file, kSequenceBytes));
    for (ANIMESEQUENCE& sequence : m_sequences)
    {
        sequence = ReadSequence(file, layerCount);
        if (file.HasFailed())
            return false;
    }
    if (isParts && !file.IsAtEnd())
        ReadPartsTrailer(file, version);
    return !file.HasFailed();
}

void CAnime::ReadPartsTrailer(CFile& file, int version)
{
    m_nModelType = file.ReadShort();
    m_nPartEntry = file.ReadWord();
    const std::uint16_t patternEntry = version == 201 || version == 202 ? file.ReadWord() : m_nPartEntry;
    // The version is tested first so that the byte is consumed only where it exists.
    m_bFollowParent = version >= 202 && file.ReadBool();
    m_bRaised = version >= 206 && file.ReadBool();
    if (version >= 203)
        return;
    for (ANIMEPATTERN& pattern : m_patterns)
        pattern.m_nPart[0] = patternEntry;
}
