#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"
#include "sampledata/art/Paint.h"

#include <string>

namespace sampledata
{

// The pictures below, but for those that lie in Pictures/.
void WritePictures(const Sources& sources, Content& content);

// As a PNG file, with the small one beside it that save slots show. `whole` is what one sees when it lies over another.
Bytes MakePicture(const paint::Picture& picture, const paint::Picture& whole, const std::string& name,
                  Content& content);

// Backgrounds and pictures of the story, 1280 x 720 each.
paint::Picture PaintQuayDay();
paint::Picture PaintQuayEvening();
paint::Picture PaintQuayNight();
paint::Picture PaintLightReturns();
paint::Picture PaintForest();
paint::Picture PaintStoneRing();
paint::Picture PaintWholeRing(); // with the seventh stone in its place
paint::Picture PaintRingWay();   // into the ring, with the white stones in it
paint::Picture PaintOpenWay();   // with the white stones beside it
paint::Picture PaintStoneFaces();
paint::Picture PaintOpenEyes(); // lies over the stone faces
paint::Picture PaintInn();
paint::Picture PaintInnNight();
paint::Picture PaintMarket();
paint::Picture PaintMarketNight();
paint::Picture PaintLighthouse();
paint::Picture PaintDarkLight();
paint::Picture PaintLighthouseNight();
paint::Picture PaintLighthouseStairs();
paint::Picture PaintSleepingLamp(); // at the top of the stairs
paint::Picture PaintWakingLamp();
paint::Picture PaintCave();
paint::Picture PaintQuaySide(); // the evening behind the seven friends, with the light back

// Backgrounds that the camera moves along.
paint::Picture PaintCoast(); // 2400 wide

} // namespace sampledata
