#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

#include <optional>

// What holds the story's message in place of the message window, as the wait marks see it: a speech balloon.
class CMessageHolder : public CObject
{
public:
    // On the screen.
    virtual Point GetMarkPosition() const = 0;
    // Where a point of its text is seen.
    virtual Point ToScreen(Point position) const = 0;
    // It goes with its message, unless it is meant to stay.
    virtual void OnMessageEnded() = 0;
};

// The newest one, while the message stands in it.
inline TObjectPointer<CMessageHolder> g_messageHolder;
// Shows or hides all of them. Null in a program without balloons.
inline void (*g_showBalloons)(bool isShown) = nullptr;

// The marks beside the story's message: it waits for a click, its page is full, it was read before. A choice that
// nobody can answer waits for a click, too.
class CModeIcon final : public CObject
{
public:
    CModeIcon();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    void UpdateClickMark();
    void UpdatePageMark();
    void DrawClickMark(CSurface& target, int x, int y) const;
    void DrawReadMark(CSurface& target, int x, int y) const;
    void DrawPageMark(CSurface& target, int x, int y) const;

    SystemPicture m_clickMark;
    SystemPicture m_pageMark;
    SystemPicture m_readMark;
    int m_nClickAlpha = 0;
    int m_nPageAlpha = 0;
    int m_nPageStep;
    bool m_bRead = false;
    std::optional<Point> m_clickPlace; // where it needs no window; it fades out where it stood
};

inline CObjectPointer g_modeIcon;
