/*
 * Paints the sample movies, packs each with its own codec and plays them as objects of a forest
 * stage. The constructor works in a fixed order: write the pack, open it, start the sound device,
 * create the movie manager, and only then add the objects that name the movies. Each Update steps
 * the stage and then mixes a frame of sound.
 */
#include "adv/scene/action/ActionObject.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/SoundDevice.h"
#include "host/Text.h"
#include "sampledata/art/Movies.h"
#include "scenes/Stage.h"
#include "ui/ObjectManager.h"

#include <filesystem>
#include <vector>

namespace
{

// Movies as parts of a scene, one for each codec: they have no edges, go on for ever, and are moved, turned and faded
// like any picture.
class MoviesPage final : public scenes::Page
{
public:
    MoviesPage()
    {
        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "emberquill-movies";
        sampledata::Content content;
        // Captures by copy, because the painting and packing are handed over as a function that
        // can run after this call has returned.
        const auto add = [&content](const char* name, QmvCodec codec, sampledata::Movie (*paint)()) {
            content.AddLater(sampledata::archive::kMovie, name, [=] { return ToQmv(paint(), codec); });
        };
        add("Fireflies.qmv", QmvCodec::Zlib, sampledata::PaintFirefliesMovie);
        add("Ripples.qmv", QmvCodec::Lz, sampledata::PaintRipplesMovie);
        add("Flame.qmv", QmvCodec::Snappy, sampledata::PaintFlameMovie);
        add("Stone.qmv", QmvCodec::PlaneAndJpeg, sampledata::PaintStoneMovie);
        // The same painting as Stone, so that the two differ only in their codec.
        add("Pair.qmv", QmvCodec::JpegPair, sampledata::PaintStoneMovie);
        content.Write(folder);
        g_contentPack->Open(host::FromUtf8((folder / "Movie.pac").string()));
        m_device.InitializeOnDemand();
        g_movieManager = std::make_unique<CVostrelMovieManager>(*g_surfaceManager);

        m_stage.Show(scenes::Stage::Place::Forest);
        Add("Fireflies.qmv", 60, 150)->Zoom(0, 0, 400, 400);
        Add("Ripples.qmv", 820, 560);
        Add("Flame.qmv", 180, 470);
        Add("Flame.qmv", 300, 480)->Zoom(0, 0, 180, 220);
        Add("Stone.qmv", 560, 330);
        CActionObject* const turning = Add("Pair.qmv", 900, 260);
        turning->TurnSpeed(0, 0, 0, 300);
        turning->Afterimage(0, 0, 12, 0, 50, DrawMode::Alpha, 120, 320, 320);
        m_stage.SetCaption("動画: zlib、LZ、snappy、JPEG");
    }
    ~MoviesPage() override
    {
        // The objects that play movies are released and flushed first, so that none is left when
        // the movie manager goes.
        g_objectManager->ReleaseAll();
        g_objectManager->FlushDeadObjects();
        g_movieManager.reset();
    }

    void Update(const scenes::Input&) override
    {
        m_stage.Update();
        // After the first call the size stays the same and the buffer is reused; the mixed sound
        // is read nowhere on this page.
        m_heard.resize(2 * 735); // of one frame: movies without sound keep their time by it, too
        g_soundMixer->Mix(m_heard);
    }

    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    // The object is handed to RegisterObject; the returned pointer is only for setting it up.
    static CActionObject* Add(const char* name, int x, int y)
    {
        return RegisterObject(std::make_unique<CActionObject>(nullptr, 170000, PictureFile{name}, x, y, 0));
    }

    scenes::Stage m_stage;
    CSoundDevice m_device;
    std::vector<float> m_heard;
};

const scenes::PageEntry<MoviesPage> entry("movies", "Movies inside a scene, one for each codec");

} // namespace
