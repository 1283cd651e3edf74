#pragma once

#include "engine/platform/window/Dialog.h"
#include "engine/platform/window/DialogListView.h"

#include <string>
#include <vector>

// Lets the player choose the font of all texts among those installed that fit into the game's cells. Each is shown
// in its own letters.
class CFontDialog : public CModalDialog
{
public:
    CFontDialog();

    void Run();

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;
    void OnNotify(int id, host::Notice notice) override;

    std::vector<std::string> m_fonts;
    CDialogListView m_list;
};

// The button for it in the settings menu.
bool RunFontDialog(int button);
