#pragma once

// Where the things of a battle are drawn; see ui/DrawPriority.h.
namespace DrawPriority
{
enum : int
{
    BattleObjects = 40114, // a range around it: by depth
    BattleObjectReach = 10000,
    ShadowBelowOwner = 20000,
    MultiLock = 50114,
};
} // namespace DrawPriority
