/*
 * Paints one group picture and offers it to the content, unless the user's own pictures already
 * have an entry of that name. The background is painted first; the figures are gathered on a
 * transparent layer of their own, from back to front. That layer is tinted as a whole and then
 * laid over the background.
 */
#include "sampledata/art/Friends.h"

#include "sampledata/art/OwnPictures.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Portrait.h"

// The seven friends on the quay wall, with the evening behind them.

namespace sampledata
{
namespace
{

paint::Picture PaintSevenFriends(const SpriteReader& read)
{
    using namespace paint;
    struct Friend
    {
        const char* name;
        PointF foot;
        float scale;
        PortraitLook look;
        bool looksLeft = false;
    };
    // Those behind come first.
    static const Friend friends[] = {
        {"Rinoha", {846, 724}, 0.82f, {"laugh"}, true}, {"Miruse", {446, 728}, 0.84f, {"smile"}},
        {"Uro", {140, 724}, 0.8f, {"normal"}},          {"Tavina", {1130, 726}, 0.8f, {"laugh"}, true},
        {"Kaseri", {290, 804}, 0.82f, {"smile", 0, 2}}, {"Yomeli", {984, 808}, 0.82f, {"normal"}, true},
        {"Soriha", {640, 806}, 0.86f, {"smile"}},
    };
    // The figures get their own layer so that the tint below can tell them from the wall behind
    // them.
    Picture picture = PaintQuaySide();
    Picture figures(picture.Width(), picture.Height());
    for (const Friend& one : friends)
    {
        Picture figure(picture.Width(), picture.Height());
        const float last = static_cast<float>(picture.Width());
        // A figure that looks left is painted at the mirrored place and turned over below. In a
        // picture 1280 wide, a foot at 846 is painted at 434 and comes back to 846.
        Portrait(read, one.name)
            .Paint(figure, {one.looksLeft ? last - one.foot.x : one.foot.x, one.foot.y}, one.scale, one.look);
        figures.Fill([&](float x, float y) {
            // Brushes are asked at pixel centres, so mirroring stays within the picture: at a
            // width of 1280, column 0 asks for 1279.5 and reads column 1279.
            return figure.At(static_cast<int>(one.looksLeft ? last - x : x), static_cast<int>(y));
        });
    }
    // Blend::Inside colours by the alpha that is there, so the evening light falls on the figures
    // and leaves the empty part of the layer empty.
    figures.Fill(Vertical(200, 720, {Hex(0xFFB070, 0.14f), Hex(0x502850, 0.24f)}), Blend::Inside);
    picture.Draw(figures);
    return picture;
}

} // namespace

void WriteFriends(const Sources& sources, Content& content)
{
    const std::string name = "CgSevenFriends.png";
    if (ListOwnPictures(sources).contains(name))
        return;
    // The name is copied, but sources and content are held by reference and must still exist when
    // the work runs.
    content.AddLater(archive::kPicture, name, [=, &sources, &content] {
        const paint::Picture picture =
            PaintSevenFriends([&](const std::string& source) { return sources.Read(source); });
        return MakePicture(picture, picture, name, content);
    });
}

} // namespace sampledata
