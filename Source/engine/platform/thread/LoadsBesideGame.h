#pragma once

class Loadable;

// While a player plays, whoever needs what is still being loaded lets the game go on meanwhile. Otherwise he waits for
// the loader, so that everything is the same each time.
inline bool g_loadsBesideGame = false;

// Whether the game does without this for another frame: it is still being loaded, and is the next one of its loader.
//
// A busy processor may leave the loaders no time at all. After twenty such frames the answer is false, and the main
// thread loads itself what it uses; whoever misses something soon after that waits less. Without g_loadsBesideGame it
// is loaded at once. Main thread only.
bool IsStillLoading(Loadable& load);

// Once a frame: counts those in which something was missing.
void CountMissingFrame();
// Before each picture of the interface: whoever still misses something asks again. A late frame, which is not drawn,
// counts as the one before it.
void ForgetMissing();

// As FinishLoad(), but whoever plays does not wait long for a loader that has begun: it may have lost the processor.
// False when it is still at it; better load the same thing anew. Any thread.
bool FinishLoadSoon(const Loadable& load);
