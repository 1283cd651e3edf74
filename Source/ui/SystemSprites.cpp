/*
 * Loads the sprites that the screens share as one set. The registered buttons and the mouse cursor
 * are then brought up to date, since they may still show the set before.
 */
#include "ui/SystemSprites.h"

#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ButtonList.h"

std::array<std::shared_ptr<CAnime>, SystemSprite::Count> g_systemSprites;
const GlobalState kState(g_systemSprites);

void LoadSystemSprites()
{
    ReleaseSystemSprites(); // or the cache answers with the old ones
    // In the order of the SystemSprite enum. The first name comes from the game's definition,
    // which must be in place before this runs.
    g_systemSprites = {LoadAnimeShared(g_systemData.cursorSprite),
                       LoadAnimeShared("SystemEffect.spm"),
                       LoadAnimeShared("Value.spm"),
                       LoadAnimeShared("Window.spm"),
                       LoadAnimeShared("IconBG.spm"),
                       LoadAnimeShared("WeaponMenuParts.spm")};
    for (CButton* button : g_buttonList)
        if (button)
            button->Refresh();
    if (g_mouseCursor)
        g_mouseCursor->SetShape(g_settings.cursorShape);
}

void ReleaseSystemSprites()
{
    g_systemSprites = {};
}
