/*
 * Sets the defaults of the computer's task events and walks their fields. Each subclass opens its
 * own block and walks the base block inside it before its own fields, so a change to
 * CCpuEvent::Walk changes the layout of all of them.
 */
#include "waza/cpu/CpuEvent.h"

#include "waza/file/ToolFields.h"

CCpuEvent::CCpuEvent()
{
    range.flags = CCpuCheckCollision::kAroundSelf;
    range.range = {CCpuCheckCollision::kReachesTarget, CCpuCheckCollision::kReachesTarget};
    endRange.range = {0, 0};
}

void CCpuEvent::Walk(ToolFields& f)
{
    f.Block("Source\\cpu\\CCpuEvent", [&] {
        DataType dataType = GetDataType(); // the task has read it already, and made this class for it
        f.Term("target", target);
        f("データタイプ", dataType);
        f("優先度", priority);
        f("CPULV", cpuLevel);
        f("確率", probability);
        f("非ロック確率", nonLockProbability);
        f(range);
        f("最小角度", minAngle);
        f("最大角度", maxAngle);
        f("最小HP", minHp);
        f("最大HP", maxHp);
        f(endRange);
        f("終了最小角度", endMinAngle);
        f("終了最大角度", endMaxAngle);
        f("自分条件", ownCondition);
        f("敵条件", enemyCondition);
        f("終了自分条件", endOwnCondition);
        f("終了敵条件", endEnemyCondition);
        f("反撃フラグ", counterFlag);
    });
}

void CCpuEventMove::Walk(ToolFields& f)
{
    f.Block("Source\\cpu\\CCpuEventMove", [&] {
        // Called by its qualified name, since a plain Walk would be virtual and end up here again.
        CCpuEvent::Walk(f);
        f("移動タイプ", moveType);
        f("移動速度補正率", speedRate);
        f("慣性", inertia);
        f("移動ロックタイプ", moveAim);
        f("角度補正", angleCorrection);
        f("視点タイプ", viewAim);
        f("視点角度補正", viewCorrection);
        f("ジャンプタイプ", jumpType);
        f("ジャンプ力", jumpPower);
        f("重さ", weight);
        f("フラグ", flags);
        f("攻撃遷移確率", attackProbability);
    });
}

CCpuEventAttack::CCpuEventAttack()
{
    // Of the motions 0x3FFF this takes away 0x700, leaving 0x38FF: an attack does not begin on an
    // enemy that is slammed down, lying or getting up.
    enemyCondition = kMotions & ~(kSlammedDown | kDown | kGettingUp);
    // Adds to the base default, which is already set here: 0x37C0 becomes 0x23FC0, so guarding or
    // being in no move also ends the task.
    endOwnCondition |= kGuarding | kNotInMove;
}

void CCpuEventAttack::Walk(ToolFields& f)
{
    f.Block("Source\\cpu\\CCpuEventAttack", [&] {
        CCpuEvent::Walk(f);
        f("技番号", wazaNumber);
    });
}

void CCpuEventJumpGroup::Walk(ToolFields& f)
{
    f.Block("Source\\cpu\\CCpuEventJumpGroup", [&] {
        CCpuEvent::Walk(f);
        f("ジャンプ位置", jumpPosition);
    });
}
