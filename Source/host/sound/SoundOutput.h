#pragma once

#include "host/sound/SoundMixer.h"

#include <cstdint>
#include <memory>
#include <string>

namespace host
{

// The machine's sound device, which plays what a mixer mixes.
//
// A device that is unplugged later leaves the game silent, but its sounds run on and end in time.
class SoundOutput
{
public:
    SoundOutput() = default;
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    // Opens the default device. On failure GetError() says why.
    bool Open(std::shared_ptr<SoundMixer> mixer);
    void Close();

    const std::string& GetError() const { return m_error; }

private:
    std::shared_ptr<SoundMixer> m_mixer;
    std::uint32_t m_device = 0;
    std::string m_error;
};

} // namespace host
