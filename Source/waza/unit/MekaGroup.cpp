/*
 * Loads and releases the parts and assets of a unit group and answers lookups in what is loaded.
 * Each part has its own use count, through which LoadPart reaches ReadPart and ReleasePart reaches
 * FreePart. Move records are special: during a battle their release is only noted, and
 * FreeDeferredWaza carries it out later. Lookups take any number and answer null or an empty value
 * when there is no record.
 */
#include "waza/unit/MekaGroup.h"

#include "state/BattleScene.h"
#include "waza/asset/RecordList.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"

#include <utility>

// The voice table lives as long as the group and is only cleared on release, so GetVoiceTable can
// always dereference it.
CMekaGroup::CMekaGroup() : m_voiceTable(std::make_unique<CMekaGroupVoiceManager>()) {}

CMekaGroup::~CMekaGroup() = default;

std::unique_ptr<CMekaGroup> CMekaGroup::CopyRow() const
{
    auto copy = std::make_unique<CMekaGroup>();
    copy->fileName = fileName;
    copy->headerName = headerName;
    copy->unitName = unitName;
    // Passes on the table's own group, so a copy of a copy still points to the table and not to
    // the copy between.
    copy->m_original = m_original;
    return copy;
}

void CMekaGroup::LoadAll(const MekaAssets& assets, const Loadout& loadout)
{
    LoadStatus();
    LoadMotion();
    LoadWaza();
    LoadAnvelt();
    // The status part must be loaded by now, because the move group's number comes from it.
    if (g_wazaGroupManager)
        g_wazaGroupManager->LoadGroup(GetWazaGroupNo());
    LoadAnveltKinds(AssetKind::AllButVoice);
    AddMotionMask(assets.motionMask);
    LoadVoiceAnvelt(assets.voice);
    LoadCpuEventAnvelt(assets.cpu, loadout);
}

void CMekaGroup::ReleaseAll(const MekaAssets& assets, const Loadout& loadout)
{
    ReleaseCpuEventAnvelt(assets.cpu, loadout);
    ReleaseVoiceAnvelt(assets.voice);
    RemoveMotionMask(assets.motionMask);
    ReleaseAnveltKinds(AssetKind::AllButVoice);
    // Has to precede ReleaseStatus: once the status record is freed, the number would be -1 and
    // the move group would keep its use.
    if (g_wazaGroupManager)
        g_wazaGroupManager->ReleaseGroup(GetWazaGroupNo());
    ReleaseStatus();
    ReleaseMotion();
    ReleaseWaza();
    ReleaseAnvelt();
}

void CMekaGroup::LoadPart(MekaPart part)
{
    const auto read = [&] {
        // If a release of the move records is still pending, they are in memory; loading then just
        // cancels the release and skips the file. For other parts the flag is not touched.
        if (part != MekaPart::Waza || !std::exchange(m_isWazaReleasePending, false))
            ReadPart(part);
        return true;
    };
    m_useCounts[static_cast<int>(part)].Acquire(read, [](bool) {});
}

void CMekaGroup::ReleasePart(MekaPart part)
{
    m_useCounts[static_cast<int>(part)].Release([&] { FreePart(part); });
}

int CMekaGroup::GetUseCount(MekaPart part) const
{
    return m_useCounts[static_cast<int>(part)].Get();
}

void CMekaGroup::FreePart(MekaPart part)
{
    switch (part)
    {
    case MekaPart::Status:
        m_pStatusData.reset();
        break;
    case MekaPart::Motion:
        m_walkMotions = {};
        break;
    case MekaPart::Waza:
        // Set even outside a battle, since FreeDeferredWaza clears the records only when it finds
        // the flag.
        m_isWazaReleasePending = true;
        if (!IsHudBattle())
            FreeDeferredWaza();
        break;
    case MekaPart::CpuEvent:
        m_cpuEvents.clear();
        break;
    case MekaPart::Voice:
        m_voiceTable->Clear();
        break;
    case MekaPart::Anvelt:
        m_motionSets.clear();
        m_voiceSets.clear();
        m_wazaSets.clear();
        break;
    }
}

void CMekaGroup::FreeDeferredWaza()
{
    // Does nothing when LoadPart has cancelled the release in the meantime, so records in use
    // again survive.
    if (std::exchange(m_isWazaReleasePending, false))
        m_wazas.clear();
}

int CMekaGroup::GetWazaGroupNo() const
{
    return m_pStatusData ? m_pStatusData->wazaGroup : -1;
}

MekaMotionSlot CMekaGroup::GetMotionSlot(int slot) const
{
    const MekaMotionSlot* found = FindRecord(m_motionSlots, slot);
    return found ? *found : MekaMotionSlot{};
}

const MekaWalkMotion* CMekaGroup::GetWalkMotion(int index) const
{
    return FindRecord(m_walkMotions, index);
}

int CMekaGroup::GetWazaCount() const
{
    return static_cast<int>(m_wazas.size());
}

// The caller shares ownership, so a record it holds stays valid after the list is cleared.
std::shared_ptr<const CMekaWazaGroup> CMekaGroup::GetWaza(int index) const
{
    const auto* found = FindRecord(m_wazas, index);
    return found ? *found : nullptr;
}

bool CMekaGroup::HasWaza(int index) const
{
    const auto record = GetWaza(index);
    return record && record->wazaNo >= 0;
}

std::string CMekaGroup::GetWazaName(int index) const
{
    const auto record = GetWaza(index);
    return record ? record->name : "ERROR(1)";
}

int CMekaGroup::CountWazaOfCategory(int category) const
{
    // The projection dereferences each pointer, so the list must not hold null.
    return static_cast<int>(std::ranges::count(m_wazas, category, &CMekaWazaGroup::category));
}

CMekaGroup::WazaOwner CMekaGroup::GetWazaOwner(int index, int level) const
{
    const auto record = GetWaza(index);
    if (!record)
        return {};
    // Levels of a move follow each other: number 40 at level 2 gives 42. The level is not checked
    // here.
    return {g_mekaGroupManager ? g_mekaGroupManager->FindByWazaGroup(record->wazaGroup) : -1, record->wazaNo + level};
}

int CMekaGroup::GetCpuEventCount() const
{
    return static_cast<int>(m_cpuEvents.size());
}

std::shared_ptr<const CCpuEventGroup> CMekaGroup::GetCpuEvent(int index) const
{
    const auto* found = FindRecord(m_cpuEvents, index);
    return found ? *found : nullptr;
}

CMekaWazaGroup& CMekaGroup::InsertWazaRecord(int index, bool followPrevious)
{
    // The reference is to the shared record, so later insertions do not invalidate it.
    return *m_wazas[InsertNamed(m_wazas, index, std::make_shared<CMekaWazaGroup>(*this), followPrevious)];
}

CCpuEventGroup& CMekaGroup::InsertCpuEventRecord(int index, bool followPrevious)
{
    return *m_cpuEvents[InsertNamed(m_cpuEvents, index, std::make_shared<CCpuEventGroup>(), followPrevious)];
}

MekaWalkMotion& CMekaGroup::InsertWalkMotion(int index, bool followPrevious)
{
    // Walk motions are stored by value, so the next insertion or removal may invalidate this
    // reference.
    return m_walkMotions[InsertNamed(m_walkMotions, index, {}, followPrevious)];
}

void CMekaGroup::RemoveWalkMotion(int index)
{
    RemoveRecords(m_walkMotions, index);
}
