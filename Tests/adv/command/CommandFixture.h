/*
 * Gives tests a game in which they can call script commands directly and look at the result.
 * Construction adds the commands, then sets a small screen, an empty state map, a new main script
 * and no wait. A test calls commands, takes the wait they began with TakeWait, reads stored
 * numbers with Recorded, or lets a frame pass and reads a pixel with See. Much of this state is
 * global, so the constructor sets it again for each test.
 */
#pragma once

#include "GameFixture.h"
#include "adv/command/SceneCommands.h"
#include "adv/command/SystemCommands.h"
#include "adv/command/UtilityCommands.h"
#include "adv/scene/PictureFilter.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/SceneSounds.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CallCommand.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "sampledata/formats/PictureFile.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

// Calls commands as the main script does, in a game whose screen is 320 x 180 and whose sounds are flat.
class CommandFixture : public SceneSounds
{
public:
    static void SignUpOnce()
    {
        // The comma expression yields true after SignUp, and a function's static is initialized
        // once, so later fixtures in the same process add nothing again.
        static const bool isSignedUp = (SignUp(), true);
        EXPECT_TRUE(isSignedUp);
    }

protected:
    CommandFixture()
    {
        SignUpOnce();
        g_nBaseScreenWidth = 320;
        g_nBaseScreenHeight = 180;
        g_settings.effectSpeed = 16;
        m_screen.Create(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Plain);
        ResetStateMap();
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Run;
        g_wait = {};
    }

    ~CommandFixture() override { GetScreenEffects().ClearRecords(); }

    static void SignUp()
    {
        AddSystemCommands();
        AddSwitchCommands();
        AddVisualCommands();
        AddTransitionCommands();
        AddScreenEffectCommands();
        AddPlaneCommands();
        AddStandCommands();
        AddObjectCommands();
        AddCallObjectCommands();
        AddChoiceCommands();
        AddBgmCommands();
        AddVoiceCommands();
        AddSoundCommands();
        AddGroupCommands();
        AddBufferCommands();
        AddStringCommands();
        AddFileCommands();
    }

    // The wait that the last commands began; the script runs again.
    static int TakeWait() { return std::exchange(g_nWaitWord, WaitWord::Run); }

    // The odd default tells a value that was not recorded from a recorded 0.
    static int Recorded(const char* name, int missing = -999) { return g_stateMap.GetInt(name, missing); }

    // A picture file of one colour for each pixel.
    void AddPicture(const std::string& name, int width, int height,
                    const std::function<std::uint32_t(int x, int y)>& color)
    {
        // Row by row: with width 4, index 5 is the pixel at x 1, y 1.
        std::vector<std::uint32_t> pixels;
        for (int i = 0; i < width * height; ++i)
            pixels.push_back(color(i % width, i / width));
        m_folder.Write(name, sampledata::ToPng({pixels.data(), width, height, width}, sampledata::PngKind::ColorAlpha));
        OpenContent();
    }

    // One more frame of the game, and what the player sees then: 0xRRGGBB.
    std::uint32_t See(int x, int y)
    {
        // Effects step before the frame runs and the drawing comes last, so the pixel shows both.
        GetScreenEffects().Step();
        Run(1);
        g_objectManager->DrawScreen(m_screen);
        // Drops the top byte, so that comparisons do not depend on alpha.
        return m_screen.GetPixel(x, y) & 0xFFFFFF;
    }

    CMemorySurface m_screen;
};
