#pragma once

#include "adv/balloon/BalloonFrame.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectPointer.h"

#include <map>
#include <set>
#include <string>
#include <vector>

class CBalloon;
class CMapData;
struct SceneReset;

// The speech balloons on the screen, by the character who speaks them.
//
// The text of the latest one is the story's message. When that ends, all balloons of its character go, unless she is
// kept. Main thread only.
class CBalloonManager
{
public:
    static CBalloonManager& GetInstance();

    // It becomes the latest one and holds the message. The answer is the priority of the next.
    int AddBalloon(CBalloon& balloon, int charId);
    // Above all that are there, with their texts.
    int GetNextPriority() const;

    // The oldest first.
    std::vector<CBalloon*> GetBalloonsOfChar(int charId) const;
    CBalloon* GetLatestBalloon() const;
    int GetLatestCharId() const; // -1 without a latest balloon

    bool IsKeptChar(int charId) const { return m_keptChars.contains(charId); }
    void SetKeptChar(int charId, bool isKept);

    void CloseBalloonsOfChar(int charId);
    void CloseLatestUnlessKept();
    // Nobody is kept afterwards.
    void CloseAll();
    void ReleaseAll();
    // Forgets the character; her balloons stay on the screen.
    void RemoveChar(int charId);
    void ShowAll();
    void HideAll();

    // To and from the state map. False when it holds no balloons.
    void Save() const;
    bool Load();

private:
    void PruneDead();
    void Restore(const CMapData& record);

    std::multimap<int, TObjectPointer<CBalloon>> m_balloons;
    TObjectPointer<CBalloon> m_latest;
    int m_nLatestCharId = -1;
    std::set<int> m_keptChars;
    int m_nMaxPriority = DrawPriority::Balloons;
};

// A balloon that goes on below `source`, moved by (x, y). It takes over the tail and is the latest one; null for an
// empty text.
CBalloon* CreateAttachedBalloon(CBalloon& source, int charId, const std::string& text, int x, int y);

// In front of a new message: the one before it goes, from the screen and from the state map.
void DeleteLatestBalloon();
// Of key::Balloons, for a replay of the story, which has no balloons.
std::set<int> ReadKeptChars(const CMapData& records);
void DeleteBalloonRecords(CMapData& records, int charId);

// For saves and the scene.
void ShowBalloons(bool isShown);
void CollectBalloons();
void ReleaseBalloons(const SceneReset& reset);
