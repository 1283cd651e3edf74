#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class CAnime;
class Loadable;

// What the look-ahead has asked the caches for. Each thing is held until the main script has passed the label of its
// last request, and counts once with the bytes that it will take.
//
// One thread asks, the main thread gives back. Files are read without the lock, so a frame never waits for that.
// Whatever cannot be read is left out.
class Preloads
{
public:
    Preloads();
    ~Preloads();

    void HoldPicture(int label, const std::string& name);
    // `choose` answers the patterns whose images are wanted; it may name any numbers.
    void HoldSprite(int label, const std::string& name, const std::function<std::vector<int>(const CAnime&)>& choose);
    // Sounds and movies that are asked for again while they are held stay until they are cleared.
    void HoldSound(int label, const std::string& name, bool isVoice);
    void HoldMovie(int label, const std::string& name);

    std::int64_t GetBytes() const { return m_bytes; }
    // Without what was asked for up to this label, and without lasting things as far as these are within bounds.
    std::int64_t GetBytesBehind(int label);

    // While it is set, whoever asks gets nothing, from the next file on: the main thread waits for the asking one, and
    // clears all this then. Main thread only.
    void SetGivingUp(bool isGivingUp) { m_isGivingUp = isGivingUp; }

    // Something that was asked for up to this label is still being read, or may be. It is the next of its loader.
    bool IsLoading(int label);

    // Main thread only, like the rest: sprites give their images back there. What remains this time goes with the next.
    void ReleaseBefore(int label);
    void Clear();
    // The sound cache forgets its sounds as well, and voices are loaded for this speed (10 = as recorded) from now on.
    void ClearSounds(int voiceSpeed);
    int GetVoiceSpeed() const { return m_voiceSpeed; }

private:
    class Held;
    using Holds = std::vector<std::shared_ptr<Held>>;

    // The things of one kind.
    struct Shelf
    {
        struct Request
        {
            int label;
            Holds holds;
        };

        std::map<std::string, std::weak_ptr<Held>> byName;
        std::deque<Request> requests; // oldest first
        Holds lasting;
    };

    std::shared_ptr<Held> Find(Shelf& shelf, const std::string& key);
    bool MakeLasting(Shelf& shelf, const std::string& key);
    std::shared_ptr<Held> Add(Shelf& shelf, const std::string& key, std::int64_t bytes, std::shared_ptr<void> handle,
                              std::shared_ptr<Loadable> load = nullptr);
    void Request(Shelf& shelf, int label, Holds holds);
    std::shared_ptr<Held> HoldImage(const std::shared_ptr<CAnime>& sprite, const std::string& key, int image);

    // For the main thread: false when the asking thread holds it, which may have lost the processor.
    bool TakeLock(std::unique_lock<std::recursive_mutex>& lock);

    std::recursive_mutex m_lock;
    std::atomic<std::int64_t> m_bytes = 0;
    std::atomic<bool> m_isGivingUp = false;
    int m_voiceSpeed = 10;
    Shelf m_pictures;
    Shelf m_sprites; // and their images
    Shelf m_sounds;
    Shelf m_movies;
};
