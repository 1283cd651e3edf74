/*
 * Runs the gallery screen as a state machine: Update counts the frames of the current handler and
 * calls it, and SetHandler starts that count again. A new page goes through BuildPage to
 * OnFocusDelay and from there to OnInput; Hide and Show leave this path and join it again.
 * Switching the gallery clears the page at once but builds the next one after a delay. Closing
 * takes the page down, leaves a result in the main script's register and releases the object once
 * the transition is over. Scroll positions and the replayed entry are kept in g_gallery, outside
 * this object.
 */
#include "adv/menu/gallery/ExtraMode.h"

#include "adv/menu/SystemCommand.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/menu/gallery/Gallery.h"
#include "adv/menu/gallery/GalleryBars.h"
#include "adv/menu/gallery/PlayList.h"
#include "adv/menu/gallery/Thumbnail.h"
#include "adv/scene/PictureFilter.h"
#include "adv/scene/Scene.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/sound/BgmName.h"
#include "adv/scene/stand/Stand.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/Transition.h"
#include "ui/Transitions.h"
#include "ui/Units.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/TitleBar.h"

#include <algorithm>

namespace
{

constexpr int kFirstTitle = 3; // of the title bar
constexpr int kDelayFrames = 8;
constexpr int kFadeInTime = 50; // hundredths of a second
constexpr int kCrossFadeTime = 20;

// Whatever was played before is over, but for its music.
void StartAnew()
{
    // Read before ForgetGame and written back after it, so the number outlasts whatever that call
    // does to the state map.
    const int bgm = g_stateMap.GetInt(key::BgmNumber, -1);
    GetGameManager().ForgetGame();
    g_stateMap.m_mapInt[key::BgmNumber] = bgm;
    CloseBgmTitle();
}

int GetRowCount(int gallery)
{
    // Rounds up, so a partly filled last row counts: 10 entries in 4 columns give (10 + 3) / 4 = 3
    // rows.
    const int columns = GetGalleryGrid(gallery).columns;
    return (GetEntryCount(gallery) + columns - 1) / columns;
}

} // namespace

CExtraMode* FindExtraMode()
{
    return dynamic_cast<CExtraMode*>(g_extraMode.Get());
}

CExtraMode::CExtraMode(int gallery) : m_nGallery(gallery)
{
    m_nId = GetGalleryState(gallery);
    m_nPriority = DrawPriority::Gallery;
    m_tabBar.Set(MakeChild<CExtraModeBar>(*this));
    m_soundBar.Set(MakeChild<CSoundBar>(*this));
    g_slideshowBar.Set(MakeChild<CSlideshowBar>(*this));

    DataTable<CharacterViewerRow> characters;
    characters.Load(g_settingsPack.get(), g_systemData.characterViewerTable);
    // Needed whichever gallery opens first, since SwitchKind asks the tree whether there is
    // anything to view.
    m_characters = CharacterTree(characters);
    m_backgrounds.Load(g_settingsPack.get(), g_systemData.viewerBackgroundTable);

    StartAnew();
    if (IsGrid())
    {
        SetBackground();
        StartFadeType0(kFadeInTime, 0, 100, 100, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, false);
    }
}

bool CExtraMode::IsGrid() const
{
    return m_nGallery != Gallery::Characters;
}

void CExtraMode::Update()
{
    UpdateBgmList();
    // Counted before the call, so a handler sees 1 in its first frame.
    ++m_nFrames;
    (this->*m_handler)();
}

void CExtraMode::SetHandler(Handler handler)
{
    m_handler = handler;
    m_nFrames = 0;
}

void CExtraMode::OnStart()
{
    if (g_activeTransition)
        return;
    g_nControllerState = GetGalleryState(m_nGallery);
    BuildPage();

    const int replayed = m_nGallery == Gallery::Scene   ? g_gallery.selectedScene
                         : m_nGallery == Gallery::Event ? g_gallery.selectedEvent
                                                        : -1;
    // Uses the scroll position that BuildPage has just limited. Entry 13 at scroll 2 with 4
    // columns is cell 13 - 8 = 5; an entry outside the visible rows falls back to cell 0.
    // OnViewerReturn later focuses this cell through FocusPage.
    const int cell = replayed < 0 ? 0 : replayed - g_gallery.scroll[m_nGallery] * GetGalleryGrid(m_nGallery).columns;
    m_nLastCell = cell >= 0 && cell < std::ssize(m_items) ? cell : 0;
    g_gallery.selectedScene = g_gallery.selectedEvent = -1;
}

void CExtraMode::OnBuildDelay()
{
    // Another switch during the wait sets the handler again and so restarts the count; only a
    // gallery that the player stays on gets built.
    if (m_nFrames >= MenuFrames(kDelayFrames))
        BuildPage();
}

void CExtraMode::OnFocusDelay()
{
    if (m_nFrames >= MenuFrames(kDelayFrames))
        OnViewerReturn();
}

void CExtraMode::OnViewerReturn()
{
    // Holds back only when this is the handler itself. OnFocusDelay calls it directly, and then
    // the page takes input even while its cross-fade still runs.
    if (g_activeTransition && m_handler == &CExtraMode::OnViewerReturn)
        return;
    if (!g_inputState.mouseActive && !m_focus && !g_focus)
        FocusPage();
    SetHandler(&CExtraMode::OnInput);
}

void CExtraMode::OnHidden()
{
    const InputState& input = g_inputState;
    const bool isPressed = input.LeftClick() || input.RightClick() || input.MiddleClick() ||
                           input.IsTriggered(InputBit::Decide | InputBit::Cancel | InputBit::Third | InputBit::Fourth);
    // Presses in the first 8 frames do not count, so the input that hid the page cannot bring it
    // straight back.
    if (m_nFrames > kDelayFrames && isPressed)
        Show();
}

void CExtraMode::OnClosing()
{
    if (!g_activeTransition)
        Release();
}

void CExtraMode::SetBackground()
{
    if (IsGrid())
        SetPlaneVisual(g_systemData.galleryBackgrounds[m_nGallery], {});
    else if (const NumberRow* const row = m_backgrounds.Find(m_nBackground))
        SetPlaneVisual(row->number, {});
}

void CExtraMode::StartGalleryCrossFade()
{
    const Point middle{g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2};
    StartCrossFade(kCrossFadeTime, 0, 100, 100, middle.x, middle.y, 0, 100, 100, middle.x, middle.y, false);
}

void CExtraMode::BuildPage()
{
    SetBackground();
    if (m_stand)
        m_stand->Release();
    if (IsGrid())
    {
        const SystemData::Grid grid = GetGalleryGrid(m_nGallery);
        int& scroll = g_gallery.scroll[m_nGallery];
        // The limit is the value here and the old position the upper bound: 7 rows with 3 visible
        // give 4, so scroll 6 becomes 4 and scroll 2 stays. Fewer rows than the grid give 0. The
        // old position must not be negative, or the bounds would cross.
        scroll = std::clamp(GetRowCount(m_nGallery) - grid.rows, 0, scroll);
        // Appends, so m_items must be empty by now; ClearPage sees to that when the gallery
        // changes. The order matters too, as FocusItem uses cell numbers as indices into m_items.
        for (int cell = 0; cell < grid.columns * grid.rows; ++cell)
            m_items.emplace_back(RegisterChildObject(*this, CThumbnail::Create(m_nGallery, cell)));
    }
    else
        BuildCharacterViewer();
    StartGalleryCrossFade();
    ShowPage();
    SetHandler(&CExtraMode::OnFocusDelay);
}

void CExtraMode::RemoveFurniture()
{
    FocusItem(-1);
    if (g_scrollBar)
        g_scrollBar->Close();
    if (g_titleBar)
        g_titleBar->Close();
    g_scrollBar.Set(nullptr);
    g_titleBar.Set(nullptr);
    CloseHelpChip();
}

void CExtraMode::ClearPage()
{
    RemoveFurniture();
    // The list is emptied before the first Close, so nothing called from there finds a half-closed
    // page in m_items.
    for (const CObjectPointer& item : std::exchange(m_items, {}))
        item->Close();
}

void CExtraMode::ShowPage()
{
    RemoveFurniture();
    g_nControllerState = GetGalleryState(m_nGallery);
    g_titleBar.Set(RegisterObject(std::make_unique<CAnimeTitleBar>(kFirstTitle + m_nGallery)));
    if (IsGrid() && !m_items.empty() && GetRowCount(m_nGallery) > GetGalleryGrid(m_nGallery).rows)
        CreateScrollBar(g_gallery.scroll[m_nGallery], GetGalleryGrid(m_nGallery).rows, GetRowCount(m_nGallery));
    m_tabBar->Show();
    m_soundBar->Show();
    for (const CObjectPointer& item : m_items)
        item->Show();
    ShowPlayList();
}

void CExtraMode::HidePage()
{
    RemoveFurniture();
    GetSystemCommand().ClearFocus();
    g_nControllerState = ControllerState::GalleryHidden;
    m_tabBar->Hide();
    m_soundBar->Hide();
    for (const CObjectPointer& item : m_items)
        item->Hide();
    HidePlayList();
}

void CExtraMode::Hide()
{
    // The old page is already gone and the new one not yet built; without this, Show would have no
    // items to bring back.
    if (m_handler == &CExtraMode::OnBuildDelay)
        BuildPage();
    HidePage();
    SetHandler(&CExtraMode::OnHidden);
}

void CExtraMode::Show()
{
    ShowPage();
    SetHandler(&CExtraMode::OnFocusDelay);
}

void CExtraMode::Refresh()
{
    if (!IsGrid() || !g_scrollBar || g_scrollBar->GetPosition() == g_gallery.scroll[m_nGallery])
        return;
    // Scrolling down a row with 4 columns, cell 0 needs what cell 4 holds, so the cells go from
    // first to last; scrolling up, from last to first.
    const bool isUp = g_scrollBar->GetPosition() < g_gallery.scroll[m_nGallery];
    g_gallery.scroll[m_nGallery] = g_scrollBar->GetPosition();
    // Each takes its pictures while the cell that had them still holds them.
    for (std::size_t i = 0; i < m_items.size(); ++i)
        m_items[isUp ? m_items.size() - 1 - i : i]->Refresh();
    if (m_focus)
        PlaySystemSe(SystemSe::Cursor);
}

bool CExtraMode::SwitchKind(int gallery)
{
    if (gallery == m_nGallery)
        return true;
    if (!g_gallery.isTabEnabled[gallery] || (gallery == Gallery::Characters && m_characters.IsEmpty()))
    {
        PlaySystemSe(SystemSe::Fail);
        return false;
    }
    ClearPlayList();
    ClearPage();
    m_nGallery = gallery;
    m_nLastCell = 0;
    g_nControllerState = GetGalleryState(gallery);
    SetHandler(&CExtraMode::OnBuildDelay);
    PlaySystemVoice(SystemVoiceLine::FirstGallery + gallery);
    return true;
}

void CExtraMode::Close()
{
    if (IsClosing())
        return;
    // Set first, so that IsClosing already holds for whatever the steps below call, and a second
    // Close does nothing.
    SetHandler(&CExtraMode::OnClosing);
    ClearPage();
    HidePage();
    g_nControllerState = ControllerState::Play;
    g_mainScript->m_nRegisterA = 0;
}

void CExtraMode::Leave()
{
    ClearPlayList();
    CloseWithScene();
    // Has to follow CloseWithScene, because Close writes 0 there.
    g_mainScript->m_nRegisterA = -1;
}

void CExtraMode::CloseWithScene()
{
    // Also the way out for a chosen scene or event, which leaves the result at the 0 from Close.
    Close();
    SceneReset reset = kLeaveScene;
    reset.duration = kCrossFadeTime;
    GetGameManager().ResetScene(reset);
}
