#pragma once

// Makes one frame of the game; the main loop calls it whenever no event is waiting. Returns when the frame is
// over, and lets the time of one pass while the game stands still.
void OnIdleFrame();
// The same for a long recorded play, which leaves most frames undrawn.
void MakeFrame(bool mayDraw);
