/*
 * Builds the page of settings from the rows of g_gameTables.settingsTexts, then slides, scrolls
 * and draws it. The constructor sends each row through AddRow; m_nHeight moves down like a pen
 * while plates, labels, texts and controls are added in page coordinates. Refresh turns
 * g_settings.settingsMenuScroll into m_nY, Update moves the fade on and follows the focus, and
 * Draw paints plates, labels and the sliders' tracks. Close starts the slide back, at whose end
 * Update releases the page.
 */
#include "adv/menu/settings/ConfigMenu.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/settings/ConfigString.h"
#include "adv/scene/Mascot.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "game/MainWindow.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/Units.h"
#include "ui/text/TextKind.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/LabelText.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/Slider.h"

#include <algorithm>

namespace
{

constexpr int kSlide = 48; // from the left, while it fades in
constexpr int kSlideFrames = 12;

constexpr int kLeft = 32; // of the sections
constexpr int kRightMargin = 44;
constexpr int kGap = 8; // between them
constexpr int kPadding = 10;
constexpr int kQuarters = 4;
constexpr int kHeadingHeight = 26;
constexpr int kLineHeight = 36;
constexpr int kPreviewHeight = 60;
constexpr int kButtonHeight = 28;
constexpr int kIndent = 12;
constexpr int kLabelWidth = 226;
constexpr int kNumberDistance = 18; // from the end of a track

constexpr std::uint32_t kInk = 0x283C50;
constexpr std::uint32_t kTrackFill = 0xE8A850;

// The name that the player knows somebody by.
std::string GetKnownName(int character, const VoiceCharacterRow& row)
{
    // The substitute name stands in the character's colour row; without such a row the real name
    // is shown, even if it is marked as hidden.
    const CharacterColorRow* const color = g_gameTables.characterColors.Find(row.color);
    const bool isKnown = !row.nameHidden || g_persistentTables.nameKnown.Get(character);
    return isKnown || !color ? row.name : color->unknownName;
}

// Null outside the table.
std::int32_t* FindValue(CNumberTable& table, int index)
{
    return index >= 0 && index < table.GetCount() ? &table.GetValues()[index] : nullptr;
}

} // namespace

CConfigMenu* FindConfigMenu()
{
    return dynamic_cast<CConfigMenu*>(GetMenuObject(MenuType::Settings).Get());
}

MenuMaker CConfigMenu::GetMaker()
{
    return {
        .type = MenuType::Settings,
        .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CConfigMenu>()); },
        .getScroll =
            [] {
                // This and isAnimating go straight to the page, so they may be asked only while it
                // exists.
                const CConfigMenu& menu = *FindConfigMenu();
                return MenuMaker::Scroll{g_settings.settingsMenuScroll, menu.GetPageHeight(), menu.GetTotalHeight()};
            },
        .isAnimating = [] { return FindConfigMenu()->IsAnimating(); }};
}

// m_mascotsShown gets its full size before the rows are built, because AddMascots hands out
// addresses of its elements; growing it later could leave them dangling.
CConfigMenu::CConfigMenu() : m_mascotsShown(g_gameTables.mascots.GetCount())
{
    m_nPriority = DrawPriority::Bar;
    for (const SettingsTextRow& row : g_gameTables.settingsTexts)
        AddRow(row);
    EndSection();
    m_nHeight += kGap;
    // With the last tab at 900 and a page of 400, the height becomes at least 1300, so that
    // position 900 can be reached.
    if (!m_tabs.empty()) // the last tab comes to the top, too
        m_nHeight = std::max(m_nHeight, m_tabs.back().scroll + GetPageHeight());

    // Set after the rows are built: AddColors places its labels by GetX of a slider, which counts
    // the page's own X in.
    m_nX = -kSlide;
    m_nAlpha = 0;
    m_counter.SetValue(m_nX);
    m_counter.StartTo(CounterMode::Decelerate, MenuFrames(kSlideFrames), 0);
    ReadShownSettings();
    Refresh();
}

void CConfigMenu::AddRow(const SettingsTextRow& row)
{
    switch (row.kind)
    {
    case SettingsTextRow::Tab:
    case SettingsTextRow::Section:
        return AddSection(row);
    case SettingsTextRow::Entry:
        return AddEntry(row);
    case SettingsTextRow::Preview:
        return AddPreview(row);
    case SettingsTextRow::Mascots:
        return AddMascots(row);
    case SettingsTextRow::SystemVoices:
    case SettingsTextRow::VoiceSwitches:
        return AddVoices(row);
    case SettingsTextRow::Colors:
        return AddColors(row);
    }
}

void CConfigMenu::AddSection(const SettingsTextRow& row)
{
    EndSection();
    if (row.kind == SettingsTextRow::Tab)
        m_tabs.push_back({.scroll = m_nHeight});
    // An index, not a pointer, as m_plates goes on growing. The sheet's bottom stays 0 until
    // EndSection knows it, and the sheet goes in before its heading, so that it is painted
    // beneath.
    m_nSection = static_cast<int>(m_plates.size());
    const Rect sheet{kLeft, m_nHeight + kGap, g_nBaseScreenWidth - kRightMargin, 0};
    const Rect heading{sheet.left + kPadding, sheet.top + kPadding, sheet.right - kPadding,
                       sheet.top + kPadding + kHeadingHeight};
    m_plates.push_back({WindowPart::Window, sheet});
    m_plates.push_back({WindowPart::LabelBar, heading});
    AddLabel(row.text, heading.left + kIndent, heading, SystemFont::System16B, kInk);
    m_nHeight = heading.bottom + kGap / 2;
    // A full line makes the next TakeCell start a new one.
    m_nUsedQuarters = kQuarters;
}

void CConfigMenu::EndSection()
{
    if (m_nSection < 0)
        return;
    m_nHeight += kPadding;
    m_plates[m_nSection].area.bottom = m_nHeight;
}

Rect CConfigMenu::TakeCell(int quarters, int height)
{
    // Of cells with 2, 1 and 2 quarters the first two share a line; the third would make 5 and
    // starts the next. The first cell sets the height of its line, whatever the others ask for. At
    // a base width of 1280 a quarter is (1280 - 32 - 44 - 20) / 4 = 296.
    quarters = std::clamp(quarters, 1, kQuarters);
    if (m_nUsedQuarters == 0 || m_nUsedQuarters + quarters > kQuarters)
    {
        m_nUsedQuarters = 0;
        m_nLineTop = m_nHeight;
        m_nHeight += height;
    }
    const int quarter = (g_nBaseScreenWidth - kLeft - kRightMargin - 2 * kPadding) / kQuarters;
    const int left = kLeft + kPadding + m_nUsedQuarters * quarter;
    m_nUsedQuarters += quarters;
    return {left, m_nLineTop, left + quarters * quarter, m_nHeight};
}

void CConfigMenu::AddLabel(const std::string& text, int x, const Rect& cell, int font, std::uint32_t color)
{
    // A picture 20 high in a cell of 36 begins 8 below the cell's top.
    if (const auto picture = MakeLabel(text, font, color))
        m_labels.push_back({picture, {x, cell.top + (cell.Height() - picture->GetHeight()) / 2}});
}

Rect CConfigMenu::AddLabelledCell(const std::string& text, int quarters)
{
    const Rect cell = TakeCell(quarters, kLineHeight);
    m_plates.push_back({WindowPart::Inner, {cell.left + 2, cell.top + 1, cell.right - 2, cell.bottom - 1}});
    AddLabel(text, cell.left + kIndent, cell, SystemFont::System16, kInk);
    return cell;
}

void CConfigMenu::AddText(int entry, int x, int width, const Rect& cell)
{
    m_plates.push_back({WindowPart::Chip, {x, cell.top + 3, x + width, cell.bottom - 3}});
    const Point middle{x + width / 2, (cell.top + cell.bottom) / 2};
    m_texts.emplace_back(MakeChild<CConfigString>(*this, *this, entry, middle));
}

CButton* CConfigMenu::AddButton(int id, int look, const Rect& cell, bool showsNumber)
{
    // `look` is the button whose table row gives the kind and the offset, `id` the one that is
    // made. The voices, for example, share one look under many ids.
    const ButtonRow& row = GetButtonRow(look);
    const bool isSlider = row.kind == ButtonKind::SettingSlider;
    CButton* const button =
        isSlider ? MakeChild<CSlider>(*this, this, id, look) : MakeChild<CButton>(*this, this, id, look);
    // All buttons of a line have one Y, so that left and right lead from one to the next.
    button->SetPos(cell.left + kLabelWidth + row.x, cell.top + (cell.Height() - kButtonHeight) / 2);
    if (isSlider)
        button->m_nPictureY = kButtonHeight / 2;

    // KeepFocusInView uses this range. A section's first line begins 48 below sectionTop, so lines
    // of 36 at 48, 84 and 120 are under the limit of 132 and bring the heading into view; the one
    // at 156 brings just itself.
    const int sectionTop = m_nSection < 0 ? 0 : m_plates[m_nSection].area.top - kGap;
    const bool isBelowHeading = cell.top - sectionTop < 2 * kLineHeight + kPreviewHeight;
    m_controls.push_back({button, isBelowHeading ? sectionTop : cell.top, cell.bottom + kPadding + kGap, showsNumber});
    // Plain sections below a tab belong to it, so its first button may come from a later section.
    if (!m_tabs.empty() && m_tabs.back().firstButton < 0)
        m_tabs.back().firstButton = id;
    return button;
}

void CConfigMenu::AddEntry(const SettingsTextRow& row)
{
    const Rect cell = AddLabelledCell(row.text, row.quarters);
    if (row.entry > ConfigEntry::Preview)
        AddText(row.entry, cell.left + kLabelWidth, row.entryWidth, cell);
    // Both ends are held within the system buttons. A row with -1 for first and last runs from 0
    // to -1 and adds none.
    for (int id = std::max(row.firstButton, 0); id <= std::min(row.lastButton, ButtonList::kSystemButtons - 1); ++id)
    {
        CButton* const button = AddButton(id, id, cell);
        if (id >= SystemButton::FirstWindowSize && id <= SystemButton::LastWindowSize)
            button->SetSetting(&m_windowSize);
    }
}

void CConfigMenu::AddPreview(const SettingsTextRow& row)
{
    const Rect cell = TakeCell(row.quarters, kPreviewHeight);
    m_plates.push_back({WindowPart::Chip, {cell.left + 2, cell.top + 2, cell.right - 2, cell.bottom - 2}});
    // The left end of the sample, where AddText passes the middle of its chip.
    const Point start{cell.left + 2 * kIndent, cell.top + (cell.Height() - GetFontSize(TextKind::Sample).height) / 2};
    m_texts.emplace_back(MakeChild<CConfigString>(*this, *this, ConfigEntry::Preview, start));
}

void CConfigMenu::AddMascots(const SettingsTextRow& row)
{
    int number = 0;
    for (const MascotRow& mascot : g_gameTables.mascots)
    {
        const Rect cell = AddLabelledCell(mascot.name, row.quarters);
        AddButton(ButtonList::GetRanges().mascots + number, row.firstButton, cell)->SetSetting(&m_mascotsShown[number]);
        ++number;
    }
}

// Those who have a switch are the ones who have a voice.
void CConfigMenu::AddVoices(const SettingsTextRow& row)
{
    const ButtonList::Ranges ranges = ButtonList::GetRanges();
    for (int character = 0; character < g_gameTables.voiceCharacters.GetCount(); ++character)
    {
        const VoiceCharacterRow& voice = *g_gameTables.voiceCharacters.Find(character);
        if (voice.voiceSwitch < 0)
            continue;
        const Rect cell = AddLabelledCell(GetKnownName(character, voice), row.quarters);
        // The system voices are one choice: their buttons share a setting, each with its
        // character's number. The switches are independent, and their place in the table is
        // voiceSwitch, not that number. The ids follow the character in both cases, so characters
        // without a switch leave gaps.
        if (row.kind == SettingsTextRow::SystemVoices)
            AddButton(ranges.voiceCharacters + character, row.firstButton, cell)
                ->SetSetting(&g_settings.systemVoiceCharacter, character);
        else
            AddButton(ranges.voiceSwitches + character, row.firstButton, cell)
                ->SetSetting(FindValue(g_persistentTables.voiceSwitches, voice.voiceSwitch));
    }
}

// The name, the button that takes the colour back, and a slider each for red, green and blue.
void CConfigMenu::AddColors(const SettingsTextRow& row)
{
    constexpr const char* kParts[] = {"赤", "緑", "青"};
    constexpr int kPartLabelDistance = 26;
    for (int color = 0; color < g_gameTables.characterColors.GetCount(); ++color)
    {
        const Rect cell = AddLabelledCell({}, row.quarters);
        // `first` is the button that takes the colour back, first + 1 to first + 3 are the
        // sliders.
        const int first = ButtonList::GetRanges().colors + ButtonList::kButtonsOfColor * color;
        AddText(ConfigEntry::FirstColor + color, cell.left + kIndent / 2, row.entryWidth, cell);
        AddButton(first, row.firstButton, cell);
        for (int part = 0; part < std::ssize(kParts); ++part)
        {
            CButton* const slider = AddButton(first + 1 + part, row.firstButton + 1 + part, cell, false);
            // Each colour has three values in a row: green of colour 2 is 3 * 2 + 1 = 7.
            slider->SetSetting(FindValue(g_persistentTables.colors, 3 * color + part));
            AddLabel(kParts[part], slider->GetX() - kPartLabelDistance, cell, SystemFont::System14, kInk);
        }
    }
}

Rect CConfigMenu::GetClipRect() const
{
    return {0, GetButtonRow(SystemButton::FirstSaveSlot).y, g_nBaseScreenWidth, g_systemData.tabBarLine};
}

int CConfigMenu::GetTabScroll(int tab) const
{
    return tab >= 0 && tab < std::ssize(m_tabs) ? m_tabs[tab].scroll : 0;
}

int CConfigMenu::GetTabFirstButton(int tab) const
{
    return tab >= 0 && tab < std::ssize(m_tabs) ? m_tabs[tab].firstButton : -1;
}

void CConfigMenu::Refresh()
{
    // With the band's top at 60 and a scroll of 200 the page lies at -140, and what is 200 down
    // the page appears at 60.
    m_nY = GetClipRect().top - g_settings.settingsMenuScroll;
}

CConfigString* CConfigMenu::FindEntry(int entry) const
{
    const auto text = std::ranges::find_if(m_texts, [=](const auto& other) { return other && other->m_nId == entry; });
    return text == m_texts.end() ? nullptr : text->Get();
}

void CConfigMenu::RefreshEntry(int entry)
{
    if (CConfigString* const text = FindEntry(entry))
        text->Refresh();
}

void CConfigMenu::RefreshAll()
{
    for (const auto& text : m_texts)
        if (text)
            text->Refresh();
}

void CConfigMenu::ReadShownSettings()
{
    // Renewed with each Update, so that the buttons follow a change wherever it was made.
    m_windowSize = GetWindowSizeNumber();
    for (int mascot = 0; mascot < std::ssize(m_mascotsShown); ++mascot)
        m_mascotsShown[mascot] = IsMascotShown(mascot);
}

// The keys bring just the button into view; its whole line belongs to it, and the heading to the first lines.
void CConfigMenu::KeepFocusInView()
{
    // Acts once for each change of focus, so that scrolling by hand afterwards is not undone.
    if (m_lastFocus == g_focus.Get())
        return;
    // Noted before the tests below: a focus that came by mouse does not scroll the page later,
    // when the keys take over.
    m_lastFocus.Set(g_focus.Get());
    const auto control = std::ranges::find_if(m_controls, [](const Control& other) { return other.button == g_focus; });
    if (!g_focus || control == m_controls.end() || !g_scrollBar || g_inputState.mouseActive || g_inputState.LeftClick())
        return;
    // On a page 400 high, a control from 520 to 576 turns position 100 into 176 and 600 into 520,
    // while 300 stays. The top is applied last, so it wins if the control is higher than the page.
    g_scrollBar->SetPosition(
        std::min(std::max(g_scrollBar->GetPosition(), control->bottom - GetPageHeight()), control->top));
    g_settings.settingsMenuScroll = g_scrollBar->GetPosition();
    Refresh();
}

void CConfigMenu::Update()
{
    m_counter.Increment();
    m_nX = m_counter.GetValue();
    // X runs from -48 to 0: -48 gives 0, -24 gives 128 and 0 gives 256.
    m_nAlpha = 256 + m_nX * 256 / kSlide;
    if (m_bClosing && m_counter.IsAtEnd())
        return Release();
    ReadShownSettings();
    KeepFocusInView();
}

void CConfigMenu::Close()
{
    // A second call would start the slide again and close the children once more.
    if (std::exchange(m_bClosing, true))
        return;
    m_counter.StartTo(CounterMode::Decelerate, MenuFrames(kSlideFrames), -kSlide);
    for (const CObjectPointer& child : GetChildren())
        if (child)
            child->Close();
}

void CConfigMenu::Draw(CSurface& target, int x, int y)
{
    const Rect band = GetClipRect();
    // Leaves out what lies wholly outside the band; a piece across its edge is still drawn.
    const auto isSeen = [&](int top, int bottom) { return m_nY + bottom > band.top && m_nY + top < band.bottom; };
    for (const Plate& plate : m_plates)
        if (isSeen(plate.area.top, plate.area.bottom))
            DrawWindowPart(target, plate.part, plate.area.Shifted(x + m_nX, y + m_nY), m_nAlpha);
    for (const Label& label : m_labels)
        if (isSeen(label.place.y, label.place.y + label.picture->GetHeight()))
            label.picture->DrawAll(target, float(x + m_nX + label.place.x), float(y + m_nY + label.place.y),
                                   DrawMode::Alpha, m_nAlpha);
    for (const Control& control : m_controls)
        if (control.button && control.button->IsSlider() && isSeen(control.top, control.bottom))
            DrawTrack(target, control, {x, y});
}

// Below the slider's own: a groove that is filled up to the knob, a light while it has the focus, and the value.
void CConfigMenu::DrawTrack(CSurface& target, const Control& control, Point offset)
{
    // The cast relies on Draw, which lets only sliders through. GetX and GetY already count m_nX
    // and m_nY, so these are not added as they are for the plates.
    const auto& slider = static_cast<const CSlider&>(*control.button);
    const int left = offset.x + slider.GetX();
    const int right = left + slider.m_nWidth;
    const int middle = offset.y + slider.GetY() + slider.m_nPictureY;
    if (slider.IsFocused())
        target.FillRect(RectF(left - 8, middle - 13, right + 8, middle + 13), kTrackFill, DrawMode::Alpha,
                        m_nAlpha / 3);
    DrawWindowPart(target, WindowPart::Groove, {left - 2, middle - 4, right + 2, middle + 4}, m_nAlpha);
    // Multiplied first, as whole numbers would otherwise give 0 below the maximum: 50 of 100 on a
    // track of 160 fills 80. The lower limit of 1 prevents a division by zero.
    const int filled = slider.GetCurrent() * slider.m_nWidth / std::max(slider.GetValue(), 1);
    target.FillRect(RectF(left, middle - 3, left + filled, middle + 3), kTrackFill, DrawMode::Alpha, m_nAlpha);
    if (!control.showsNumber)
        return;
    // A picture is made when its value first appears, then shared by the sliders that stand at it.
    std::shared_ptr<CSurface>& number = m_numbers[slider.GetCurrent()];
    if (!number)
        number = MakeLabel(std::to_string(slider.GetCurrent()), SystemFont::System16, kInk);
    if (number)
        number->DrawAll(target, float(right + kNumberDistance), float(middle - number->GetHeight() / 2),
                        DrawMode::Alpha, m_nAlpha);
}
