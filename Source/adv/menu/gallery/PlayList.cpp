/*
 * Keeps the list of entries that the player has lined up, and draws a numbered marker on each.
 * Entries and markers run in parallel, so both change together and a marker's number is its place
 * plus one. The markers are objects of their own: they fade in and out in Update and release
 * themselves, while the list holds only pointers that may be empty. The position is the entry
 * being played or replayed and is adjusted when an entry leaves.
 */
#include "adv/menu/gallery/PlayList.h"

#include "adv/menu/gallery/Gallery.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <string>

namespace
{

const GlobalState kState(g_playList);

constexpr int kFadeStep = 32;
constexpr int kDigitGap = 2;

void ForEachMarker(void (CObject::*operation)())
{
    for (const auto& marker : g_playList.markers)
        if (marker)
            (marker.Get()->*operation)();
}

} // namespace

CPlayList::CPlayList(int gallery, int entry, int number) : m_nGallery(gallery), m_nNumber(number)
{
    const SystemData::Grid grid = GetGalleryGrid(gallery);
    m_nId = entry;
    m_nPriority = DrawPriority::Gallery + 1;
    m_nAlpha = 0;
    // The cell as if nothing were scrolled: with 3 columns entry 7 is in column 1 of row 2. Draw
    // takes the scrolling off.
    SetPos(grid.first.x + entry % grid.columns * grid.pitch.x, grid.first.y + entry / grid.columns * grid.pitch.y);
    Refresh();
}

void CPlayList::Refresh()
{
    m_digits.clear();
    for (const char digit : std::to_string(m_nNumber))
        m_digits.emplace_back(g_systemData.digits[digit - '0']);
}

void CPlayList::Renumber()
{
    --m_nNumber;
    Refresh();
}

// Update fades the marker out and releases it at zero, eight frames from full alpha.
void CPlayList::Close()
{
    m_bClosing = true;
}

void CPlayList::Update()
{
    m_nAlpha = std::clamp(m_nAlpha + (m_bEnabled && !m_bClosing ? kFadeStep : -kFadeStep), 0, 256);
    if (m_bClosing && m_nAlpha == 0)
        Release();
}

void CPlayList::Draw(CSurface& target, int x, int y)
{
    const SystemData::Grid grid = GetGalleryGrid(m_nGallery);
    // Markers of rows scrolled out of the grid are not drawn. With a first row at 50, a pitch of
    // 100 and 3 rows, a top from 50 to 349 is visible.
    const int top = m_nY - grid.pitch.y * g_gallery.scroll[m_nGallery];
    if (m_nAlpha == 0 || top < grid.first.y || top >= grid.first.y + grid.pitch.y * grid.rows)
        return;
    x += m_nX + g_systemData.playListMarkers[m_nGallery].x;
    y += top + g_systemData.playListMarkers[m_nGallery].y;
    SystemPicture(g_systemData.playListMarker).Draw(target, x, y, m_nAlpha);

    int span = 0;
    // The first digit is left out of the sum, so a single digit stays at the marker's place. Two
    // digits 10 wide give a span of 12 and start 6 further left.
    for (std::size_t i = 1; i < m_digits.size(); ++i)
        span += m_digits[i].GetWidth() + kDigitGap;
    x -= span / 2;
    for (const SystemPicture& digit : m_digits)
    {
        digit.Draw(target, x, y, m_nAlpha);
        x += digit.GetWidth() + kDigitGap;
    }
}

int FindInPlayList(int entry)
{
    const auto found = std::ranges::find(g_playList.entries, entry);
    return found == g_playList.entries.end() ? -1 : static_cast<int>(found - g_playList.entries.begin());
}

void TogglePlayListEntry(int gallery, int entry)
{
    // References into the global list, so assignments below change it.
    auto& [listed, entries, markers, position] = g_playList;
    const int place = FindInPlayList(entry);
    if (place < 0)
    {
        listed = gallery;
        entries.push_back(entry);
        markers.emplace_back(RegisterObject(std::make_unique<CPlayList>(gallery, entry, std::ssize(entries))));
        return;
    }
    // Must come before the erasing, which drops the list's only pointer to the marker; the object
    // fades out without it.
    if (markers[place])
        markers[place]->Close();
    entries.erase(entries.begin() + place);
    for (auto later = markers.erase(markers.begin() + place); later != markers.end(); ++later)
        if (*later)
            (*later)->Renumber();
    // Keeps the position on the same entry, or in front of the gap if that entry itself has left:
    // position 2 becomes 1 when place 1 or 2 goes. From 0 it wraps to the new last entry, and an
    // emptied list gives -1.
    if (position >= place)
        position = (position > 0 ? position : static_cast<int>(entries.size())) - 1;
}

int GetNextPlayListEntry()
{
    int& position = g_playList.position;
    // With two entries the position goes from 0 to 1 and then to -1. There it stays, so a list
    // that has not been started is not started here.
    if (position >= 0 && ++position == std::ssize(g_playList.entries))
        position = -1;
    return position < 0 ? -1 : g_playList.entries[position];
}

void ClearPlayList()
{
    // The markers go first, since resetting the state drops the pointers to them.
    ForEachMarker(&CObject::Release);
    g_playList = {};
}

void ShowPlayList()
{
    ForEachMarker(&CObject::Show);
}

void HidePlayList()
{
    ForEachMarker(&CObject::Hide);
}
