/*
 * Answers questions about animations from fixed tables: the name of a motion slot, the motion file
 * that stands in for a missing one, and the slot that is read without a weapon. Beside them, the
 * Fields() methods hand the records that put moves in place of animations to ToolFields. The
 * lookups keep no state and accept numbers outside their range; those that return text then give
 * an empty one, not null.
 */
#include "waza/unit/MekaMotion.h"

#include "waza/file/ToolFields.h"

namespace
{

// In the order of the MotionSlot numbers, which serve as index: 0 is Stand, 33 is UnarmedDash. A
// slot added in the middle needs its name at the same place, or the later names shift. One name
// too few still compiles and leaves a null pointer at the end.
constexpr const char* kSlotNames[MotionSlot::Count] = {"立ち",
                                                       "歩行01",
                                                       "歩行02",
                                                       "ダッシュ（開始）",
                                                       "ダッシュ（持続）",
                                                       "後ろダッシュ（持続）",
                                                       "ダッシュ（硬直）",
                                                       "ガード",
                                                       "ガード戻り",
                                                       "のけぞり",
                                                       "のけぞり戻り",
                                                       "吹き飛び(通常)",
                                                       "吹き飛び(横)",
                                                       "吹き飛び(上)",
                                                       "吹き飛び(下)",
                                                       "ダウン（仰向け）",
                                                       "ダウン（うつ伏せ）",
                                                       "気絶(スタン)",
                                                       "起き上がり（仰向け）",
                                                       "起き上がり（うつ伏せ）",
                                                       "ジャンプ前動作",
                                                       "ジャンプ",
                                                       "前方ジャンプ",
                                                       "後方ジャンプ",
                                                       "着地",
                                                       "回避：前",
                                                       "回避：後",
                                                       "バックステップ",
                                                       "緊急回避：後方",
                                                       "緊急回避：ジャンプ",
                                                       "サーチダッシュ",
                                                       "武器なし立ち",
                                                       "武器なし歩き",
                                                       "武器なし走り"};

// Indexed by motion type, not by MotionSlot: there are 39 types but 34 slots. Types may share a
// file, as 18 to 21 do, and an empty text marks a type without one, such as 4.
constexpr const char* kDefaultMotionFiles[kMotionTypes] = {
    "0000_0100_00000001.mot", // 0
    "0000_0100_00000002.mot",
    "0000_0200_00000000.mot",
    "0000_0200_00000000.mot",
    "",
    "0000_0300_00000001.mot", // 5
    "",
    "",
    "0000_0300_00000002.mot",
    "",
    "0000_0400_00000001.mot", // 10
    "0000_0400_00000002.mot",
    "0000_0500_00000001.mot",
    "0000_0400_00000003.mot",
    "0000_0500_00000002.mot",
    "0000_0400_00000004.mot", // 15
    "0000_0500_00000004.mot",
    "0000_0500_00000005.mot",
    "0000_0600_00000011.mot",
    "0000_0600_00000011.mot",
    "0000_0600_00000011.mot", // 20
    "0000_0600_00000011.mot",
    "0000_0600_00000000.mot",
    "0000_0600_00000006.mot",
    "0000_0600_00000008.mot",
    "0000_0600_00000000.mot", // 25
    "0000_0600_00000004.mot",
    "0000_0600_00000004.mot",
    "0000_0600_00000005.mot",
    "0000_0600_00000001.mot",
    "0000_0600_00000001.mot", // 30
    "0000_0600_00000003.mot",
    "0000_0700_00000000.mot",
    "0000_0600_00000012.mot",
    "0000_0100_00000004.mot",
    "0000_0100_00000005.mot", // 35
    "0000_0100_00000001.mot",
    "0000_0200_00000000.mot",
    "0000_0300_00000001.mot",
};

} // namespace

void MekaMotionSlot::Fields(ToolFields& f)
{
    f("メカグループ名", group);
    f("技名", waza);
}

void MekaWalkMotion::Fields(ToolFields& f)
{
    f("名前", name);
    f("ヘッダ名", headerName);
    // One group number serves both moves, while each move has a label of its own.
    f("メカグループ名", group);
    f("技名1", waza[0]);
    f("技名2", waza[1]);
}

// Several slots fall together: 1 and 2 both give 32, 4 and 5 both give 33. Start and end of a
// dash, 3 and 6, come back unchanged, as do numbers outside. So do the unarmed slots, which makes
// a second call harmless.
int GetUnarmedMotionSlot(int slot)
{
    switch (slot)
    {
    case MotionSlot::Stand:
        return MotionSlot::UnarmedStand;
    case MotionSlot::Walk1:
    case MotionSlot::Walk2:
        return MotionSlot::UnarmedWalk;
    case MotionSlot::Dash:
    case MotionSlot::BackDash:
        return MotionSlot::UnarmedDash;
    default:
        return slot;
    }
}

const char* GetMotionSlotName(int slot)
{
    return slot >= 0 && slot < MotionSlot::Count ? kSlotNames[slot] : "";
}

const char* GetDefaultMotionFile(int type)
{
    // An empty text has two causes: type 4 is in the table but has no file, type 39 is outside.
    return type >= 0 && type < kMotionTypes ? kDefaultMotionFiles[type] : "";
}
