#pragma once

#include "state/SystemData.h"
#include "ui/FadingObject.h"
#include "ui/SystemPicture.h"

#include <span>

// The window behind the story's messages. It stays from message to message until the script closes it.
class CMessageWindow : public CFadingObject
{
public:
    // `kind`: 0, or 1 for scenes that want another look; the player decides whether they get it.
    explicit CMessageWindow(int kind);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Hide() override;

    int GetKind() const { return m_nKind; }

protected:
    using Looks = std::span<const SystemData::WindowLook, 2>; // by kind

    CMessageWindow(int kind, Looks looks, Point position, int priority);

    int GetFadeFrames() const override;
    bool HasAlternativeLook() const;

    int m_nKind;

private:
    void ChooseLook();

    Looks m_looks;
    SystemPicture m_base; // as opaque as the player wants it
    SystemPicture m_decoration;
};

// A line under the words of a message, for players who like ruled paper.
class CMessageLine final : public CFadingObject
{
public:
    CMessageLine(const CMessageWindow& window, int y);

    void Draw(CSurface& target, int x, int y) override;

private:
    int GetFadeFrames() const override;

    SystemPicture m_picture;
};
