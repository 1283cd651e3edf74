#pragma once

// Fills the lists of game/SaveParts.h. Once, before the settings file is read.
void SignUpSaveParts();
