#pragma once

// Enigmatite that was not gained on the way: presents, rewards of quests, and what items are turned into.
// BATTLESTATUS::AddMoney() also counts it for the records of a run through the dungeon.
void ReceiveMoney(int amount);
