#pragma once

#include "battle/object/WorkObject.h"
#include "ui/ObjectPointer.h"
#include "waza/event/show/EventSound.h"

// Both draw one of their event's choices when the window begins. With a window of more than one frame it plays in a
// loop, which ends with the block, not with the window.

class CWorkSe : public WorkOf<CEventSe>
{
public:
    void Start() override;
    void Release() override;
    bool IsSpan() const override { return true; }

private:
    CObjectPointer m_loop;
};

class CWorkVoice : public WorkOf<CEventVoice>
{
public:
    void Start() override;
    void Release() override;
    bool IsSpan() const override { return true; }
};
