/*
 * Puts widgets into a test game, changes their input or the global state around them, and compares
 * what they report. RegisterObject takes over the object and hands back a plain pointer for the
 * test to work with. Some results are there at once, such as a clamped scroll position; others,
 * such as a scrolled window or a gauge that runs up, need RunFrames first. The widgets read
 * globals such as g_settings and g_inputState, so a test steers them by writing there.
 */
#include "GameFixture.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/Bar.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/MenuGauge.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/Slider.h"

#include <gtest/gtest.h>

namespace
{

class Widgets : public GameFixture
{
protected:
    // The settings are global and outlive a test, so a volume or pin left by an earlier one would
    // otherwise reach the next.
    Widgets() { g_settings = DefaultSettings(); }

    SampleGame m_game;
};

class CTestBar final : public CBar
{
public:
    CTestBar() : CBar(-1)
    {
        m_nStateMask = ControllerState::Play;
        m_nConfirmationMask = PendingConfirmation::BackOneStep;
        // The pin lives in the global settings and not in the bar, so TogglePin changes
        // g_settings.
        m_lpPin = &g_settings.controlBarPinned;
        m_rcHotZone = {0, 676, 1280, 720};
    }

private:
    void StartShow() override { Slide(m_y, 676); }
    void StartHide() override { Slide(m_y, 720); }
};

} // namespace

TEST_F(Widgets, LaterIdsFallWhenAButtonGoes)
{
    CAnimeWindow* window = RegisterObject(std::make_unique<CAnimeWindow>(0, 0, 200, 200));
    CButton* system = RegisterObject(std::make_unique<CButton>(nullptr, SystemButton::Back));
    CAnimeButton* buttons[3];
    for (int i = 0; i < 3; ++i)
        buttons[i] = window->AddButton(ButtonKind::Party, "", 0, 30 * i, 100, window, i);
    // Ids below the end of the ranges belong to system buttons; buttons of windows are numbered
    // from there on.
    const int first = buttons[0]->m_nId;
    EXPECT_EQ(first, ButtonList::GetRanges().end);
    // Closing the middle button takes its id away, and the third moves down from first + 2 to
    // first + 1, so an id must not be kept across a close.
    buttons[1]->Close();
    EXPECT_EQ(buttons[1]->m_nId, -1);
    EXPECT_EQ(g_buttonList.Find(first + 1), buttons[2]);
    EXPECT_EQ(buttons[2]->m_nId, first + 1);
    EXPECT_EQ(g_buttonList.Find(SystemButton::Back), system);

    // A bar that comes anew takes the place of the one that still fades.
    CButton* next = RegisterObject(std::make_unique<CButton>(nullptr, SystemButton::Back));
    // The old button must not clear the slot when it goes, since the slot already belongs to the
    // new one.
    system->Release();
    EXPECT_EQ(g_buttonList.Find(SystemButton::Back), next);
    window->Release();
    // The window takes its remaining buttons along, which leaves just the fixed range.
    EXPECT_EQ(g_buttonList.GetCount(), first);
}

TEST_F(Widgets, WindowsScrollUnlessTheyAreTopMost)
{
    CAnimeWindow* plain = RegisterObject(std::make_unique<CAnimeWindow>(0, 300, 100, 100));
    CAnimeWindow* topMost = RegisterObject(std::make_unique<CAnimeWindow>(0, 300, 100, 100));
    CAnimeWindow* list = RegisterObject(std::make_unique<CAnimeWindow>(0, 300, 100, 100));
    topMost->SetTopMost(1);
    // Content higher than the window makes it scroll inside: the frame stays at 300 while its row
    // moves, 300 + 80 - 60 = 320.
    list->SetContentHeight(1000);
    CAnimeButton* row = list->AddButton(ButtonKind::Party, "", 10, 80, 80, list, 0);
    CreateScrollBar(0, 100, 1000);
    RunFrames(2);
    g_scrollBar->SetPosition(60);
    RunFrames(1);
    // The plain window moves with the page: 300 - 60 = 240.
    EXPECT_EQ(plain->GetY(), 240);
    EXPECT_EQ(topMost->GetY(), 300);
    EXPECT_EQ(list->GetY(), 300);
    EXPECT_EQ(row->GetY() + row->m_nPictureY, 320);
    // SetY takes the place before scrolling, so the next frame shows the window at 400 - 60 = 340.
    plain->SetY(400); // without the scrolling
    RunFrames(1);
    EXPECT_EQ(plain->GetY(), 340);
}

TEST_F(Widgets, TheThumbShowsWhereTheListIs)
{
    // The start of 999 is cut to 1000 - 100 = 900. The thumb is 400 * 100 / 1000 = 40 long, which
    // leaves a way of 360, so at the end of the list it begins at 100 + 360 = 460.
    CScrollBar* bar = RegisterObject(std::make_unique<CScrollBar>(1280, 100, 400, 999, 100, 1000));
    EXPECT_EQ(bar->GetPosition(), 900);
    EXPECT_EQ(bar->GetThumbLength(), 40);
    EXPECT_EQ(bar->CompareThumb(459), -1);
    EXPECT_EQ(bar->CompareThumb(460), 0);
    bar->SetPosition(-5);
    EXPECT_EQ(bar->GetPosition(), 0);
    // At position 0 the thumb covers 100 to 139, so 140 is the first point below it.
    EXPECT_EQ(bar->CompareThumb(140), 1);

    // A list that fits has nothing to scroll.
    CScrollBar* full = RegisterObject(std::make_unique<CScrollBar>(1280, 100, 400, 7, 100, 80));
    EXPECT_EQ(full->GetPosition(), 0);
    EXPECT_EQ(full->GetThumbWay(), 0);
}

TEST_F(Widgets, ASliderTakesTheNearestValue)
{
    constexpr int kVolume = SystemButton::QuickMasterVolume; // 0 to 32
    g_settings.masterVolume = 99;
    // The slider pulls a setting that is out of range back into it when it is made.
    CSlider* slider = RegisterObject(std::make_unique<CSlider>(nullptr, kVolume));
    EXPECT_EQ(g_settings.masterVolume, 32);
    slider->m_nWidth = 128;
    const int left = slider->GetX();
    // With 128 pixels for 32 steps, a step is 4 pixels wide and the halves round up: 5 / 4 = 1.25
    // gives 1, 6 / 4 = 1.5 gives 2. Points beyond the ends give 0 and 32.
    const std::pair<int, int> values[] = {{-50, 0}, {1, 0}, {2, 1}, {5, 1}, {6, 2}, {127, 32}, {500, 32}};
    for (const auto& [offset, value] : values)
        EXPECT_EQ(slider->SetFromMouseX(left + offset), value) << offset;
}

TEST_F(Widgets, GaugesKeepToTheirRange)
{
    CBarGauge* gauge = RegisterObject(std::make_unique<CBarGauge>(0, 0, 0, 0, 100, 0, 999999999));
    gauge->SetValue(2000000000, 4);
    // A look not used before opens a second segment; a known look overwrites its own.
    gauge->SetValue(500000000, 3);
    EXPECT_EQ(gauge->GetValue(0), 999999999);
    EXPECT_EQ(gauge->GetValue(1), 500000000);
    // The shown value runs after the real one from frame to frame, so it is still 0 here.
    EXPECT_EQ(gauge->GetShownValue(), 0);
    RunFrames(20);
    EXPECT_EQ(gauge->GetShownValue(), 999999999);
    gauge->SetValue(-1, 4); // the same look, so the same value
    // Without animation the shown value follows at once, with no frame in between.
    gauge->SetAnimated(false);
    gauge->SetSegmentValue(1, 7);
    EXPECT_EQ(gauge->GetValue(0), 0);
    EXPECT_EQ(gauge->GetShownValue(1), 7);

    const CBarGauge empty(0, 0, 0, 0, 100, 5, 5); // a weapon without cost
    // Equal limits are spread by one, so that the range is never empty.
    EXPECT_EQ(empty.GetMaximum(), 6);
}

TEST_F(Widgets, BarsComeWhenTheyAreCalled)
{
    CTestBar* bar = RegisterObject(std::make_unique<CTestBar>());
    // The bar decides in its frame whether to show, so one has to run before the question.
    const auto isShown = [&] {
        RunFrames(1);
        return bar->IsShown();
    };
    g_bWindowActive = true;
    EXPECT_FALSE(isShown());
    EXPECT_FALSE(isShown());
    g_inputState.mouseActive = true;
    g_inputState.mouseX = 600;
    // 700 lies in the hot zone from 676 to 720, and 600 further down lies above it.
    g_inputState.mouseY = 700;
    EXPECT_TRUE(isShown());
    g_inputState.mouseY = 600;
    EXPECT_FALSE(isShown());

    // The keys lead onto it and off again; it stays while its own question is open.
    g_inputState.mouseActive = false;
    bar->HoldOpen(true);
    EXPECT_TRUE(isShown());
    g_nControllerState = ControllerState::Confirming;
    g_pendingConfirmation = PendingConfirmation::BackOneStep;
    EXPECT_TRUE(isShown());
    // A question that is not the bar's own hides it, even though it is still held open.
    g_pendingConfirmation = PendingConfirmation::None;
    EXPECT_FALSE(isShown());
    g_nControllerState = ControllerState::Play;
    bar->TogglePin();
    EXPECT_TRUE(isShown());
    // The pin alone now keeps the bar up.
    bar->HoldOpen(false);
    EXPECT_TRUE(isShown());
    bar->TogglePin();
}
