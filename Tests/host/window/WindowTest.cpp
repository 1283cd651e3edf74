/*
 * Checks the window by what it shows and what it tells its handler, and the message boxes by
 * answers given ahead. Pictures go in through Present and are read back with Capture as one row
 * after another. Window events reach the handler while the queue is dispatched, so the test drains
 * it before looking at the results.
 */
#include "host/window/Window.h"

#include "host/dialog/Dialogs.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{

constexpr std::uint32_t kRed = 0xFFFF0000;
constexpr std::uint32_t kBlue = 0xFF0000FF;
constexpr std::uint32_t kBlack = 0xFF000000;

// 64 x 36, left half red, right half blue.
std::vector<std::uint32_t> TwoHalves()
{
    std::vector<std::uint32_t> pixels;
    for (int i = 0; i < 64 * 36; ++i)
        pixels.push_back(i % 64 < 32 ? kRed : kBlue);
    return pixels;
}

} // namespace

TEST(Window, ShowsThePictureScaledAndTheRestBlack)
{
    host::Window window;
    ASSERT_TRUE(window.Create("窓", 320, 200)) << window.LastError();
    EXPECT_EQ(window.GetTitle(), "窓");
    const auto pixels = TwoHalves();
    // The target is 320 by 180, five times the picture's 64 by 36. Right and bottom edges lie
    // outside it: row 189 is still picture, row 190 black.
    const host::PictureView picture{pixels.data(), 64, 36, 64};

    // From whichever thread draws.
    const auto present = [&] { window.Present(picture, {0, 0, 64, 36}, {0, 10, 320, 190}); };
    present();
    // Joined at once, so the calls change threads but never overlap.
    std::thread(present).join();
    present();

    const auto shown = window.Capture();
    ASSERT_EQ(shown.size(), 320u * 200u);
    const auto at = [&](int x, int y) { return shown[y * 320 + x]; };
    EXPECT_EQ(at(0, 9), kBlack);
    EXPECT_EQ(at(0, 10), kRed);
    // The colors meet at 32 * 5 = 160. Both samples keep 20 pixels away, so smoothing at the seam
    // cannot change them.
    EXPECT_EQ(at(140, 100), kRed);
    EXPECT_EQ(at(180, 100), kBlue);
    EXPECT_EQ(at(319, 189), kBlue);
    EXPECT_EQ(at(319, 190), kBlack);

    // Takes the right half only. Column 20 would be red if the whole picture were shown.
    window.Present(picture, {32, 0, 64, 36}, {0, 0, 320, 200}); // a part of it
    EXPECT_EQ(window.Capture()[100 * 320 + 20], kBlue);
}

TEST(Window, TellsItsHandlerWhatHappens)
{
    host::Window window;
    ASSERT_TRUE(window.Create("window", 320, 200)) << window.LastError();
    std::vector<Point> sizes;
    bool wantsToClose = false;
    window.SetHandler([&](const host::WindowEvent& event) {
        if (const auto* resized = std::get_if<host::event::Resized>(&event))
            sizes.push_back({resized->width, resized->height});
        // Gathers over all events, so one that comes after the request does not reset it.
        wantsToClose |= std::holds_alternative<host::event::CloseRequested>(event);
    });
    window.Show();
    window.SetPlace({5, 6}, 640, 360);
    host::PostEvent(host::event::CloseRequested{});
    while (host::DispatchEvent())
        ;
    ASSERT_FALSE(sizes.empty());
    // Only the last size counts; showing the window may report one of its own before.
    EXPECT_EQ(sizes.back(), (Point{640, 360}));
    EXPECT_EQ(window.GetClientSize(), (Point{640, 360}));
    // The request is only passed on: the window stays visible until its owner acts.
    EXPECT_TRUE(wantsToClose);
    EXPECT_TRUE(window.IsVisible());
}

TEST(Dialogs, AnswersGivenAheadComeInTheirOrder)
{
    host::AnswerNextMessageBox(host::Answer::Yes);
    host::AnswerNextMessageBox(host::Answer::No);
    EXPECT_EQ(host::MessageBox("一つ目", "題", host::Buttons::YesNo), host::Answer::Yes);
    EXPECT_EQ(host::MessageBox("二つ目", "題", host::Buttons::YesNo), host::Answer::No);
    // Nobody can answer without a screen: as if the box were closed.
    EXPECT_EQ(host::MessageBox("三つ目", {}, host::Buttons::OkCancel), host::Answer::Cancel);
    EXPECT_EQ(host::MessageBox("四つ目"), host::Answer::Ok);
    // Messages are kept whether or not an answer was waiting for them, and taking them empties the
    // list.
    EXPECT_EQ(host::TakeAnsweredMessages(), (std::vector<std::string>{"一つ目", "二つ目", "三つ目", "四つ目"}));
    EXPECT_TRUE(host::TakeAnsweredMessages().empty());
}
