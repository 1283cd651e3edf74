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
    };
    // Those behind come first.
    static const Friend friends[] = {
        {"Uro", {150, 726}, 0.78f, {"normal"}},   {"Miruse", {470, 730}, 0.82f, {"smile"}},
        {"Tavina", {820, 728}, 0.8f, {"smile"}},  {"Yomeli", {1140, 724}, 0.79f, {"normal"}},
        {"Kaseri", {310, 800}, 0.8f, {"normal"}}, {"Rinoha", {980, 800}, 0.8f, {"smile", 0, 2}},
        {"Soriha", {640, 804}, 0.82f, {"smile"}},
    };
    Picture picture = PaintQuaySide();
    Picture figures(picture.Width(), picture.Height());
    for (const Friend& one : friends)
        Portrait(read, one.name).Paint(figures, one.foot, one.scale, one.look);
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
    content.AddLater(archive::kPicture, name, [=, &sources, &content] {
        const paint::Picture picture =
            PaintSevenFriends([&](const std::string& source) { return sources.Read(source); });
        return MakePicture(picture, picture, name, content);
    });
}

} // namespace sampledata
