/*
 * Hands the common values of a unit group to ToolFields one by one, each under its label;
 * comboGradeBase is not among them and keeps the value it has.
 */
#include "waza/unit/MekaStatus.h"

#include "waza/file/ToolFields.h"

void MekaStatusData::Fields(ToolFields& f)
{
    f("メカ名", name);
    f("コメント", comment);
    f("技グループ番号", wazaGroup);
    f("Sprグループ番号", spriteGroup);
    f("フラグ", flags);
    f("グループフラグ", groupFlags);
    f("強さLV", strengthLevel);
    f("経験値", experience);
    f("評判経験値", reputation);
    f("取得鉱石", ore);
    f("HP(LV1)", baseHp);
    f("HP(LVUP)", hpPerLevel);
    f("フォース1LV", forceLevel);
    f("常時装甲", armour);
    f("常時ガードポイント", guardPoints);
    // A single call takes the whole array of 18, so changing kParameters changes what passes here;
    // partnerCpu at the end does the same with its 7.
    f("パラメータ", parameters);
    f("基礎防御力", defence);
    f("重さ", weight);
    f("歩き速度", walkSpeed);
    f("ダッシュ速度", dashSpeed);
    f("サーチダッシュ速度", searchDashSpeed);
    f("ブーストダッシュ速度", boostDashSpeed);
    f("FrontRolling速度", frontRollingSpeed);
    f("BackRolling速度", backRollingSpeed);
    f("BackStep速度", backStepSpeed);
    f("回避速度", evasionSpeed);
    f("ジャンプ力", jumpPower);
    f("ジャンプ最低重力", jumpMinGravity);
    f("ジャンプ重さ", jumpWeight);
    f("ジャンプ速度(X)", jumpSpeedX);
    f("浮遊高さ", floatHeight);
    f("デフォルト頭身", headScale);
    f("デフォルト等身", bodyScale);
    f("デフォルト等身(NoEffect)", bodyScaleNoEffect);
    f("パートナーCPU番号", partnerCpu);
}
