/*
 * Connects the events that change a unit's status, weapon or form to the tool's fields and
 * describes them. The status event keeps its parameters in two parallel arrays, uses and changes,
 * and a name table in the same order turns them into text. The other two hold one number, with a
 * special value for nothing set.
 */
#include "waza/event/fight/EventUnitState.h"

#include "base/Format.h"
#include "waza/event/NameOf.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr SlotRow kStatusRows[] = {{CEventStatus::kEffect, EventType::WazaSelect, "エフェクト"}};
constexpr SlotTable kStatusSlots{30, kStatusRows, 1 << 20 | 1 << 21};
constexpr SlotTable kToolParamSlots{1, {}};

constexpr const char* kInsertNames[] = {"未設定", "上書き", "上書き不可", "重複登録可能"};

// Entry i names uses[i] and changes[i], so the order must not change alone. If kParameterCount
// grows without a new name, the last entry is a null pointer that would reach %s.
constexpr const char* kParameterNames[CEventStatus::kParameterCount] = {
    "信頼度",         "ＨＰ",     "ＱＶゲージ",     "回復",     "武器攻撃", "能力攻撃",
    "回避",           "武器防御", "能力防御",       "武器速度", "能力速度", "カウンター攻撃",
    "カウンター防御", "移動速度", "ゲージ上昇速度", "根性値",   "過激度",   "高揚度",
};

// The weapon number is the index, so a name inserted in the middle would rename the weapons after
// it.
constexpr const char* kWeaponNames[] = {
    "Wブレード",
    "ハンマー",
    "薙刀",
    "レイピア",
    "ランス",
    "バズーカ",
    "ナイフ",
    "ロッド",
    "サイス",
    "ハンドガン",
    "ハンドガン（セツラ）",
    "手斧",
    "槍",
    "弓矢",
    "手甲",
    "杖",
    "日本刀",
};

} // namespace

CEventStatus::CEventStatus() : sub(kStatusSlots) {}

void CEventStatus::Fields(ToolFields& f)
{
    f("使用フラグ", uses);
    f("パラメータ", changes);
    f("ヒット時フラグ", isOnHit);
    f("ターゲットタイプ", targets);
    f("挿入タイプ", insertType);
    f("終了タイプ", endType);
    f("終了時間", endTime);
    f("データタイプ", dataType);
    f("開始時間", startTime);
    f("待ち時間", waitTime);
    f("優先度", priority);
    f("繰り返しタイプ", repeatType);
    f.Slots(sub);
}

std::string CEventStatus::GetDescription() const
{
    std::string text = NameOf(kInsertNames, insertType);
    // Appends to text by reference and skips unused parameters: with uses[1] set and changes[1] at
    // 50 it adds " ＨＰ 50".
    const auto add = [&text](bool isUsed, const char* name, int amount) {
        if (isUsed)
            text += Format(" %s %d", name, amount);
    };
    for (int i = 0; i < kParameterCount; ++i)
        add(uses[i], kParameterNames[i], changes[i]);
    // These two lie outside the arrays and are not passed on by Fields, so they need calls of
    // their own.
    add(hasHighTension, "HighTension", highTension);
    add(hasRedBlock, "RedTension", redBlock);
    return text;
}

void CEventChangeWeapon::Fields(ToolFields& f)
{
    f("武器タイプ", weapon);
}

std::string CEventChangeWeapon::GetDescription() const
{
    // The sign is tested first, so that the default of -1 is never used to look up a name.
    return Format("武器 : %s", weapon < 0 ? "なし" : NameOf(kWeaponNames, weapon));
}

CEventWazaToolParam::CEventWazaToolParam() : sub(kToolParamSlots) {}

void CEventWazaToolParam::Fields(ToolFields& f)
{
    f("フラグ", formSwitch);
    f.Slots(sub);
}

std::string CEventWazaToolParam::GetDescription() const
{
    // kUnset is -999 stored as unsigned, so it must be compared before the cast; other values
    // print as a signed number.
    return formSwitch == kUnset ? "設定なし" : Format("ウロ状態: %d ", static_cast<int>(formSwitch));
}
