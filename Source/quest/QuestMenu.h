#pragma once

#include "adv/menu/MenuTable.h"
#include "ui/Object.h"

#include <vector>

// The camp's list of the quests that the player has been offered: five filters on the left, a scrolling column of
// buttons on the right. A button opens the sheet of its quest. Opening the menu lets every quest appear.
class CQuestMenu final : public CObject
{
public:
    enum Filter : int
    {
        InProgress,
        NotInProgress,
        Messenger,
        Battle,
        All,
        FilterCount,
    };

    static MenuMaker GetMaker();

    CQuestMenu();

    // Makes the column anew; what is no Filter lists nothing.
    void SetFilter(int filter);
    // Ids, from the top.
    std::vector<int> GetListedQuests() const;

    void Update() override;
    void Close() override;

private:
    struct Entry
    {
        int quest; // -1: says that nothing is listed
        int state; // when the menu opened
        CObjectPointer button;
    };

    void AddButton(Entry& entry, int y);
    void CloseButtons();

    std::vector<Entry> m_entries; // the placeholder, then the quests by their ids
    CObjectPointer m_scrollBar;
    CObjectPointer m_filter;
};
