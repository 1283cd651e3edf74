/*
 * Saving and loading a CMeka go straight to CBattleObject, in the same order.
 */
#include "battle/unit/Meka.h"

void CMeka::Save(CFile& file) const
{
    CBattleObject::Save(file);
}

void CMeka::Load(CFile& file)
{
    CBattleObject::Load(file);
}
