/*
 * Draws a battle object's shadow through a child object that hands the call back to its owner, and
 * keeps one shared shadow sprite for models from its first use until it is released.
 */
#include "battle/object/BattleObjectShadow.h"

#include "battle/object/BattleObject.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "state/GlobalState.h"

#include <optional>

namespace
{

// Empty means not loaded yet. A null pointer inside means that loading gave nothing, so it is not
// tried again until the release.
std::optional<std::shared_ptr<CAnime>> g_modelShadow;
const GlobalState kState(g_modelShadow);

} // namespace

CBattleObjectShadow::CBattleObjectShadow(CBattleObject& owner)
{
    m_parent = &owner;
    m_nLayer = Layer::Battle;
    m_nPriority = owner.m_nPriority - DrawPriority::ShadowBelowOwner;
}

void CBattleObjectShadow::Draw(CSurface& target, int x, int y)
{
    if (m_parent)
        static_cast<CBattleObject&>(*m_parent).DrawShadow(target, x, y);
}

CAnime* GetModelShadowSprite()
{
    if (!g_modelShadow)
        g_modelShadow = LoadAnimeShared("FieldMapShadow.spm");
    return g_modelShadow->get();
}

void ReleaseModelShadowSprite()
{
    g_modelShadow.reset();
}
