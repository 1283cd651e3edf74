/*
 * Hands the event's change, a list of terms, to the tool's fields.
 */
#include "waza/event/body/EventChange.h"

#include "waza/file/ToolFields.h"

void CEventChange::Fields(ToolFields& f)
{
    f.TermList(change);
}
