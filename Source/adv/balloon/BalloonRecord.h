#pragma once

#include <string>

// The keys inside the state map's child key::Balloons. Numbered ones count from 0 and end at the first gap.
namespace balloonKey
{

inline constexpr const char* Latest = "最新のフキダシ";             // child: a balloon
inline constexpr const char* Other = "フキダシ";                    // children, numbered: the other balloons
inline constexpr const char* KeptChar = "フキダシを残すキャラＩＤ"; // numbered

// Of one balloon.
inline constexpr const char* CharId = "キャラＩＤ";
inline constexpr const char* Message = "メッセージ";
inline constexpr const char* TextColor = "文字色";
inline constexpr const char* Type = "フキダシの種類";
inline constexpr const char* X = "X座標"; // of tails too, like the next
inline constexpr const char* Y = "Y座標";
inline constexpr const char* OffsetX = "オフセットX座標";
inline constexpr const char* OffsetY = "オフセットY座標";
inline constexpr const char* Width = "幅";
inline constexpr const char* Height = "高さ";
inline constexpr const char* Priority = "描画優先度";
inline constexpr const char* FollowCharId = "追従するキャラＩＤ";

inline constexpr const char* Tail = "フキダシの角"; // children, numbered
inline constexpr const char* TailPattern = "ページ番号";
inline constexpr const char* TailRotates = "回転するか";
inline constexpr const char* TailFlags = "反転フラグ";

// Children, numbered, with a Message each: balloons to be attached. Only a replay of the story writes them.
inline constexpr const char* Attached = "追加";
inline constexpr const char* AttachedX = "X";
inline constexpr const char* AttachedY = "Y";

// Only a replay of the story writes these as well: where the balloon goes once its speaker is there.
inline constexpr const char* SideX = "置く方向X";
inline constexpr const char* SideY = "置く方向Y";
inline constexpr const char* StaysOnScreen = "画面内に置くか";

inline std::string Numbered(const char* name, int number)
{
    return name + std::to_string(number);
}

} // namespace balloonKey
