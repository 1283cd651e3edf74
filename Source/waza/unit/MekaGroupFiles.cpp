/*
 * Reads and writes a unit group's record and its parts, each part in a file of its own. PartFields
 * lists the fields once, and the reader or writer passed in sets the direction. The Anvelt part is
 * computed from the other parts on saving and read back as a plain run of sets, so SaveAnvelt and
 * ReadAnvelt have to keep the same order. Reading it also needs the moves in place, since they
 * decide how many sets follow.
 */
#include "waza/unit/MekaGroup.h"

#include "engine/platform/Trace.h"
#include "waza/file/TablePaths.h"
#include "waza/file/ToolFields.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroupVoiceManager.h"
#include "waza/unit/MotionSets.h"

namespace
{

struct PartRow
{
    const char* word;
    const char* tag;
    const char* errorName;
};
// Indexed by the value of MekaPart, so the rows have to keep its order.
constexpr PartRow kPartRows[kMekaParts] = {
    {"Status", "MekaStatus", "STATUS"},       {"Motion", "MekaMotion", "MOTION"}, {"Waza", "MekaWaza", "WAZA"},
    {"CpuEvent", "MekaCpuGroup", "CPUGROUP"}, {"Voice", "MekaVoice", "VOICE"},    {"Anvelt", "MekaAnvelt", "ANVELT"},
};

constexpr int kSmallestWalkMotionBytes = 14;
constexpr int kSmallestAlgorithmBytes = 6;
constexpr int kSmallestSetBytes = 16;

const PartRow& GetRow(MekaPart part)
{
    return kPartRows[static_cast<int>(part)];
}

// Saves a fresh set that `fill` has filled.
template <class Fill>
void SaveSet(CWazaToolFile& file, Fill fill)
{
    // The set lives only for this call, so saving does not disturb the group's own sets or their
    // loads.
    CAnvelt set;
    set.InitWazaFlags();
    fill(set);
    set.SaveData(file);
}

} // namespace

bool CMekaGroup::RowFields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return false;
    f("ファイル名", fileName);
    f("ヘッダ名", headerName);
    f("ユニット名", unitName);
    return true;
}

void CMekaGroup::Load(CWazaToolFile& file)
{
    const CToolFileBlockReader block(file);
    FieldReader reader(file);
    if (block.IsPresent())
        RowFields(reader);
}

void CMekaGroup::Save(CWazaToolFile& file)
{
    const CToolFileBlockWriter block(file, "Source\\CMekaGroup");
    FieldWriter writer(file);
    // The parts are written only after the row itself, and a part that fails marks this file
    // failed too.
    if (RowFields(writer) && !SaveParts(file.GetForm()))
        file.SetFailed();
}

std::string CMekaGroup::GetPartEntryName(MekaPart part) const
{
    // A group with the file name "abc" gets "abcMotion.mek" for its motions.
    return fileName + GetRow(part).word + ".mek";
}

std::string CMekaGroup::GetPartFilePath(MekaPart part, bool binary) const
{
    const std::string name = fileName + "\\" + GetPartEntryName(part);
    if (binary)
        return GetSavePath("Dat\\Meka\\" + name);
    // The empty path tells SavePartFile that there is nothing to write, which counts as success.
    return g_toolPaths ? "" : "Dat\\Txt\\Meka\\" + name + ".txt";
}

void CMekaGroup::PartFields(MekaPart part, ToolFields& f)
{
    switch (part)
    {
    case MekaPart::Status:
        m_pStatusData->Fields(f);
        break;
    case MekaPart::Motion:
        for (MekaMotionSlot& slot : m_motionSlots)
            slot.Fields(f);
        f.Store(m_walkMotions, {});
        f.Items(m_walkMotions, f.Count("歩きMotion数", m_walkMotions.size(), kSmallestWalkMotionBytes),
                [&](MekaWalkMotion& walk) { walk.Fields(f); });
        break;
    case MekaPart::Waza:
        f.Items(m_wazas, f.Count("技数", m_wazas.size(), sizeof(int)), [&](std::shared_ptr<CMekaWazaGroup>& record) {
            // A place that is still null gets its record just before the fields pass through it;
            // an existing record is kept.
            f(*(record ? record : record = std::make_shared<CMekaWazaGroup>(*this)));
        });
        break;
    case MekaPart::CpuEvent:
        f.Items(m_cpuEvents, f.Count("CPUグループ数", m_cpuEvents.size(), kSmallestAlgorithmBytes),
                [&](std::shared_ptr<CCpuEventGroup>& record) {
                    f(*(record ? record : record = std::make_shared<CCpuEventGroup>()));
                });
        break;
    case MekaPart::Voice:
        f(*m_voiceTable);
        break;
    case MekaPart::Anvelt: // is computed when it is written, and has no list
        break;
    }
}

void CMekaGroup::ReadPart(MekaPart part)
{
    // Created before the file is opened, so a missing or damaged file still leaves status data
    // with its initial values.
    if (part == MekaPart::Status)
        m_pStatusData = std::make_unique<MekaStatusData>();
    const auto file = OpenToolFileFromPack(GetPartEntryName(part));
    if (!file)
        return;
    const CToolFileBlockReader block(*file);
    FieldReader reader(*file);
    if (block.IsPresent() && part == MekaPart::Anvelt)
        ReadAnvelt(*file);
    else if (block.IsPresent())
        PartFields(part, reader);
    if (file->HasFailed())
        Trace("%s is damaged", GetPartEntryName(part).c_str());
}

void CMekaGroup::ReadAnvelt(CWazaToolFile& file)
{
    // The sets are appended, so the three lists have to be empty at this point.
    for (int i = 0; i < MekaAssets::kMotionSets; ++i)
        m_motionSets.push_back(std::make_unique<CAnvelt>(file));
    const int emotions = file.CheckCount(file.ReadUInt(), kSmallestSetBytes);
    for (int i = 0; i < emotions; ++i)
        m_voiceSets.push_back(std::make_unique<CAnvelt>(file));
    for (const auto& record : m_wazas)
    {
        const int levels = record->isLoaded ? GetLevelCount(*record) : 0;
        // Only existing levels take a set from the file; null fills the rest. With three sets per
        // record, a single-level record takes one set and two nulls, which keeps the numbering of
        // FindWazaSet valid.
        for (int level = 0; level < GetSetsPerRecord(); ++level)
            m_wazaSets.push_back(level < levels ? std::make_unique<CAnvelt>(file) : nullptr);
    }
    // Kept as long as m_wazaSets, because a set's number serves as index into both.
    m_state.wazaUses.assign(m_wazaSets.size(), 0);
}

// A part that nobody has loaded is read first, so that its file is not replaced by an empty one.
bool CMekaGroup::SaveParts(ToolForm form)
{
    constexpr MekaPart kSources[] = {MekaPart::Status, MekaPart::Motion, MekaPart::Waza, MekaPart::CpuEvent,
                                     MekaPart::Voice};
    for (const MekaPart part : kSources)
        LoadPart(part);
    bool isSaved = true;
    // The &= does not short-circuit, so one failing part does not keep the others from being
    // written.
    for (int part = 0; part < kMekaParts; ++part)
        isSaved &= SavePartFile(static_cast<MekaPart>(part), form);
    // Gives back only the loads made above, leaving the uses of other holders alone.
    for (const MekaPart part : kSources)
        ReleasePart(part);
    return isSaved;
}

bool CMekaGroup::SavePartFile(MekaPart part, ToolForm form)
{
    const std::string path = GetPartFilePath(part, form == ToolForm::Binary);
    if (path.empty() || SaveToolFile(path, form, [&](CWazaToolFile& file) { WritePart(part, file); }))
        return true;
    TraceDetail("SAVE ERROR : CMekaGroup(%s) : %s", GetRow(part).errorName, path.c_str());
    return false;
}

void CMekaGroup::WritePart(MekaPart part, CWazaToolFile& file)
{
    const CToolFileBlockWriter block(file, GetRow(part).tag);
    FieldWriter writer(file);
    // The voice table opens sections of its own in its Fields, so none is put around it here.
    if (part == MekaPart::Voice)
        return PartFields(part, writer);
    const CToolFileSectionWriter section(file);
    if (part == MekaPart::Anvelt)
        SaveAnvelt(file);
    else
        PartFields(part, writer);
}

void CMekaGroup::SaveAnvelt(CWazaToolFile& file) const
{
    // No count goes before the motion sets, so MakeMotionSets has to yield exactly the kMotionSets
    // that ReadAnvelt expects.
    for (CAnvelt& set : MakeMotionSets(*this))
        set.SaveData(file);

    file.WriteUInt("エモーション数", m_voiceTable->GetEmotionCount());
    // One set per emotion, in order, so the emotion's number is also the index of its voice set.
    for (int emotion = 0; emotion < m_voiceTable->GetEmotionCount(); ++emotion)
        SaveSet(file, [&](CAnvelt& set) { m_voiceTable->RegisterVoices(set, emotion); });

    for (const auto& record : m_wazas)
    {
        const bool isLeftOut = g_toolPaths && record->saveIndex < 0;
        for (int level = 0; !isLeftOut && level < GetLevelCount(*record); ++level)
            SaveSet(file, [&](CAnvelt& set) { set.AddWaza(record->wazaGroup, record->wazaNo + level); });
    }
}
