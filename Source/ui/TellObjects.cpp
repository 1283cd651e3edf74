/*
 * Closes an object's children.
 */
#include "ui/TellObjects.h"

void CloseChildren(const CObject& parent)
{
    // Walks a copy, since closing a child may change the list.
    for (const CObjectPointer& child : std::vector(parent.GetChildren()))
        if (child)
            child->Close();
}
