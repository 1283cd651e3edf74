// Keys, pad and mouse on a page of the extra mode.

#include "adv/menu/gallery/ExtraMode.h"

#include "adv/menu/FocusMemory.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/gallery/Gallery.h"
#include "adv/menu/gallery/PlayList.h"
#include "host/window/Input.h"
#include "state/InputState.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>

namespace
{

constexpr ButtonKinds kBarKinds{ButtonKind::SoundBar, ButtonKind::GalleryTab};

// Indexed by gallery. OnInput selects and marks on grid pages only, so the character viewer needs
// no text here.
constexpr const char* kLockedMessages[] = {"一度も見たことがないＣＧです", "一度も聞いたことがない曲です",
                                           "一度も見たことがないシーンです", "一度も見たことがないイベントです"};

constexpr std::pair<std::uint32_t, Direction> kDirections[] = {{InputBit::Up, Direction::Up},
                                                               {InputBit::Down, Direction::Down},
                                                               {InputBit::Left, Direction::Left},
                                                               {InputBit::Right, Direction::Right}};

bool IsBarFocused()
{
    return g_focus && kBarKinds.Has(g_focus->GetKind());
}

} // namespace

void CExtraMode::OnInput()
{
    const InputState& input = g_inputState;
    if (GetSystemCommand().IsDraggingThumb())
        return;
    // Comes before the actions, so that a click works on the item under the pointer and not on the
    // one focused before.
    if (input.mouseActive || input.LeftClick() || input.MiddleClick())
        FollowPointer();
    const bool isMarked = input.MiddleClick() || input.IsTriggered(InputBit::Third) ||
                          input.IsKeyPressed(host::key::LeftShift) || input.IsKeyPressed(host::key::RightShift);
    const auto pressed =
        std::ranges::find_if(kDirections, [&](const auto& key) { return input.IsTriggered(key.first); });

    // One action a frame, the first that fits: deciding goes before cancelling, and both before
    // marking, switching and moving.
    if (m_focus && (input.LeftClick() || input.IsTriggered(InputBit::Decide)))
        IsGrid() ? SelectThumbnail() : StepCharacter(m_focus->m_nId);
    else if (input.RightClick() || input.IsTriggered(InputBit::Cancel))
        OnCancel();
    else if (isMarked && m_focus && IsGrid())
        MarkThumbnail();
    else if (input.IsTriggered(InputBit::Fourth))
        OnSwitchFocus();
    else if (pressed != std::end(kDirections))
        OnDirection(pressed->second);
}

void CExtraMode::OnCancel()
{
    // While the play list has entries, cancelling just empties it; it takes another press to leave
    // the screen.
    g_playList.entries.empty() ? Leave() : ClearPlayList();
    PlaySystemSe(SystemSe::Cancel);
}

// Between the page and the bars.
void CExtraMode::OnSwitchFocus()
{
    // With no focus anywhere the page is preferred, unless it has no items; then the bars get it.
    if (!m_focus && (g_focus || !m_items.empty()))
        return FocusPage();
    FocusItem(-1);
    // The remembered button may be gone or belong to another kind of bar, in which case the first
    // tab takes the focus.
    const CButton* const last = g_buttonList.Find(g_lastFocus.gallery);
    GetSystemCommand().SetFocus(last && kBarKinds.Has(last->GetKind()) ? last->m_nId : SystemButton::FirstGalleryTab);
}

void CExtraMode::OnDirection(Direction direction)
{
    if (m_focus)
    {
        // Sideways moves never scroll. When ScrollAtEdge has moved the list by a row, the focus
        // stays on its cell, which now shows another entry.
        if (IsSideways(direction) || !ScrollAtEdge(direction))
            MoveItemFocus(direction);
    }
    else if (IsBarFocused())
        GetSystemCommand().MoveFocus(direction, kBarKinds, {.isSameLine = IsSideways(direction)});
    else
        FocusPage();
}

// True when the list has moved by a row under the focus. At its end it jumps to the other, and the focus has to follow.
bool CExtraMode::ScrollAtEdge(Direction direction)
{
    if (!IsGrid() || !g_scrollBar)
        return false;
    const SystemData::Grid grid = GetGalleryGrid(m_nGallery);
    const bool isDown = direction == Direction::Down;
    // With 4 columns and 3 rows, cell 9 is in row 9 / 4 = 2, the bottom one, so only Down may
    // scroll from there. m_focus must be set.
    if (m_focus->m_nId / grid.columns != (isDown ? grid.rows - 1 : 0))
        return false;
    const int last = g_scrollBar->GetLastPosition();
    const bool isAtEnd = g_scrollBar->GetPosition() == (isDown ? last : 0);
    // The positions form a ring of last + 1: with last 4, Down from 4 gives (4 + 1 + 5) % 5 = 0.
    g_scrollBar->SetPosition(StepAround(g_scrollBar->GetPosition(), isDown ? 1 : -1, last + 1));
    Refresh();
    // The last row may be short. With 18 entries, 4 columns and position 2, the focus goes to cell
    // 18 - 1 - 8 = 9, which holds the last entry.
    if (!isAtEnd && !m_focus->m_bEnabled)
        FocusItem(GetEntryCount(m_nGallery) - 1 - g_scrollBar->GetPosition() * grid.columns);
    return !isAtEnd;
}

void CExtraMode::FollowPointer()
{
    const auto item = std::ranges::find_if(m_items, [](const CObjectPointer& candidate) {
        return candidate->HitTestPixel(g_inputState.mouseX, g_inputState.mouseY);
    });
    // A focused bar button takes precedence over an item under the pointer, which keeps page and
    // bars from having the focus together.
    FocusItem(item == m_items.end() || g_focus ? -1 : (*item)->m_nId);
}

// None for a number that the page lacks.
void CExtraMode::FocusItem(int number)
{
    CObject* const item = number >= 0 && number < std::ssize(m_items) ? m_items[number].Get() : nullptr;
    // FollowPointer may ask for the same item frame after frame; returning here keeps the sound
    // and the loading from being repeated.
    if (item == m_focus.Get())
        return;
    if (m_focus)
        m_focus->SetFocus(false);
    m_focus.Set(item);
    if (!item)
        return;
    item->SetFocus(true);
    (IsGrid() ? m_nLastCell : m_nLastArrow) = number;
    if (item->m_bEnabled)
        PlaySystemSe(SystemSe::Cursor);
    // Starts loading the first seen picture before the player opens it. GetFocusedEntry reads
    // m_focus, so this must come after the focus is set.
    if (m_nGallery == Gallery::Cg)
        if (const std::vector<int> visuals = GetSeenPictures(GetFocusedEntry()); !visuals.empty())
            LoadVisualsAhead({visuals.front()});
}

void CExtraMode::FocusPage()
{
    GetSystemCommand().ClearFocus();
    // If the remembered number is beyond the page's items, FocusItem leaves the page without
    // focus.
    FocusItem(IsGrid() ? m_nLastCell : m_nLastArrow);
}

void CExtraMode::MoveItemFocus(Direction direction)
{
    std::vector<FocusTarget> targets;
    for (const CObjectPointer& item : m_items)
        if (item->m_bEnabled)
            targets.push_back({item->m_nId, {item->GetX(), item->GetY()}});
    // Disabled cells are no targets, and without a result the focus stays where it is.
    if (const std::optional<int> next = FindNearest(direction, {m_focus->GetX(), m_focus->GetY()}, targets, {}))
        FocusItem(*next);
}

int CExtraMode::GetFocusedEntry() const
{
    // Cell 5 at scroll 2 with 4 columns is entry 2 * 4 + 5 = 13. Needs a focused item.
    return g_gallery.scroll[m_nGallery] * GetGalleryGrid(m_nGallery).columns + m_focus->m_nId;
}

// With the sound for either case.
bool CExtraMode::CheckUnlocked() const
{
    if (!IsEntryUnlocked(m_nGallery, GetFocusedEntry()))
        return Refuse(kLockedMessages[m_nGallery]);
    PlaySystemSe(SystemSe::Select);
    return true;
}

void CExtraMode::MarkThumbnail()
{
    if (CheckUnlocked())
        TogglePlayListEntry(m_nGallery, GetFocusedEntry());
}

void CExtraMode::SelectThumbnail()
{
    if (!CheckUnlocked())
        return;
    const int entry = GetFocusedEntry();
    if (m_nGallery == Gallery::Cg)
        return OpenViewer(entry);
    if (m_nGallery == Gallery::Bgm)
        return SelectBgm(entry);
    (m_nGallery == Gallery::Scene ? g_gallery.selectedScene : g_gallery.selectedEvent) = entry;
    // The choice outlives this object in g_gallery: the next OnStart turns it back into a cell to
    // focus and resets it to -1.
    g_playList.position = FindInPlayList(entry);
    CloseWithScene();
}
