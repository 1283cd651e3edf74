#pragma once

#include "sampledata/formats/FieldMapFile.h"
#include "sampledata/sprite/SpriteText.h"

#include <string>

namespace sampledata
{

constexpr int kWidestArea = 5; // blocks

struct FieldPlan
{
    struct Exit
    {
        std::string place; // in the source
        int area;
    };

    fieldmap::FieldMapFile map;
    int version = kNewestFieldVersion;
    std::vector<Exit> exits = {};
};

// A map from its plan, which docs/field.md explains. Throws std::runtime_error that names the line of a mistake.
FieldPlan ReadFieldPlan(const SpriteReader& read, const std::string& name);

// Refuses an exit to which no way leads from the area with the lowest id, where scripts put the party.
void CheckExits(const FieldPlan& plan);

// The chip sheet: five blocks in a row, below one row of cells that is not used.
constexpr int kChipBlockCount = 30;
Point GetChipBlockCorner(int block);

} // namespace sampledata
