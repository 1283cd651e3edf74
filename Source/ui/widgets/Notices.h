#pragma once

#include "base/Geometry.h"

#include <string>

class CObject;

// The two lines of text that all menus share: help beside what has the focus, and a notice at the upper edge.
// A new one takes the place of the old one; an empty text only takes it away. The player can switch both off.

// `place`: ChipPlace.
void ShowHelpChip(const std::string& text, CObject* anchor, int place);
// What an event is about, centred on `x`; never switched off.
void ShowEventInfo(int x, int y, int event, bool isAbove);
// A chip of another kind takes the place.
void SetHelpChip(CObject* chip);
void CloseHelpChip();
// The chip reads anew what it shows.
void RefreshHelpChip();

enum class Notice
{
    Plain,
    Lasting, // asks the player for something; stays until it is closed
    Warning, // something was refused
};

void ShowInfoMessage(const std::string& text, Notice notice = Notice::Plain);
void CloseInfoMessage();
// While that window is there, notices appear around this point and not at the upper edge, which it needs itself: one
// that is there now goes.
void PlaceNotices(CObject& window, Point middle);

// A warning with the sound for it. Always false, which is what a refused action answers.
bool Refuse(const std::string& text);
// The same for what the player loses unless he knows of it: shown also when he has switched notices off.
bool ReportLoss(const std::string& text);
// What is told now; empty without a loss.
std::string GetShownLoss();
