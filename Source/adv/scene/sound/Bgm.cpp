/*
 * Streams background music and keeps track of the current piece and of those still fading out. The
 * functions at the end act on g_currentBgm, while g_liveBgms also holds what FadeOutBgm has let
 * go, so that a wait for the fade can still find it. A new piece first stops the current one at
 * once; a cross fade instead changes the file within the same object and stream.
 */
#include "adv/scene/sound/Bgm.h"

#include "adv/scene/sound/BgmName.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/sound/WaveStream.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

TObjectPointer<CBgm> g_currentBgm;
std::vector<TObjectPointer<CBgm>> g_liveBgms;

CBgm::CBgm(int number, int fadeIn, int volume, int startVolume, int pan, int speed, int startMs)
    : CSoundObject(&Settings::bgmVolume, 128), m_stream(std::make_shared<CWaveStream>())
{
    m_nId = number;
    const BgmRow* const row = g_gameTables.bgms.Find(number);
    const auto open = [&](const std::string& file) { return m_stream->Load(g_contentPack.get(), file); };
    // Tries the file names in turn and stops at the first that loads; a missing row ends the test
    // before its file is read.
    if (!row || std::ranges::none_of(GetSoundFiles(row->file), open))
    {
        if (row)
            Trace("BGM(%s)の初期化に失敗しました", row->file.c_str());
        else
            TraceMissingRow("Bgm", number);
        Release();
        return;
    }
    Begin(m_stream, row->volume, fadeIn, volume, startVolume, pan, speed);
    // Milliseconds to sample frames, in steps of 10 ms: at 44100 Hz, 1234 ms gives 441 * 123 =
    // 54243.
    const int start = m_stream->GetFrequency() / 100 * (startMs / 10);
    if (row->loopStart < 0)
        m_stream->PlayFrom(start);
    else
        m_stream->PlayLoopFrom(row->loopStart, start);

    std::erase(g_liveBgms, nullptr);
    g_liveBgms.push_back(this);
}

CBgm::~CBgm() = default;

bool CBgm::StepsBack() const
{
    return g_currentVoice && g_settings.voiceLowersBgm;
}

void CBgm::SetLoopPoints(int start, int end)
{
    if (start >= end)
    {
        start = g_gameTables.bgms.Find(m_nId)->loopStart;
        end = m_stream->GetLength();
    }
    m_stream->SetLoopPoints(start, end);
}

void CBgm::CrossFade(int number, int time)
{
    const BgmRow* const from = g_gameTables.bgms.Find(m_nId);
    const BgmRow* const to = g_gameTables.bgms.Find(number);
    if (!to)
        return;
    if (from->loopStart != to->loopStart)
    {
        TraceDetail("BGM(%s)とBGM(%s)のループポイントが異なります", from->file.c_str(), to->file.c_str());
        // m_nId is still the old number here, by which CrossFadeBgm sees that the title must not
        // change.
        return;
    }
    m_nId = number;
    const auto fadeTo = [&](const std::string& name) {
        return m_stream->CrossFadeTo(g_contentPack.get(), name, time * 10);
    };
    // The first file that loads ends the search. The new row's volume is then reached over the
    // same time as the cross fade.
    if (std::ranges::any_of(GetSoundFiles(to->file), fadeTo))
        SetFullVolume(time, to->volume);
    else
        Trace("BGM(%s)のクロスフェードに失敗しました", to->file.c_str());
}

void CBgm::Restart()
{
    m_stream->Restart();
}

void CBgm::Pause()
{
    // The flag makes a second Pause(), or a Resume() without a pause, do nothing.
    if (!std::exchange(m_bPaused, true))
        m_stream->Pause();
}

void CBgm::Resume()
{
    if (std::exchange(m_bPaused, false))
        m_stream->ResumeFromPause();
}

bool CBgm::IsPlaying() const
{
    return m_stream->IsPlaying();
}

int CBgm::GetPositionMs() const
{
    return m_stream->GetPositionMs();
}

void CBgm::BeginWait()
{
    m_nWaitedMs = 0;
}

bool CBgm::HasPassed(int positionMs)
{
    const int now = GetPositionMs();
    // A place past the end counts as reached at the end. A position below that of the last call
    // means that the music went round: 3000 after 90000 ends a wait for 95000. BeginWait() sets 0,
    // so the first call cannot see a step back.
    return now >= std::min(positionMs, GetLengthMs()) || now < std::exchange(m_nWaitedMs, now);
}

int CBgm::GetLengthMs() const
{
    return m_stream->GetLengthMs();
}

void PlayBgm(int number, int volume, int pan, int speed, int startMs)
{
    PlayBgmFadeIn(number, 0, volume, 0, pan, speed, startMs);
}

void PlayBgmFadeIn(int number, int fadeIn, int volume, int startVolume, int pan, int speed, int startMs)
{
    StopBgm();
    g_currentBgm = RegisterObject(std::make_unique<CBgm>(number, fadeIn, volume, startVolume, pan, speed, startMs));
    if (g_currentBgm)
        ShowBgmTitle(number);
    else
        CloseBgmTitle();
}

void StopBgm()
{
    if (!g_currentBgm)
        return;
    g_currentBgm->Release();
    // Destroys the old music now, before PlayBgmFadeIn creates the next.
    g_objectManager->FlushDeadObjects();
}

void FadeOutBgm(int duration)
{
    if (!g_currentBgm)
        return;
    g_currentBgm->FadeOut(duration);
    // Later calls no longer reach this piece; it fades on by itself and is released when silent.
    g_currentBgm = nullptr;
}

void SetBgmVolume(int duration, int volume)
{
    if (g_currentBgm)
        g_currentBgm->SetVolume(duration, volume);
}

void CrossFadeBgm(int number, int time)
{
    if (!g_currentBgm)
        return;
    g_currentBgm->CrossFade(number, time);
    if (g_currentBgm->GetNumber() == number)
        ShowBgmTitle(number);
}

void PauseBgm()
{
    if (g_currentBgm)
        g_currentBgm->Pause();
}

void ResumeBgm()
{
    if (g_currentBgm)
        g_currentBgm->Resume();
}

void RestartBgm()
{
    if (g_currentBgm)
        g_currentBgm->Restart();
}

bool HasBgmWaitEnded()
{
    // Without a place to wait for, the wait is for the end of a fade, also of music that is no
    // longer current.
    if (g_bgmWaitPosition < 1)
        return !IsBgmFadingOut();
    return !g_currentBgm || !g_currentBgm->IsPlaying() || g_currentBgm->HasPassed(g_bgmWaitPosition);
}

bool IsBgmFadingOut()
{
    return std::ranges::any_of(g_liveBgms, [](const auto& bgm) { return bgm && bgm->IsFadingOut(); });
}
