/*
 * Keeps what was loaded ahead alive until the main script has passed it. The Hold operations look
 * for an entry by its lower-case name, load and add it when there is none, and file it in a
 * request under a label. The names refer to entries weakly, so an entry lives through its
 * requests, or through the lasting list when a sound or movie is asked for again. ReleaseBefore
 * drops requests as the main script advances, and the byte total follows by itself. m_lock guards
 * the shelves between the asking thread and the main thread.
 */
#include "engine/script/Preloads.h"

#include "base/Sjis.h"
#include "engine/graphics/Bitmap.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/sound/WaveData.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"

#include <algorithm>
#include <set>
#include <utility>

namespace
{

constexpr int kNormalSpeed = 10;
// As much of the lasting entries as GetBytesBehind leaves out of its result.
constexpr std::int64_t kMostLasting = 16 << 20; // bytes

// 0 when its header cannot be read.
std::int64_t MeasurePicture(const std::string& name)
{
    int width = 0;
    int height = 0;
    // Four bytes for each pixel, widened before multiplying so that large sizes do not overflow:
    // 1280 x 720 gives 3686400.
    return !name.empty() && CBitmap().Load(g_contentPack.get(), name, width, height) ? std::int64_t{width} * height * 4
                                                                                     : 0;
}

// One use of a sprite's image.
struct ImageUse
{
    // Takes over the use that LoadSurface has counted. A copy would release it twice, and the
    // sprite has to live until it is released.
    ImageUse(std::shared_ptr<CAnime> sprite, int image) : sprite(std::move(sprite)), image(image) {}
    ImageUse(const ImageUse&) = delete;
    ~ImageUse() { sprite->ReleaseSurface(image); }

    const std::shared_ptr<CAnime> sprite;
    const int image;
};

} // namespace

// Counted for as long as it lives. The asking thread puts every one that it touches into a request, so the last
// reference always ends on the main thread.
class Preloads::Held
{
public:
    Held(std::atomic<std::int64_t>& total, std::int64_t bytes, std::shared_ptr<void> handle,
         std::shared_ptr<Loadable> load)
        : m_total(total), m_bytes(bytes), m_handle(std::move(handle)), m_load(std::move(load))
    {
        m_total += m_bytes;
    }
    Held(const Held&) = delete;
    ~Held() { m_total -= m_bytes; }

    const std::shared_ptr<void>& GetHandle() const { return m_handle; }
    std::int64_t GetBytes() const { return m_bytes; }

    bool IsLoading() const
    {
        // A failed load counts as finished, or the main script would wait for it in vain.
        if (!m_load || m_load->IsLoaded() || m_load->HasLoadFailed())
            return false;
        m_load->PrioritizeLoad();
        return true;
    }

private:
    std::atomic<std::int64_t>& m_total;
    const std::int64_t m_bytes;
    const std::shared_ptr<void> m_handle;
    const std::shared_ptr<Loadable> m_load; // null when it was read at once
};

Preloads::Preloads() = default;
Preloads::~Preloads() = default;

std::shared_ptr<Preloads::Held> Preloads::Find(Shelf& shelf, const std::string& key)
{
    // The lock is recursive, since MakeLasting calls this while holding it. A name whose entry has
    // died gives null, and Add then overwrites it.
    const std::lock_guard guard(m_lock);
    const auto found = shelf.byName.find(key);
    return found != shelf.byName.end() ? found->second.lock() : nullptr;
}

// False when it is not held.
bool Preloads::MakeLasting(Shelf& shelf, const std::string& key)
{
    const std::lock_guard guard(m_lock);
    std::shared_ptr<Held> held = Find(shelf, key);
    if (!held)
        return false;
    // ReleaseBefore leaves this list alone, so the entry stays until its shelf is emptied.
    // Repeated asking adds it again, which GetBytesBehind counts once.
    shelf.lasting.push_back(std::move(held));
    return true;
}

// Null without a handle.
std::shared_ptr<Preloads::Held> Preloads::Add(Shelf& shelf, const std::string& key, std::int64_t bytes,
                                              std::shared_ptr<void> handle, std::shared_ptr<Loadable> load)
{
    if (!handle)
        return nullptr;
    const std::lock_guard guard(m_lock);
    auto held = std::make_shared<Held>(m_bytes, bytes, std::move(handle), std::move(load));
    shelf.byName[key] = held;
    return held;
}

void Preloads::Request(Shelf& shelf, int label, Holds holds)
{
    const std::lock_guard guard(m_lock);
    shelf.requests.push_back({label, std::move(holds)});
}

void Preloads::HoldPicture(int label, const std::string& name)
{
    if (m_isGivingUp)
        return;
    const std::string key = sjis::ToLower(name);
    Holds holds{Find(m_pictures, key)};
    if (!holds[0])
    {
        const std::int64_t bytes = MeasurePicture(name);
        if (bytes <= 0)
            return;
        // This reference ends with the block, before the request is filed. Otherwise the main
        // thread could drop the request first and leave the last one to this thread. If nothing
        // was loaded, the request holds a null, which the readers skip.
        const std::shared_ptr<CSurface> picture = LoadSurfaceByName(name, SurfaceType::Texture, true);
        holds[0] = Add(m_pictures, key, bytes, picture, picture);
    }
    Request(m_pictures, label, std::move(holds));
}

std::shared_ptr<Preloads::Held> Preloads::HoldImage(const std::shared_ptr<CAnime>& sprite, const std::string& key,
                                                    int image)
{
    if (std::shared_ptr<Held> held = Find(m_sprites, key))
        return held;
    if (m_isGivingUp)
        return nullptr;
    const std::int64_t bytes = MeasurePicture(sprite->GetSurfaceName(image));
    // The size is tested first, so that no use is counted which no ImageUse would give back.
    if (bytes <= 0 || !sprite->LoadSurface(image, false, true))
        return nullptr;
    return Add(m_sprites, key, bytes, std::make_shared<ImageUse>(sprite, image), sprite->FindSurface(image));
}

void Preloads::HoldSprite(int label, const std::string& name,
                          const std::function<std::vector<int>(const CAnime&)>& choose)
{
    if (m_isGivingUp)
        return;
    const std::string key = sjis::ToLower(name);
    Holds holds{Find(m_sprites, key)};
    // The sprite itself counts 0 bytes; its images carry the size.
    if (!holds[0])
        holds[0] = Add(m_sprites, key, 0, LoadAnimeShared(name));
    if (!holds[0])
        return;
    {
        // The block ends this reference before Request, for the same reason as in HoldPicture.
        const auto sprite = std::static_pointer_cast<CAnime>(holds[0]->GetHandle());
        std::set<int> images;
        for (const int pattern : choose(*sprite))
            for (const ANIMECHIP& chip : sprite->Pattern(pattern).m_chips)
                images.insert(chip.m_nSurface);
        // Images share the shelf with the sprites, and the line break keeps their keys apart. With
        // the number in the key, requests for different patterns share an image.
        for (const int image : images)
            holds.push_back(HoldImage(sprite, key + '\n' + std::to_string(image), image));
    }
    Request(m_sprites, label, std::move(holds));
}

void Preloads::HoldSound(int label, const std::string& name, bool isVoice)
{
    // The key has one extension whichever file is found below, so a name asked for with another
    // extension meets the same entry.
    const std::string key = sjis::ToLower(ReplaceExtension(name, "ogg"));
    if (MakeLasting(m_sounds, key))
        return;
    // The first file with a size is taken, and the others are not tried.
    for (const std::string& file : GetSoundFiles(name))
    {
        if (m_isGivingUp)
            return;
        if (const std::int64_t bytes = CWave::GetDecodedSize(g_contentPack.get(), file))
        {
            const std::lock_guard guard(m_lock); // the speed holds until the sound is in the cache
            // Declared after the guard, so it ends before the lock is released and cannot be the
            // last reference here.
            const std::shared_ptr<CWave> sound = LoadWaveShared(file, isVoice ? m_voiceSpeed : kNormalSpeed, true);
            Holds holds{Add(m_sounds, key, bytes, sound, sound ? sound->GetData() : nullptr)};
            Request(m_sounds, label, std::move(holds));
            return;
        }
    }
}

void Preloads::HoldMovie(int label, const std::string& name)
{
    const std::string key = sjis::ToLower(name);
    if (m_isGivingUp || MakeLasting(m_movies, key))
        return;
    std::shared_ptr<CVostrelMovie> movie = CreateVostrelMovie(name);
    if (!movie)
        return;
    // Decoding runs without the lock and asks again and again whether to give up. What it has
    // decoded by then is still kept and counted.
    const auto bytes = static_cast<std::int64_t>(movie->DecodeAhead([this] { return m_isGivingUp.load(); }));
    Holds holds{Add(m_movies, key, bytes, g_movieManager->KeepReady(name, std::move(movie)))};
    Request(m_movies, label, std::move(holds));
}

std::int64_t Preloads::GetBytesBehind(int label)
{
    const std::lock_guard guard(m_lock);
    // Several requests can share an entry, and a lasting one can be in requests too; the set lets
    // each count once.
    std::set<const Held*> counted;
    const auto count = [&counted](const Holds& holds) {
        std::int64_t bytes = 0;
        for (const std::shared_ptr<Held>& held : holds)
            if (held && counted.insert(held.get()).second)
                bytes += held->GetBytes();
        return bytes;
    };
    std::int64_t lasting = 0;
    std::int64_t before = 0;
    for (const Shelf* const shelf : {&m_pictures, &m_sprites, &m_sounds, &m_movies})
    {
        lasting += count(shelf->lasting);
        // Later labels must not reach `count`, which would mark their entries as counted and hide
        // them from an earlier label's request.
        for (const Shelf::Request& request : shelf->requests)
            before += request.label <= label ? count(request.holds) : 0;
    }
    // With 40 MiB held, 10 for labels up to this one and 20 lasting, 40 - 10 - 16 leaves 14.
    // Lasting entries above the limit thus use up the budget.
    return m_bytes - before - std::min(lasting, kMostLasting);
}

bool Preloads::TakeLock(std::unique_lock<std::recursive_mutex>& lock)
{
    // When loads run beside the game, this tries once and does not wait. Ownership is asked first
    // because try_lock throws on a lock already owned.
    lock = std::unique_lock(m_lock, std::defer_lock);
    if (!g_loadsBesideGame)
        lock.lock();
    return lock.owns_lock() || lock.try_lock();
}

bool Preloads::IsLoading(int label)
{
    std::unique_lock<std::recursive_mutex> lock;
    // A busy lock counts as still loading, so the caller asks again.
    if (!TakeLock(lock))
        return true;
    // Movies are left out: HoldMovie decodes them itself and gives Add no load to wait for.
    for (const Shelf* const shelf : {&m_pictures, &m_sprites, &m_sounds})
        for (const Shelf::Request& request : shelf->requests)
            if (request.label <= label &&
                std::ranges::any_of(request.holds, [](const auto& held) { return held && held->IsLoading(); }))
                return true;
    return false;
}

void Preloads::ReleaseBefore(int label)
{
    std::unique_lock<std::recursive_mutex> lock;
    if (!TakeLock(lock))
        return;
    // Requests stand in the order of asking, and the loop stops at the first that is not below
    // `label`. For 5, the labels 3, 4, 4, 7 leave 7; a 4 filed behind the 7 would stay until that
    // goes. A release missed for a busy lock is made up by the next one.
    for (Shelf* const shelf : {&m_pictures, &m_sprites, &m_sounds, &m_movies})
        while (!shelf->requests.empty() && shelf->requests.front().label < label)
            shelf->requests.pop_front();
}

void Preloads::Clear()
{
    const std::lock_guard guard(m_lock);
    // The total is not reset here, as each entry takes off its own bytes when it dies.
    for (Shelf* const shelf : {&m_pictures, &m_sprites, &m_sounds, &m_movies})
        *shelf = {};
}

void Preloads::ClearSounds(int voiceSpeed)
{
    // HoldSound loads and files under this lock, so a sound is either there already and dropped
    // here, or loaded at the new speed.
    const std::lock_guard guard(m_lock);
    m_voiceSpeed = voiceSpeed;
    m_sounds = {};
    g_waveManager->ReleaseAll();
}
