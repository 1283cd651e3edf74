#include "ui/Transition.h"

FillDraw g_fillDraw;
TObjectPointer<CTransition> g_activeTransition;
