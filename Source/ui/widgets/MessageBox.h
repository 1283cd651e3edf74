#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <string>

// A text in the middle of the screen that the player clicks away; "@n" breaks its lines. The script waits for it with
// WaitWord::MessageBox: whoever sees the player's input then closes it, once it is open.
class CMessageBox final : public CAnimeWindow
{
public:
    explicit CMessageBox(const std::string& text);

    void Update() override;
    void Close() override;

private:
    CObjectPointer m_text;
};

// The open one.
inline TObjectPointer<CMessageBox> g_messageBox;

// A line that tells the player what to choose, in a window of its own.
class CAnimeMessageBox final : public CAnimeWindow
{
public:
    CAnimeMessageBox(const std::string& text, int x, int y, int width, int height);
};
