/*
 * Walks, loads, saves and edits the table of battle voices. Fields visits the shared categories
 * first and then the groups, and each group walks its own names and voices. Work on a single voice
 * goes through GetGroup, so a wrong group number ends in null or false before a list of voices is
 * touched. The records lie directly in vectors, so a pointer or reference handed out here may
 * dangle once its list grows or shrinks.
 */
#include "waza/asset/BattleVoiceGroupManager.h"

#include "state/GlobalState.h"
#include "waza/asset/RecordList.h"
#include "waza/file/ToolFields.h"

namespace
{

const GlobalState kState([] { m_lpVoiceGroupManager.reset(); });

// Handed over with the category count, where the other counts give sizeof(int): a category has two
// texts and no number.
constexpr int kTwoEmptyTexts = 2;

} // namespace

void BattleVoiceGroup::Fields(ToolFields& f)
{
    // On false neither the names nor the voices are walked, so they keep what they held.
    if (!f.RecordHeader(saveIndex))
        return;
    f("キャラ名", name);
    f("ヘッダ名", headerName);
    f.Items(voices, f.LenientCount("ボイス数", voices.size(), sizeof(int)), [&](CBattleVoice& voice) { f(voice); });
    f.NextLine();
}

void CBattleVoiceGroupManager::Fields(ToolFields& f)
{
    const int categoryCount = f.LenientCount("カテゴリ数", categories.size(), kTwoEmptyTexts);
    f.BeginSection();
    f.Items(categories, categoryCount, [&](VoiceTopic& category) {
        f("カテゴリ名", category.name);
        f("ヘッダ名", category.headerName);
        f.NextLine();
    });
    f.EndSection();

    const int groupCount = f.LenientCount("キャラグループ数", groups.size(), sizeof(int));
    f.BeginSection();
    f.Items(groups, groupCount, [&](BattleVoiceGroup& group) { group.Fields(f); });
    f.EndSection();
}

bool CBattleVoiceGroupManager::Load()
{
    const auto file = OpenToolFileFromPack(kBatVoicePaths.entry);
    return file && LoadRecord(*file, *this);
}

bool CBattleVoiceGroupManager::Save(ToolForm form) const
{
    return SaveTableFile(kBatVoicePaths, form, [this](CWazaToolFile& file) { SaveRecord(file, *this); });
}

BattleVoiceGroup* CBattleVoiceGroupManager::GetGroup(int group)
{
    return FindRecord(groups, group);
}

CBattleVoice* CBattleVoiceGroupManager::GetVoice(int group, int number)
{
    BattleVoiceGroup* found = GetGroup(group);
    return found ? FindRecord(found->voices, number) : nullptr;
}

VoiceTopic& CBattleVoiceGroupManager::InsertCategory(int position)
{
    // The place comes from InsertNamed, not from `position`: with 3 categories and a position of 9
    // the record is appended and found at 3.
    return categories[InsertNamed(categories, position, {})];
}

BattleVoiceGroup& CBattleVoiceGroupManager::InsertGroup(int position, BattleVoiceGroup group)
{
    return groups[InsertNamed(groups, position, std::move(group))];
}

CBattleVoice* CBattleVoiceGroupManager::InsertVoice(int group, int position)
{
    BattleVoiceGroup* found = GetGroup(group);
    return found ? &found->voices[InsertNamed(found->voices, position, {})] : nullptr;
}

bool CBattleVoiceGroupManager::DeleteCategory(int position)
{
    return EraseAt(categories, position);
}

bool CBattleVoiceGroupManager::DeleteGroup(int position)
{
    return EraseAt(groups, position);
}

bool CBattleVoiceGroupManager::DeleteVoice(int group, int position)
{
    BattleVoiceGroup* found = GetGroup(group);
    return found && EraseAt(found->voices, position);
}
