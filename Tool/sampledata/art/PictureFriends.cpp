#include "sampledata/art/Pictures.h"
#include "sampledata/sprite/SpriteFigure.h"

// The seven friends on the quay wall, with the evening behind them.

namespace sampledata
{

paint::Picture PaintSevenFriends()
{
    using namespace paint;
    struct Friend
    {
        int character;
        float x;
        FigurePose pose;
    };
    // From the ends of the row to its middle, which stands in front.
    static constexpr Friend friends[] = {
        {34, 172, {.direction = 150, .size = 3.9f, .mood = Mood::Normal}},
        {30, 1108, {.direction = 210, .size = 4.1f, .mood = Mood::Normal}},
        {32, 326, {.direction = 158, .size = 4.2f, .mood = Mood::Smile}},
        {31, 954, {.direction = 202, .phase = 0.2f, .size = 4.2f, .mood = Mood::Smile, .jaw = 2}},
        {29, 482, {.direction = 168, .size = 4.5f, .mood = Mood::Normal, .jaw = 1}},
        {33, 798, {.direction = 192, .size = 4.0f, .mood = Mood::Normal, .jaw = 2}},
        {28, 640, {.direction = 172, .phase = 0.7f, .size = 4.3f, .mood = Mood::Smile, .jaw = 2}},
    };
    Picture picture = PaintQuaySide();
    Picture figures(picture.Width(), picture.Height());
    for (const Friend& girl : friends)
        PaintFigure(figures, {girl.x, 660}, girl.character, girl.pose);
    figures.Fill(Vertical(380, 680, {Hex(0xFFB070, 0.14f), Hex(0x502850, 0.24f)}), Blend::Inside);
    picture.Draw(figures);
    return picture;
}

} // namespace sampledata
