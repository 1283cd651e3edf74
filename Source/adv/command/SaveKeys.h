#pragma once

// A step of the frame: in the story, the player's keys for saving and loading do it at once, in the first slot. He is
// asked first, unless he does not want that.
void UpdateSaveKeys();
