/*
 * Writes a sprite or parts file from its record in memory, and helps to fill the patterns of such
 * a record. Write makes one pass: a version text, the patterns with their shapes and chips, the
 * image names, the layer count, the sequences, and for parts a tail of their own. No field is
 * labelled in the bytes, so the order, the widths and the checks of version and isParts are the
 * format itself, and a reader has to make the same choices.
 */
#include "sampledata/formats/SpriteFile.h"

#include "engine/platform/file/File.h"

#include <algorithm>

namespace sampledata
{

namespace
{

void WriteRect(CFile& file, const Rect& rect)
{
    for (const int edge : {rect.left, rect.top, rect.right, rect.bottom})
        file.WriteInt(edge);
}

void WritePattern(CFile& file, const SpriteFile& sprite, const ANIMEPATTERN& pattern)
{
    // The chip count opens the pattern, though the chips themselves come last, after the shapes.
    file.WriteDword(static_cast<std::uint32_t>(pattern.m_chips.size()));
    file.WriteInt(pattern.m_nWidth);
    file.WriteInt(pattern.m_nHeight);
    WriteRect(file, pattern.m_rcBound);
    file.WriteDword(pattern.m_nFlags);
    file.WriteInt(pattern.m_nReserved1);
    file.WriteInt(pattern.m_nReserved2);
    if (sprite.isParts)
    {
        file.WriteInt(pattern.m_nDepth);
        // These checks decide whether the bytes are there at all: 203 has one part number, 204
        // adds the flag and the rectangle, and 206 puts a second number before those two.
        if (sprite.version >= 203)
            file.WriteWord(pattern.m_nPart[0]);
        if (sprite.version >= 206)
            file.WriteWord(pattern.m_nPart[1]);
        if (sprite.version >= 204)
        {
            file.WriteByte(pattern.m_bPartFlag);
            WriteRect(file, pattern.m_rcPart);
        }
    }

    // One bit for each list that is not empty: lists 0 and 2 give 1 + 4 = 5. Only those lists
    // follow, in rising order, so the bits tell which they are.
    std::uint32_t channels = 0;
    for (std::size_t i = 0; i < pattern.m_shapes.size(); ++i)
        channels |= pattern.m_shapes[i].IsEmpty() ? 0 : 1u << i;
    file.WriteDword(channels);
    for (const collision::CShapeList& shapes : pattern.m_shapes)
    {
        if (!shapes.IsEmpty())
            shapes.Save(file);
    }

    for (const ANIMECHIP& chip : pattern.m_chips)
    {
        file.WriteInt(chip.m_nSurface);
        WriteRect(file, chip.m_rcDest);
        file.WriteInt(chip.m_nDestWidth);
        file.WriteInt(chip.m_nDestHeight);
        WriteRect(file, chip.m_rcSrc);
        file.WriteDword(chip.m_nMode);
        file.WriteInt(chip.m_nParam);
        file.WriteInt(chip.m_nReserved);
    }
}

void WriteSequence(CFile& file, const SpriteFile& sprite, const ANIMESEQUENCE& sequence)
{
    file.WriteString(sequence.m_strName);
    file.WriteDword(static_cast<std::uint32_t>(sequence.m_frames.size()));
    file.WriteInt(sequence.m_nDirMode);
    file.WriteInt(sequence.m_nMirrorMode);
    for (const ANIMEFRAME& frame : sequence.m_frames)
    {
        file.WriteInt(frame.m_nDuration);
        // Each frame takes exactly layerCount numbers. With a count of 3, a frame of two layers
        // gets -1 for the third, and layers beyond the count are dropped.
        for (int layer = 0; layer < sprite.layerCount; ++layer)
            file.WriteInt(layer < static_cast<int>(frame.m_layers.size()) ? frame.m_layers[layer] : -1);
    }
}

} // namespace

std::vector<std::uint8_t> SpriteFile::Write() const
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    const std::string digits = std::to_string(version);
    // The dot goes after the first digit: 206 gives "PRT VER-2.06".
    file.WriteString((isParts ? "PRT VER-" : "SPM VER-") + digits.substr(0, 1) + "." + digits.substr(1));
    file.WriteDword(static_cast<std::uint32_t>(patterns.size()));
    for (const ANIMEPATTERN& pattern : patterns)
        WritePattern(file, *this, pattern);
    file.WriteDword(static_cast<std::uint32_t>(images.size()));
    for (const std::string& image : images)
        file.WriteString(image);
    file.WriteInt(layerCount);
    file.WriteDword(static_cast<std::uint32_t>(sequences.size()));
    for (const ANIMESEQUENCE& sequence : sequences)
        WriteSequence(file, *this, sequence);
    if (isParts)
    {
        file.WriteShort(modelType);
        file.WriteWord(partEntry);
        // From 203 on, partEntry is followed at once by followsParent.
        if (version == 201 || version == 202)
            file.WriteWord(patternEntry);
        if (version >= 202)
            file.WriteBool(followsParent);
        if (version >= 206)
            file.WriteBool(isRaised);
    }
    return bytes;
}

void AddChip(ANIMEPATTERN& pattern, ANIMECHIP chip)
{
    // The chip is a copy, so its destination size can be set here from the rectangle, whatever the
    // caller left in it.
    const Rect& dest = chip.m_rcDest;
    chip.m_nDestWidth = dest.Width();
    chip.m_nDestHeight = dest.Height();
    Rect& bound = pattern.m_rcBound;
    // The first chip sets the bound alone; otherwise the old bound would be counted in.
    if (pattern.m_chips.empty())
        bound = dest;
    bound = {std::min(bound.left, dest.left), std::min(bound.top, dest.top), std::max(bound.right, dest.right),
             std::max(bound.bottom, dest.bottom)};
    pattern.m_nWidth = bound.Width();
    pattern.m_nHeight = bound.Height();
    pattern.m_chips.push_back(chip);
}

} // namespace sampledata
