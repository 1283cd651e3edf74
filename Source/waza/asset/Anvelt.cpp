/*
 * Collects the numbers of pictures, sound effects, voices and motions that moves need, then loads
 * and releases them together. InitWazaFlags sizes the lists first, because Add drops what lies
 * outside them. AddWaza hands this set to a move, which can register its needs through the Add
 * functions. Load and Release count per kind, so that only the first load and the last release
 * reach the managers. Between these the lists must stay unchanged, since the release walks them
 * again to give back what the load took.
 */
#include "waza/asset/Anvelt.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/Wave.h"
#include "waza/asset/BattleVoiceGroupManager.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/file/WazaToolFile.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"

#include <algorithm>
#include <bit>

namespace
{

using Lists = std::vector<std::vector<int>>;

// Places of the kinds in the set's arrays.
enum : int
{
    // The order is shared by kSectionLabels, kKinds and the bits given to Load and Release, so a
    // kind has to move in all of them at once.
    kSprites,
    kSes,
    kVoices,
    kMotions,
};

constexpr int kNoSpriteGroup = -2;

struct SectionLabels
{
    const char* groups;
    const char* entries;
};
constexpr SectionLabels kSectionLabels[AssetKind::Count] = {{"BMPデータ数", "BMP登録数"},
                                                            {"SEデータ数", "SE登録数"},
                                                            {"Voiceデータ数", "Voice登録数"},
                                                            {"Motionデータ数", "Motion登録数"}};

// A count, so that nested scopes end with the outermost one; per thread, so that a scope leaves
// the loads of other threads as they are.
thread_local int t_queuedPictureLoads = 0;

template <class Table>
int CountOf(const std::unique_ptr<Table>& table)
{
    return table ? table->GetCount() : 0;
}

template <class Visit>
void ForEach(const Lists& lists, Visit visit)
{
    for (int group = 0; group < std::ssize(lists); ++group)
    {
        for (const int number : lists[group])
            visit(group, number);
    }
}

void NormalizeLists(Lists& lists)
{
    for (std::vector<int>& list : lists)
    {
        std::ranges::sort(list);
        list.erase(std::unique(list.begin(), list.end()), list.end());
    }
}

// Patterns in a row that one frame stands for; mirrored directions have none of their own.
int CountDirections(const ANIMESEQUENCE& sequence)
{
    constexpr int kDirections[] = {1, 2, 4, 8, 16, 24, 40};
    const int mode = sequence.m_nDirMode;
    const int count = mode >= 0 && mode < std::ssize(kDirections) ? kDirections[mode] : 1;
    // For 8 directions, mirror mode 1 leaves 8 / 2 + 1 = 5 patterns and mode 2 leaves 8 / 4 + 1 =
    // 3.
    if (count > 1 && sequence.m_nMirrorMode == 1)
        return count / 2 + 1;
    if (count > 1 && sequence.m_nMirrorMode == 2)
        return count / 4 + 1;
    return count;
}

std::shared_ptr<CAnime> FindSprite(int group)
{
    return g_spriteGroupManager ? g_spriteGroupManager->GetSprite(group) : nullptr;
}

void LoadSprites(const Lists& lists)
{
    for (int group = 0; group < std::ssize(lists) && g_spriteGroupManager; ++group)
    {
        // One load for the whole group however many pictures it lists, matched by the one
        // ReleaseSprite in ReleaseSprites. Groups with an empty list are left alone in both.
        const auto sprite = lists[group].empty() ? nullptr : g_spriteGroupManager->LoadSprite(group);
        if (!sprite)
            continue;
        for (const int entry : lists[group])
            sprite->LoadSurface(entry, false, t_queuedPictureLoads > 0);
    }
}

void ReleaseSprites(const Lists& lists)
{
    for (int group = 0; group < std::ssize(lists) && g_spriteGroupManager; ++group)
    {
        if (lists[group].empty())
            continue;
        // Found, not loaded, so that no further load is added; the pictures go before the sprite
        // that holds them.
        if (const auto sprite = FindSprite(group))
        {
            for (const int entry : lists[group])
                sprite->ReleaseSurface(entry);
        }
        g_spriteGroupManager->ReleaseSprite(group);
    }
}

template <TableSound* (*Find)(int, int), class Visit>
void ForEachSound(const Lists& lists, Visit visit)
{
    ForEach(lists, [&](int group, int number) {
        if (TableSound* sound = Find(group, number))
            std::invoke(visit, *sound);
    });
}

TableSound* FindSe(int group, int number)
{
    return m_lpSeGroupManager ? m_lpSeGroupManager->GetSe(group, number) : nullptr;
}

TableSound* FindVoice(int group, int number)
{
    return m_lpVoiceGroupManager ? m_lpVoiceGroupManager->GetVoice(group, number) : nullptr;
}

void ChangeMotions(const Lists& lists, void (CMotionGroup::*change)(int))
{
    ForEach(lists, [&](int group, int number) {
        if (CMotionGroup* motions = g_motionGroupManager ? g_motionGroupManager->Get(group) : nullptr)
            (motions->*change)(number);
    });
}

struct KindRow
{
    void (*load)(const Lists&);
    void (*release)(const Lists&);
};
constexpr KindRow kKinds[AssetKind::Count] = {
    {LoadSprites, ReleaseSprites},
    {[](const Lists& lists) { ForEachSound<FindSe>(lists, &TableSound::Load); },
     [](const Lists& lists) { ForEachSound<FindSe>(lists, &TableSound::Release); }},
    {[](const Lists& lists) { ForEachSound<FindVoice>(lists, &TableSound::Load); },
     [](const Lists& lists) { ForEachSound<FindVoice>(lists, &TableSound::Release); }},
    {[](const Lists& lists) { ChangeMotions(lists, &CMotionGroup::LoadMotion); },
     [](const Lists& lists) { ChangeMotions(lists, &CMotionGroup::ReleaseMotion); }},
};

// Null for a picture that is not loaded.
template <class Visit>
void ForEachPicture(const Lists& lists, Visit visit)
{
    ForEach(lists, [&](int group, int entry) {
        const auto sprite = FindSprite(group);
        visit(sprite ? sprite->FindSurface(entry) : nullptr);
    });
}

// Sounds are decoded when they are taken, so none of them is left to wait for.
void TakeSounds(const Lists& ses, const Lists& voices)
{
    ForEachSound<FindSe>(ses, &TableSound::GetWave);
    ForEachSound<FindVoice>(voices, &TableSound::GetWave);
}

} // namespace

QueuedPictureLoads::QueuedPictureLoads()
{
    ++t_queuedPictureLoads;
}

QueuedPictureLoads::~QueuedPictureLoads()
{
    --t_queuedPictureLoads;
}

CAnvelt& CAnvelt::operator=(const CAnvelt& other)
{
    Assign(other);
    return *this;
}

void CAnvelt::InitWazaFlags()
{
    m_wazaFlags.assign(CountOf(g_wazaGroupManager), {});
    for (int group = 0; group < std::ssize(m_wazaFlags); ++group)
        m_wazaFlags[group].resize(g_wazaGroupManager->Get(group)->GetWazaCount());
    m_lists[kSprites].assign(CountOf(g_spriteGroupManager), {});
    m_lists[kSes].assign(CountOf(m_lpSeGroupManager), {});
    m_lists[kVoices].assign(CountOf(m_lpVoiceGroupManager), {});
    m_lists[kMotions].assign(CountOf(g_motionGroupManager), {});
}

// The load counts are not copied: they tell what each object has loaded itself.
void CAnvelt::Assign(const CAnvelt& other)
{
    m_wazaFlags = other.m_wazaFlags;
    m_lists = other.m_lists;
    m_nMekaGroupNo = other.m_nMekaGroupNo;
    m_bEnable = other.m_bEnable;
}

CMekaGroup* CAnvelt::FindOwner() const
{
    if (!g_mekaGroupManager)
        return nullptr;
    // A negative number means the group at the save position.
    return FindMekaGroup(m_nMekaGroupNo >= 0 ? m_nMekaGroupNo : g_mekaGroupManager->GetSavePosition());
}

void CAnvelt::AddWaza(int group, int waza)
{
    // A negative group stands for the owner's own; without an owner it stays negative and is
    // turned away below.
    if (const CMekaGroup* owner = group < 0 ? FindOwner() : nullptr)
        group = owner->GetWazaGroupNo();
    if (group < 0 || group >= std::ssize(m_wazaFlags) || waza < 0 || waza >= std::ssize(m_wazaFlags[group]))
        return;
    CWazaGroup* moves = g_wazaGroupManager ? g_wazaGroupManager->Get(group) : nullptr;
    if (!moves || m_wazaFlags[group][waza])
        return;
    // Set before the move registers, so that moves which lead back to each other through AddWaza
    // stop at the check above instead of recursing without end.
    m_wazaFlags[group][waza] = true;
    if (moves->GetLoadCount() == 0)
        g_wazaGroupManager->LoadGroup(group);
    if (const auto move = moves->GetWaza(waza))
        move->RegisterAnvelt(*this);
}

void CAnvelt::AddSprite(int spriteGroup, int anime, int pattern)
{
    if (spriteGroup == kNoSpriteGroup)
        return;
    if (const CMekaGroup* owner = spriteGroup < 0 ? FindOwner() : nullptr; owner && owner->m_pStatusData)
        spriteGroup = owner->m_pStatusData->spriteGroup;
    // Either the sprite is loaded just for this look at its patterns and released again below, or
    // only one that is already loaded counts and an absent one adds nothing.
    const bool readsSprite = m_bReadsSprites && g_spriteGroupManager;
    if (const auto sprite = readsSprite ? g_spriteGroupManager->LoadSprite(spriteGroup) : FindSprite(spriteGroup))
        AddPictures(*sprite, spriteGroup, anime, pattern);
    if (readsSprite)
        g_spriteGroupManager->ReleaseSprite(spriteGroup);
}

void CAnvelt::AddPictures(const CAnime& sprite, int spriteGroup, int anime, int pattern)
{
    // Without an exact frame, all pictures of the sprite are taken.
    if (anime < 0 || pattern < 0)
    {
        for (int entry = 0; entry < sprite.GetSurfaceCount(); ++entry)
            Add(kSprites, spriteGroup, entry);
        return;
    }
    const int directions = CountDirections(sprite.Sequence(anime));
    for (int layer = 0; layer < sprite.GetLayerCount(); ++layer)
    {
        const int first = sprite.GetPatternIndex(anime, pattern, layer);
        // The directions of a frame lie one after another: from pattern 20 with 5 directions it
        // takes 20 to 24, or fewer if the patterns end before.
        for (int shown = first; sprite.HasPattern(shown) && shown - first < directions; ++shown)
        {
            for (const ANIMECHIP& chip : sprite.Pattern(shown).m_chips)
                Add(kSprites, spriteGroup, chip.m_nSurface);
        }
    }
}

void CAnvelt::AddSe(int seGroup, int seNo)
{
    Add(kSes, seGroup, seNo);
}

void CAnvelt::AddVoice(int voiceCharGroup, int voiceNo)
{
    Add(kVoices, voiceCharGroup, voiceNo);
}

void CAnvelt::AddMotion(int motionGroup, int motionNo)
{
    Add(kMotions, motionGroup, motionNo);
}

void CAnvelt::AddVoiceCategory(int category)
{
    if (const CMekaGroup* owner = FindOwner())
        owner->GetVoiceTable().RegisterCategory(*this, category);
}

// The single gate for all four kinds. Duplicates are let in, as NormalizeLists removes them before
// loading and saving; a disabled set, a negative number or a group beyond the list's size adds
// nothing.
void CAnvelt::Add(int kind, int group, int number)
{
    if (m_bEnable && number >= 0 && group >= 0 && group < std::ssize(m_lists[kind]))
        m_lists[kind][group].push_back(number);
}

void CAnvelt::Load(unsigned kinds)
{
    for (int kind = 0; kind < AssetKind::Count; ++kind)
    {
        // Each kind has its bit: 5 loads kinds 0 and 2, sprites and voices.
        if (kinds >> kind & 1)
            LoadKind(kind);
    }
}

// Answers the bits of kinds that were asked for but had no load to give back; a set that is not
// initialized answers 0.
unsigned CAnvelt::Release(unsigned kinds)
{
    unsigned failed = 0;
    for (int kind = 0; kind < AssetKind::Count && IsInitialized(); ++kind)
    {
        if ((kinds >> kind & 1) && !ReleaseKind(kind))
            failed |= 1u << kind;
    }
    return failed;
}

void CAnvelt::LoadKind(int kind)
{
    // The count rises only for an initialized set, and only the step from 0 to 1 goes on to load.
    if (!IsInitialized() || m_loads[kind]++ > 0)
        return;
    // Duplicates go first, or a number listed twice would be loaded twice.
    NormalizeLists(m_lists[kind]);
    kKinds[kind].load(m_lists[kind]);
}

bool CAnvelt::ReleaseKind(int kind)
{
    if (m_loads[kind] < 1)
        return false;
    if (IsInitialized() && --m_loads[kind] == 0)
    {
        Normalize();
        kKinds[kind].release(m_lists[kind]);
    }
    // Also reached while other loads remain: the caller's own has been given back.
    return true;
}

bool CAnvelt::IsLoading() const
{
    bool isLoading = false;
    ForEachPicture(m_lists[kSprites], [&](const std::shared_ptr<CSurface>& picture) {
        // A failed picture counts as done, or waiting would not end. One that is not found counts
        // as loading only before the sprites were loaded; after that it is taken as absent.
        isLoading |= picture ? !picture->IsLoaded() && !picture->HasLoadFailed() : m_loads[kSprites] == 0;
    });
    // Only once the pictures are done, so asking again meanwhile costs no decoding.
    if (!isLoading)
        TakeSounds(m_lists[kSes], m_lists[kVoices]);
    return isLoading;
}

void CAnvelt::PrioritizeLoading() const
{
    ForEachPicture(m_lists[kSprites], [](const std::shared_ptr<CSurface>& picture) {
        if (picture)
            picture->PrioritizeLoad();
    });
    TakeSounds(m_lists[kSes], m_lists[kVoices]);
}

void CAnvelt::WaitLoaded() const
{
    ForEachPicture(m_lists[kSprites], [](const std::shared_ptr<CSurface>& picture) {
        if (picture)
            picture->FinishLoad();
    });
    TakeSounds(m_lists[kSes], m_lists[kVoices]);
}

void CAnvelt::Normalize()
{
    std::ranges::for_each(m_lists, NormalizeLists);
}

// The order of the calls is the layout: for each kind a section with its group count, and inside
// it one section with a list for each group.
void CAnvelt::Fields(ToolFields& f)
{
    for (int kind = 0; kind < AssetKind::Count; ++kind)
    {
        const SectionLabels& labels = kSectionLabels[kind];
        Lists& lists = m_lists[kind];
        f.BeginSection();
        const int groups = f.Count(labels.groups, lists.size(), sizeof(int));
        f.Store(lists, {});
        f.Items(lists, groups, [&](std::vector<int>& list) {
            f.BeginSection();
            f.IntList(labels.entries, "Count", list);
            f.EndSection();
        });
        f.EndSection();
    }
}

void CAnvelt::SaveData(CWazaToolFile& file)
{
    Normalize();
    SaveRecord(file, *this);
    // The set is empty after saving, sizes included, so Add takes nothing until the lists are
    // sized again.
    m_wazaFlags.clear();
    m_lists = {};
}

void CAnvelt::LoadData(CWazaToolFile& file)
{
    LoadRecord(file, *this);
}

const std::vector<int>& CAnvelt::GetList(unsigned kind, int group) const
{
    // Static, since a reference to it is returned.
    static const std::vector<int> kNothing;
    // `kind` is a bit here, not an index: 4 becomes 2. It must not be 0, which would give an index
    // outside the array.
    const Lists& lists = m_lists[std::countr_zero(kind)];
    return group >= 0 && group < std::ssize(lists) ? lists[group] : kNothing;
}

int CAnvelt::GetLoadCount(unsigned kind) const
{
    return m_loads[std::countr_zero(kind)];
}
