#pragma once

// A key that has ended a walk or a fight does nothing else until it is released: it neither moves a focus nor skips
// what is said next. Whoever ends one locks the keys, PollInput unlocks them.
void LockHeldKeys();

// The button that strikes in a fight cancels everywhere else. Whoever goes on striking when the fight is decided does
// not mean the result, nor the menu behind it: nobody hears the button until it has rested for a moment, or until the
// next fight begins.
void LockAttackButton();
void UnlockAttackButton();
