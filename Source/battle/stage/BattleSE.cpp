#include "battle/stage/BattleSE.h"

#include "battle/object/BattleObject.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/stage/BattleSounds.h"
#include "battle/stage/Camera.h"
#include "engine/platform/sound/Wave.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace
{

using Channels = std::vector<TObjectPointer<CBattleSE>>;

// The oldest first.
Channels g_oneShots;
Channels g_loops;

constexpr int kWidestPan = 192;
constexpr int kViewMargin = 100;

void ForgetEnded(Channels& channels)
{
    std::erase_if(channels, [](const auto& channel) { return !channel; });
}

void ReleaseEach(Channels& channels)
{
    for (const auto& channel : std::exchange(channels, {}))
        if (channel)
            channel->Release();
}

} // namespace

CBattleSE::CBattleSE(const BattleSeRequest& request)
    : m_source(request.source), m_isLooping(request.isLooping), m_releasesItself(request.releasesItself),
      m_followsSlow(request.followsSlow), m_nVoicePriority(request.priority), m_nVolumeBase(request.volume)
{
    m_nLayer = Layer::Sound;
    m_nAttenuation = MeasureAttenuation();
    if (!request.wave || !TakeChannel())
    {
        CObject::Release();
        return;
    }
    m_wave = std::make_unique<CWave>(*request.wave);
    m_wave->SetVolume(m_nVolumeBase * 8);
    m_nBaseFrequency = m_wave->GetFrequency();
    FollowSource();
    m_isLooping ? m_wave->PlayLoop() : m_wave->Play();
}

CBattleSE::~CBattleSE() = default;

// When all channels are in use, the quietest sound gives way.
bool CBattleSE::TakeChannel()
{
    Channels& channels = m_isLooping ? g_loops : g_oneShots;
    ForgetEnded(channels);
    if (!m_isLooping && m_nAttenuation == 0)
        return false;
    if (!m_isLooping && std::ssize(channels) >= CBattleCommon::g_battleStatus.seChannelLimit)
    {
        const auto quietest =
            std::ranges::min_element(channels, {}, [](const auto& channel) { return channel->m_nAttenuation; });
        if (quietest == channels.end() || m_nAttenuation < (*quietest)->m_nAttenuation)
            return false;
        (*quietest)->Release();
    }
    channels.push_back(this);
    return true;
}

int CBattleSE::MeasureAttenuation() const
{
    if (!m_source || !m_opCamera)
        return 256;
    const CBattleObject* listener = m_opCamera->GetLockedObject();
    const int across = m_source->GetX() - m_opCamera->GetX();
    const int up = std::abs(m_opCamera->GetY() + m_source->GetY() - m_source->GetZ());
    const int depth = std::abs(m_source->GetZ() - (listener ? listener->GetZ() : 0));
    return std::max(256 - GetDistance(across, up + depth) / 8, 0);
}

void CBattleSE::FollowSource()
{
    if (m_source && m_opCamera && m_opCamera->GetLockedObject())
    {
        m_nAttenuation = MeasureAttenuation();
        const Point place{m_source->GetX(), m_source->GetY()};
        if (place.y > m_opCamera->GetY() && !m_opCamera->IsInView(place.x, place.y, 0, kViewMargin))
            m_wave->SetPan(std::clamp((place.x - m_opCamera->GetX()) / 4, -kWidestPan, kWidestPan));
        m_wave->SetVolume(m_nAttenuation * m_nVolumeBase / 32);
    }
    if (m_followsSlow && m_lpScreenSpeed)
        m_wave->SetFrequency(m_nBaseFrequency * 100 / (10 * m_lpScreenSpeed->GetCappedFactor() + 90));
}

void CBattleSE::Update()
{
    if (!m_isLooping && !IsPlaying())
    {
        if (m_releasesItself)
            Release();
    }
    else if (m_source)
        FollowSource();
}

void CBattleSE::Release()
{
    m_wave.reset();
    CObject::Release();
}

bool CBattleSE::IsPlaying() const
{
    return m_wave && m_wave->IsPlaying();
}

void CBattleSE::Stop()
{
    if (m_wave)
        m_wave->Stop();
}

void CBattleSE::ReleaseAllOneShots()
{
    ReleaseEach(g_oneShots);
}

void CBattleSE::ReleaseAll()
{
    ReleaseEach(g_oneShots);
    ReleaseEach(g_loops);
}

int GetDefaultBattleVolume()
{
    return g_bStateReplay ? 0 : BATTLESTATUS::GetSeVolume() / 2;
}

CBattleSE* CBattleCommon::PlayBattleSe(CObject* source, int group, int number, bool isLooping, bool releasesItself,
                                       bool followsSlow, int volume)
{
    return PlaySe(source, group, number, isLooping, releasesItself, followsSlow,
                  volume < 0 ? GetDefaultBattleVolume() : volume);
}
