#pragma once

// Players of the maker's previous game get a present: looks for its saves beside this game's folder, and tells the
// party. Main thread only.
void DetectPreviousGameSave();
