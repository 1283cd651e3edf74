#pragma once

#include "host/dialog/DialogControl.h"

#include <string>

class CDialog;
class CINIFile;

// A control of a dialog, found by its id. Where it stands and what it says can be kept in a section of an INI file;
// kinds with more to keep add their own keys.
//
// A member of the dialog that it belongs to.
class CDialogObject : public host::Control
{
public:
    virtual ~CDialogObject() = default;

    // False when the dialog has no such control.
    bool AttachById(CDialog& dialog, int id, const std::string& section = {});

    virtual bool SaveState(const CINIFile& file) const;
    // False, and its place stays, when the file knows none.
    virtual bool LoadState(const CINIFile& file);

protected:
    std::string m_section;
};
