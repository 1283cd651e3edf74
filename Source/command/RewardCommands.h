#pragma once

// Chapter cards, popups and the game-over menu.
void AddRewardCommands();
