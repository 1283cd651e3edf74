#include "engine/platform/sound/WaveDecodePCM.h"

#include "engine/platform/file/File.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t Tag(const char (&name)[5])
{
    return static_cast<std::uint32_t>(name[0] | name[1] << 8 | name[2] << 16 | name[3] << 24);
}

// Reads chunk headers until `tag`; false without one. Answers its size.
bool FindChunk(CFile& file, std::uint32_t tag, std::uint32_t& size)
{
    while (file.GetRemaining() >= 8)
    {
        const std::uint32_t found = file.ReadDword();
        size = file.ReadDword();
        if (found == tag)
            return true;
        if (size > file.GetRemaining())
            return false;
        file.SetPosition(file.GetPosition() + size);

        // A byte of 0 fills up odd sizes, but not every writer adds it.
        if (size % 2 == 1 && file.ReadByte() != 0)
            file.SetPosition(file.GetPosition() - 1);
    }
    return false;
}

} // namespace

bool CWaveDecodePCM::Open(CFile& file)
{
    std::uint32_t size = 0;
    if (file.ReadDword() != Tag("RIFF"))
        return false;
    file.ReadDword();
    if (file.ReadDword() != Tag("WAVE") || !FindChunk(file, Tag("fmt "), size))
        return false;

    // Longer format chunks hold something else than plain samples.
    if (size < 16 || size > 18)
        return false;
    const int kind = file.ReadWord();
    m_format.channels = file.ReadWord();
    m_format.rate = file.ReadInt();
    file.ReadDword(); // bytes a second and bytes a frame follow from the rest
    file.ReadWord();
    m_format.bits = file.ReadWord();
    file.SetPosition(file.GetPosition() + size - 16);
    if (kind != 1 || !IsPlayable(m_format) || !FindChunk(file, Tag("data"), size))
        return false;

    m_lpFile = &file;
    m_nDataStart = file.GetPosition();
    m_nTotalBytes = static_cast<std::uint32_t>(std::min<std::uint64_t>(size, file.GetRemaining()));
    m_nTotalBytes -= m_nTotalBytes % m_format.FrameBytes();
    return true;
}

std::uint32_t CWaveDecodePCM::Read(std::span<std::uint8_t> buffer)
{
    const std::size_t left = m_nTotalBytes - std::min(Tell(), m_nTotalBytes);
    return m_lpFile->Read(buffer.data(), static_cast<std::uint32_t>(std::min(buffer.size(), left)));
}

bool CWaveDecodePCM::Seek(std::uint32_t offset)
{
    return m_lpFile->SetPosition(m_nDataStart + std::uint64_t{offset});
}

std::uint32_t CWaveDecodePCM::Tell()
{
    return m_lpFile->GetPosition() - m_nDataStart;
}
