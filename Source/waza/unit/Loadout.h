#pragma once

#include <array>
#include <vector>

// What the party has equipped, as far as it decides which assets a unit group needs. The caller takes it anew for
// every load and release, so the unit loader's thread never reads the party.
struct Loadout
{
    static constexpr int kCommandSlots = 21;

    struct Slot
    {
        int record = -1; // move record of the unit group; negative: empty
        int level = 0;
    };
    using Slots = std::array<Slot, kCommandSlots>;

    // The equipment set of one character, whose number is that of her unit group.
    struct Equipment
    {
        int character = -1;
        std::array<int, kCommandSlots> records{};
    };

    int leaderHeroine = -1;
    Slots leaderSlots;
    Slots partnerSlots;
    std::vector<Equipment> equipment;
};

// What a unit group loads beside its parts, and later releases again.
struct MekaAssets
{
    // In place of the number of a voice set, an algorithm or a move record.
    static constexpr int kAll = -999;
    static constexpr int kFirst = -1;        // voices and algorithms
    static constexpr int kNone = -2;         // voices and algorithms
    static constexpr int kEquipment = -3;    // algorithms: none, but the moves that the character has equipped
    static constexpr int kAsPartner = -4;    // algorithms: the one for fighting beside the leading heroine
    static constexpr int kLeaderSlots = -2;  // move records: those in the leader's command slots
    static constexpr int kPartnerSlots = -3; // move records: those in the partner's

    static constexpr int kMotionSets = 7;
    static constexpr int kAllMotions = (1 << kMotionSets) - 1;

    int motionMask = 0; // a bit for each motion set
    int voice = kNone;
    int cpu = kNone;
};
