#pragma once

// Equips each heroine who owns no weapon at all with her rows of "StartItem.dat", so that a story can have a
// fight before its first camp. A game need not have the table.
void GiveStartItems();
