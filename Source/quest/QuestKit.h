#pragma once

#include "base/Geometry.h"
#include "ui/Counter.h"

#include <string>

// What the windows, the menu and the effects of quests share.

class CAnime;
class CSurface;

// What "quest.spm" holds.
namespace QuestPattern
{
enum : int
{
    Sheet = 0,
    ResultEmblem = 3,
    ResultFrame = 4,
    FirstResultKind = 7,
    EntryFocus = 71,
    Entry = 77,
    NoEntry = 80,
};
}

namespace QuestAnime
{
enum : int
{
    Kinds = 1,
    Buttons = 2, // plate, accept, decline, focus
    Titles = 3,  // by quest
    Digits = 4,
    Badges = 9, // by state
};
}

namespace quest
{

inline constexpr char kSprite[] = "quest.spm";

// The light on a button that has the focus.
class FocusBlink
{
public:
    FocusBlink();

    void Step();
    int GetAlpha() const;

private:
    CCounter m_swing;
};

// In white, divided at the first line feed; `top` is the middle of its upper edge.
void DrawDescription(CSurface& target, const std::string& text, Point top);

// Its first digit at `start`; nothing for a reward below 1.
void DrawReward(CAnime& sprite, CSurface& target, int reward, Point start);

} // namespace quest
