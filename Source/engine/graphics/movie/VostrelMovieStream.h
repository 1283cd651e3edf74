#pragma once

#include "engine/platform/sound/WaveStream.h"

class MovieFrames;

// Whether a name is that of an engine movie: it ends in ".qmv", in small letters.
bool IsEngineMovie(const std::string& name);

// The sound of a movie, and with it the movie's clock.
class CVostrelMovieStream final : public CWaveStream
{
public:
    bool Load(const CPack* pack, const std::string& name) override;

    // A movie that plays once ends with its last sample.
    bool IsPlaying() const override;

    // What is heard now. A stream that has stopped stands at its end, or at 0 when it never played.
    int GetClockMs() const;

    // Brings the picture of this moment; true when it is another than before.
    bool UpdateFrame();

    // Null before loading.
    MovieFrames* GetFrames() const;

protected:
    std::unique_ptr<CWaveDecode> OpenDecoder(CFile& file, const std::string& name) override;
    bool IsHeardOnceOpened() const override { return false; }

private:
    bool m_bEngineFormat = false;
};
