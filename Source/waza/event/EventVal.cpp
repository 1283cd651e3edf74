/*
 * Streams the single value or term of the simple event classes; the window is already handled by
 * CEventObject::Walk.
 */
#include "waza/event/EventVal.h"

#include "waza/file/ToolFields.h"

void CEventVal::Fields(ToolFields& f)
{
    f(value);
}

void CEventValRandom::Fields(ToolFields& f)
{
    f(value);
}

void CEventTerm::Fields(ToolFields& f)
{
    f.Term("term", term);
}
