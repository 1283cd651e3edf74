#pragma once

// What "LocationSelect.spm" holds.

namespace LocationPattern
{
enum : int
{
    Map = 0,
    FirstCloud = 1,
    CloudCount = 5,
    Flyer = 6,
};
}

namespace LocationAnime
{
enum : int
{
    Highlight = 3,
    Icons = 4,  // by location
    Marks = 5,  // new, first, second
    Badges = 6, // from 1 on
    Plates = 7, // by location
    ObjectivePlates = 8,
    Frame = 9,
    Panel = 10,
    LevelCaption = 11,
    Titles = 12, // by location
    BonusMark = 14,
};
}
