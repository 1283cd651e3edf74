#pragma once

#include "state/SystemData.h"

#include <array>
#include <vector>

// The five galleries of the extra mode, in the order of their tabs. All but the last are grids of entries.
namespace Gallery
{
enum : int
{
    Cg,
    Bgm,
    Scene,
    Event,
    Characters,
    Count,
};
}

// What outlives the screen.
struct GalleryState
{
    std::array<bool, Gallery::Count> isTabEnabled{};
    std::array<int, Gallery::Characters> scroll{}; // rows
    int selectedScene = -1;                        // entry that is replayed; -1 none
    int selectedEvent = -1;
};

inline GalleryState g_gallery;

// The state word while a gallery is shown.
int GetGalleryState(int gallery);

// Of the grids. One that lacks columns or rows in the definition has no cells.
SystemData::Grid GetGalleryGrid(int gallery);
int GetEntryCount(int gallery);
// The number of the music, scene or event; -1 outside the list.
int GetEntryValue(int gallery, int entry);
bool IsEntryUnlocked(int gallery, int entry);

// Visuals of an entry of the CG gallery that the player has seen: all, or those that its thumbnail goes through.
std::vector<int> GetSeenPictures(int entry, bool isForThumbnail = false);
// Those of a scene that he has seen.
std::vector<int> GetScenePictures(int entry);

// The main script goes on in the replay script of scenes or events.
void StartReplay(int gallery, int entry);
