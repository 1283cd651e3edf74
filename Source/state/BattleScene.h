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

// Script objects that live on any plane.
inline int g_nScriptObjects = 0;

inline bool HasAnyScriptObject()
{
    return g_nScriptObjects > 0;
}
