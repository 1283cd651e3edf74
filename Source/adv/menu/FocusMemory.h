#pragma once

#include "ui/widgets/ButtonKind.h"

// Which button of a group had the focus last, and how far lists were scrolled. Kept while the program runs, so that
// a menu opens where the player left it.
struct LastFocus
{
    int controlBar = 0;
    int saveSlots = 0;
    int menuTabs = 0;
    int autoBar = 0;
    int skipBar = 0;
    int quickBar = 0;
    int gallery = 0;
    int settings = 0;
    int slideshow = 0;
    int party = 0;
    int partyCommand = 0; // its row, which has another button wherever the list has other rows
    int quest = 0;
    int help = 0;
    int checkerStage = 0;
};

struct ListScroll
{
    int settings = 0;
    int status = 0;
    int quest = 0;
    int help = 0;
    int checkerStage = 0;
};

inline LastFocus g_lastFocus;
inline ListScroll g_listScroll; // the save slots' is g_settings.savePageTop
