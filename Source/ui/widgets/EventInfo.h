#pragma once

#include "ui/widgets/HelpChip.h"

// A chip with the title of an event and the names of those who speak in it.
class CEventInfo final : public CHelpChip
{
public:
    // Centred on `x`, its upper edge at `y`; with `isAbove` its lower one.
    CEventInfo(int event, int x, int y, bool isAbove);
};
