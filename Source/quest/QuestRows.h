#pragma once

#include <cstdint>
#include <string>

// "QuestInfo.dat": the number of a row is the id of its quest.
struct QUESTINFO
{
    std::string ScriptName;
    std::int32_t Kind = 0;
    std::string Text; // a line feed begins the second line
    std::int32_t Reward = 0;
    std::int32_t LocationPicture = 0; // frame of the map's icons and name plates
    std::string Model1;               // unit files of those who are involved; may be empty
    std::string Model2;

    void Fields(auto& columns) { columns(ScriptName, Kind, Text, Reward, LocationPicture, Model1, Model2); }
};

// "FieldMapUniqueUnitName.dat": what a hunt calls a named enemy.
struct UNIQUEUNITNAME
{
    std::int32_t NameId = 0; // row of the enemy table
    std::string Name;

    void Fields(auto& columns) { columns(NameId, Name); }
};

// Scripts may store any other byte.
namespace QuestState
{
enum : int
{
    NotMet = 0,
    Appeared = 1, // not offered yet
    Declined = 2,
    Failed = 3,
    SetAside = 4, // only scripts write it
    Accepted = 5,
    Succeeded = 6,
    Finished = 7, // its result was shown
};
}
