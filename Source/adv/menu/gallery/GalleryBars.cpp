/*
 * Sets up the bars of the extra mode from the definition.
 */
#include "adv/menu/gallery/GalleryBars.h"

#include "adv/menu/gallery/ExtraMode.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/widgets/ButtonList.h"

CExtraModeBar::CExtraModeBar() : CBar(g_systemData.extraBar)
{
    m_x.SetValue(g_systemData.extraBarX);
    // Just above the screen, where StartHide also leaves it, so that the first show slides in.
    m_y.SetValue(-m_nHeight);
    AddButtons(SystemButton::FirstGalleryTab, SystemButton::LastGalleryTab);
}

CSoundBar::CSoundBar()
    : CLowerBar(g_systemData.soundBar, g_systemData.soundBarX, SystemButton::HideGallery, SystemButton::LeaveGallery)
{
}

CSlideshowBar::CSlideshowBar()
    : CLowerBar(g_systemData.slideshowBar, g_systemData.slideshowBarX, SystemButton::SlideshowPin,
                SystemButton::SlideshowSpeed)
{
    m_nStateMask = ControllerState::GalleryHidden;
    // The bar reads the same setting that the SlideshowPin button flips.
    m_lpPin = &g_settings.slideshowBarPinned;
}

bool CSlideshowBar::MustStayHidden() const
{
    // The bar also stays away when there is no screen at all.
    const CExtraMode* const screen = FindExtraMode();
    return !screen || !screen->IsInViewer();
}
