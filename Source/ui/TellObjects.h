#pragma once

#include "ui/Object.h"

// One operation for several objects at once. Main thread only.

// For each of these that is there: Tell(&CObject::Hide, m_radar, m_icons).
template <class... Pointers>
void Tell(void (CObject::*operation)(), const Pointers&... pointers)
{
    for (CObject* object : {static_cast<CObject*>(pointers.Get())...})
    {
        if (object)
            (object->*operation)();
    }
}

// Asks each child to go. One that goes with another is left out.
void CloseChildren(const CObject& parent);
