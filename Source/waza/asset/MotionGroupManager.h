#pragma once

#include "waza/file/GroupTable.h"
#include "waza/file/LoadCount.h"

class CDressUpMotion;

// One motion file of the battles. A copy takes what the table holds, not the motion.
class CMotionData
{
public:
    static constexpr const char* kTag = "Source\\CMotionData";

    CMotionData() = default;
    CMotionData(const CMotionData& other);

    void Fields(ToolFields& f);

    void Load();
    void Release();
    int GetLoadCount() const { return m_users.Get(); }

    // A motion for one model to play; it shares its keys with the loaded one. Empty while that is not loaded.
    std::shared_ptr<CDressUpMotion> CreateDressUpMotion() const;
    // The loaded one itself, to look at its length and keys; null while it is not loaded.
    std::shared_ptr<const CDressUpMotion> GetMotion() const;

    std::string fileName;
    std::string headerName = "0001";
    int saveIndex = -1;
    int saveFlag = 0;
    int keyFrameCount = 0;

private:
    LoadCount m_users;
    std::shared_ptr<CDressUpMotion> m_motion;
};

// Motions that belong together. A number outside the group is ignored.
class CMotionGroup
{
public:
    static constexpr const char* kTag = "Source\\CMotionGroup";

    CMotionGroup() = default;
    ~CMotionGroup();

    void Fields(ToolFields& f);

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    CMotionData* Get(int index) const;                // null outside
    int FindIndex(const std::string& fileName) const; // byte for byte; -1 without it

    void LoadMotion(int index);
    void ReleaseMotion(int index);

    CMotionData& Append(const std::string& fileName);

    std::string name;
    std::string headerName;

private:
    std::vector<std::unique_ptr<CMotionData>> m_entries;
};

// The motion table. Each motion is in memory while it has users. Any thread may load, release and look up.
class CMotionGroupManager : public GroupTable<CMotionGroup>
{
public:
    CMotionGroupManager() : GroupTable(kMotionDataPaths, "Source\\CMotionGroupManager") {}
    ~CMotionGroupManager();

    // All that the table lists, for the time of battle play.
    void LoadAll();
    void ReleaseAll();

    // Null for numbers that no motion has.
    CMotionData* FindEntry(int group, int index) const;
    // The numbers of a file that the table lists, else -1 and false. Both pointers may be null.
    bool FindMotion(const std::string& fileName, int* group, int* index) const;
    // A file that the table does not list is loaded now, and stays.
    CMotionData& FindOrCreateMotion(const std::string& fileName);
    // The numbers of either for FindEntry. False, and they stay, when there is no such file.
    bool FindOrLoadMotion(const std::string& fileName, int& group, int& index);

private:
    static constexpr int kUnlistedGroup = kMostTableRecords; // behind all of the table

    CMotionGroup m_unlisted;
};

// Lives from the start of the program to its end.
inline std::unique_ptr<CMotionGroupManager> g_motionGroupManager;
