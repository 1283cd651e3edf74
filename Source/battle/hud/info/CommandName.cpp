/*
 * Finds the name and strength colour of a technique for display, and the sprite that battles
 * share.
 */
#include "battle/hud/info/CommandName.h"

#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaWazaGroup.h"

std::optional<CommandName> FindCommandName(const CMeka* unit, int slot)
{
    // A null unit leaves `record` null as well, so the test below covers a missing unit, an empty
    // slot and a record without technique data.
    const CAttackResultRecord* record = unit ? unit->GetResults().GetRecord(slot) : nullptr;
    if (!record || !record->m_pWazaData)
        return std::nullopt;
    const int level = record->m_pWazaData->attackLevel;
    return CommandName{unit->m_pMekaGroup->GetWazaName(record->m_nWazaNo), level == 1   ? 0xFF6060u
                                                                           : level == 2 ? 0x8080FFu
                                                                                        : 0xFFFFFFu};
}

std::shared_ptr<CAnime> GetCommonBattleSprite()
{
    const auto sprite =
        g_spriteGroupManager ? g_spriteGroupManager->GetSprite(CSpriteGroupManager::kCommonGroup) : nullptr;
    // A failed lookup gives a new, empty sprite, so the result is never null.
    return sprite ? sprite : std::make_shared<CAnime>();
}
