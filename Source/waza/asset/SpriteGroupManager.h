#pragma once

#include "waza/file/GroupTable.h"
#include "waza/file/LoadCount.h"

class CAnime;

// One sprite file of the battles. A copy takes the names and the save flag.
class CSpriteGroup
{
public:
    static constexpr const char* kTag = "Source\\CSpriteGroup";

    CSpriteGroup() = default;
    CSpriteGroup(const CSpriteGroup& other)
        : fileName(other.fileName), headerName(other.headerName), saveFlag(other.saveFlag)
    {
    }

    void Fields(ToolFields& f);
    int GetLoadCount() const { return m_users.Get(); }

    std::string fileName;
    std::string headerName = "0001";
    int saveIndex = -1;
    int saveFlag = 0;

private:
    friend class CSpriteGroupManager;

    LoadCount m_users;
    std::shared_ptr<CAnime> m_sprite;
};

// The sprite table. Each sprite is in memory while it has users; its pictures are counted by the sprite itself.
// A number outside the table is ignored. Any thread loads, the main thread releases.
class CSpriteGroupManager : public GroupTable<CSpriteGroup>
{
public:
    static constexpr int kCommonGroup = 64; // what every battle shows

    CSpriteGroupManager() : GroupTable(kSpriteGroupPaths, "Source\\CSpriteGroupManager") {}
    ~CSpriteGroupManager();

    // Null when the file cannot be read; the load counts all the same.
    std::shared_ptr<CAnime> LoadSprite(int group);
    void ReleaseSprite(int group);

    // Null while it is not loaded.
    std::shared_ptr<CAnime> GetSprite(int group) const;
};

// Lives from the start of the program to its end.
inline std::unique_ptr<CSpriteGroupManager> g_spriteGroupManager;
