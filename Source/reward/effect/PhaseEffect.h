#pragma once

#include "state/WaitHold.h"
#include "ui/Object.h"

// Something over the whole screen that runs through its phases while the script waits, and then ends by itself. A click
// or the decide button closes it.
class CPhaseEffect : public CObject
{
public:
    // With the scene.
    static void ReleaseAll();

    void Update() final;
    void Release() override;

protected:
    // One that hurries makes four steps a frame while the player skips.
    explicit CPhaseEffect(bool hurries);

    // Once a frame, before its steps.
    virtual void TakeInput();
    virtual void Step() = 0;
    // Before its end.
    void LetScriptGoOn() { m_hold.End(); }

private:
    const bool m_bHurries;
    CWaitHold m_hold;
};
