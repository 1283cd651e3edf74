#pragma once

#include "waza/file/LoadCount.h"
#include "waza/unit/Loadout.h"
#include "waza/unit/MekaGroupAnveltState.h"
#include "waza/unit/MekaMotion.h"
#include "waza/unit/MekaStatus.h"
#include "waza/unit/MekaWazaGroup.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class CCpuEventGroup;
class CCpuEventTask;
class CFile;
class CMekaGroupVoiceManager;
class CWazaToolFile;
class ToolFields;
enum class ToolForm;

// The six files of a unit group.
enum class MekaPart
{
    Status,
    Motion,
    Waza,
    CpuEvent,
    Voice,
    Anvelt,
};
inline constexpr int kMekaParts = 6;

// A unit group: the master data of one kind of fighter. One row of the unit-group table, which owns it, and six parts
// in files of their own, which are read on demand and counted one by one.
//
// Whoever holds a use of a part may read it. A release too many is ignored; a missing file leaves its part empty, and
// the status record at its defaults. The groups of the table are for the main thread; the unit loader has copies.
class CMekaGroup
{
public:
    CMekaGroup();
    ~CMekaGroup();
    CMekaGroup(const CMekaGroup&) = delete;
    CMekaGroup& operator=(const CMekaGroup&) = delete;

    // The row alone, without anything loaded. What a copy loads from the tables is in memory for the group as well.
    std::unique_ptr<CMekaGroup> CopyRow() const;

    // Makes the unit ready for battle. ReleaseAll takes the same `assets`.
    void LoadAll(const MekaAssets& assets, const Loadout& loadout);
    void ReleaseAll(const MekaAssets& assets, const Loadout& loadout);

    void LoadPart(MekaPart part);
    void ReleasePart(MekaPart part);
    int GetUseCount(MekaPart part) const;

    void LoadStatus() { LoadPart(MekaPart::Status); }
    void LoadMotion() { LoadPart(MekaPart::Motion); }
    void LoadWaza() { LoadPart(MekaPart::Waza); }
    void LoadCpuEvent() { LoadPart(MekaPart::CpuEvent); }
    void LoadVoice() { LoadPart(MekaPart::Voice); }
    void LoadAnvelt() { LoadPart(MekaPart::Anvelt); }
    void ReleaseStatus() { ReleasePart(MekaPart::Status); }
    void ReleaseMotion() { ReleasePart(MekaPart::Motion); }
    void ReleaseWaza() { ReleasePart(MekaPart::Waza); } // in a fight the records stay until FreeDeferredWaza
    void ReleaseCpuEvent() { ReleasePart(MekaPart::CpuEvent); }
    void ReleaseVoice() { ReleasePart(MekaPart::Voice); }
    void ReleaseAnvelt() { ReleasePart(MekaPart::Anvelt); }
    void FreeDeferredWaza();

    // What is loaded. A number outside answers null, or an empty slot.
    int GetWazaGroupNo() const; // of the status record; -1 without one
    MekaMotionSlot GetMotionSlot(int slot) const;
    const MekaWalkMotion* GetWalkMotion(int index) const;
    int GetWazaCount() const;
    std::shared_ptr<const CMekaWazaGroup> GetWaza(int index) const;
    bool HasWaza(int index) const;            // a record that names a move
    std::string GetWazaName(int index) const; // "ERROR(1)" without such a record
    int CountWazaOfCategory(int category) const;
    int GetCpuEventCount() const;
    std::shared_ptr<const CCpuEventGroup> GetCpuEvent(int index) const;
    CMekaGroupVoiceManager& GetVoiceTable() const { return *m_voiceTable; }

    // The unit group whose own move group holds a record's move, and the move's number at a level; both -1 without
    // such a record.
    struct WazaOwner
    {
        int group = -1;
        int waza = -1;
    };
    WazaOwner GetWazaOwner(int index, int level) const;

    // Assets (MekaGroupAssets.cpp). `kinds` are bits of AssetKind; negative numbers are the selectors of MekaAssets.
    void LoadAnveltKinds(unsigned kinds);
    void ReleaseAnveltKinds(unsigned kinds);
    void AddMotionMask(int mask);
    void RemoveMotionMask(int mask);
    void LoadWazaAnvelt(int record, int level);
    void ReleaseWazaAnvelt(int record, int level);
    void LoadWeaponWazaAnvelt(int selector, int level, const Loadout& loadout);
    void ReleaseWeaponWazaAnvelt(int selector, int level, const Loadout& loadout);
    void LoadVoiceAnvelt(int voice);
    void ReleaseVoiceAnvelt(int voice);
    void LoadCpuEventAnvelt(int cpu, const Loadout& loadout);
    void ReleaseCpuEventAnvelt(int cpu, const Loadout& loadout);

    CMekaGroupAnveltState GetAnveltState() const;
    // The first algorithm whose assets are loaded; -1 without one.
    int GetDefaultCpuAlgorithm() const;

    // Pictures that are still read in the background. Main thread.
    bool IsAnveltLoading() const;
    void PrioritizeAnveltLoading() const;
    void WaitAnveltLoaded() const;

    // Saved games (MekaGroupRestore.cpp). Before one is read, the state is either put aside or released; afterwards
    // RestoreAnveltState goes to the state that was read: by difference from the one put aside (`shortcut`), or
    // from what LoadAll has just given. ReleaseStashedAnvelt is for a group that the saved game does not hold.
    void WriteAnveltState(CFile& file) const;
    void ReadAnveltState(CFile& file);
    void PrepareAnveltRestore(bool keep, const Loadout& loadout);
    void StashAnveltState();
    void ReleaseAllAnvelt(const Loadout& loadout);
    void ReleaseStashedAnvelt(const Loadout& loadout);
    void RestoreAnveltState(bool shortcut);

    // The row of the table (MekaGroupFiles.cpp). Saving writes the parts too, in the form of `file`, and makes the
    // asset sets anew; `file` fails when a part could not be written.
    void Load(CWazaToolFile& file);
    void Save(CWazaToolFile& file);
    std::string GetPartFilePath(MekaPart part, bool binary) const;
    std::string GetPartEntryName(MekaPart part) const;

    // Editing, of parts that are loaded. A record is appended when there is no such place. It gets the next free header
    // name, counted on from that of the record in front of it with `followPrevious`, else from its own.
    CMekaWazaGroup& InsertWazaRecord(int index, bool followPrevious);
    CCpuEventGroup& InsertCpuEventRecord(int index, bool followPrevious);
    MekaWalkMotion& InsertWalkMotion(int index, bool followPrevious);
    void RemoveWalkMotion(int index); // -999: all

    std::string fileName; // of its parts; also names its icon and its face on the gauges
    std::string headerName = "0001";
    std::string unitName; // the unit file of its model; empty for a unit that is drawn as a sprite
    int saveIndex = -1;

    std::unique_ptr<MekaStatusData> m_pStatusData;               // null while the part is not loaded
    std::array<MekaMotionSlot, MotionSlot::Count> m_motionSlots; // outlast the release of their part

private:
    using AnveltSets = std::vector<std::unique_ptr<CAnvelt>>;

    void ReadPart(MekaPart part);
    void FreePart(MekaPart part);
    bool RowFields(ToolFields& f); // false for a filler
    void PartFields(MekaPart part, ToolFields& f);
    void ReadAnvelt(CWazaToolFile& file);
    bool SaveParts(ToolForm form);
    bool SavePartFile(MekaPart part, ToolForm form);
    void WritePart(MekaPart part, CWazaToolFile& file);
    void SaveAnvelt(CWazaToolFile& file) const;

    // Only the group "HAR" has three levels of its ordinary moves, and three places for sets with every record.
    int GetSetsPerRecord() const;
    int GetLevelCount(const CMekaWazaGroup& record) const;
    int FindWazaSet(int record, int level) const; // -1 without one

    void LoadMotionSets(unsigned kinds, int mask);
    void ReleaseMotionSets(unsigned kinds, int mask);
    void LoadWazaAnveltSet(unsigned kinds, int set);
    void ReleaseWazaAnveltSet(unsigned kinds, int set);
    void UseWazaSet(int set);
    void UnuseWazaSet(int set);
    void ReleaseVoiceSet(int voice, const char* caller);
    void ChangeSelectedWazas(int selector, int level, const Loadout& loadout, void (CMekaGroup::*change)(int, int));
    void ChangeCpuWazas(int cpu, const Loadout& loadout, void (CMekaGroup::*change)(int, int));
    void ChangeTaskWazas(const CCpuEventTask& task, void (CMekaGroup::*change)(int, int));
    int FindPartnerCpu(const Loadout& loadout) const;
    std::vector<const CAnvelt*> ListSetsInUse() const;

    void RebuildAnveltState();
    void RestoreMotionMasks();
    void RestoreCpuEntries();
    void RestoreWazaUses();
    void RestoreVoice(int voice);
    void CreateAnveltShortCutVoice();

    const CMekaGroup* m_original = this; // in the table

    std::array<LoadCount, kMekaParts> m_useCounts;
    bool m_isWazaReleasePending = false;
    std::vector<MekaWalkMotion> m_walkMotions;
    std::vector<std::shared_ptr<CMekaWazaGroup>> m_wazas;
    std::vector<std::shared_ptr<CCpuEventGroup>> m_cpuEvents;
    std::unique_ptr<CMekaGroupVoiceManager> m_voiceTable;

    AnveltSets m_motionSets;
    AnveltSets m_voiceSets; // by emotion
    AnveltSets m_wazaSets;  // null for a filler record and for a level that a move does not have
    CMekaGroupAnveltState m_state;
    CMekaGroupAnveltState m_stash;
    CMekaGroupAnveltState m_restore;
};
