/*
 * Keeps the uses counted in m_state in step with the loads made on the CAnvelt sets. A kind's
 * first use loads it for the registered motion masks and move uses, while a new mask or move use
 * loads the kinds in loadedKinds, so either may come first. Releases walk the same entries
 * backwards in meaning, and therefore need the arguments, loadout and algorithms of the matching
 * load. Voices differ: each voice entry takes its own use of the voice kind and loads its set
 * directly. CPU entries hold the algorithms and pass their moves on as ordinary move uses.
 */
#include "waza/unit/MekaGroup.h"

#include "engine/platform/Trace.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

namespace
{

constexpr int kLevels = 3;
constexpr int kHighestLevel = kLevels - 1;
// Indexed by the bit number of a kind, so the order has to follow AssetKind.
constexpr const char* kKindNames[AssetKind::Count] = {"スプライト素材", "ＳＥ素材", "ボイス素材", "モーション素材"};

// Null stands both for an index outside the list and for an empty place in it, such as a level
// that a move record lacks. Callers can thus pass on the -1 of FindWazaSet.
CAnvelt* FindSet(const std::vector<std::unique_ptr<CAnvelt>>& sets, int index)
{
    return index >= 0 && index < std::ssize(sets) ? sets[index].get() : nullptr;
}

bool HasBit(unsigned bits, int bit)
{
    return (bits >> bit & 1) != 0;
}

// False when it was not in the list.
bool RemoveFirst(std::vector<int>& entries, int entry)
{
    // Only one occurrence goes, so equal entries act as a count.
    const auto found = std::ranges::find(entries, entry);
    if (found == entries.end())
        return false;
    entries.erase(found);
    return true;
}

// An entry that its release leaves in the list, or that would mean "all" once more, is only removed.
template <class Release>
void ReleaseEntries(std::vector<int>& entries, Release release)
{
    while (!entries.empty())
    {
        const std::size_t before = entries.size();
        if (entries.front() != MekaAssets::kAll)
            release(entries.front());
        // Each pass has to shorten the list, or the loop would not end.
        if (entries.size() == before)
            entries.erase(entries.begin());
    }
}

// The lists record kFirst as it was passed, and only the lookup turns it into 0. A release
// therefore has to pass the same code as its load.
int FirstAsZero(int index)
{
    return index == MekaAssets::kFirst ? 0 : index;
}

} // namespace

void CMekaGroup::LoadAnveltKinds(unsigned kinds)
{
    for (int i = 0; i < AssetKind::Count; ++i)
    {
        // The short circuit counts a use only for a requested kind. With 0 uses the old value lets
        // the load run and leaves 1; the next call sees 1, leaves 2 and loads nothing.
        if (!HasBit(kinds, i) || m_state.kindUses[i]++ > 0)
            continue;
        const unsigned kind = 1u << i;
        for (const int mask : m_state.motionMasks)
            LoadMotionSets(kind, mask);
        for (int set = 0; set < std::ssize(m_state.wazaUses); ++set)
        {
            // One load per use, so that the set receives as many loads as the uses will later
            // cause releases.
            for (int use = 0; use < m_state.wazaUses[set]; ++use)
                LoadWazaAnveltSet(kind, set);
        }
        m_state.loadedKinds |= kind;
    }
}

void CMekaGroup::ReleaseAnveltKinds(unsigned kinds)
{
    for (int i = 0; i < AssetKind::Count; ++i)
    {
        // A kind without uses is skipped, so the count cannot turn negative. From 2 it falls to 1
        // and the assets stay; from 1 it falls to 0 and they are given back.
        if (!HasBit(kinds, i) || m_state.kindUses[i] == 0 || --m_state.kindUses[i] > 0)
            continue;
        const unsigned kind = 1u << i;
        for (const int mask : m_state.motionMasks)
            ReleaseMotionSets(kind, mask);
        for (int set = 0; set < std::ssize(m_state.wazaUses); ++set)
        {
            for (int use = 0; use < m_state.wazaUses[set]; ++use)
                ReleaseWazaAnveltSet(kind, set);
        }
        m_state.loadedKinds &= ~kind;
    }
}

void CMekaGroup::LoadMotionSets(unsigned kinds, int mask)
{
    for (int i = 0; i < std::ssize(m_motionSets); ++i)
    {
        if (HasBit(mask, i))
            m_motionSets[i]->Load(kinds);
    }
}

void CMekaGroup::ReleaseMotionSets(unsigned kinds, int mask)
{
    // Walks every possible motion set, not just those present, so a bit without a set is traced
    // here, whereas loading passes over it silently.
    for (int i = 0; i < MekaAssets::kMotionSets; ++i)
    {
        if (kinds == 0 || !HasBit(mask, i))
            continue;
        CAnvelt* set = FindSet(m_motionSets, i);
        if (!set)
        {
            TraceDetail("DataReleaseError");
            continue;
        }
        const unsigned failed = set->Release(kinds);
        for (int kind = 0; kind < AssetKind::Count; ++kind)
        {
            if (HasBit(failed, kind))
                TraceDetail("ロードより解放が多い：%s：モーション(%d)：%s", headerName.c_str(), i, kKindNames[kind]);
        }
    }
}

void CMekaGroup::AddMotionMask(int mask)
{
    if (mask == 0)
        return;
    // The mask is recorded as passed, because its removal searches for the same value; only the
    // union is cut down to the real motions. Adding a mask twice makes two entries and two loads.
    m_state.motionMasks.push_back(mask);
    m_state.maskUnion |= mask & MekaAssets::kAllMotions;
    LoadMotionSets(m_state.loadedKinds, mask);
}

void CMekaGroup::RemoveMotionMask(int mask)
{
    if (mask == 0)
        return;
    if (mask == MekaAssets::kAll)
    {
        for (const int registered : m_state.motionMasks)
            ReleaseMotionSets(m_state.loadedKinds, registered);
        m_state.motionMasks.clear();
    }
    else
    {
        ReleaseMotionSets(m_state.loadedKinds, mask);
        if (!RemoveFirst(m_state.motionMasks, mask))
            TraceDetail("MotionReleaseError");
    }
    // Several masks may share a motion, so the union is built again from those left. Taking 0b011
    // from {0b011, 0b110} has to leave 0b110; clearing its bits in the union would leave 0b100.
    m_state.maskUnion = 0;
    for (const int left : m_state.motionMasks)
        m_state.maskUnion |= left & MekaAssets::kAllMotions;
}

// The stride of m_wazaSets and wazaUses: every record takes this many places, even one with a
// single level, whose other places are null.
int CMekaGroup::GetSetsPerRecord() const
{
    return headerName == "HAR" ? kLevels : 1;
}

int CMekaGroup::GetLevelCount(const CMekaWazaGroup& record) const
{
    return record.category == 0 ? GetSetsPerRecord() : 1;
}

// With three sets per record, level 2 of record 4 is set 4 * 3 + 2 = 14 if the record's category
// is 0. In any other category the level is ignored and the set is 12, which lets callers pass a
// level without knowing the record.
int CMekaGroup::FindWazaSet(int record, int level) const
{
    const auto waza = GetWaza(record);
    if (!waza)
        return -1;
    const bool hasLevels = GetLevelCount(*waza) > 1;
    if (hasLevels && (level < 0 || level > kHighestLevel))
        return -1;
    return record * GetSetsPerRecord() + (hasLevels ? level : 0);
}

void CMekaGroup::LoadWazaAnveltSet(unsigned kinds, int set)
{
    if (CAnvelt* assets = FindSet(m_wazaSets, set))
        assets->Load(kinds);
}

void CMekaGroup::ReleaseWazaAnveltSet(unsigned kinds, int set)
{
    CAnvelt* assets = FindSet(m_wazaSets, set);
    const unsigned failed = assets ? assets->Release(kinds) : 0;
    // Reverses FindWazaSet for the trace: with three sets per record, set 14 is record 4, level 2.
    const int record = set / GetSetsPerRecord();
    for (int kind = 0; kind < AssetKind::Count; ++kind)
    {
        if (HasBit(failed, kind))
            TraceDetail("ロードより解放が多い：%s：技：%s(%d)Lv%d：%s", headerName.c_str(), GetWazaName(record).c_str(),
                        record, set % GetSetsPerRecord(), kKindNames[kind]);
    }
}

void CMekaGroup::UseWazaSet(int set)
{
    // Also guards the index into wazaUses, which has to be as long as m_wazaSets.
    if (!FindSet(m_wazaSets, set))
        return;
    LoadWazaAnveltSet(m_state.loadedKinds, set);
    ++m_state.wazaUses[set];
}

void CMekaGroup::UnuseWazaSet(int set)
{
    if (!FindSet(m_wazaSets, set))
        return;
    ReleaseWazaAnveltSet(m_state.loadedKinds, set);
    // A negative count would swallow a later use.
    m_state.wazaUses[set] = std::max(m_state.wazaUses[set] - 1, 0);
}

void CMekaGroup::LoadWazaAnvelt(int record, int level)
{
    if (record != MekaAssets::kAll)
    {
        UseWazaSet(FindWazaSet(record, level));
        return;
    }
    for (int set = 0; set < std::ssize(m_wazaSets); ++set)
        UseWazaSet(set);
}

void CMekaGroup::ReleaseWazaAnvelt(int record, int level)
{
    if (record != MekaAssets::kAll)
    {
        UnuseWazaSet(FindWazaSet(record, level));
        return;
    }
    // Not the mirror of loading all: that adds one use to each set, while this takes away every
    // use, including those made for single records and CPU entries.
    for (int set = 0; set < std::ssize(m_state.wazaUses); ++set)
    {
        for (int& uses = m_state.wazaUses[set]; uses > 0; --uses)
            ReleaseWazaAnveltSet(m_state.loadedKinds, set);
    }
}

// Load and release share this choice through the member pointer, so equal arguments reach the same
// sets. A negative selector that is not listed changes nothing.
void CMekaGroup::ChangeSelectedWazas(int selector, int level, const Loadout& loadout,
                                     void (CMekaGroup::*change)(int, int))
{
    if (selector >= 0)
        (this->*change)(selector, level);
    else if (selector == MekaAssets::kAll || selector == MekaAssets::kAsPartner)
        (this->*change)(MekaAssets::kAll, 0);
    else if (selector == MekaAssets::kLeaderSlots || selector == MekaAssets::kPartnerSlots)
    {
        for (const auto& slot : selector == MekaAssets::kLeaderSlots ? loadout.leaderSlots : loadout.partnerSlots)
        {
            if (slot.record >= 0)
                (this->*change)(slot.record, slot.level);
        }
    }
}

void CMekaGroup::LoadWeaponWazaAnvelt(int selector, int level, const Loadout& loadout)
{
    ChangeSelectedWazas(selector, level, loadout, &CMekaGroup::LoadWazaAnvelt);
}

void CMekaGroup::ReleaseWeaponWazaAnvelt(int selector, int level, const Loadout& loadout)
{
    ChangeSelectedWazas(selector, level, loadout, &CMekaGroup::ReleaseWazaAnvelt);
}

// The entry "all" holds only a use of the kind: every voice set gets an entry of its own.
void CMekaGroup::LoadVoiceAnvelt(int voice)
{
    if (voice == MekaAssets::kNone)
        return;
    LoadAnveltKinds(AssetKind::Voice);
    m_state.voices.push_back(voice);
    if (voice == MekaAssets::kAll)
    {
        // With three voice sets, loading all records four entries and takes four uses of the voice
        // kind: one for "all" and one per set.
        for (int i = 0; i < std::ssize(m_voiceSets); ++i)
            LoadVoiceAnvelt(i);
        return;
    }
    LoadVoice();
    // A voice without a set keeps its entry and its uses, so its release still balances.
    if (CAnvelt* set = FindSet(m_voiceSets, FirstAsZero(voice)))
        set->LoadVoice();
}

void CMekaGroup::ReleaseVoiceSet(int voice, const char* caller)
{
    CAnvelt* set = FindSet(m_voiceSets, FirstAsZero(voice));
    if (set && !set->ReleaseVoice())
        TraceDetail("ロードより解放が多い：%s：%s：ボイス素材", headerName.c_str(), caller);
}

void CMekaGroup::ReleaseVoiceAnvelt(int voice)
{
    if (voice == MekaAssets::kNone)
        return;
    if (voice == MekaAssets::kAll)
    {
        // These entries go first because ReleaseEntries would drop them without giving back their
        // use of the kind. After loading all of three sets, this loop returns one use and the next
        // step three.
        while (RemoveFirst(m_state.voices, MekaAssets::kAll))
            ReleaseAnveltKinds(AssetKind::Voice);
        ReleaseEntries(m_state.voices, [this](int entry) { ReleaseVoiceAnvelt(entry); });
        return;
    }
    ReleaseVoiceSet(voice, "ReleaseVoiceAnveltXXX");
    // The kind and the group's voice use are given back only for a recorded entry, so they are not
    // taken from another one.
    if (!RemoveFirst(m_state.voices, voice))
    {
        TraceDetail("VoiceReleaseError");
        return;
    }
    ReleaseAnveltKinds(AssetKind::Voice);
    ReleaseVoice();
}

void CMekaGroup::ChangeTaskWazas(const CCpuEventTask& task, void (CMekaGroup::*change)(int, int))
{
    for (const auto& child : task.GetChildren())
        ChangeTaskWazas(*child, change);
    // The cast yields null for a task without an event or with another kind of event.
    if (const auto* attack = dynamic_cast<const CCpuEventAttack*>(task.event.get()); attack && attack->wazaNumber >= 0)
        (this->*change)(attack->wazaNumber, kHighestLevel);
}

void CMekaGroup::ChangeCpuWazas(int cpu, const Loadout& loadout, void (CMekaGroup::*change)(int, int))
{
    if (cpu == MekaAssets::kEquipment)
    {
        const int number = g_mekaGroupManager ? g_mekaGroupManager->IndexOf(m_original) : -1;
        const auto equipment = std::ranges::find(loadout.equipment, number, &Loadout::Equipment::character);
        if (equipment == loadout.equipment.end())
            return;
        for (const int record : equipment->records)
        {
            if (record >= 0)
                (this->*change)(record, 0);
        }
    }
    else if (const auto algorithm = GetCpuEvent(FirstAsZero(cpu)))
    {
        for (const auto& task : algorithm->tasks)
            ChangeTaskWazas(*task, change);
    }
}

// Gives kNone when the status is not loaded, the heroine is out of range or her entry is negative;
// the callers then do nothing.
int CMekaGroup::FindPartnerCpu(const Loadout& loadout) const
{
    const int heroine = loadout.leaderHeroine;
    const bool isKnown = m_pStatusData && heroine >= 0 && heroine < MekaStatusData::kLeaderHeroines;
    return isKnown && m_pStatusData->partnerCpu[heroine] >= 0 ? m_pStatusData->partnerCpu[heroine] : MekaAssets::kNone;
}

void CMekaGroup::LoadCpuEventAnvelt(int cpu, const Loadout& loadout)
{
    if (cpu == MekaAssets::kAsPartner)
        cpu = FindPartnerCpu(loadout);
    if (cpu == MekaAssets::kNone)
        return;
    // For "all" this is a temporary hold that keeps the algorithms available during the loop. Each
    // nested call takes its own, so the release after the loop leaves one hold per entry, and
    // "all" itself is not recorded.
    LoadCpuEvent();
    if (cpu == MekaAssets::kAll)
    {
        for (int i = 0; i < GetCpuEventCount(); ++i)
            LoadCpuEventAnvelt(i, loadout);
        ReleaseCpuEvent();
        return;
    }
    ChangeCpuWazas(cpu, loadout, &CMekaGroup::LoadWazaAnvelt);
    m_state.cpus.push_back(cpu);
}

void CMekaGroup::ReleaseCpuEventAnvelt(int cpu, const Loadout& loadout)
{
    if (cpu == MekaAssets::kAsPartner)
        cpu = FindPartnerCpu(loadout);
    if (cpu == MekaAssets::kNone)
        return;
    if (cpu == MekaAssets::kAll)
    {
        ReleaseEntries(m_state.cpus, [&](int entry) { ReleaseCpuEventAnvelt(entry, loadout); });
        return;
    }
    // The moves are found by walking the algorithm's tasks, so this has to come before the hold on
    // them is given back.
    ChangeCpuWazas(cpu, loadout, &CMekaGroup::ReleaseWazaAnvelt);
    ReleaseCpuEvent();
    RemoveFirst(m_state.cpus, cpu);
}

CMekaGroupAnveltState CMekaGroup::GetAnveltState() const
{
    return m_state;
}

int CMekaGroup::GetDefaultCpuAlgorithm() const
{
    // The earliest recorded entry wins, and codes below kFirst are passed over.
    const auto found = std::ranges::find_if(m_state.cpus, [](int cpu) { return cpu >= MekaAssets::kFirst; });
    return found == m_state.cpus.end() ? -1 : FirstAsZero(*found);
}

std::vector<const CAnvelt*> CMekaGroup::ListSetsInUse() const
{
    std::vector<const CAnvelt*> sets;
    for (const auto& set : m_motionSets)
        sets.push_back(set.get());
    for (const auto& set : m_voiceSets)
        sets.push_back(set.get());
    // Motion and voice sets are listed whether used or not, but move sets need a use. The null
    // check matters because the callers invoke members on every pointer.
    for (std::size_t i = 0; i < m_wazaSets.size(); ++i)
    {
        if (m_wazaSets[i] && m_state.wazaUses[i] > 0)
            sets.push_back(m_wazaSets[i].get());
    }
    return sets;
}

bool CMekaGroup::IsAnveltLoading() const
{
    return std::ranges::any_of(ListSetsInUse(), &CAnvelt::IsLoading);
}

void CMekaGroup::PrioritizeAnveltLoading() const
{
    std::ranges::for_each(ListSetsInUse(), &CAnvelt::PrioritizeLoading);
}

void CMekaGroup::WaitAnveltLoaded() const
{
    std::ranges::for_each(ListSetsInUse(), &CAnvelt::WaitLoaded);
}
