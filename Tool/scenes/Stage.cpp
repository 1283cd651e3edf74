/*
 * Writes sample pictures, sprites and rules to a scratch folder, opens two of the archives as the
 * content pack and builds the global managers on top, so that real engine objects can run on a
 * page. A place is one full-screen object that Show swaps for another, while a walker stays
 * registered throughout. Each frame is an Update followed by a Draw, which renders the objects
 * into m_screen and copies that to the canvas. The managers are globals that the destructor
 * empties, so two Stages must not live at once.
 */
#include "scenes/Stage.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "host/Text.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Rules.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/Sprite.h"
#include "scenes/Surfaces.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"

#include <filesystem>

namespace scenes
{

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

class CPlacePicture : public CObject
{
public:
    explicit CPlacePicture(const std::string& name)
    {
        m_nLayer = Layer::Scene;
        m_nPriority = 50137;
        m_surface = LoadSurfaceByName(name, SurfaceType::Texture);
    }

    void Draw(CSurface& target, int x, int y) override { m_surface->BltAll(target, x, y); }
    // True only at the origin: the picture is exactly as large as the screen, so a shift would
    // leave a strip bare.
    bool CoversScreen(Point origin) const override { return origin == Point{}; }
};

class CStroller : public CObject
{
public:
    CStroller()
    {
        m_nLayer = Layer::Scene;
        m_nPriority = 60138;
        m_anime = LoadAnimeShared("Walker.spm");
    }

    void Update() override
    {
        m_nPattern = m_anime->GetPattern(m_nAnimeTime, 0, 1, 0, true);
        // Stays below 1480 and then starts over. Draw takes 100 off, so the walker enters at x =
        // -100 and leaves beyond 1280, and the jump back happens with its position outside the
        // screen.
        m_nX = (m_nX + 2) % (kWidth + 200);
    }

    void Draw(CSurface& target, int x, int y) override
    {
        std::uint32_t flags = 0;
        const int frame = m_anime->GetFrameIndex(0, m_nAnimeTime);
        const int pattern = m_anime->GetPatternByAngle(flags, 90, 0, frame);
        m_anime->DrawScaled(target, pattern, m_nX - 100 + x, 660 + y, 512, 512, flags);
    }
};

void WriteContent(const std::filesystem::path& folder)
{
    using namespace sampledata;
    const Sources sources("Sample");
    Content content;
    WriteSprites(sources, content);
    WriteRules(sources, content);
    const auto add = [&](const char* name, paint::Picture (*paint)()) {
        // Painting is put off, so the function pointer is captured by value: the parameter of add
        // is gone once add returns.
        content.AddLater(archive::kPicture, name, [paint] {
            const std::vector<std::uint32_t> pixels = paint().Pixels();
            return ToPng({pixels.data(), kWidth, kHeight, kWidth}, PngKind::Color);
        });
    };
    add("Quay.png", PaintQuayEvening);
    add("Forest.png", PaintForest);
    content.Write(folder);
}

} // namespace

Stage::Stage() : m_screen(NewSurface(kWidth, kHeight))
{
    const std::filesystem::path folder = GetScratchFolder("stage");
    WriteContent(folder);
    g_contentPack = std::make_unique<CPack>();
    for (const char* archive : {"Picture.pac", "Sprite.pac"})
        g_contentPack->Open(host::FromUtf8((folder / archive).string()));
    g_nBaseScreenWidth = kWidth;
    g_nBaseScreenHeight = kHeight;
    g_surfaceManager = NewSurfaceManager(64 << 20);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
    g_objectManager = std::make_unique<CObjectManager>();
    g_fillDraw = {};
    g_settings = DefaultSettings();
    // Comes before the screen effects, which are loaded from this map in the next step.
    ResetStateMap();
    GetScreenEffects().LoadFromStateMap(false);
    // Not flushed here: the flush inside Show takes in the walker together with the first place.
    RegisterObject(std::make_unique<CStroller>());
    Show(Place::Quay);
}

Stage::~Stage()
{
    // Reverse order of creation: the anime manager was built on the surface manager, so it goes
    // before it.
    g_objectManager.reset();
    g_animeManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
}

void Stage::Show(Place place)
{
    if (m_place)
        m_place->Release();
    m_place.Set(RegisterObject(std::make_unique<CPlacePicture>(place == Place::Quay ? "Quay.png" : "Forest.png")));
    // Takes in the new picture and drops the released one at once, so the next Draw shows the
    // change without an Update in between.
    g_objectManager->FlushNewObjects();
    g_objectManager->FlushDeadObjects();
}

void Stage::SetCaption(const std::string& text)
{
    m_caption = text;
}

void Stage::Update()
{
    GetScreenEffects().Step();
    g_objectManager->Update(0);
    g_objectManager->FlushNewObjects();
    g_objectManager->FlushDeadObjects();
}

void Stage::Draw(Canvas& canvas)
{
    g_objectManager->DrawScreen(*m_screen);
    scenes::Show(canvas, 0, 0, *m_screen);
    if (m_caption.empty())
        return;
    // Drawn on the canvas after the copy, so the caption never becomes part of m_screen and no
    // screen effect touches it.
    canvas.Fill({0, 672, kWidth, 720}, 0xA0101828);
    canvas.Text(24, 684, m_caption, 0xFFFFFFFF, 24);
}

} // namespace scenes
