#pragma once

#include "scenes/Page.h"
#include "ui/ObjectPointer.h"

#include <memory>
#include <string>

class CSurface;

// The object manager with two places of the sample game and somebody who walks there, for the pages about
// what happens to the whole screen.
namespace scenes
{

class Stage
{
public:
    Stage();
    ~Stage();

    enum class Place
    {
        Quay,
        Forest,
    };
    void Show(Place place);

    // A line of text over everything.
    void SetCaption(const std::string& text);

    // One frame of the game.
    void Update();
    void Draw(Canvas& canvas);

private:
    std::shared_ptr<CSurface> m_screen;
    CObjectPointer m_place;
    std::string m_caption;
};

} // namespace scenes
