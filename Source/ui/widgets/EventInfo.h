#pragma once

#include "ui/widgets/HelpChip.h"

// A chip with the title of an event and who speaks in it.
class CEventInfo final : public CHelpChip
{
public:
    // Centred on `x`, with its upper edge at `y`; `isAbove`: its lower edge.
    CEventInfo(int event, int x, int y, bool isAbove);
};
