#pragma once

// Lets the player take over the settings of another game of this engine, whose folder lies beside this one's.
// False when there is none.
bool ImportSettings();
