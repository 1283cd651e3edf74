/*
 * Tells the rest of the extra mode what the galleries hold and what the player has unlocked. An
 * entry is a place in a gallery's table; the table turns it into a number or a list of pictures,
 * and the persistent flags are looked up by these, not by the entry. The CG gallery has pictures
 * in place of a number and therefore goes its own way in counting and unlocking. StartReplay hands
 * the number of a scene or event to its replay script.
 */
#include "adv/menu/gallery/Gallery.h"

#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"

#include <algorithm>

namespace
{

const GlobalState kState(g_gallery);

constexpr int kLongestSide = 64; // cells

// Whatever is neither music nor scene gets the event list, the CG gallery too, so GetEntryCount
// branches off before it comes here.
const DataTable<NumberRow>& GetList(int gallery)
{
    return gallery == Gallery::Bgm     ? g_gameTables.bgmGallery
           : gallery == Gallery::Scene ? g_gameTables.sceneGallery
                                       : g_gameTables.eventGallery;
}

} // namespace

int GetGalleryState(int gallery)
{
    // Each gallery has its own bit, in the order of the tabs: Scene is the bit of the CG gallery
    // shifted by 2.
    return ControllerState::GalleryCg << gallery;
}

SystemData::Grid GetGalleryGrid(int gallery)
{
    SystemData::Grid grid = g_systemData.galleryGrids[gallery];
    // Rows come first, since clamping the columns hides that they were missing. A grid of 0
    // columns and 5 rows becomes 1 column and 0 rows: no cells, yet callers can divide by the
    // columns.
    grid.rows = grid.columns < 1 ? 0 : std::clamp(grid.rows, 0, kLongestSide);
    grid.columns = std::clamp(grid.columns, 1, kLongestSide);
    return grid;
}

int GetEntryCount(int gallery)
{
    return gallery == Gallery::Cg ? g_gameTables.cgGallery.GetCount() : GetList(gallery).GetCount();
}

int GetEntryValue(int gallery, int entry)
{
    const NumberRow* const row = GetList(gallery).Find(entry);
    return row ? row->number : -1;
}

bool IsEntryUnlocked(int gallery, int entry)
{
    // Pictures unlock an entry as soon as one can be shown; music and events have a flag of their
    // own.
    switch (gallery)
    {
    case Gallery::Cg:
        return !GetSeenPictures(entry).empty();
    case Gallery::Bgm:
        return g_persistentTables.bgmFlags.Get(GetEntryValue(gallery, entry));
    case Gallery::Scene:
        return !GetScenePictures(entry).empty();
    default:
        return g_persistentTables.eventFlags.Get(GetEntryValue(gallery, entry));
    }
}

std::vector<int> GetSeenPictures(int entry, bool isForThumbnail)
{
    std::vector<int> visuals;
    const PictureListRow* const row = g_gameTables.cgGallery.Find(entry);
    if (!row)
        return visuals;
    for (const int picture : row->pictures)
    {
        // The low 16 bits are the visual, higher ones are marks, and a negative value is an empty
        // slot. The mark counts only once another picture has been taken, so an entry with a seen
        // picture always has a thumbnail: 7 and 8, both marked, give 7, or 8 if only that was
        // seen.
        const bool isLeftOut = isForThumbnail && picture & PictureListRow::kNotInThumbnail && !visuals.empty();
        if (picture >= 0 && g_persistentTables.cgFlags.Get(picture & 0xFFFF) && !isLeftOut)
            visuals.push_back(picture & 0xFFFF);
    }
    return visuals;
}

std::vector<int> GetScenePictures(int entry)
{
    std::vector<int> visuals;
    // The picture table and the flag go by the scene's number. One flag covers all pictures of the
    // scene.
    const int scene = GetEntryValue(Gallery::Scene, entry);
    const PictureListRow* const row = g_gameTables.scenePictures.Find(scene);
    if (row && g_persistentTables.sceneFlags.Get(scene))
        std::ranges::copy_if(row->pictures, std::back_inserter(visuals), [](int visual) { return visual >= 0; });
    return visuals;
}

void StartReplay(int gallery, int entry)
{
    const SystemData::Script& script =
        gallery == Gallery::Scene ? g_systemData.sceneReplayScript : g_systemData.eventReplayScript;
    CallParameters values;
    // The script gets only the first parameter; the others must read as omitted, not as zero.
    values.fill(kOmittedParameter);
    values[0] = GetEntryValue(gallery, entry);
    if (GetGameManager().LoadScript(script.name, script.entry))
        g_mainScript->SetCallParameters(script.entry, values);
}
