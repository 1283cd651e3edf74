#pragma once

#include "dressup/model/DressUpUnit.h"
#include "dressup/model/MotionFile.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The files of the layered models, each in its latest version; docs/dressup.md shows the layouts. Names are CP932.
namespace sampledata
{

struct ModelColumn
{
    std::uint16_t parent = kNoColumn;
    int kind = PartKind::Ordinary;
    std::vector<int> drawOrders;
};

std::vector<std::uint8_t> WriteModelTypes(const std::vector<std::vector<ModelColumn>>& rows);

struct ItemFile
{
    struct Part
    {
        std::string fileName;
        std::uint8_t kind = 0;
    };

    std::string name;
    std::vector<Part> parts;
    std::uint32_t slots = 0;
    std::uint32_t hiddenColumns = 0;

    std::vector<std::uint8_t> Write() const;
};

std::vector<std::uint8_t> WriteItemList(const std::map<int, std::string>& files);

struct UnitFile
{
    double bodyScale = 1;
    double scale = 1;
    bool usesAlternativeParts = false;
    std::vector<int> items;
    std::vector<std::string> parts;
    std::vector<std::string> motions;
    std::map<std::uint16_t, ColumnCorrections> corrections;

    std::vector<std::uint8_t> Write() const;
};

// Every key has as many layers as the first one of track 0. The key times are those of the keys.
std::vector<std::uint8_t> WriteMotionFile(const MotionFile& motion);

} // namespace sampledata
