/*
 * Links the extra mode to the script and to the bar buttons. OpenExtraMode either starts the next
 * replay of a running play list or creates the screen and makes the script wait. HasExtraModeEnded
 * holds that wait until the screen is gone, then starts the replay chosen there. The choice and
 * the play list are global state, because they have to outlast the screen.
 */
#include "adv/menu/gallery/GalleryActions.h"

#include "adv/menu/gallery/ExtraMode.h"
#include "adv/menu/gallery/Gallery.h"
#include "adv/menu/gallery/PlayList.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/ButtonList.h"

#include <bit>

void OpenExtraMode(int kind, int tabs)
{
    // Tabs of 5, binary 101, enables the first and the third.
    for (int tab = 0; tab < Gallery::Count; ++tab)
        g_gallery.isTabEnabled[tab] = tabs >> tab & 1;
    // Exactly one bit is accepted: 4 gives gallery 2, while 6 gives 1 and fails the comparison.
    // Zero gives 32 and is caught by the first test, before the shift.
    const int gallery = std::countr_zero(static_cast<unsigned>(kind));
    if (gallery >= Gallery::Count || kind != 1 << gallery)
        return;
    if (g_playList.gallery != gallery) // of replays that the player has broken off
        ClearPlayList();
    // Asking for the next entry moves the play list on, so it must happen once for each opening
    // and not at all for pictures or music.
    const bool isReplay = gallery == Gallery::Scene || gallery == Gallery::Event;
    if (const int next = isReplay ? GetNextPlayListEntry() : -1; next >= 0)
        return StartReplay(gallery, next);
    if (g_extraMode)
        g_extraMode->Release();
    g_extraMode.Set(RegisterObject(std::make_unique<CExtraMode>(gallery)));
    g_nWaitWord = WaitWord::ExtraMode;
}

bool HasExtraModeEnded()
{
    // False keeps the script waiting. True follows with or without a replay, and a scene goes
    // before an event.
    if (g_extraMode)
        return false;
    if (g_gallery.selectedScene >= 0)
        StartReplay(Gallery::Scene, g_gallery.selectedScene);
    else if (g_gallery.selectedEvent >= 0)
        StartReplay(Gallery::Event, g_gallery.selectedEvent);
    return true;
}

// One that is on its way to a replay keeps its play list.
void CloseExtraMode(bool)
{
    // Without the test for closing, a screen that leaves for a replay would lose the list here.
    if (CExtraMode* const screen = FindExtraMode(); screen && !screen->IsClosing())
    {
        ClearPlayList();
        screen->Close();
    }
}

// True when the screen has taken the button; one that is closing takes none.
bool PressGalleryButton(int button)
{
    CExtraMode* const screen = FindExtraMode();
    if (!screen || screen->IsClosing())
        return false;
    switch (button)
    {
    case SystemButton::HideGallery:
        screen->Hide();
        break;
    case SystemButton::PreviousBgm:
        screen->PrevBgm();
        break;
    case SystemButton::PlayBgm:
        screen->PlayGalleryBgm();
        break;
    case SystemButton::NextBgm:
        screen->NextBgm();
        break;
    case SystemButton::StopBgm:
        screen->StopGalleryBgm();
        break;
    case SystemButton::LeaveGallery:
        screen->Leave();
        break;
    case SystemButton::SlideshowPin:
        g_settings.slideshowBarPinned = !g_settings.slideshowBarPinned;
        break;
    case SystemButton::BackToGallery:
        screen->BackToGallery();
        break;
    case SystemButton::PreviousPicture:
        screen->PrevVariation(false);
        break;
    case SystemButton::NextPicture:
        screen->NextVariation(false);
        break;
    default:
        // The tab buttons are numbered like the galleries, so the distance from the first one is
        // the gallery.
        return screen->SwitchKind(button - SystemButton::FirstGalleryTab);
    }
    return true;
}
