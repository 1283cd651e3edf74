#pragma once

#include "engine/platform/window/Dialog.h"
#include "engine/platform/window/DialogListView.h"

#include <string>
#include <vector>

// The installed fonts that fit into the game's cells.
std::vector<std::string> GetOfferedFonts();

// Lets the player choose the font of all texts among those. Each is shown in its own letters.
class CFontDialog : public CModalDialog
{
public:
    void Run();

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;
    void OnNotify(int id, host::Notice notice) override;

    std::vector<std::string> m_fonts = GetOfferedFonts();
    CDialogListView m_list;
};

// The button for it in the settings menu.
bool RunFontDialog(int button);
