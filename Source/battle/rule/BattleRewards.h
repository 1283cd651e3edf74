#pragma once

#include <vector>

// What a battle has earned so far.
struct BattleGains
{
    struct Item
    {
        int id = 0;
        int level = 0;
    };

    int expLeader = 0;
    int expPartner = 0;
    int libido = 0; // for both heroines
    int trust = 0;
    std::vector<Item> items;
};

// Hands out and shows what a won battle has earned. As it stands here nothing is shown and nobody waits.
// Main thread only.
class BattleRewards
{
public:
    virtual ~BattleRewards() = default;

    // A battle begins, in which they may be won.
    virtual void Prepare() {}
    virtual void Show(const BattleGains&) {}
    // The battle does not end while the display or its popups are on the screen.
    virtual bool IsBusy() const { return false; }
    // What is still being counted reaches the party at once, and the display goes.
    virtual void Finish() {}
};

BattleRewards& GetBattleRewards();
// The result screens sign up at start-up; null takes them away again.
void SetBattleRewards(BattleRewards* rewards);
