#pragma once

// What the commands DelObject(-1) and DelVisual do to the current plane, for menus that leave the scene themselves.

void DeleteAllScriptObjects();
void ClearVisualCG();
