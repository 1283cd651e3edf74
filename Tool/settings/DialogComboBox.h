#pragma once

#include "engine/platform/window/DialogObject.h"

// A drop-down list that keeps its items under the keys "ITEM:0", "ITEM:1", ... to the first empty one, and the
// chosen one under "SELECTED".
class CDialogComboBox : public CDialogObject
{
public:
    void AddString(const std::string& text) { InsertItem(GetItemCount(), text); }
    void ResetContent();

    bool SaveState(const CINIFile& file) const override;
    bool LoadState(const CINIFile& file) override;
};
