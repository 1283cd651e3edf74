#pragma once

// Small things that the camp, the equipment menus, results, quests and the field share. Main thread only.

class CSurface;

// Which row of "Value.spm" a number is written in, counted from the given one.
enum class ValueStyle
{
    Plain = 0,
    Gain = 1,
    Loss = 2,
    BySign = 3,
};

// Digits of 12 pixels, with their lower right corner at (x, y). Without a sign a negative value shows its amount.
void DrawValueNumber(CSurface& target, int x, int y, int digitRow, int value, bool withSign = false,
                     ValueStyle style = ValueStyle::Plain);

// Beside what the player has not seen yet; (x, y) is its upper left corner.
void DrawNewMark(CSurface& target, int x, int y);

// A click of either mouse button, decide or cancel in this frame.
bool IsDismissInput();

// A running practice takes up what has changed about its leader or partner; below 0: about anybody.
void NotifyPracticeEquipChanged(int heroine);
