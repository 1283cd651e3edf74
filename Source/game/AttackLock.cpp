#include "game/AttackLock.h"

#include "state/GlobalState.h"
#include "state/InputState.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int kRestFrames = 45;  // after which nobody is still striking; who strikes slowly rests half as long again
constexpr int kSlowFrames = 90;  // between two strokes at most
constexpr int kBreakFrames = 20; // after which who walks again means the next stroke

struct AttackLock
{
    int restFrames = 0;     // that the button still has to rest
    int strikingFrames = 0; // in which each stroke makes it rest anew
    bool walksAgain = false;
};

AttackLock g_lock;
int g_strokeFrames = 0; // since the last stroke
int g_strokePause = 0;  // between the last two
const GlobalState kState(g_lock, g_strokeFrames, g_strokePause);

int GetRestFrames()
{
    if (g_lock.walksAgain)
        return kBreakFrames;
    const bool isStriking = std::max(g_strokePause, g_strokeFrames) <= kSlowFrames;
    return isStriking ? std::max(kRestFrames, g_strokePause * 3 / 2) : kRestFrames;
}

} // namespace

void LockAttackButton(int strikingFrames)
{
    g_lock = {};
    g_lock = {GetRestFrames(), strikingFrames};
}

void UnlockAttackButton()
{
    g_lock = {};
}

void EaseAttackLock()
{
    if (g_lock.restFrames == 0)
        return;
    LockAttackButton();
    g_lock.walksAgain = true;
    g_lock.restFrames = std::max(kBreakFrames - g_strokeFrames, 0);
}

void IgnoreLateStrikes(InputState& state)
{
    g_strokeFrames = std::min(g_strokeFrames, kSlowFrames) + 1;
    if (state.IsTriggered(InputBit::Cancel))
        g_strokePause = std::exchange(g_strokeFrames, 0);
    if (g_lock.restFrames == 0)
        return;
    g_lock.strikingFrames = std::max(g_lock.strikingFrames - 1, 0);
    const bool isStriking = g_lock.strikingFrames > 0 && state.IsHeld(InputBit::Cancel);
    g_lock.restFrames = isStriking ? GetRestFrames() : g_lock.restFrames - 1;
    state.trigger[0] &= ~InputBit::Cancel;
    state.held[0] &= ~InputBit::Cancel;
}
