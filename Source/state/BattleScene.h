#pragma once

#include "base/Geometry.h"

// What everybody may know of the battle and of the script objects on the scene. Plain values: their owners
// keep them true, everybody else only reads. Main thread only.
struct BattleScene
{
    bool hasManager = false;
    bool hasMap = false;
    Rect view;                 // the part of the map that may be seen, in its pixels
    bool isScrollFree = false; // the script has switched that limit off
};

inline BattleScene g_battleScene;

// For a script that scrolls the screen itself. Null in a program without battles.
inline void (*g_freeBattleCamera)() = nullptr;

// Kinds of battle, by the numbers of the scripts.
namespace BattleMode
{
enum : int
{
    Script = 0, // a scene that the script directs
    Adventure = 1,
    Practice = 2,
    FreeAction = 5, // the player walks about and talks
    FieldMap = 6,
    Checker = 7,
};
}

inline int g_battleMode = BattleMode::Script;

// Between InitBattleMode and ReleaseBattleMode: the tables and managers of battles exist.
inline bool g_battleModeReady = false;

// A real fight with gauges, rules and voices, as opposed to a scene or a walk.
inline bool IsHudBattle()
{
    return g_battleMode != BattleMode::Script && g_battleMode != BattleMode::FreeAction;
}

// The rules of a fight that a script can switch on in a scene. Saved with the battle.
struct BattleScriptSwitches
{
    int contact = 0; // objects touch and push each other
    int armour = 0;
    int event = 0; // 1: hits do damage, the camera zooms by itself, the screen is reset every frame
};

inline BattleScriptSwitches g_scriptSwitches;

inline bool HasBattleRules()
{
    return IsHudBattle() || g_scriptSwitches.event == 1;
}

inline bool g_cpuMoveEnabled = false; // computer units may start to move
inline bool g_cpuAttackEnabled = false;
inline bool g_battleSpawnEnabled = false; // objects make dust, hit effects and other objects of their own
inline bool g_bAutoPlay = false;          // practice goes on by itself behind the weapon menu

// Unit groups of the two players.
inline int g_leaderCharNo = 28;
inline int g_partnerCharNo = 29;

// While it is 0 or more, term lists only go on through terms of this group.
inline int g_termRestrictGroup = -1;

// Script objects that live on any plane.
inline int g_nScriptObjects = 0;

inline bool HasAnyScriptObject()
{
    return g_nScriptObjects > 0;
}
