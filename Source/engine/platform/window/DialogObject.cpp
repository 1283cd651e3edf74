/*
 * Ties a control object to a control of a dialog and stores its caption, place and enabled state
 * in the INI section given when it is attached. SaveState() and LoadState() must agree on the key
 * names.
 */
#include "engine/platform/window/DialogObject.h"

#include "engine/platform/file/IniFile.h"
#include "engine/platform/window/Dialog.h"

namespace
{

constexpr int kNoPlace = -1;

} // namespace

bool CDialogObject::AttachById(CDialog& dialog, int id, const std::string& section)
{
    host::Control::operator=(dialog.GetHostWindow().GetControl(id));
    m_section = section;
    return IsThere();
}

bool CDialogObject::SaveState(const CINIFile& file) const
{
    const Rect place = GetRect();
    // Stops at the first write that fails, so the keys before it may already be written.
    return file.WriteString(m_section, "Caption", GetText()) && file.WriteInt(place.left, "Left", m_section) &&
           file.WriteInt(place.right, "Right", m_section) && file.WriteInt(place.top, "Top", m_section) &&
           file.WriteInt(place.bottom, "Bottom", m_section) && file.WriteInt(IsEnabled(), "Enable", m_section);
}

bool CDialogObject::LoadState(const CINIFile& file)
{
    SetText(file.GetString(m_section, "Caption", GetText()));
    Enable(file.GetInt(m_section, "Enable", 1) != 0);
    // Caption and enabled state are applied by now, even when false is returned. Left alone
    // decides whether a place is known; -1 counts as none.
    const int left = file.GetInt(m_section, "Left", kNoPlace);
    if (left == kNoPlace)
        return false;
    SetRect({left, file.GetInt(m_section, "Top", 0), file.GetInt(m_section, "Right", 0),
             file.GetInt(m_section, "Bottom", 0)});
    return true;
}
