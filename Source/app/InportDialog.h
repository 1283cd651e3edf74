#pragma once

#include "engine/platform/window/Dialog.h"
#include "engine/platform/window/DialogListView.h"

#include <string>
#include <vector>

// Lets the player choose one of the games whose settings can be taken over.
class CInportDialog : public CModalDialog
{
public:
    struct Entry
    {
        std::string title;
        std::string date; // of the settings
    };

    explicit CInportDialog(std::vector<Entry> entries) : m_entries(std::move(entries)) {}

    // The index of the entry; -1 when the player does not want any.
    int Choose();

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;
    void OnNotify(int id, host::Notice notice) override;

    std::vector<Entry> m_entries;
    CDialogListView m_list;
    int m_nChosen = -1;
};
