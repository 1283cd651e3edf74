#pragma once

#include "waza/asset/Anvelt.h"

#include <array>
#include <cstdint>
#include <vector>

class CFile;

// Which assets of a unit group are wanted. Uses are counted on two levels: kinds of assets, and registered sets. A
// set's assets of a kind are in memory while the kind is wanted and the set is registered.
struct CMekaGroupAnveltState
{
    // The move uses keep their length.
    void Clear();

    void Write(CFile& file) const;
    // A damaged state leaves the file failed.
    void Read(CFile& file);

    bool operator==(const CMekaGroupAnveltState&) const = default;

    std::vector<int> motionMasks;
    std::vector<int> voices;
    std::vector<int> cpus;
    std::vector<int> wazaUses; // by move set
    std::array<int, AssetKind::Count> kindUses{};
    std::uint32_t loadedKinds = 0;
    std::uint32_t maskUnion = 0;
};
