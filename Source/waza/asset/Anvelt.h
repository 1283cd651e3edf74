#pragma once

#include <array>
#include <vector>

class CAnime;
class CMekaGroup;
class CWazaToolFile;
class ToolFields;

namespace AssetKind
{
enum : unsigned
{
    Sprite = 1,
    Se = 2,
    Voice = 4,
    Motion = 8,
    AllButVoice = Sprite | Se | Motion,
    All = Sprite | Se | Voice | Motion,
};
inline constexpr int Count = 4; // kind i is the bit 1 << i
} // namespace AssetKind

// An asset set: what a fighter, a map or a move needs in memory before it can act. Pictures of sprites, sound
// effects, voices and motions, all by their numbers in the tables, which own and count them.
//
// A set is read from a file, or sized with InitWazaFlags() and filled by registration. Loads and releases are counted
// for each kind; the first and the last one reach the tables. Numbers outside the tables are ignored. The destructor
// releases nothing. One thread at a time.
class CAnvelt
{
public:
    static constexpr const char* kTag = "Source\\CAnvelt";

    CAnvelt() = default;
    explicit CAnvelt(CWazaToolFile& file) { LoadData(file); }
    CAnvelt(const CAnvelt& other) { Assign(other); }
    CAnvelt& operator=(const CAnvelt& other);

    // Forgets all that is registered and takes the sizes of the tables. The load counts stay, here and in Assign().
    void InitWazaFlags();
    void Assign(const CAnvelt& other);
    bool IsInitialized() const { return !m_lists[0].empty(); }

    // The move with all that its events need. A negative group is the owner's. Its move group stays loaded.
    void AddWaza(int group, int waza);
    // The pictures of one frame of an animation, in all its directions and layers; all pictures of the group when
    // `anime` or `pattern` is negative. Group -2 is none, another negative one the owner's. The group must be loaded,
    // unless the set reads its sprites itself.
    void AddSprite(int spriteGroup, int anime, int pattern);
    void AddSe(int seGroup, int seNo);
    void AddVoice(int voiceCharGroup, int voiceNo);
    void AddMotion(int motionGroup, int motionNo);
    // All lines of a category of the owner's voice table.
    void AddVoiceCategory(int category);

    // `kinds` are bits of AssetKind. Release answers the kinds that were not loaded.
    void Load(unsigned kinds = AssetKind::All);
    unsigned Release(unsigned kinds = AssetKind::All);

    void LoadSprite() { Load(AssetKind::Sprite); }
    void LoadSe() { Load(AssetKind::Se); }
    void LoadVoice() { Load(AssetKind::Voice); }
    void LoadMotion() { Load(AssetKind::Motion); }
    bool ReleaseSprite() { return ReleaseKind(0); }
    bool ReleaseSe() { return ReleaseKind(1); }
    bool ReleaseVoice() { return ReleaseKind(2); }
    bool ReleaseMotion() { return ReleaseKind(3); }

    // For pictures that are still read in the background. Main thread. Sounds that are not loaded load now; what has
    // failed to load counts as ready.
    bool IsLoading() const;
    void PrioritizeLoading() const;
    void WaitLoaded() const;

    // Sorts every list and removes what stands twice.
    void Normalize();

    // Saving empties the set. Loading replaces the lists.
    void SaveData(CWazaToolFile& file);
    void LoadData(CWazaToolFile& file);
    void Fields(ToolFields& f);

    // What is listed of one kind (a single bit) and group; how often the kind is loaded.
    const std::vector<int>& GetList(unsigned kind, int group) const;
    int GetLoadCount(unsigned kind) const;

    int m_nMekaGroupNo = -1;      // the owner; without one, the unit group that is being saved
    bool m_bEnable = true;        // while false, only moves are registered
    bool m_bReadsSprites = false; // for registration on the main thread

private:
    using Lists = std::vector<std::vector<int>>; // numbers by group

    CMekaGroup* FindOwner() const;
    void Add(int kind, int group, int number);
    void AddPictures(const CAnime& sprite, int spriteGroup, int anime, int pattern);
    void LoadKind(int kind);
    bool ReleaseKind(int kind);

    std::vector<std::vector<bool>> m_wazaFlags; // registered moves, by group
    std::array<Lists, AssetKind::Count> m_lists;
    std::array<int, AssetKind::Count> m_loads{};
};

// While one lives, the sets that this thread loads leave their pictures to the background loader. Every thread but
// the main one needs it.
class QueuedPictureLoads
{
public:
    QueuedPictureLoads();
    ~QueuedPictureLoads();
    QueuedPictureLoads(const QueuedPictureLoads&) = delete;
    QueuedPictureLoads& operator=(const QueuedPictureLoads&) = delete;
};
