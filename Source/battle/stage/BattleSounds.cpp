#include "battle/stage/BattleSounds.h"

#include "battle/stage/BattleSE.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "waza/asset/SeGroupManager.h"

#include <utility>

namespace
{

struct SeRequest
{
    CObjectPointer source;
    int group;
    int number;
    bool followsSlow;
};

std::vector<SeRequest> g_requests;
const GlobalState kState([] { ClearSeRequests(); });

} // namespace

void RequestSe(CObject* source, int group, int number, bool followsSlow)
{
    g_requests.push_back({source, group, number, followsSlow});
}

void FlushSeRequests(int volume)
{
    std::vector<std::pair<int, int>> played;
    for (const SeRequest& request : std::exchange(g_requests, {}))
    {
        const std::pair sound(request.group, request.number);
        if (!request.source || std::ranges::count(played, sound) > 0)
            continue;
        PlaySe(request.source.Get(), request.group, request.number, false, true, request.followsSlow, volume);
        played.push_back(sound);
    }
}

void ClearSeRequests()
{
    g_requests.clear();
}

CBattleSE* PlaySe(CObject* source, int group, int number, bool isLooping, bool releasesItself, bool followsSlow,
                  int volume)
{
    NSBattle::CSe* sound = m_lpSeGroupManager ? m_lpSeGroupManager->GetSe(group, number) : nullptr;
    auto wave = sound ? sound->GetWave() : nullptr;
    if (!wave)
        return nullptr;
    return RegisterObject(std::make_unique<CBattleSE>(BattleSeRequest{.source = source,
                                                                      .isLooping = isLooping,
                                                                      .releasesItself = releasesItself,
                                                                      .followsSlow = followsSlow,
                                                                      .volume = volume,
                                                                      .wave = std::move(wave)}));
}
