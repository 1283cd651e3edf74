#pragma once

// From now on battles show their gauges and overlays (BattleHud).
void SignUpBattleHud();

// They make room for menus, and come back.
void HideBattleHud();
void ShowBattleHud();
