#pragma once

#include "adv/scene/sound/SoundObject.h"

#include <vector>

class CWaveStream;

// Background music: a row of the BGM table, streamed, and repeated from the row's loop start.
//
// Use the functions below; they keep g_currentBgm. Music that fades out lives on beside the new one until it
// is silent. Music that plays once stays, silent, until it is replaced. Without its file there is no music.
class CBgm final : public CSoundObject
{
public:
    CBgm(int number, int fadeIn, int volume, int startVolume, int pan, int speed, int startMs);
    ~CBgm() override;

    int GetNumber() const { return m_nId; }

    // In sample frames; a start that is not before the end brings the row's own loop back.
    void SetLoopPoints(int start, int end);
    // Goes on at the same place of another piece, which must be as long and repeat from the same frame.
    // `time` in hundredths of a second.
    void CrossFade(int number, int time);
    void Restart();
    void Pause();
    void Resume();

    bool IsPlaying() const;
    int GetPositionMs() const;
    int GetLengthMs() const;

    // For a script that waits, asked in each frame: whether the music has come to a place, or has gone back to its
    // loop since BeginWait() without coming there.
    void BeginWait();
    bool HasPassed(int positionMs);

private:
    bool StepsBack() const override;

    std::shared_ptr<CWaveStream> m_stream;
    bool m_bPaused = false;
    int m_nWaitedMs = 0; // where it was in the frame before
};

// The music that plays; null without any. What FadeOutBgm has sent away is not current any more.
extern TObjectPointer<CBgm> g_currentBgm;
// All that exists, the current one included. Some may be null.
extern std::vector<TObjectPointer<CBgm>> g_liveBgms;

// In place of the current music. Volume and speed in percent, pan from -100 to 100, durations are ease words.
void PlayBgm(int number, int volume, int pan, int speed, int startMs);
void PlayBgmFadeIn(int number, int fadeIn, int volume, int startVolume, int pan, int speed, int startMs);

// These do nothing without music.
void StopBgm();
void FadeOutBgm(int duration);
void SetBgmVolume(int duration, int volume);
void CrossFadeBgm(int number, int time); // see CBgm::CrossFade
void PauseBgm();
void ResumeBgm();
void RestartBgm();

bool IsBgmFadingOut();

// Whether the script's wait for g_bgmWaitPosition is over. At a place that the music never reaches, the wait ends with
// the music, or when it comes round.
bool HasBgmWaitEnded();
