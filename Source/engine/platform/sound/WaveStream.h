#pragma once

#include "engine/platform/sound/Wave.h"
#include "engine/platform/thread/Thread.h"

#include <atomic>
#include <cstdint>
#include <list>
#include <memory>
#include <span>
#include <string>

class CWaveDecode;
class CWaveStream;

// Decodes the next second of one stream whenever a half begins to play.
class CWaveStreamThread final : public CThread
{
public:
    explicit CWaveStreamThread(CWaveStream& stream) : CThread(ThreadPriority::Normal), m_stream(stream) {}
    ~CWaveStreamThread() override;

    void Wake(int half);

private:
    void Main() override;

    CWaveStream& m_stream;
    std::atomic<int> m_nHalf = -1;
};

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

    // The part that is repeated, while it plays. With a start that is not before the end it plays once, to its last
    // sample.
    void SetLoopPoints(int startFrame, int endFrame);

    int GetPosition() const;
    int GetPositionMs() const;
    virtual int GetLength() const { return m_nTotalFrames; }
    int GetLengthMs() const; // up to the end that is played; 0 before the first start

    // How often the end has been reached since the start.
    int GetWraps() const { return m_nWraps; }

    // Goes on in another file at the same place and mixes from one to the other. False, and the old file
    // plays on, when the new one is missing or of another length.
    bool CrossFadeTo(const CPack* pack, const std::string& name, int milliseconds);

protected:
    // Opens the decoder of a file; null when it is refused.
    virtual std::unique_ptr<CWaveDecode> OpenDecoder(CFile& file, const std::string& name);
    // For g_soundListener. False for what may be opened ahead, on any thread: its owner tells when it plays.
    virtual bool IsHeardOnceOpened() const { return true; }

    // Of the file that plays or fades in; null before loading.
    CWaveDecode* GetDecoder() const;

    bool Loops() const;

private:
    friend class CWaveStreamThread;

    enum class State
    {
        Playing = 0,
        Paused = 1,
        Stopped = 2,
        Ending = 3, // everything was decoded, the tail still plays
    };

    // A file, and how far it has taken over from the one before it.
    struct Track
    {
        std::unique_ptr<CFile> file;
        std::unique_ptr<CWaveDecode> decoder;
        int fadeFrames = 0;
        int fadeDone = 0;
    };

    Track OpenTrack(const CPack* pack, const std::string& name);
    void Start(bool loop, int loopStart, int startFrame);
    void StartPlayback(int startFrame);
    void StopPlayback(State next);
    void Refill(int half);
    bool ReadTracks(std::span<std::uint8_t> block);
    bool ReadTrack(Track& track, std::span<std::uint8_t> block);
    void MixFade(Track& track, std::span<std::uint8_t> old, std::span<const std::uint8_t> fresh);
    int FrameAt(std::size_t cursor) const;

    CCriticalSection m_lock;   // tracks and samples; the refill thread holds it while it decodes
    std::list<Track> m_tracks; // the oldest first
    std::unique_ptr<CWaveStreamThread> m_lpThread;

    std::size_t m_nHalfBytes = 0;
    int m_nTotalFrames = 0;
    std::atomic<State> m_nState = State::Stopped;
    bool m_bLoop = false;
    std::atomic<int> m_nLoopStart = 0;
    std::atomic<int> m_nEndFrame = 0;
    std::atomic<int> m_nWraps = 0;
    std::atomic<int> m_nHalfFrame[2] = {}; // the frames that both halves begin with
    std::atomic<int> m_nFills = 0;
    int m_nFilledHalf = 0; // the half filled last
    int m_nPausePosition = 0;
};
