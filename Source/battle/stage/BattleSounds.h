#pragma once

// Plays the sounds of the sound-effect table. Numbers outside the table and missing files play nothing. Main thread.

class CBattleSE;
class CObject;

// For the end of the frame, where each sound plays once however many have asked for it. The first of them that still
// exists is its source.
void RequestSe(CObject* source, int group, int number, bool followsSlow);
void FlushSeRequests(int volume);
void ClearSeRequests();

// At once; null when it does not play. `source` may be null.
CBattleSE* PlaySe(CObject* source, int group, int number, bool isLooping, bool releasesItself, bool followsSlow,
                  int volume);
