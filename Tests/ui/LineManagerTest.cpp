/*
 * Runs the managers of radial and speed lines for a few frames and looks at the lines they made:
 * how many, where they start and how long they and their manager live. TOpen makes the protected
 * m_lines readable. Object pointers that turn null show when something is gone.
 */
#include "ScreenFixture.h"
#include "ui/RadialLineManager.h"
#include "ui/SpeedLineManager.h"

namespace
{

class LineManager : public ScreenFixture
{
protected:
    // A manager that shows its lines.
    template <class Base>
    class TOpen : public Base
    {
    public:
        using Base::Base;
        using Base::m_lines;
    };
    using CRadial = TOpen<CRadialLineManager>;
    using CSpeed = TOpen<CSpeedLineManager>;
};

} // namespace

TEST_F(LineManager, RadialLinesComeAtTheirRateAndOutliveTheManager)
{
    CRadial* const manager = RegisterObject(std::make_unique<CRadial>(false));
    Flush();
    manager->Start(0, 0, {.rate = 40, .distance = 10, .length = 5, .thickness = 2, .brightness = 256, .fadeTime = 9});
    manager->Update();
    // Two lines, then three more: this fits 2.5 lines a frame with the half carried over.
    EXPECT_EQ(manager->m_lines.size(), 2u);
    manager->Update();
    EXPECT_EQ(manager->m_lines.size(), 5u);
    const TObjectPointer<CScreenLine> line = manager->m_lines.front();
    manager->Release();
    Flush();
    RunFrames(8);
    ASSERT_TRUE(line);
    // After 8 of 9 frames 256 * 8 / 9 = 227 is gone, which leaves 29. The ninth frame takes the
    // rest and the line with it.
    EXPECT_EQ(line->m_nBrightness, 256 / 9 + 1);
    RunFrame();
    EXPECT_FALSE(line);
}

TEST_F(LineManager, SpeedLinesComeInOverTheEdgesThatTheyFlyFrom)
{
    const auto countLevel = [](int angle) { // those from the left or right edge
        CSpeed manager(false);
        manager.Start(0, 0,
                      {.rate = 1000, .angle = angle, .speed = 1000, .length = 5, .thickness = 4, .brightness = 1});
        manager.Update();
        return std::count_if(manager.m_lines.begin(), manager.m_lines.end(),
                             [](const auto& line) { return line->m_nX == 0 || line->m_nX == kWidth; });
    };
    EXPECT_EQ(countLevel(0), 1000);
    EXPECT_EQ(countLevel(0x8000), 1000);
    EXPECT_LT(countLevel(0x4000), 60); // by chance
    // At 45 degrees lines enter over a side of 32 pixels and over a top or bottom of 64, so about
    // a third touch a side.
    EXPECT_NEAR(countLevel(0x2000), 300, 80);
}

TEST_F(LineManager, GoesWhenNothingMoreCanCome)
{
    const TObjectPointer<CSpeed> speed = RegisterObject(std::make_unique<CSpeed>(true));
    Flush();
    speed->Start(0, 0, {.rate = 500, .speed = 20, .length = 9, .thickness = 2, .brightness = 99});
    RunFrames(30);
    ASSERT_TRUE(speed);
    EXPECT_TRUE(speed->HasChildren());
    speed->m_bEnabled = false;
    speed->Start(0, 0, {});
    RunFrames(5);
    // Without new lines the manager still stays. FadeOut is what ends it, in its tenth frame.
    ASSERT_TRUE(speed);
    speed->FadeOut(10);
    RunFrames(9);
    EXPECT_TRUE(speed);
    RunFrame();
    EXPECT_FALSE(speed);
}
