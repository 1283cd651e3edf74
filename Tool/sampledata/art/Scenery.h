#pragma once

#include "sampledata/art/Paint.h"

// What several pictures of the sample game show: sky, water, houses, boats, trees, lamps.
namespace sampledata
{

constexpr float kSceneWidth = 1280;
constexpr float kSceneHeight = 720;

// The light of a time of day, which colours everything outdoors.
struct Daylight
{
    paint::Gradient sky; // from the top down to the horizon
    paint::Color cloudShade;
    paint::Color cloudLight;
    float clouds = 1; // how much they cover
    float stars = 0;
    PointF sun;        // or moon: where the sky is brightest
    paint::Color glow; // of the sky around it
    float glowStrength = 0;
    paint::Color ambient; // colours are multiplied by it
    paint::Color shadow;  // what lies in shade comes near this
    paint::Color side;    // what faces the sun comes near this
    paint::Color air;     // what is far away comes near this
    paint::Color deepFar; // water, towards the horizon
    paint::Color deepNear;
    float lamps = 0; // share of the windows that are lit, and how bright lamps burn

    // A colour in this light; `shade` 1 is open to the sky, 0 in the dark.
    paint::Color Tone(const paint::Color& color, float shade = 1, float haze = 0) const;
};

extern const Daylight kDay;
extern const Daylight kEvening;
extern const Daylight kDusk; // the sun has just gone
extern const Daylight kNight;

// Turns a picture that was painted by day into one by moonlight: what is bright keeps some of its light.
void FallNight(paint::Picture& picture);

// The sky down to the horizon, at night with a moon.
void PaintSky(paint::Picture& picture, const Daylight& light, float horizon);
paint::Color SkyAt(const Daylight& light, float horizon, float x, float y);

// Water that mirrors what `picture` shows above the shore. `shoreAt` gives the waterline of each column.
void PaintWater(paint::Picture& picture, const paint::Path& area, const Daylight& light, float horizon,
                const std::function<float(float x)>& shoreAt);

// A house front with its windows; `haze` 0 is near, 1 far. The sun is to the right of it.
void PaintHouse(paint::Picture& picture, const RectF& front, float haze, const Daylight& light, paint::Dice& dice);

// `foot` is the middle of its waterline.
void PaintBoat(paint::Picture& picture, PointF foot, float length, const Daylight& light);

// The lighthouse, up to the tip of its roof. The sun is to the left of it.
void PaintTower(paint::Picture& picture, PointF foot, float height, const Daylight& light, bool isLit);

// A lamp on a bent post.
void PaintLamp(paint::Picture& picture, PointF foot, float height, const Daylight& light);

void PaintGull(paint::Picture& picture, PointF place, float span, const paint::Color& color);

// A round leafy tree.
void PaintTree(paint::Picture& picture, PointF foot, float height, const paint::Color& dark, const paint::Color& bright,
               paint::Dice& dice);

// A fir tree down to the ground. Its boughs are bright where they catch the light.
void PaintFir(paint::Picture& picture, PointF foot, float height, const paint::Color& dark, const paint::Color& bright,
              paint::Dice& dice);

// The stones of the forest have faces that nobody carved. Asleep they are quiet; awake their eyes glow.
enum class Face
{
    None,
    Asleep,
    Awake,
};
void PaintStone(paint::Picture& picture, PointF foot, float height, Face face, const Daylight& light,
                paint::Dice& dice);

// Blades that bend away from a common foot.
void PaintGrass(paint::Picture& picture, PointF foot, float height, const paint::Color& dark,
                const paint::Color& bright, paint::Dice& dice);

// A cluster of the glowing stones.
void PaintCrystals(paint::Picture& picture, PointF foot, float size, paint::Dice& dice);

} // namespace sampledata
