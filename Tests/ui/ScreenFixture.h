/*
 * Gives tests a screen of 64 by 32 pixels in memory and a plain box to put on it. The constructor
 * brings the shared game state to a known start, RunFrame moves the effects and then the objects
 * on, and See draws the frame and reads one pixel from it.
 */
#pragma once

#include "GameFixture.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"

#include <gmock/gmock.h>

#include <utility>

// A small screen at rest: object manager, caches, state map and effects as after the start of the game.
class ScreenFixture : public GameFixture
{
protected:
    static constexpr int kWidth = 64;
    static constexpr int kHeight = 32;

    ScreenFixture()
    {
        // CBox::CoversScreen compares with these two globals, so they have to agree with the size
        // of m_screen.
        g_nBaseScreenWidth = kWidth;
        g_nBaseScreenHeight = kHeight;
        g_settings = DefaultSettings();
        g_stateMap.Clear();
        ResetStateMap();
        GetScreenEffects().LoadFromStateMap(false);
        ResetBattleScreenEffects();
    }

    // Nothing is drawn into m_screen here. After running frames, call See once before reading more
    // pixels with Pixel.
    void RunFrame()
    {
        GetScreenEffects().Step();
        g_objectManager->Update(0);
        Flush();
    }
    void RunFrames(int count)
    {
        for (; count > 0; --count)
            RunFrame();
    }

    // 0xRRGGBB of a pixel of the whole frame, drawn now.
    std::uint32_t See(int x, int y)
    {
        Flush();
        g_objectManager->DrawScreen(m_screen);
        return Pixel(x, y);
    }
    // The same of the frame that was drawn last.
    std::uint32_t Pixel(int x, int y) { return m_screen.GetPixel(x, y) & 0xFFFFFF; }

    CMemorySurface m_screen{kWidth, kHeight};
};

// A rectangle of one colour.
class CBox : public CObject
{
public:
    CBox(std::uint32_t layer, int priority, std::uint32_t color, const Rect& place) : m_color(color), m_place(place)
    {
        m_nLayer = layer;
        m_nPriority = priority;
        m_nX = place.left;
        m_nY = place.top;
    }

    void Update() override { ++m_updates; }
    void Draw(CSurface& target, int x, int y) override
    {
        ++m_draws;
        // The position comes from m_nX and m_nY, so a test can move the box; m_place gives only
        // the size here.
        const float left = m_nX + x;
        const float top = m_nY + y;
        target.FillRect({left, top, left + m_place.Width(), top + m_place.Height()}, m_color);
    }
    Rect GetClipRect() const override { return m_clip; }
    // Goes by the place given to the constructor. A box {0, 0, 64, 32} covers this screen at
    // origin (0, 0), but at (1, 0) its left side is 1 and it does not.
    bool CoversScreen(Point origin) const override
    {
        const Rect place = m_place.Shifted(origin.x, origin.y);
        return place.left <= 0 && place.top <= 0 && place.right >= g_nBaseScreenWidth &&
               place.bottom >= g_nBaseScreenHeight;
    }

    Rect m_clip;
    int m_updates = 0;
    int m_draws = 0;

private:
    std::uint32_t m_color;
    Rect m_place;
};

// The unique_ptr is handed to RegisterObject, so the caller must not delete the returned box;
// tests end it with Release.
inline CBox* AddBox(std::uint32_t layer, int priority, std::uint32_t color, const Rect& place)
{
    return RegisterObject(std::make_unique<CBox>(layer, priority, color, place));
}
