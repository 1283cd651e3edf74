#pragma once

// A key that has ended a walk or a fight does nothing else until it is released: it neither moves a focus nor skips
// what is said next. Whoever ends one locks the keys, the system command unlocks them.
void LockHeldKeys();
void UnlockReleasedKeys();
