#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/platform/Thread.h"
#include "engine/platform/Wave.h"

class CWaveDecode;
class CWaveStreamThread;

// A long sound that is decoded while it plays: music and the sound of engine movies.
//
// Two seconds of samples go round in two halves; a thread of its own decodes the next second into the half
// that has just been played, so the main thread may be busy for long. Positions are sample frames of the
// file and tell what is heard now, across loops and cross-fades.
//
// Main thread only, but for the refill thread inside. Play and PlayLoop of the base are not for streams.
class CWaveStream : public CWave
{
public:
    CWaveStream();
    ~CWaveStream() override;

    // False when the file is missing or no decoder takes it.
    virtual bool Load(const CPack* pack, const std::string& name);
    void Release() override;

    // From a stopped stream; a start at or behind the end does nothing. PlayLoopFrom goes back to
    // `loopStart` at the end.
    void PlayFrom(int startFrame);
    void PlayLoopFrom(int loopStart, int startFrame);

    void Stop() override;
    void Pause() override;
    void Resume() override { ResumeFromPause(); }
    void ResumeFromPause();
    void Restart(); // from frame 0, with the same loop

    // A paused stream counts as playing; one that plays once stops by itself after its last sample.
    bool IsPlaying() const override;

    // The part that is repeated, while it plays.
    void SetLoopPoints(int startFrame, int endFrame);

    int GetPosition() const;
    int GetPositionMs() const;
    virtual int GetLength() const;
    int GetLengthMs() const; // up to the end that is played; 0 before the first start

    // How often the end has been reached since the start.
    int GetWraps() const { return m_nWraps; }

    // Goes on in another file at the same place and mixes from one to the other. False, and the old file
    // plays on, when the new one is missing or of another length.
    bool CrossFadeTo(const CPack* pack, const std::string& name, int milliseconds);

protected:
    // Opens the decoder for the loaded file.
    virtual std::unique_ptr<CWaveDecode> OpenDecoder(CFile& file, const std::string& name);
    CWaveDecode* GetDecoder() const;
};
