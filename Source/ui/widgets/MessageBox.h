#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <string>

// A text in the middle of the screen that the player clicks away; "@n" breaks its lines. The script waits for it
// with WaitWord::MessageBox.
class CMessageBox final : public CAnimeWindow
{
public:
    explicit CMessageBox(const std::string& text);

    // Whoever sees an advance input closes it then.
    bool IsIdle() const { return IsOpen(); }
};

// The open one.
inline TObjectPointer<CMessageBox> g_messageBox;

// A line that tells the player what to choose, in a window of its own.
class CAnimeMessageBox final : public CAnimeWindow
{
public:
    CAnimeMessageBox(const std::string& text, int x, int y, int width, int height);
};
