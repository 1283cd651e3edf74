#pragma once

#include "host/window/Window.h"

#include <SDL.h>

#include <mutex>

// The inside of the window, for this folder only.
namespace host
{

struct Window::Impl
{
    SDL_Window* window = nullptr;
    std::string error;
    Handler handler;
    WindowStyle style;

    // The presented frame. Whoever holds the lock has the renderer and its OpenGL context.
    std::mutex presentLock;
    SDL_Renderer* renderer = nullptr;
    SDL_Texture* picture = nullptr;
    Rect source;
    Rect target;

    // A border in the player's hand.
    SizingRule sizingRule;
    Point aspect;
    Point minimum;
    Point maximum;
    bool isInSizeMove = false;
    Rect lastArea;              // the client area when events were last looked for
    std::optional<Rect> wanted; // what the rule made of it

    bool hasLeftForDialog = false; // the focus is with a dialog of the program
    bool isMouseOutside = false;
    Point lastMouseOutside;

    Rect GetArea() const; // the client area on the desktop
    Rect GetRect() const;
    void SetRect(const Rect& rect);
    void Draw();
    void TellWindowManager(bool isFullScreen = false);
    bool EnterMode(const DisplayMode& mode);

    // Turns what SDL reports into events of the program (SystemEvents.cpp).
    void PostSystemEvents();
    void PostWindowEvent(const SDL_WindowEvent& event);
    void FollowSize(int width, int height);
    void EndSizeMove();
    void FollowMouseOutside();
};

// Starts SDL's video part once; false without a display.
bool StartVideo(std::string& error);

// For every thread that calls SDL: frees what SDL keeps for it.
void FreeThreadRecordAtEnd();

// Pads.cpp: follows pads that come and go; posts what changed since the last call.
void HandlePadEvent(const SDL_Event& event);
void PostPadChanges();

} // namespace host
