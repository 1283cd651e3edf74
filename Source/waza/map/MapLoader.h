#pragma once

#include <map>
#include <memory>
#include <vector>

// Keeps the asset sets of battle maps loaded ahead of their use. A map's set is small, so requests are carried out by
// Poll(), without a thread. Battles read their map when they change to it and ask for nothing here. Main thread.
class CMapLoader
{
public:
    CMapLoader() = default;
    CMapLoader(const CMapLoader&) = delete;
    CMapLoader& operator=(const CMapLoader&) = delete;

    void RequestLoad(int map) { m_requests.push_back({map, true}); }
    void RequestRelease(int map) { m_requests.push_back({map, false}); }

    // Once a frame.
    void Poll();
    // Carries out what is queued, at the end of battle play.
    void Release() { Poll(); }

private:
    struct Request
    {
        int map;
        bool isLoad;
    };

    std::vector<Request> m_requests;
    std::map<int, int> m_references; // by map
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CMapLoader> m_lpMapLoader;
