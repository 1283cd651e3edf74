/*
 * Holds the one help chip and the one notice that the menus share. Showing a new one first closes
 * the old one, which fades out by itself. Notices can be given another place by a window, and the
 * text of a reported loss is kept for as long as its message exists.
 */
#include "ui/widgets/Notices.h"

#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/EventInfo.h"
#include "ui/widgets/InfoMessage.h"

namespace
{

// Of the definition's colours, by Notice.
constexpr int kColors[] = {16, 17, 18};

CObjectPointer g_help;
CObjectPointer g_info;
std::string g_loss;      // that g_info reports
CObjectPointer g_window; // which has a place for notices
Point g_middle;

void ShowInfo(const std::string& text, Notice notice)
{
    CObject* message = RegisterObject(std::make_unique<CInfoMessage>(
        text, g_systemData.colors[kColors[static_cast<int>(notice)]].Rgb(), notice == Notice::Lasting));
    // A lasting notice keeps the place from its constructor, even while such a window exists.
    if (message && g_window && notice != Notice::Lasting)
        message->SetPos(g_middle.x - message->m_nWidth / 2, g_middle.y - message->m_nHeight / 2);
    g_info.Set(message);
    // A new notice is no loss until ReportLoss says so, which is why that sets the text after this
    // call.
    g_loss.clear();
}

} // namespace

void CloseHelpChip()
{
    if (g_help)
        g_help->Close();
    // Lets go of the chip while it still fades, so that RefreshHelpChip no longer reaches it.
    g_help.Set(nullptr);
}

void SetHelpChip(CObject* chip)
{
    CloseHelpChip();
    g_help.Set(chip);
}

void ShowHelpChip(const std::string& text, CObject* anchor, int place)
{
    CloseHelpChip();
    if (g_settings.helpChips && !text.empty())
        g_help.Set(RegisterObject(std::make_unique<CHelpChip>(text, anchor, place)));
}

void ShowEventInfo(int x, int y, int event, bool isAbove)
{
    CloseHelpChip();
    g_help.Set(RegisterObject(std::make_unique<CEventInfo>(event, x, y, isAbove)));
}

void RefreshHelpChip()
{
    if (g_help)
        g_help->Refresh();
}

void CloseInfoMessage()
{
    if (g_info)
        g_info->Close();
}

void PlaceNotices(CObject& window, Point middle)
{
    g_window.Set(&window);
    g_middle = middle;
    CloseInfoMessage();
}

void ShowInfoMessage(const std::string& text, Notice notice)
{
    // Closing comes before the test, so an empty text still takes the old notice away.
    CloseInfoMessage();
    if (g_settings.infoMessages && !text.empty())
        ShowInfo(text, notice);
}

bool Refuse(const std::string& text)
{
    ShowInfoMessage(text, Notice::Warning);
    PlaySystemSe(SystemSe::Fail);
    return false;
}

bool ReportLoss(const std::string& text)
{
    CloseInfoMessage();
    // Goes past ShowInfoMessage and with it the player's setting.
    ShowInfo(text, Notice::Warning);
    g_loss = text;
    PlaySystemSe(SystemSe::Fail);
    return false;
}

std::string GetShownLoss()
{
    // The text outlives its message, so the pointer decides whether it still counts.
    return g_info ? g_loss : "";
}
