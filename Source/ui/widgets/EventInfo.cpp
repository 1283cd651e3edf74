/*
 * Builds a chip for one event: its title, then a line of speakers if a name is found, then its
 * place. The texts come first because they give the chip the size from which the place is worked
 * out.
 */
#include "ui/widgets/EventInfo.h"

#include "state/DataTables.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/text/TextKind.h"

#include <algorithm>

namespace
{

constexpr int kEdge = 10;
constexpr std::uint32_t kTitleColor = 0xFFFFFF;
constexpr std::uint32_t kNameColor = 0xB8D0F0;

std::string GetSpeakers(const EventRow& event)
{
    std::string names;
    for (const int character : event.characters)
    {
        const VoiceCharacterRow* row = g_gameTables.voiceCharacters.Find(character);
        // Skipping nameless characters here keeps the separator strictly between names.
        if (row && !row->name.empty())
            names += (names.empty() ? "" : "　") + row->name;
    }
    return names;
}

} // namespace

CEventInfo::CEventInfo(int event, int x, int y, bool isAbove)
{
    const EventRow* row = g_gameTables.events.Find(event);
    if (!row)
    {
        // An unknown event leaves nothing to show, so the chip gives itself up at once.
        Release();
        return;
    }
    m_nPriority = DrawPriority::Box;
    AddText(TextKind::EventInfo, row->title, kTitleColor);
    if (const std::string speakers = GetSpeakers(*row); !speakers.empty())
        AddText(TextKind::EventInfo, speakers, kNameColor);
    const auto keepInside = [](int position, int size, int screen) {
        // On a screen 800 wide, a chip of 200 wanted at 700 goes to 590. The outer maximum wins if
        // the chip is too large.
        return std::max(std::min(position, screen - size - kEdge), kEdge);
    };
    SetPos(keepInside(x - m_nWidth / 2, m_nWidth, g_nBaseScreenWidth),
           keepInside(isAbove ? y - m_nHeight : y, m_nHeight, g_nBaseScreenHeight));
}
