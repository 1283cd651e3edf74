/*
 * Brings a group's wanted assets back to those of a saved game. ReadAnveltState fills m_restore,
 * and PrepareAnveltRestore either moves the current state to m_stash with its loads still held or
 * releases everything. RestoreAnveltState comes last: its shortcut takes the saved uses and then
 * gives back the stashed ones, while the other way rebuilds from nothing and merely drops the
 * stash. A stash still holding loads therefore needs the shortcut or ReleaseStashedAnvelt.
 */
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <utility>

namespace
{

// One entry of the state before a saved game was read, of the saved one, or of both.
struct Difference
{
    int entry;
    bool wasThere;
    bool isSaved;
};

std::vector<Difference> Compare(const std::vector<int>& before, const std::vector<int>& saved)
{
    std::vector<Difference> differences;
    for (const int entry : before)
        differences.push_back({entry, true, false});
    for (const int entry : saved)
    {
        // Entries already paired are skipped, so duplicates match one to one. Before {2, 2, 5} and
        // saved {2, 7} give one 2 in both, one 2 and the 5 only before, and the 7 only saved.
        const auto same = std::ranges::find_if(
            differences, [entry](const Difference& each) { return each.entry == entry && !each.isSaved; });
        if (same != differences.end())
            same->isSaved = true;
        else
            differences.push_back({entry, false, true});
    }
    return differences;
}

bool HoldsVoices(int entry)
{
    return entry != MekaAssets::kAll && entry != MekaAssets::kNone;
}

} // namespace

void CMekaGroup::WriteAnveltState(CFile& file) const
{
    GetAnveltState().Write(file);
}

void CMekaGroup::ReadAnveltState(CFile& file)
{
    m_restore.Read(file);
}

void CMekaGroup::PrepareAnveltRestore(bool keep, const Loadout& loadout)
{
    if (keep)
        StashAnveltState();
    else
        ReleaseAllAnvelt(loadout);
}

void CMekaGroup::StashAnveltState()
{
    m_stash = m_state;
    // Nothing is released: the loads now belong to the stash.
    m_state.Clear();
}

void CMekaGroup::ReleaseAllAnvelt(const Loadout& loadout)
{
    // CPU entries go first because each gives back its own move uses. After all moves were
    // released, those sets would be released a second time.
    ReleaseCpuEventAnvelt(MekaAssets::kAll, loadout);
    ReleaseWazaAnvelt(MekaAssets::kAll, 0);
    ReleaseVoiceAnvelt(MekaAssets::kAll);
    RemoveMotionMask(MekaAssets::kAll);
    m_stash = {};
}

void CMekaGroup::ReleaseStashedAnvelt(const Loadout& loadout)
{
    // The stash becomes the current state again, so that the ordinary release can work on it.
    m_state = m_stash;
    m_state.wazaUses.resize(m_wazaSets.size());
    ReleaseAllAnvelt(loadout);
}

// By difference, whatever both states hold is taken again before it is given back, so it stays in memory.
void CMekaGroup::RestoreAnveltState(bool shortcut)
{
    if (shortcut)
    {
        // The kinds have to come first. The steps below load only loadedKinds and then release the
        // stash, so shared assets would otherwise leave memory in between.
        for (int kind = 0; kind < AssetKind::Count; ++kind)
        {
            for (int use = 0; use < m_restore.kindUses[kind]; ++use)
                LoadAnveltKinds(1u << kind);
        }
        RestoreMotionMasks();
        RestoreCpuEntries();
        RestoreWazaUses();
        CreateAnveltShortCutVoice();
    }
    else
    {
        RebuildAnveltState();
    }
    m_stash = {};
    m_restore = {};
}

void CMekaGroup::RebuildAnveltState()
{
    m_stash = {};
    for (const int mask : m_restore.motionMasks)
        AddMotionMask(mask);
    for (const int voice : m_restore.voices)
        RestoreVoice(voice);
    m_state.cpus.clear();
    RestoreCpuEntries();
    RestoreWazaUses();
}

void CMekaGroup::RestoreMotionMasks()
{
    for (const int mask : m_restore.motionMasks)
        AddMotionMask(mask);
    // Uses the kinds of the stash, since these are what its masks had loaded.
    for (const int mask : m_stash.motionMasks)
        ReleaseMotionSets(m_stash.loadedKinds, mask);
}

// The moves of the algorithms come back with the move uses.
void CMekaGroup::RestoreCpuEntries()
{
    for (const int cpu : m_restore.cpus)
    {
        // Going through LoadCpuEventAnvelt instead would count the moves twice.
        LoadCpuEvent();
        m_state.cpus.push_back(cpu);
    }
    for (std::size_t i = 0; i < m_stash.cpus.size(); ++i)
        ReleaseCpuEvent();
}

void CMekaGroup::RestoreWazaUses()
{
    m_state.wazaUses.assign(m_wazaSets.size(), 0);
    for (int set = 0; set < std::ssize(m_restore.wazaUses); ++set)
    {
        // Saved uses of a set that does not exist are dropped by UseWazaSet.
        for (int use = 0; use < m_restore.wazaUses[set]; ++use)
            UseWazaSet(set);
    }
    for (int set = 0; set < std::ssize(m_stash.wazaUses); ++set)
    {
        for (int use = 0; use < m_stash.wazaUses[set]; ++use)
            ReleaseWazaAnveltSet(m_stash.loadedKinds, set);
    }
}

// Behind a saved "all" stand the single voice sets, each with an entry of its own.
void CMekaGroup::RestoreVoice(int voice)
{
    if (voice != MekaAssets::kAll)
    {
        LoadVoiceAnvelt(voice);
        return;
    }
    LoadAnveltKinds(AssetKind::Voice);
    m_state.voices.push_back(voice);
}

void CMekaGroup::CreateAnveltShortCutVoice()
{
    const std::vector<Difference> differences = Compare(m_stash.voices, m_restore.voices);
    for (const auto& [voice, wasThere, isSaved] : differences)
    {
        if (wasThere && isSaved)
        {
            // The voice loads made before the stash simply carry over, so only the entry is
            // written again.
            m_state.voices.push_back(voice);
        }
        else if (isSaved)
        {
            RestoreVoice(voice);
            if (voice != MekaAssets::kNone)
                ReleaseAnveltKinds(AssetKind::Voice); // the saved kind uses count it already
        }
    }
    for (const auto& [voice, wasThere, isSaved] : differences)
    {
        // The stashed kind uses were plain counts and went with the cleared state, so just the
        // set's voices and the group's voice use remain to be given back.
        if (!isSaved && HoldsVoices(voice))
        {
            ReleaseVoiceSet(voice, "CreateAnveltShortCutVoice");
            ReleaseVoice();
        }
    }
}
