#pragma once

#include "ui/Object.h"

struct MenuMaker;

// The page of save slots, which the save bar and the save and load menus share. It lives as long as the bars do; the
// rows (CSaveMenu) are its children.
class CSaveMenuManager final : public CObject
{
public:
    CSaveMenuManager();

    // For MenuType::Save or Load.
    static MenuMaker GetMaker(int type);

    // The rows slide out. A save sets the story's flag of this number, unless that is negative.
    void Open(int flag);
    void Close() override;
    // The rows follow the list's position, g_settings.savePageTop.
    void Refresh() override;
    // Keeps the mark on the slot that was saved last.
    void Update() override;

private:
    void CloseNewIcon();

    int m_nPageTop; // that the rows show
    CObjectPointer m_newIcon;
};

inline TObjectPointer<CSaveMenuManager> g_saveMenuManager;

int GetSaveSlotsPerPage();

// A slot's file has changed: its row reads it again, if it is on the page.
void RefreshSaveSlot(int slot);
// All rows, when the settings have changed how texts look.
void RefreshSaveSlots();
