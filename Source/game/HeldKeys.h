#pragma once

// A key that has ended a walk or a fight does nothing else until it is released: it neither moves a focus nor skips
// what is said next. Whoever ends one locks the keys, PollInput unlocks them.
void LockHeldKeys();
