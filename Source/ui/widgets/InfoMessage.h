#pragma once

#include "ui/widgets/HelpChip.h"

// A line at the upper edge that tells the player what happened, or what to do now. A lasting one stays until it is
// closed, another one goes by itself.
class CInfoMessage final : public CHelpChip
{
public:
    CInfoMessage(const std::string& text, std::uint32_t color, bool isLasting);

    void Update() override;

private:
    int m_nFramesLeft; // below 0: lasting
};
