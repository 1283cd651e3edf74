#pragma once

#include <memory>
#include <vector>

class CFile;
class CMeka;

// The prepared arrival of one unit: it waits until few enough enemies remain and its delay has run out.
struct CEncount
{
    static constexpr int OnGround = -99999;

    enum Kind : int
    {
        OfGroup = 0,
        OfEnemyTable = 1,
        OfRecord = 2, // the unit of a record that exists
    };

    // One battle step; true when it is done.
    bool Update();
    // -1 when its record is gone.
    int GetMechaGroup() const;
    int GetCpuAlgorithm() const { return cpuAlgorithm; }

    Kind kind = OfGroup;
    bool isDone = false;
    int delay = 0;     // battle steps
    int threshold = 0; // it waits while more enemies remain
    int teamSlot = 0;
    int group = -1;
    int tensionMode = 0;
    int hpPercent = 100;
    int height = OnGround;
    int unitId = -999;
    int cpuAlgorithm = -1;         // -1: that of its group
    int spawnPoint = -1;           // -1: any
    bool appearsWhenEmpty = false; // at once when no enemy remains
    bool isAnnounced = false;
    bool isDisplayed = false; // among the icons of those to come
    int tableRow = -1;
    int level = -1;
    bool isPersistent = true; // otherwise it does not count any more once it is dead
    int scalePercent = -1;    // -1: as it is

private:
    void Appear();
    int ChooseX();
    CMeka* MakeUnit(int x) const;
};

// The encounters of a battle, in the order in which they were added.
class CEncountManager
{
public:
    void AddUnit(int threshold, int delay, int teamSlot, int group, int tensionMode, int hpPercent, int spawnPoint,
                 int height, int cpuAlgorithm, bool appearsWhenEmpty, bool isDisplayed);
    // A row that the enemy table does not have adds nothing.
    void AddEnemy(int threshold, int delay, int teamSlot, int tableRow, int level, int hpPercent, int spawnPoint,
                  int height, bool appearsWhenEmpty, bool isDisplayed, bool isPersistent, int scalePercent);
    void AddExisting(int threshold, int delay, int unitId, int spawnPoint, int height, bool appearsWhenEmpty,
                     bool isDisplayed);

    // Once a frame.
    void Update();
    int CountPending() const;
    void Clear() { m_encounters.clear(); }
    const std::vector<CEncount>& GetEncounters() const { return m_encounters; }

    void Save(CFile& file) const;
    // The file has failed when it is damaged.
    void Load(CFile& file);

private:
    std::vector<CEncount> m_encounters;
};

// There while battles are played (InitBattleMode).
inline std::unique_ptr<CEncountManager> m_lpEncountManager;
