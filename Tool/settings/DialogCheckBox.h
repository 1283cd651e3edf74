#pragma once

#include "engine/platform/window/DialogObject.h"

// A check box or a radio button that keeps its state under the key "CHECK" (host::CheckState).
class CDialogCheckBox : public CDialogObject
{
public:
    bool SaveState(const CINIFile& file) const override;
    bool LoadState(const CINIFile& file) override;
};
