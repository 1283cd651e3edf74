/*
 * Shows a modal list of usable fonts and stores the chosen name in g_settings.fontFace. The names
 * are collected once, when the dialog object is made, and the rows are inserted in the same order,
 * so a row's index is also the index into m_fonts. Closing with anything but Ok leaves the setting
 * as it was.
 */
#include "adv/menu/FontDialog.h"

#include "adv/menu/SystemActions.h"
#include "host/Glyphs.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"
#include "ui/SystemSounds.h"

#include <algorithm>

namespace
{

using Kind = host::DialogItemKind;

constexpr int kList = 1020;
constexpr int kMessageFont = 3; // of the definition's sizes
// Keeps three bytes free behind the name, among them the zero that ends it: a field of 32 bytes
// would take 29.
constexpr std::size_t kLongestName = sizeof(Settings::fontFace) - 3;

const host::DialogTemplate kLook{"フォント選択",
                                 496,
                                 520,
                                 {
                                     {Kind::PlainList, kList},
                                     {Kind::Label, 0, "※フォントによっては正常に表示されない場合があります"},
                                     {Kind::Row,
                                      0,
                                      {},
                                      {{Kind::Space},
                                       {Kind::DefaultButton, DialogButton::Ok, "決定"},
                                       {Kind::Button, DialogButton::Cancel, "キャンセル"}}},
                                 }};

bool IsOffered(const host::FontFamily& font)
{
    // The length check is what lets OnCommand copy a name without measuring it. On Windows a
    // leading @ marks the variant for vertical writing.
    return font.japanese && font.fixedPitch && font.scalable && font.name.size() <= kLongestName &&
           !font.name.starts_with('@');
}

} // namespace

std::vector<std::string> GetOfferedFonts()
{
    std::vector<std::string> fonts;
    for (const host::FontFamily& font : host::GetFontFamilies())
        if (IsOffered(font))
            fonts.push_back(font.name);
    return fonts;
}

void CFontDialog::Run()
{
    DoModal(kLook);
}

void CFontDialog::OnInitDialog()
{
    const SystemData::FontSize& size = g_systemData.fontSizes[kMessageFont];
    m_list.AttachById(*this, kList);
    m_list.InsertColumn().SetWidth(0);
    for (const std::string& font : m_fonts)
    {
        CListViewItem row = m_list.InsertItem();
        row.SetText(0, font);
        row.SetFont(0, {font, size.width / 2, size.height});
        // If the present font is not on offer, no row is selected, and Ok then changes nothing.
        if (font == g_settings.fontFace)
            row.Select();
    }
    m_list.ScrollToItem(m_list.GetSelectedItem());
}

void CFontDialog::OnCommand(int id)
{
    const int chosen = m_list.GetSelectedItem();
    if (id == DialogButton::Ok && chosen >= 0)
    {
        // Cleared first, or a shorter name would keep the tail of the longer one before it.
        std::ranges::fill(g_settings.fontFace, '\0');
        std::ranges::copy(m_fonts[chosen], g_settings.fontFace);
    }
    CModalDialog::OnCommand(id);
}

// Any notice from the dialog's items counts as Ok, whichever its sender or kind.
void CFontDialog::OnNotify(int, host::Notice)
{
    OnCommand(DialogButton::Ok);
}

bool RunFontDialog(int)
{
    PlaySystemSe(SystemSe::Select);
    if (g_mouseCursor)
        g_mouseCursor->ShowSystemCursor();
    // Returns only once the dialog is closed, so what follows runs after a cancel, too.
    CFontDialog().Run();
    g_bInputReset = true;
    RefreshSettingsEntries();
    return false;
}
