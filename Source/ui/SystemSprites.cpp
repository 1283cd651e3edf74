#include "ui/SystemSprites.h"

#include "engine/graphics/Anime.h"
#include "engine/graphics/AnimeManager.h"
#include "state/SystemData.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ButtonList.h"

std::array<std::shared_ptr<CAnime>, SystemSprite::Count> g_systemSprites;

void LoadSystemSprites()
{
    ReleaseSystemSprites(); // or the cache answers with the old ones
    g_systemSprites = {LoadAnimeShared(g_systemData.cursorSprite), LoadAnimeShared("SystemEffect.spm"),
                       LoadAnimeShared("Value.spm"),               LoadAnimeShared("Window.spm"),
                       LoadAnimeShared("IconBG.spm"),              LoadAnimeShared("WeaponMenuParts.spm")};
    for (CButton* button : g_buttonList)
        if (button)
            button->Refresh();
}

void ReleaseSystemSprites()
{
    g_systemSprites = {};
}
