/*
 * Keeps sprite files in memory while they have users. LoadSprite counts a user and has the sprite
 * read and stored through Acquire, GetSprite copies the pointer under g_masterDataLock, and
 * ReleaseSprite gives one user back. A pointer handed out keeps its sprite alive after the group
 * has dropped its own.
 */
#include "waza/asset/SpriteGroupManager.h"

#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"
#include "state/GlobalState.h"

namespace
{
const GlobalState kState([] { g_spriteGroupManager.reset(); });
}

void CSpriteGroup::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f("ファイル名", fileName);
    f("ヘッダ名", headerName);
    f("保存フラグ", saveFlag);
}

CSpriteGroupManager::~CSpriteGroupManager()
{
    // Only reports groups that still have users; it releases none of them.
    for (int i = 0; i < GetCount(); ++i)
    {
        if (const int users = Get(i)->GetLoadCount(); users > 0)
            TraceDetail("CSpriteGroupManger : 解放し忘れ %s(%3d) : %d", Get(i)->fileName.c_str(), i, users);
    }
}

std::shared_ptr<CAnime> CSpriteGroupManager::LoadSprite(int group)
{
    CSpriteGroup* found = Get(group);
    if (!found)
        return nullptr;
    found->m_users.Acquire([found] { return LoadAnimeShared(found->fileName); },
                           [found](std::shared_ptr<CAnime> sprite) {
                               constexpr int kAllPatterns = -1;
                               // A failed read arrives here as null and is stored as such, only
                               // without the blend setting.
                               if (sprite)
                                   sprite->SetDefaultChipBlend(kAllPatterns);
                               found->m_sprite = std::move(sprite);
                           });
    // Read back from the group, since the sprite may come from an earlier load.
    return GetSprite(group);
}

void CSpriteGroupManager::ReleaseSprite(int group)
{
    if (CSpriteGroup* found = Get(group))
        found->m_users.Release([found] { found->m_sprite.reset(); });
}

std::shared_ptr<CAnime> CSpriteGroupManager::GetSprite(int group) const
{
    const std::scoped_lock lock(g_masterDataLock);
    const CSpriteGroup* found = Get(group);
    return found ? found->m_sprite : nullptr;
}
