#pragma once

// Fills the lists by which lower floors reach higher ones. Once, before anything else of the game.
void SignUp();
