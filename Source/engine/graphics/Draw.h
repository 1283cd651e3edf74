#pragma once

#include "base/Geometry.h"
#include "engine/graphics/Surface.h"

#include <cstddef>
#include <memory>

class CResolution;
class CSurfaceManager;

namespace host
{
class Window;
}

// Owns the frame: the screen surface that the game draws into, and how it gets into the window.
//
// Start-up takes the device that draws with the GPU (CD3DDraw) when the player wants it and the
// GPU can, else the one that draws in memory (CDIBDraw). A frame is BeginScene, the draws, EndScene,
// Present. It belongs to one thread at a time: the loading animation has it while the main thread is busy.
class CDraw
{
public:
    explicit CDraw(host::Window& window);
    virtual ~CDraw(); // gives the display its own mode back
    CDraw(const CDraw&) = delete;
    CDraw& operator=(const CDraw&) = delete;

    // Makes the screen surface. False when the device cannot.
    virtual bool Init(int width, int height) = 0;

    // A picture cache whose surfaces suit the device. It ends first, with all that came from it.
    virtual std::unique_ptr<CSurfaceManager> CreateSurfaceManager(std::size_t budgetBytes) = 0;

    // Calls nest. False while the device cannot draw.
    virtual bool BeginScene() { return true; }
    virtual bool EndScene() { return true; }

    // Whether scaled pictures are smooth, as they are at first, or in squares. Memory surfaces only know squares.
    virtual void SetFilter(bool) {}

    // Shows `source` of the screen surface scaled onto `dest` of the window; the rest of it is black.
    virtual bool Present(const Rect& dest, const Rect& source) = 0;

    // The window has another size, or went into full screen or back.
    virtual bool Reset() { return true; }

    // False while the device cannot draw.
    virtual bool IsReady() const { return true; }

    // Covers the monitor, in the smallest of its modes that holds the screen surface. A display that keeps its
    // mode shows the picture larger.
    void EnterFullScreen(int refreshRate);
    void LeaveFullScreen();
    bool IsFullScreen() const { return m_lpResolution != nullptr; }

    CSurface* GetScreen() const { return m_lpScreen.get(); }
    int GetWidth() const { return m_nWidth; }
    int GetHeight() const { return m_nHeight; }

protected:
    host::Window& m_window;
    std::unique_ptr<CSurface> m_lpScreen;
    int m_nWidth = 0;
    int m_nHeight = 0;

private:
    std::unique_ptr<CResolution> m_lpResolution;
};

// The game's device and its screen surface, which holds the finished frame. Null before start-up.
extern std::unique_ptr<CDraw> g_draw;
extern CSurface* g_screenSurface;
