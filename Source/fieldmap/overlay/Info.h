#pragma once

#include "ui/Object.h"

namespace fieldmap
{

// Opens and closes the gauges of the field together: the leader's, the money and the achievement. It draws nothing.
class CInfo final : public CObject
{
public:
    CInfo() { Show(); }

    void Show() override;
    void Hide() override;
    // The achievement gauge stays.
    void Close() override;
};

} // namespace fieldmap
