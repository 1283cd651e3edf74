/*
 * Streams an event as a tagged block, the window before the fields of its class, with one Walk for
 * both directions.
 */
#include "waza/event/EventObject.h"

#include "waza/file/ToolFields.h"

void CEventObject::Walk(ToolFields& f)
{
    f.Block(GetTag(), [&] {
        f(frame);
        Fields(f);
    });
}

void CEventObject::Save(CWazaToolFile& file) const
{
    FieldWriter writer(file);
    // Walk is not const because reading shares it; the cast relies on the writer leaving the
    // values unchanged.
    const_cast<CEventObject*>(this)->Walk(writer);
}

bool CEventObject::Load(CWazaToolFile& file)
{
    FieldReader reader(file);
    Walk(reader);
    return !file.HasFailed();
}
