/*
 * Stores the check state as a number beside the base class's state; a missing key loads as 0.
 */
#include "settings/DialogCheckBox.h"

#include "engine/platform/file/IniFile.h"

bool CDialogCheckBox::SaveState(const CINIFile& file) const
{
    return file.WriteInt(static_cast<int>(GetCheckState()), "CHECK", m_section) && CDialogObject::SaveState(file);
}

bool CDialogCheckBox::LoadState(const CINIFile& file)
{
    SetCheckState(static_cast<host::CheckState>(file.GetInt(m_section, "CHECK", 0)));
    return CDialogObject::LoadState(file);
}
