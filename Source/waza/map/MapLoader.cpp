/*
 * Carries out queued requests in order and counts references by map, so that just the first load
 * and the last release reach the assets.
 */
#include "waza/map/MapLoader.h"

#include "state/GlobalState.h"
#include "waza/map/MapGroupManager.h"

namespace
{
const GlobalState kState([] { m_lpMapLoader.reset(); });
}

void CMapLoader::Poll()
{
    for (const Request& request : m_requests)
    {
        CMapGroup* map = m_lpMapGroupManager ? m_lpMapGroupManager->Get(request.map) : nullptr;
        if (!map)
            continue;
        int& references = m_references[request.map];
        // Two loads and one release leave 1 reference and the assets loaded.
        if (request.isLoad && references++ == 0)
            map->assets.Load();
        else if (!request.isLoad && references > 0 && --references == 0)
            map->assets.Release();
    }
    m_requests.clear();
}
