/*
 * Checks the small signs around a message: the mark that asks for a click, the one at the end of a
 * page, and the gauge of auto mode. All of them are drawn with one white animation on black, so
 * the brightness of a single pixel tells both where a sign stands and how far it has faded. The
 * tests set the wait word and controller state by hand and advance the sign itself through See.
 */
#include "GameFixture.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/ModeIcon.h"
#include "adv/scene/message/TimeGauge.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/SystemSprites.h"
#include "ui/text/String.h"

namespace
{

constexpr int kSquare = 0; // an animation: white, 100 pixels wide and 4 high

class Marks : public GameFixture
{
protected:
    Marks()
    {
        const std::shared_ptr<CSurface> white = CreateSurfaceShared(100, 4, SurfaceType::Plain);
        white->Clear(0xFFFFFFFF);
        const auto sprite = std::make_shared<CAnime>();
        const int pattern = sprite->AddPattern();
        sprite->AddChip(pattern, white, {0, 0, 100, 4}, {0, 0, 100, 4}, DrawMode::Normal, 256);
        sprite->AddFrame(sprite->AddAnime("square"), pattern, 1);
        g_systemSprites[SystemSprite::Cursor] = sprite;

        g_settings = DefaultSettings();
        g_systemData.fontSizes[3] = {20, 20, 0, 4};
        g_systemData.clickMarkAnimations[0] = g_systemData.pageMarkAnimation = kSquare;
        g_systemData.timeGauges[1] = {{0, 0}, -1, kSquare};
        g_mainScript = std::make_unique<CScript>();
        // Two characters of 20 pixels from x = 10 end at x = 50, where the page mark is looked
        // for.
        g_messageText = RegisterObject(std::make_unique<CString>(TextKind::Complete, "灯り", 10, 10));
        m_screen.Create(200, 100, SurfaceType::Plain);
    }

    // How bright a pixel is after so many frames.
    int See(CObject& object, int frames, int x, int y)
    {
        // Only this object moves on, not the whole scene; with 0 frames the same moment is looked
        // at again.
        for (; frames > 0; --frames)
            object.Update();
        m_screen.Clear(0xFF000000);
        object.Draw(m_screen, 0, 0);
        // White over black has equal channels, so the lowest one is enough.
        return m_screen.GetPixel(x, y) & 255;
    }

    CMemorySurface m_screen;
};

// Stands in for a balloon whose mark belongs at a fixed place; its coordinates are screen
// coordinates already.
class CBalloonAt final : public CMessageHolder
{
    Point GetMarkPosition() const override { return {50, 60}; }
    Point ToScreen(Point position) const override { return position; }
    void OnMessageEnded() override { Release(); }
};

} // namespace

TEST_F(Marks, TheClickMarkFadesInWhileTheMessageWaits)
{
    g_messageHolder = RegisterObject(std::make_unique<CBalloonAt>());
    CModeIcon icon;
    g_nWaitWord = WaitWord::Message;
    // The fade takes 8 frames, so 4 of them give half of 255, and 4 more the whole.
    EXPECT_NEAR(See(icon, 4, 50, 60), 128, 2);
    EXPECT_EQ(See(icon, 4, 50, 60), 255);
    g_nControllerState = ControllerState::Auto;
    EXPECT_EQ(See(icon, 8, 50, 60), 0);
}

TEST_F(Marks, TheClickMarkWaitsWhereNobodyCanAnswer)
{
    g_systemData.clickMark = {70, 80};
    g_stateMap.m_mapChild[key::Choices].m_mapString["0"] = "左";
    // The reference points into the state map, so setting it to 0 below makes the choice available
    // again.
    int& isDisabled = g_stateMap.m_mapChild[key::ChoicesDisabled].m_mapInt["0"] = 1;
    g_nWaitWord = WaitWord::ChoiceMenu;
    CModeIcon icon;
    EXPECT_EQ(See(icon, 8, 70, 80), 255);
    g_nControllerState = ControllerState::WindowsHidden;
    EXPECT_EQ(See(icon, 8, 70, 80), 0);
    g_nControllerState = ControllerState::Play;

    // A text of this kind is typed out, unlike the complete one from the constructor, and holds
    // the mark back until it is done.
    g_messageText = RegisterObject(std::make_unique<CString>(TextKind::Message, "霧", 10, 10));
    EXPECT_EQ(See(icon, 8, 70, 80), 0) << "it is still typed";
    g_messageText = nullptr;
    EXPECT_EQ(See(icon, 8, 70, 80), 255) << "there need not be a text";
    g_messageHolder = RegisterObject(std::make_unique<CBalloonAt>());
    // One frame is enough, as the mark is fully visible already and merely moves from its set
    // place to that of the balloon.
    EXPECT_EQ(See(icon, 1, 50, 60), 255);

    isDisabled = 0;
    EXPECT_EQ(See(icon, 8, 50, 60), 0);
}

TEST_F(Marks, ThePageMarkBlinksBehindTheLastCharacter)
{
    CModeIcon icon;
    g_nWaitWord = WaitWord::MessagePage;
    // The mark is bright after 32 frames, dark after 64 and bright again after 96. Its left edge
    // is at 50, so 49 stays black.
    EXPECT_EQ(See(icon, 32, 50, 30), 255);
    EXPECT_EQ(See(icon, 0, 49, 30), 0);
    EXPECT_EQ(See(icon, 32, 50, 30), 0);
    EXPECT_EQ(See(icon, 32, 50, 30), 255);
    g_settings.waitMark = 0;
    EXPECT_EQ(See(icon, 0, 50, 30), 0);
}

TEST_F(Marks, TheAutoGaugeFillsAndGoesByItself)
{
    g_settings.autoSpeed = 0;
    g_settings.autoTimeGauge = 1;
    g_nControllerState = ControllerState::Auto;
    g_nWaitWord = WaitWord::Message;
    // The whole wait is 3328 / 20 + 1 = 167 frames, so 84 are about half, and half of the 100
    // pixels are filled: 49 is the last white one.
    for (int frame = 0; frame < 84; ++frame) // of 32 * (4 + 100) / 20 + 1
        UpdateMessage();
    ASSERT_TRUE(g_autoGauge);
    // These frames just let the gauge fade in; its filling comes from UpdateMessage and stays
    // where it was.
    EXPECT_EQ(See(*g_autoGauge, 16, 49, 1), 255);
    EXPECT_EQ(See(*g_autoGauge, 0, 50, 1), 0);

    g_autoGauge->Hide();
    EXPECT_EQ(See(*g_autoGauge, 20, 49, 1), 0);
    g_autoGauge->Show();
    // Leaving auto mode is what makes the gauge release itself, even after Show.
    g_nControllerState = ControllerState::Play;
    RunFrames(2);
    EXPECT_FALSE(g_autoGauge);
}
