#pragma once

#include "ui/ObjectPointer.h"

// Objects that are known to everybody by what they do. Whoever creates one puts it here; it leaves by itself
// when it is released.

// Stands in for the whole scene, so that the scene can be changed behind it.
inline CObjectPointer g_snap;

// A movie over the whole screen: nothing else is drawn while it plays.
inline CObjectPointer g_currentMovie;

// The open confirmation window; its answer is in g_checkWindowAnswer when it is gone.
inline CObjectPointer g_checkWindow;

// A quest window that the player reads; cancel closes it.
inline CObjectPointer g_questWindow;

// The galleries. Their lists scroll with the scroll bar.
inline CObjectPointer g_extraMode;
