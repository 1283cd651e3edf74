/*
 * Streams a file through a looping voice whose buffer holds two halves of one second.
 * StartPlayback fills the first half itself; from then on each notice of the voice wakes the
 * thread, which has Refill decode into the other half. Refill also notes the file frame each half
 * begins with, and FrameAt turns a play cursor back into a file frame from that. CrossFadeTo mixes
 * a new file into the samples still waiting, under the same lock as Refill, and ReadTracks carries
 * the fade on.
 */
#include "engine/platform/sound/WaveStream.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/WaveDecode.h"

#include <algorithm>
#include <vector>

namespace
{

constexpr int kQuit = 2; // instead of a half

// A cross-fade begins so far ahead of what is heard, since the samples until there may be on their way.
constexpr int kFadeAheadMs = 100;

// Fades that begin during others; beyond that the oldest one ends early.
constexpr std::size_t kMostTracks = 5;

int ReadSample(const std::uint8_t* at, int bits)
{
    return bits == 8 ? at[0] - 128 : static_cast<std::int16_t>(at[0] | at[1] << 8);
}

void WriteSample(std::uint8_t* at, int bits, int value)
{
    at[0] = static_cast<std::uint8_t>(bits == 8 ? value + 128 : value);
    if (bits == 16)
        at[1] = static_cast<std::uint8_t>(value >> 8);
}

} // namespace

CWaveStreamThread::~CWaveStreamThread()
{
    // Main sleeps until m_nHalf leaves -1, so it must be woken before the thread can end.
    Wake(kQuit);
    Stop();
}

void CWaveStreamThread::Wake(int half)
{
    m_nHalf = half;
    m_nHalf.notify_one();
}

void CWaveStreamThread::Main()
{
    // The exchange takes the half just read and puts -1 back. If Wake stored something newer in
    // between, it fails and leaves that value, perhaps kQuit, for the next round.
    m_nHalf.wait(-1);
    int half = m_nHalf;
    if (half == kQuit)
        Close();
    else if (m_nHalf.compare_exchange_strong(half, -1))
        m_stream.Refill(1 - half);
}

CWaveStream::CWaveStream() = default;

CWaveStream::~CWaveStream()
{
    Release();
}

bool CWaveStream::Load(const CPack* pack, const std::string& name)
{
    Release();
    Track track = OpenTrack(pack, name);
    if (!track.file)
        return false;
    // Without a sound device a file that exists still counts as loaded. There is no voice then,
    // and StartPlayback returns early.
    if (!g_soundMixer)
        return true;
    if (!track.decoder)
        return false;
    const host::SoundFormat& format = track.decoder->GetFormat();
    m_nHalfBytes = format.BytesPerSecond();
    m_nTotalFrames = static_cast<int>(track.decoder->GetTotalBytes() / format.FrameBytes());
    m_lpVoice = std::make_unique<host::SoundVoice>(g_soundMixer, format, 2 * m_nHalfBytes);
    m_lpVoice->SetName(sjis::ToLower(name));
    m_tracks.push_back(std::move(track));
    SetVolume(m_nVolume);
    SetPan(m_nPan);
    return true;
}

void CWaveStream::Release()
{
    // The refill thread has to be gone before the tracks it reads from are cleared.
    StopPlayback(State::Stopped);
    CWave::Release();
    m_tracks.clear();
}

void CWaveStream::PlayFrom(int startFrame)
{
    Start(false, 0, startFrame);
}

void CWaveStream::PlayLoopFrom(int loopStart, int startFrame)
{
    Start(true, loopStart, startFrame);
}

void CWaveStream::Start(bool loop, int loopStart, int startFrame)
{
    // Stop comes first because m_bLoop is not atomic and the refill thread reads it through
    // Loops(). The end frame goes back to the full length here, so loop points set before a start
    // are lost.
    Stop();
    m_bLoop = loop;
    m_nLoopStart = loopStart;
    m_nEndFrame = GetLength();
    StartPlayback(startFrame);
}

void CWaveStream::Stop()
{
    StopPlayback(State::Stopped);
}

void CWaveStream::Pause()
{
    if (m_nState != State::Playing && m_nState != State::Ending)
        return;
    // Taken before the stop, since GetPosition answers from the state that StopPlayback changes.
    m_nPausePosition = GetPosition();
    StopPlayback(State::Paused);
}

void CWaveStream::ResumeFromPause()
{
    if (m_nState == State::Paused)
        StartPlayback(m_nPausePosition);
}

void CWaveStream::Restart()
{
    StartPlayback(0);
}

bool CWaveStream::IsPlaying() const
{
    return m_nState != State::Stopped;
}

void CWaveStream::SetLoopPoints(int startFrame, int endFrame)
{
    m_nLoopStart = std::max(startFrame, 0);
    m_nEndFrame = endFrame;
}

int CWaveStream::GetPosition() const
{
    if (m_nState == State::Paused)
        return m_nPausePosition;
    if (m_nState == State::Stopped)
        return 0;

    // Once more when the refill thread moved on in between.
    int frame = 0;
    int fills = 0;
    do
    {
        fills = m_nFills;
        frame = FrameAt(m_lpVoice->GetPosition());
    } while (fills != m_nFills);
    return frame;
}

int CWaveStream::GetPositionMs() const
{
    // At 44100 Hz this is 441, and frame 88200 gives 882000 / 441 = 2000 ms. The product is 64
    // bits wide because ten times a long position can exceed an int.
    const int rate = GetSamplesPerSec() / 100;
    return rate == 0 ? 0 : static_cast<int>(std::int64_t{GetPosition()} * 10 / rate);
}

int CWaveStream::GetLengthMs() const
{
    const int rate = GetSamplesPerSec() / 100;
    const int end = Loops() || m_nState == State::Stopped ? m_nEndFrame.load() : GetLength();
    return rate == 0 ? 0 : static_cast<int>(std::int64_t{end} * 10 / rate);
}

bool CWaveStream::CrossFadeTo(const CPack* pack, const std::string& name, int milliseconds)
{
    // Opened before the lock is taken, so that the refill thread need not wait for the file.
    Track track = OpenTrack(pack, name);
    const std::lock_guard guard(m_lock);
    if (!track.decoder || m_tracks.empty())
        return false;
    const host::SoundFormat& format = track.decoder->GetFormat();
    const CWaveDecode& playing = *GetDecoder();
    // Format and size must match, because one frame number is used as the place in both files.
    if (format != playing.GetFormat() || track.decoder->GetTotalBytes() != playing.GetTotalBytes())
        return false;
    m_lpVoice->SetName(sjis::ToLower(name));
    track.fadeFrames = static_cast<int>(std::int64_t{format.rate} * std::max(milliseconds, 0) / 1000);

    if (m_nState == State::Paused || m_nState == State::Stopped)
    {
        // Nothing is being heard, so the new track simply replaces the others. As the front track
        // it is read without a fade, and the next start seeks it.
        m_tracks.clear();
        m_tracks.push_back(std::move(track));
        return true;
    }

    // Mixes into what is waiting to be played already. Behind it, all tracks read on together.
    const std::size_t ring = 2 * m_nHalfBytes;
    // For 16 bit stereo at 44100 Hz the ring has 352800 bytes. With the cursor at 220500 and half
    // 0 filled last, the queue runs round the end: 176400 + 352800 - 220500 = 308700 bytes. The
    // first 17640 of them, 100 ms, are left alone.
    const std::size_t cursor = m_lpVoice->GetPosition();
    const std::size_t filledEnd = m_nFilledHalf == 0 ? m_nHalfBytes : ring;
    const std::size_t queued = filledEnd > cursor ? filledEnd - cursor : filledEnd + ring - cursor;
    const std::size_t ahead = std::min(queued, format.FrameBytes() * (format.rate * kFadeAheadMs / 1000));
    const std::size_t from = (cursor + ahead) % ring;
    std::vector<std::uint8_t> waiting(queued - ahead);
    std::vector<std::uint8_t> fresh(waiting.size());
    m_lpVoice->Read(from, waiting);
    // After reading as much as is waiting, the new decoder stands where the next refill begins, in
    // step with the older tracks. The result of ReadTrack is dropped, since Refill has already
    // counted an end that lies in this part.
    track.decoder->Seek(static_cast<std::uint32_t>(FrameAt(from) * format.FrameBytes()));
    ReadTrack(track, fresh);
    MixFade(track, waiting, fresh);
    m_lpVoice->Write(from, waiting);

    m_tracks.push_back(std::move(track));
    if (m_tracks.size() > kMostTracks)
        m_tracks.pop_front();
    return true;
}

std::unique_ptr<CWaveDecode> CWaveStream::OpenDecoder(CFile& file, const std::string& name)
{
    return CWaveDecode::OpenByName(file, name);
}

CWaveDecode* CWaveStream::GetDecoder() const
{
    return m_tracks.empty() ? nullptr : m_tracks.back().decoder.get();
}

// Without a file when it is missing, without a decoder when it is refused or there is no device.
CWaveStream::Track CWaveStream::OpenTrack(const CPack* pack, const std::string& name)
{
    Track track;
    // Held by pointer because a decoder may keep the address of its file, as CWaveDecodePCM does;
    // moving the Track into the list leaves that address valid.
    auto file = std::make_unique<CFile>();
    if (!file->OpenFromPack(pack, name, host::OpenMode::Read, true))
        return track;
    if (g_soundMixer)
        track.decoder = OpenDecoder(*file, sjis::ToLower(name));
    if (track.decoder && g_soundListener && IsHeardOnceOpened())
        g_soundListener(sjis::ToLower(name));
    track.file = std::move(file);
    return track;
}

void CWaveStream::StartPlayback(int startFrame)
{
    StopPlayback(State::Stopped);
    if (!m_lpVoice || startFrame < 0 || startFrame >= GetLength())
        return;
    for (Track& track : m_tracks)
        track.decoder->Seek(static_cast<std::uint32_t>(startFrame) * m_lpVoice->GetFormat().FrameBytes());
    m_nWraps = 0;
    // Must be set before Refill, which would otherwise take the stream for one that is running
    // out.
    m_nState = State::Playing;
    Refill(0);
    m_lpThread = std::make_unique<CWaveStreamThread>(*this);
    m_lpThread->Resume();
    m_lpVoice->SetHalfNotice([thread = m_lpThread.get()](int half) { thread->Wake(half); });
    m_lpVoice->SetPosition(0);
    m_lpVoice->Play(true);
}

void CWaveStream::StopPlayback(State next)
{
    if (m_lpVoice)
    {
        // The notice holds a bare pointer to the thread, so it is cleared before the thread is
        // destroyed. The state is set last, when no refill can change it any more.
        m_lpVoice->Stop();
        m_lpVoice->SetHalfNotice(nullptr);
    }
    m_lpThread = nullptr;
    m_nState = next;
}

void CWaveStream::Refill(int half)
{
    const std::lock_guard guard(m_lock);
    const host::SoundFormat& format = m_lpVoice->GetFormat();
    std::vector<std::uint8_t> block(m_nHalfBytes);
    // Read before ReadTracks moves the decoder on.
    const int firstFrame = static_cast<int>(GetDecoder()->Tell() / format.FrameBytes());
    // A stream that plays once needs two more refills after its last samples. With 66150 frames at
    // 44100 Hz, half 1 begins at 44100 and takes the rest: Ending. The next refill finds the
    // decoder at 66150 and writes silence to half 0, noting 66150 there. When half 0 begins, the
    // refill for half 1 sees the same frame again and stops the voice.
    if (m_nState == State::Playing)
    {
        if (ReadTracks(block))
        {
            ++m_nWraps;
            if (!Loops())
                m_nState = State::Ending;
        }
    }
    else if (m_nHalfFrame[1 - half] == firstFrame) // the half that begins now is silent already
    {
        m_nState = State::Stopped;
        m_lpVoice->Stop();
        return;
    }
    else
    {
        FillSilence(block, format);
    }
    ++m_nFills;
    m_nHalfFrame[half] = firstFrame;
    m_nFilledHalf = half;
    m_lpVoice->Write(half * m_nHalfBytes, block);
}

// The next samples of all tracks, mixed; true when the end was reached.
bool CWaveStream::ReadTracks(std::span<std::uint8_t> block)
{
    bool ended = ReadTrack(m_tracks.front(), block);
    std::vector<std::uint8_t> fresh(m_tracks.size() > 1 ? block.size() : 0);
    auto alone = m_tracks.begin(); // the newest one that nothing older is heard with
    for (auto track = std::next(m_tracks.begin()); track != m_tracks.end(); ++track)
    {
        ended = ReadTrack(*track, fresh);
        MixFade(*track, block, fresh);
        if (track->fadeDone >= track->fadeFrames)
            alone = track;
    }
    // Once a fade is complete, nothing older is audible. Of tracks A, B and C with only B
    // complete, A goes and B becomes the base that C fades over.
    m_tracks.erase(m_tracks.begin(), alone);
    return ended;
}

bool CWaveStream::ReadTrack(Track& track, std::span<std::uint8_t> block)
{
    CWaveDecode& decoder = *track.decoder;
    if (Loops())
    {
        const auto align = static_cast<std::uint32_t>(decoder.GetFormat().FrameBytes());
        return decoder.ReadLoop(block, std::max<int>(m_nLoopStart, 0) * align, m_nEndFrame * align);
    }
    // The second test finds an end that falls exactly on the end of a block; a short read alone
    // would report it one block late.
    const std::uint32_t read = decoder.Read(block);
    FillSilence(block.subspan(read), decoder.GetFormat());
    return read < block.size() || decoder.Tell() >= decoder.GetTotalBytes();
}

// The next part of the way from the old samples to the fresh ones, in place of the old.
void CWaveStream::MixFade(Track& track, std::span<std::uint8_t> old, std::span<const std::uint8_t> fresh)
{
    const host::SoundFormat& format = track.decoder->GetFormat();
    const std::int64_t total = track.fadeFrames;
    // Left is 0 for a fade of 0 ms or one already past its end, so the loop is skipped, no
    // division by zero happens, and the fresh samples are copied as they are.
    const std::size_t left = std::max(track.fadeFrames - track.fadeDone, 0) * format.FrameBytes();
    const std::size_t faded = std::min(old.size(), left);
    for (std::size_t i = 0; i < faded; i += format.bits / 8)
    {
        // Both channels of a frame share one weight. At 250 of 1000 frames, an old 400 and a fresh
        // 800 give (800 * 250 + 400 * 750) / 1000 = 500.
        const std::int64_t done = track.fadeDone + static_cast<std::int64_t>(i / format.FrameBytes());
        const std::int64_t sum =
            ReadSample(&fresh[i], format.bits) * done + ReadSample(&old[i], format.bits) * (total - done);
        WriteSample(&old[i], format.bits, static_cast<int>(sum / total));
    }
    std::copy(fresh.begin() + faded, fresh.end(), old.begin() + faded);
    track.fadeDone += static_cast<int>(old.size() / format.FrameBytes());
}

bool CWaveStream::Loops() const
{
    // An end other than the file's own makes even a stream begun with PlayFrom repeat. A start at
    // or behind the end turns repeating off.
    return (m_bLoop || m_nEndFrame != GetLength()) && m_nLoopStart < m_nEndFrame;
}

// The frame of the file that lies at a place of the two halves.
int CWaveStream::FrameAt(std::size_t cursor) const
{
    const int half = cursor < m_nHalfBytes ? 0 : 1;
    const int frame =
        m_nHalfFrame[half] + static_cast<int>((cursor - half * m_nHalfBytes) / m_lpVoice->GetFormat().FrameBytes());
    const int end = Loops() ? m_nEndFrame.load() : GetLength();
    if (frame < end)
        return frame;
    // A half can run across the loop end, even several times. With a loop from 1000 to 45000 and a
    // half that begins at 40000, a cursor 7000 frames in gives 47000, which becomes 1000 + 2000 =
    // 3000.
    const int start = std::max<int>(m_nLoopStart, 0);
    return Loops() ? start + (frame - end) % (end - start) : end;
}
