/*
 * Gives tests a 64 by 48 screen on which action objects can be placed and measured. Objects go
 * through the object manager, which owns them and draws them into m_screen; FindRed then reads the
 * pixels back and tells where the red ones lie. The screen size and effect tracks are globals, so
 * the constructor sets them anew for each test.
 */
#pragma once

#include "GameFixture.h"
#include "adv/scene/action/ActionObject.h"
#include "engine/graphics/GFontManager.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "state/ControllerState.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffectTracks.h"

#include <gtest/gtest.h>

#include <memory>
#include <utility>

// A small screen, and all that action objects need around them.
class ActionScene : public GameFixture
{
protected:
    static constexpr int kWidth = 64;
    static constexpr int kHeight = 48;
    static constexpr std::uint32_t kRed = 0xFFFF0000;

    ActionScene()
    {
        g_nBaseScreenWidth = kWidth;
        g_nBaseScreenHeight = kHeight;
        g_screenEffectTracks = ScreenEffectTracks();
    }

    template <class... Arguments>
    CActionObject& Add(Arguments... arguments)
    {
        // The manager takes over ownership, so the reference handed out is good only as long as
        // the object stays registered.
        CActionObject* const object = RegisterObject(std::make_unique<CActionObject>(nullptr, 1, arguments...));
        EXPECT_NE(object, nullptr);
        // New objects wait in a queue; flushing it puts this one in place before the test goes on.
        g_objectManager->FlushNewObjects();
        return *object;
    }

    // A red field with its left top corner at that point.
    CActionObject& AddField(int x, int y, int width, int height, int attributes = 0, const PictureFilter& filter = {})
    {
        return Add(ColorField{width, height, 0xFF0000}, x, y, attributes, filter);
    }

    // What is red of the drawn scene; empty without any.
    Rect FindRed()
    {
        m_screen.Clear(0);
        g_objectManager->Draw(m_screen, CObjectManager::Picture::Plain);
        // The box starts inside out, so the first red pixel sets all four sides. Right and bottom
        // lie one past the last pixel: red from 3 to 12 across gives 3 and 13.
        Rect found{kWidth, kHeight, 0, 0};
        for (int y = 0; y < kHeight; ++y)
        {
            for (int x = 0; x < kWidth; ++x)
            {
                if (m_screen.GetPixel(x, y) != kRed)
                    continue;
                // Rows are scanned downwards, so the bottom needs no max.
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1), y + 1};
            }
        }
        return found.IsEmpty() ? Rect{} : found;
    }

    CMemorySurface m_screen{kWidth, kHeight};
};

// GoogleTest picks this up to print a Rect in a failed comparison, for example as "3,4 to 13,14".
inline void PrintTo(const Rect& rect, std::ostream* out)
{
    *out << rect.left << "," << rect.top << " to " << rect.right << "," << rect.bottom;
}
