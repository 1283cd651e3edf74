#pragma once

#include "engine/platform/sound/WaveDecode.h"

// WAVE files with plain samples: 8 or 16 bits, one or two channels.
class CWaveDecodePCM final : public CWaveDecode
{
public:
    bool Open(CFile& file) override;
    std::uint32_t Read(std::span<std::uint8_t> buffer) override;
    bool Seek(std::uint32_t offset) override;
    std::uint32_t Tell() override;

private:
    CFile* m_lpFile = nullptr;
    std::uint32_t m_nDataStart = 0;
};
