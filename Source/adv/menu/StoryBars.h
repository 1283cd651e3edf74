#pragma once

#include "ui/widgets/Bar.h"

// The bars of the story screen. Whoever makes one puts it here.
inline TObjectPointer<CBar> g_controlBar;
inline TObjectPointer<CBar> g_autoBar;
inline TObjectPointer<CBar> g_skipBar;
inline TObjectPointer<CBar> g_quickBar;
inline TObjectPointer<CBar> g_saveBar;
inline TObjectPointer<CBar> g_slideshowBar;
