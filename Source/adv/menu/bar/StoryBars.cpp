/*
 * Creates the bars, the save manager and the mode icon of the story screen, each in its global
 * slot, and says when bars may appear.
 */
#include "adv/menu/bar/StoryBars.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/bar/ControlBar.h"
#include "adv/menu/bar/QuickConfigBar.h"
#include "adv/menu/save/SaveBar.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "adv/scene/message/ModeIcon.h"
#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

namespace
{

template <class Class, class Slot>
void CreateAnew(Slot& slot)
{
    // The slot is about to point to the new object, so the old one has to be released while it can
    // still be reached.
    if (slot)
        slot->Release();
    slot.Set(RegisterObject(std::make_unique<Class>()));
}

} // namespace

bool AreBarsAllowed()
{
    return g_stateMap.GetInt(key::MenuShown) && !g_currentMovie;
}

void CreateStoryControls()
{
    CreateAnew<CControlBar>(g_controlBar);
    CreateAnew<CAutoModeBar>(g_autoBar);
    CreateAnew<CSkipModeBar>(g_skipBar);
    CreateAnew<CQuickConfigBar>(g_quickBar);
    CreateAnew<CSaveBar>(g_saveBar);
    CreateAnew<CSaveMenuManager>(g_saveMenuManager);
    // Saving and loading share one manager, so both places in the menu table get the same object.
    GetMenuObject(MenuType::Save) = GetMenuObject(MenuType::Load) = g_saveMenuManager;
    CreateAnew<CModeIcon>(g_modeIcon);
    g_objectManager->FlushDeadObjects();
    g_objectManager->FlushNewObjects();
}
