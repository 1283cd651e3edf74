/*
 * CreateBattleInEffect makes no object; its caller always gets null.
 */
#include "fieldmap/manager/FieldMapManager.h"

CObject* fieldmap::CreateBattleInEffect()
{
    return nullptr;
}
