/*
 * Writes a drop-down list to an INI section and rebuilds it from there, item by item.
 */
#include "settings/DialogComboBox.h"

#include "engine/platform/file/IniFile.h"

namespace
{

std::string GetItemKey(int index)
{
    return "ITEM:" + std::to_string(index);
}

} // namespace

void CDialogComboBox::ResetContent()
{
    // Goes from the end, so no remaining item changes its index.
    while (GetItemCount() > 0)
        RemoveItem(GetItemCount() - 1);
}

bool CDialogComboBox::SaveState(const CINIFile& file) const
{
    const int count = GetItemCount();
    // Runs one past the last item: two items also write an empty "ITEM:2", which stops LoadState()
    // before leftovers of a longer list.
    for (int i = 0; i <= count; ++i)
        if (!file.WriteString(m_section, GetItemKey(i), i < count ? GetCellText(i, 0) : ""))
            return false;
    return file.WriteInt(GetSelectedItem(), "SELECTED", m_section) && CDialogObject::SaveState(file);
}

bool CDialogComboBox::LoadState(const CINIFile& file)
{
    ResetContent();
    for (int i = 0;; ++i)
    {
        const std::string text = file.GetString(m_section, GetItemKey(i));
        if (text.empty())
            break;
        AddString(text);
    }
    const bool hasPlace = CDialogObject::LoadState(file);
    // The index means something only once the items are back.
    SelectItem(file.GetInt(m_section, "SELECTED", 0));
    return hasPlace;
}
