#pragma once

// From now on won battles show their result (BattleRewards).
void SignUpBattleRewards();

// A step of the scene's reset: result, popups and cards go, and what they still owed reaches the party. It has to
// come before anything puts another party in its place.
void ReleaseRewards();

// A step of its rebuild: the experience plates, when they were shown.
void RebuildExperience();
