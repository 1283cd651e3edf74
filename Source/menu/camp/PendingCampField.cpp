/*
 * Reports no field map, save point or exploration to end, and its two actions do nothing.
 */
#include "menu/camp/CampField.h"

bool HasFieldMap()
{
    return false;
}

bool IsOnSavePoint()
{
    return false;
}

bool CanEndExploration()
{
    return false;
}

void EndExploration() {}

void RefillTreasures() {}
