/*
 * Answers false, so its caller gets no random floor.
 */
#include "fieldmap/map/FieldMap.h"

bool fieldmap::CFieldMap::CreateRandomMap()
{
    return false;
}
