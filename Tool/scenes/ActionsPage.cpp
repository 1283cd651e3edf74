/*
 * Shows five lanterns, a banner, a title and a spark that move by numbered commands, over and
 * over. The constructor draws the lantern, makes a font, writes both into archives and opens them,
 * so that the objects can find them by name. Begin makes the objects and gives them their orders;
 * Order notes a command in the actor's record before starting it on the object. Rebuild depends on
 * those records to bring new objects to the state of the old ones.
 */
#include "adv/scene/action/ActionObject.h"
#include "adv/scene/action/ActionRecord.h"
#include "base/Sjis.h"
#include "engine/graphics/GFontManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "host/Text.h"
#include "sampledata/art/Font.h"
#include "sampledata/art/Paint.h"
#include "sampledata/formats/PictureFile.h"
#include "scenes/Stage.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"

#include <filesystem>
#include <map>
#include <vector>

namespace
{

// Also decides which characters the font gets, so a changed title brings its own letters along.
const std::string kTitle = "つきみ灯台の夕べ";
constexpr int kLanterns = 5;
constexpr int kLoop = 660; // frames

// Both marks are added to the first value of an order. The values used with them stay below
// 0x10000, so the two parts do not mix: kFastFirst + 80 is 0x20050.
constexpr int kSlowFirst = 0x10000;
constexpr int kFastFirst = 0x20000;

// A paper lantern with a soft light around it.
sampledata::Bytes DrawLantern()
{
    using namespace paint;
    constexpr int width = 120;
    constexpr int height = 150;
    Picture picture(width, height);
    // The glow is painted first, so that the body covers its middle.
    picture.Glow({60, 78}, 60, Hex(0xFFB050, 0.8f));
    const Path body = Path::Blob({{60, 34}, {92, 52}, {96, 84}, {80, 114}, {60, 120}, {40, 114}, {24, 84}, {28, 52}});
    picture.Fill(body, Radial({60, 88}, 62, {Hex(0xFFF6D8), Hex(0xFFC870), Hex(0xD87038)}));
    for (int rib = 0; rib < 6; ++rib)
    {
        // Six ribs at 48, 61, 74, 87, 100 and 113. Each bends down by 3 in the middle and up by 4
        // at its ends, which reach slightly past the body's widest points at 24 and 96.
        const float y = 48 + 13.0f * rib;
        const auto curve = Curve({{22, y - 4}, {60, y + 3}, {98, y - 4}});
        picture.Fill(Path::Stroke(curve, {1.2f}), Hex(0x8A3A20, 0.45f), 0, Blend::Inside);
    }
    // The rims cover 31 to 39 and 115 to 123, and so hide the top and bottom tips of the body at
    // 34 and 120.
    for (const float y : {31.0f, 115.0f})
        picture.Fill(Path::Rectangle({44, y, 76, y + 8}, 2), Hex(0x402028));
    // Kept in a variable because the picture given to ToPng holds just a pointer to the pixels.
    const std::vector<std::uint32_t> pixels = picture.Pixels();
    return sampledata::ToPng({pixels.data(), width, height, width}, sampledata::PngKind::ColorAlpha);
}

// Pictures, a text, an animation and a colour field that are moved as scripts move them: by commands that take down
// what they change and queue it. Space skips, Return makes everything anew from the records.
class ActionsPage final : public scenes::Page
{
public:
    ActionsPage()
    {
        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "emberquill-actions";
        std::vector<unsigned> characters;
        // Steps by the length of each character, since one may take more than a single byte.
        for (std::size_t at = 0; at < kTitle.size(); at += sjis::CharLength(kTitle, at))
            characters.push_back(sjis::CharCode(kTitle, at));
        sampledata::Content content;
        content.Add(sampledata::archive::kPicture, "Lantern.png", DrawLantern());
        content.Add(sampledata::archive::kFont, "Title.fnt", sampledata::MakeFont("VL ゴシック", 56, 700, characters));
        // The archives must be on disk before they are opened below. g_contentPack itself has to
        // exist by now.
        content.Write(folder);
        for (const char* archive : {"Picture.pac", "Font.pac"})
            g_contentPack->Open(host::FromUtf8((folder / archive).string()));
        g_gfontManager = std::make_unique<CGFontManager>();
    }
    // Objects go first, while the font manager and the stage still exist. The skip level is global
    // and would otherwise stay on after the page is closed with Space held.
    ~ActionsPage() override
    {
        g_objectManager->ReleaseAll();
        g_gfontManager.reset();
        g_nSkipLevel = SkipLevel::None;
    }

    void Update(const scenes::Input& input) override
    {
        // True at frames 0, 660, 1320 and so on. The very first update therefore makes the actors,
        // before Rebuild or the stage can need them.
        if (m_frame++ % kLoop == 0)
            Begin();
        if (input.IsPressed(host::key::Enter))
            Rebuild();
        g_nSkipLevel = input.IsDown(host::key::Space) ? SkipLevel::Forced : SkipLevel::None;
        m_stage.Update();
    }

    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    // The lanterns take 0 to 4, so Banner is 5, Title 6, Spark 7 and Count 8. The numbers serve as
    // keys of m_actors and as offsets for the object numbers in Make.
    enum Number
    {
        Lantern,
        Banner = Lantern + kLanterns,
        Title,
        Spark,
        Count,
    };

    // The record is kept beside the object, not in it, so that it outlives the object when Rebuild
    // replaces it.
    struct Actor
    {
        CObjectPointer object;
        CMapData record;
    };

    static std::unique_ptr<CActionObject> Make(int number)
    {
        const auto make = [number](const ActionSource& source, int x, int y) {
            return std::make_unique<CActionObject>(nullptr, 170000 + number, source, x, y, 0);
        };
        switch (number)
        {
        case Banner:
            return make(ColorField{720, 110, 0x101830}, 280, 70);
        case Title:
            return make(FontText("Title.fnt", kTitle, 0xFFF4D8), 416, 96);
        case Spark:
            return make(SpriteAnime("SystemEffect.spm", 1), 700, 440);
        // All lanterns start at (0, 0); Begin orders each to its own place.
        default:
            return make(PictureFile{"Lantern.png"}, 0, 0);
        }
    }

    void Add(int number) { m_actors[number].object.Set(RegisterObject(Make(number))); }

    // The cast holds because Add puts nothing but a CActionObject into an actor. Add must have run
    // for the number first.
    CActionObject& Get(int number) { return static_cast<CActionObject&>(*m_actors[number].object); }

    // The record is written first, as its result is what StartAction is given.
    void Order(int number, int command, std::vector<int> values, bool isQueued = true)
    {
        StartAction(Get(number), RecordAction(m_actors[number].record, command, values), isQueued);
    }

    // On the first call the actors are still empty, hence the check before the release. The record
    // is cleared as well, or Rebuild would apply the orders of earlier rounds too.
    void Begin()
    {
        for (int number = 0; number < Count; ++number)
        {
            if (m_actors[number].object)
                m_actors[number].object->Release();
            m_actors[number].record.Clear();
            Add(number);
        }

        Order(Banner, 324, {0, 3, 0});
        // The last four values match corners of the field in Make: it lies from (280, 70) to
        // (1000, 180). This order narrows it to a strip one wide at its middle, 640, and the one
        // two lines below opens it to full width.
        Order(Banner, 326, {0, 640, 70, 641, 180});
        Order(Banner, 324, {40, 3, 60});
        Order(Banner, 326, {kFastFirst + 80, 280, 70, 1000, 180});

        // Out of the blur, through the water, once around.
        Order(Title, 324, {0, 3, 0});
        Order(Title, 322, {0, 1, 12, 14, 7});
        Order(Title, 324, {100, 3, 100});
        Order(Title, 322, {200, 1, 12, 0, 7});
        Get(Title).QueueWait();
        Order(Title, 316, {60, 7, 150, 12});
        Get(Title).QueueWaitRaster();
        Order(Title, 316, {100, 0, 150, 12});
        Get(Title).QueueWaitRaster();
        Order(Title, 312, {kFastFirst + 150, 360, 0});

        Order(Spark, 324, {0, 4, 100});
        Order(Spark, 323, {0, 8, 0, 60, 4, 70, 50, 50});
        // Each turn ends at (700, 440), where Make puts the spark, so the turns join without a
        // jump.
        for (int turn = 0; turn < 3; ++turn)
            for (const Point place : {Point{980, 470}, Point{700, 620}, Point{420, 520}, Point{700, 440}})
                Order(Spark, 303, {kFastFirst + 90, place.x, place.y});

        for (int i = 0; i < kLanterns; ++i)
        {
            const int number = Lantern + i;
            // The lanterns stand at 130, 355, 580, 805 and 1030. The first values below grow with
            // i, 60, 100, 140 and so on for the third order, so they do not all move alike.
            const int x = 130 + 225 * i;
            Order(number, 324, {0, 3, 0});
            Order(number, 303, {0, x, 560});
            Order(number, 307, {0, 70, 70});
            Order(number, 324, {60 + 40 * i, 3, 100});
            Order(number, 303, {kFastFirst + 240 + 30 * i, x, 250 + 40 * (i % 2)});
            Order(number, 307, {240, 100, 100});
            Order(number, 311, {300 + 20 * i, -8, 8});
            Get(number).QueueWait();
            Order(number, 325, {60, 40, 100});
            Order(number, 303, {kSlowFirst + 400, x + 60, -160});
        }
    }

    // As a load does it.
    void Rebuild()
    {
        // The records are only read here, not cleared, so this can be done again at any time
        // within a round.
        for (int number = 0; number < Count; ++number)
        {
            Get(number).Release();
            Add(number);
            ApplyRecord(Get(number), m_actors[number].record);
        }
    }

    // Declared before the actors, so it is made before them and destroyed after them.
    scenes::Stage m_stage;
    std::map<int, Actor> m_actors;
    int m_frame = 0;
};

const scenes::PageEntry<ActionsPage> entry("actions", "絵と文字の動き");

} // namespace
