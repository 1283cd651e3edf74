#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

// The number on an entry that the player has put into the play list. Its id is the entry; its place is the entry's cell
// in a grid that is not scrolled.
class CPlayList final : public CObject
{
public:
    CPlayList(int gallery, int entry, int number);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Show() override { m_bEnabled = true; }
    void Hide() override { m_bEnabled = false; }
    // Takes the digits of its number anew.
    void Refresh() override;

    // An entry in front of it has left the list.
    void Renumber();
    int GetNumber() const { return m_nNumber; }

private:
    int m_nGallery;
    int m_nNumber;
    std::vector<SystemPicture> m_digits;
    bool m_bClosing = false;
};

// Entries of one gallery that are shown, played or replayed one after another. It outlives the screen, so that it goes
// on after a replay.
struct PlayListState
{
    int gallery = -1;
    std::vector<int> entries;
    std::vector<TObjectPointer<CPlayList>> markers; // one for each
    int position = -1;                              // in the entries; -1 before the first
};

inline PlayListState g_playList;

void TogglePlayListEntry(int gallery, int entry);
// Where it stands in the list; -1 not at all.
int FindInPlayList(int entry);
// Moves the position on. -1 when it is before the first entry, or has left the last.
int GetNextPlayListEntry();
void ClearPlayList();
void ShowPlayList();
void HidePlayList();
