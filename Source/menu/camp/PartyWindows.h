#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <string>
#include <vector>

// The two windows at the right of the party menu. They show the party as it is when they are made.

// The chapter's title and what there is to do.
class CGameInfoWindow final : public CAnimeWindow
{
public:
    CGameInfoWindow(const std::vector<std::string>& objectives, int x, int y);
};

// A row for each member: name, level, hit points and experience.
class CPartyWindow final : public CAnimeWindow
{
public:
    CPartyWindow(int x, int y);

private:
    void AddMember(int heroine, int top);
};

// One of the fixed titles. Other chapters are called what the story calls its present part, as in their saves.
std::string GetChapterTitle(int chapter);
