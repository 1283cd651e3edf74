/*
 * Connects the events for an object's look to the tool's fields, to the set of used assets and to
 * their descriptions. Sprite and motion events register what they show in a CAnvelt, while the
 * blend, shake and face events build a text from their values. For the blend and the shake that
 * text also depends on the length of the event's window.
 */
#include "waza/event/body/EventSprite.h"

#include "waza/asset/Anvelt.h"
#include "waza/asset/MotionFaceGroupManager.h"
#include "waza/file/ToolFields.h"

void CEventSprite::Fields(ToolFields& f)
{
    f("グループ番号", group);
    f("アニメ番号", anime);
    f("パターン番号", pattern);
}

void CEventSprite::RegisterAnvelt(CAnvelt& set) const
{
    set.AddSprite(group, anime, pattern);
}

void CEventMotion::Fields(ToolFields& f)
{
    f("グループ番号", group);
    f("モーション番号", motion);
    f("キーフレーム値", keyFrame);
}

void CEventMotion::RegisterAnvelt(CAnvelt& set) const
{
    // The key frame is left out, so events that use different keys of one motion register the same
    // pair.
    set.AddMotion(group, motion);
}

void CEventSpriteAttr::Fields(ToolFields& f)
{
    f("属性タイプ", type);
    f("開始タイプ", startType);
    f("開始属性値", start.strength);
    f("開始属性R", start.red);
    f("開始属性G", start.green);
    f("開始属性B", start.blue);
    f("終了タイプ", endType);
    f("終了属性値", end.strength);
    f("終了属性R", end.red);
    f("終了属性G", end.green);
    f("終了属性B", end.blue);
}

std::string CEventSpriteAttr::GetDescription() const
{
    return DescribeAttr(GetSpriteAttrInfo(type), start, end, GetFrameLength());
}

void CEventSpriteYure::Fields(ToolFields& f)
{
    f.Term("direction", direction);
    f("ゆれタイプ", type);
    f("開始ゆれタイプ", startAmplitude);
    f("終了ゆれタイプ", endAmplitude);
    f("速度", period);
}

std::string CEventSpriteYure::GetDescription() const
{
    return DescribeYure(type, startAmplitude, endAmplitude, period, GetFrameLength());
}

void CEventFace::Fields(ToolFields& f)
{
    f("番号", number);
}

std::string CEventFace::GetDescription() const
{
    // Without a manager the face stays null and the name is left blank. A negative number shows as
    // なし whatever the lookup gave.
    const CMotionFaceGroup* face = g_motionFaceGroupManager ? g_motionFaceGroupManager->Get(number) : nullptr;
    return "表情 : " + (number < 0 ? "なし" : face ? face->name : "");
}
