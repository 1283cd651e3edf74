#pragma once

#include "ui/Object.h"

// Difficulties go from 0, very easy, to 4. Each location asks for a party level before it allows one.
inline constexpr int kGameLevels = 5;

// The highest among the seven, members or not.
int GetPartyLevel();
// By the number of a field map; 0 for none.
int GetRequiredLevel(int mapNo, int gameLevel);
// Where the party is.
int GetRequiredLevelHere(int gameLevel);
bool IsGameLevelAllowed(int gameLevel);
int GetHighestAllowedGameLevel();

// The five difficulties as buttons beside the camp's commands. When it opens, a difficulty that is too high for this
// location is lowered.
class CGameLevelWindow final : public CObject
{
public:
    CGameLevelWindow();

    void Draw(CSurface& target, int x, int y) override;
    void Close() override { Release(); }
};
