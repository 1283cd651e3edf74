/*
 * Passes the record of a unit's move to ToolFields and finds the move itself by way of its group;
 * a missing manager or group gives null.
 */
#include "waza/unit/MekaWazaGroup.h"

#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroup.h"

void CMekaWazaGroup::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f.Store(isLoaded, true);
    f("技名", name);
    f("ヘッダ名", headerName);
    f("コメント", comment);
    f("技グループ番号", wazaGroup);
    f("技番号", wazaNo);
    f("アタックLV", attackLevel);
    f("必要興奮度(10000=100%)", requiredExcite);
    f.Lenient("カテゴリー", category);
    f.Lenient("攻撃タイプ", attackType);
    f("基準攻撃力", baseAttack);
    f("パートナー装備番号", partnerEquipNo);
    f("フラグ", flags);
    f("ファイル保存フラグ", saveFlag);
}

int CMekaWazaGroup::GetWazaGroupNo() const
{
    // Group 0 is a valid number of its own; only a negative one asks the owner, which must then be
    // set.
    return wazaGroup >= 0 ? wazaGroup : m_owner->GetWazaGroupNo();
}

CWazaGroup* CMekaWazaGroup::GetWazaGroup() const
{
    return g_wazaGroupManager ? g_wazaGroupManager->Get(GetWazaGroupNo()) : nullptr;
}

std::shared_ptr<const CWaza> CMekaWazaGroup::GetWaza(int offset) const
{
    const CWazaGroup* group = GetWazaGroup();
    // The offset counts from this record's move: wazaNo 12 and offset 2 ask for move 14.
    return group ? group->GetWaza(wazaNo + offset) : nullptr;
}
