#include "app/SaveLists.h"

#include "game/SaveParts.h"

// The order is the order in the files: new parts go to the end of what is there, or to the place that
// older files already keep for them.
void SignUpSaveParts()
{
    g_slotParts = {
        g_partyPart,
        g_itemStoragePart,
        g_storageDataPart,
    };
    g_settingsParts = {
        g_partyConfigPart,
    };
}
