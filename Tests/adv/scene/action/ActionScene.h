#pragma once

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
class ActionScene : public testing::Test
{
protected:
    static constexpr int Width = 64;
    static constexpr int Height = 48;
    static constexpr std::uint32_t Red = 0xFFFF0000;

    ActionScene()
    {
        g_nBaseScreenWidth = Width;
        g_nBaseScreenHeight = Height;
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(1 << 20);
        g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
        g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
        g_gfontManager = std::make_unique<CGFontManager>();
        g_screenEffectTracks = ScreenEffectTracks();
        g_objectManager = std::make_unique<CObjectManager>();
    }
    ~ActionScene() override
    {
        g_objectManager.reset();
        g_gfontManager.reset();
        g_animeManager.reset();
        g_splitSurfaceManager.reset();
        g_surfaceManager.reset();
        g_nSkipLevel = SkipLevel::None;
        g_nBaseScreenWidth = m_before.first;
        g_nBaseScreenHeight = m_before.second;
    }

    template <class... Arguments>
    CActionObject& Add(Arguments... arguments)
    {
        CActionObject* const object = RegisterObject(std::make_unique<CActionObject>(nullptr, 1, arguments...));
        EXPECT_NE(object, nullptr);
        g_objectManager->FlushNewObjects();
        return *object;
    }

    // A red field with its left top corner at that point.
    CActionObject& AddField(int x, int y, int width, int height, int attributes = 0, const PictureFilter& filter = {})
    {
        return Add(ColorField{width, height, 0xFF0000}, x, y, attributes, filter);
    }

    static void RunFrames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            g_objectManager->Update(0);
            g_objectManager->FlushNewObjects();
            g_objectManager->FlushDeadObjects();
        }
    }

    // What is red of the drawn scene; empty without any.
    Rect FindRed()
    {
        m_screen.Clear(0);
        g_objectManager->Draw(m_screen, CObjectManager::Picture::Plain);
        Rect found{Width, Height, 0, 0};
        for (int y = 0; y < Height; ++y)
        {
            for (int x = 0; x < Width; ++x)
            {
                if (m_screen.GetPixel(x, y) != Red)
                    continue;
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1), y + 1};
            }
        }
        return found.IsEmpty() ? Rect{} : found;
    }

    CMemorySurface m_screen{Width, Height};

private:
    const std::pair<int, int> m_before{g_nBaseScreenWidth, g_nBaseScreenHeight};
};

inline void PrintTo(const Rect& rect, std::ostream* out)
{
    *out << rect.left << "," << rect.top << " to " << rect.right << "," << rect.bottom;
}
