/*
 * Builds the setting page from tables and moves values between its controls and a Settings object.
 * Each table row ties a control to a member of Settings, and the control arrays of the page run
 * parallel to the tables, so a row's index is also its control's index. Initialising attaches the
 * controls, fills the lists and disables what cannot be used here; Load() depends on that, and
 * Save() reads the same controls back.
 */
#include "settings/SettingPage.h"

#include "engine/graphics/gpu/D3DDraw.h"
#include "host/window/Display.h"
#include "host/window/Window.h"
#include "state/SystemData.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <span>

namespace
{

using Kind = host::DialogItemKind;

// The controls with the names under which they keep their state, and the setting that each one shows.
struct Button
{
    int id;
    const char* name;
    const char* text;
    // Stays null for the radio buttons, which Load() and Save() handle as groups; each switch
    // needs one, as both follow it unchecked.
    std::int32_t Settings::*setting = nullptr;
};

constexpr Button kDrawModes[] = {
    {1001, "IDC_RADIO1", "DirectXを使用する"},
    {1002, "IDC_RADIO2", "DirectXを使用しない"},
};

// By WindowMode.
constexpr Button kWindowModes[] = {
    {1003, "IDC_RADIO3", "フルスクリーンモード"},
    {1004, "IDC_RADIO4", "仮想フルスクリーンモード"},
    {1005, "IDC_RADIO5", "ウィンドウモード"},
};

// Index of the update row in kSwitches and m_switches, not a control id; it has to follow when
// rows move.
constexpr int kAutoUpdate = 5;
constexpr Button kSwitches[] = {
    {1014, "IDC_CHECK_JOYPAD", "ジョイパッドを使用する", &Settings::useJoypads},
    {1015, "IDC_CHECK_DISABLESCREENSAVER", "スクリーンセーバーを抑制する", &Settings::noScreenSaver},
    {1017, "IDC_CHECK_TRAYICON", "最小化時にタスクトレイに格納する", &Settings::trayWhenMinimized},
    {1016, "IDC_CHECK_AUTOLOAD", "オートロード機能を使用する", &Settings::continueFromLastSlot},
    {1023, "IDC_CHECK_DISABLELOOKAHEAD", "先読み処理を無効にする", &Settings::noLookahead},
    {1022, "IDC_CHECK_NOVAMEND", "自動アップデート機能を使用する", &Settings::autoUpdate},
};

struct Choice
{
    const char* text;
    std::int32_t value;
};

struct List
{
    // Control ids need to be distinct within this page only: the system information page uses some
    // of the same numbers in its own window.
    int id;
    const char* name;
    int labelId;
    const char* label;
    std::int32_t Settings::*setting;
    std::vector<Choice> choices;
    int unlisted = -1; // the item for values that have none
};

// Positions in kLists, and so in m_lists too. Reordering the rows means changing these.
constexpr int kRefreshRate = 0;
constexpr int kWindowSize = 1;
constexpr int kHistorySize = 3;
const List kLists[] = {
    {1009, "IDC_COMBO_RATE", 0, "フルスクリーン時のリフレッシュレート", &Settings::refreshRate, {{"デフォルト", 0}}},
    {1018, "IDC_COMBO_SIZE", 0, "ウィンドウ時のウィンドウサイズ", &Settings::windowSize, {{"デフォルト", 0}}},
    {1020,
     "IDC_COMBO_BACKLOG",
     0,
     "過去ログの最大保持数",
     &Settings::backlogSize,
     {{"100", 100}, {"200（デフォルト）", 200}, {"300", 300}, {"400", 400}, {"500", 500}},
     0},
    {1010,
     "IDC_COMBO_BACKSTATUS",
     1024,
     "前の選択肢にジャンプ用データ最大保持数",
     &Settings::historySize,
     {{"1", 1}, {"2", 2}, {"3（デフォルト）", 3}, {"5", 5}, {"10", 10}},
     0},
    {1019,
     "IDC_COMBO_MOVIE",
     0,
     "ムービーの再生方法",
     &Settings::moviePlayer,
     {{"DirectShowを使用する", 0}, {"MCIを使用する", 1}, {"再生しない", 2}}},
    {1021,
     "IDC_COMBO_CACHE",
     0,
     "画像のキャッシュサイズ",
     &Settings::imageCacheMb,
     {{"キャッシュしない", 0}, {"8 MB", 8}, {"16 MB", 16}, {"32 MB（デフォルト）", 32}, {"64 MB", 64}, {"128 MB", 128}},
     0},
};

host::DialogTemplate MakeLook()
{
    const auto makeItems = [](Kind kind, std::span<const Button> buttons) {
        std::vector<host::DialogItem> items;
        for (const Button& button : buttons)
            items.push_back({kind, button.id, button.text});
        return items;
    };
    std::vector<host::DialogItem> left{{Kind::Group, 0, "描画モード", makeItems(Kind::RadioButton, kDrawModes)},
                                       {Kind::Group, 0, "画面モード", makeItems(Kind::RadioButton, kWindowModes)}};
    std::ranges::copy(makeItems(Kind::CheckBox, kSwitches), std::back_inserter(left));
    std::vector<host::DialogItem> right;
    for (const List& list : kLists)
    {
        // Puts a gap between two lists, but none above the first.
        if (!right.empty())
            right.push_back({Kind::Space});
        right.push_back({Kind::Label, list.labelId, list.label});
        right.push_back({Kind::DropDown, list.id});
    }
    return {"設定", 0, 0, {{Kind::Row, 0, {}, {{Kind::Column, 0, {}, left}, {Kind::Column, 0, {}, right}}}}};
}

// One Count for both arrays makes the compiler reject a table whose length differs from that of
// its controls.
template <std::size_t Count>
void Attach(CDialog& dialog, CDialogCheckBox (&boxes)[Count], const Button (&buttons)[Count])
{
    for (std::size_t i = 0; i < Count; ++i)
        boxes[i].AttachById(dialog, buttons[i].id, buttons[i].name);
}

// By the same test as the game's.
bool CanUseDirect3D()
{
    host::Window window;
    CD3DDraw draw(window);
    // Each step needs the one before it, and the first failure ends the test. The drawing object
    // is declared after the window, so it is destroyed while the window still exists.
    return window.Create({}, 640, 480) && draw.Init(640, 480) && draw.CheckCaps();
}

std::string GetSizeText(int width, int height)
{
    return std::to_string(width) + 'x' + std::to_string(height);
}

} // namespace

// Keeps m_values parallel to the items, which the lookups below depend on. An item added by
// AddString() alone would have no value and shift those after it.
void CSettingList::AddChoice(const std::string& text, std::int32_t value)
{
    AddString(text);
    m_values.push_back(value);
}

int CSettingList::FindValue(std::int32_t value) const
{
    const auto found = std::ranges::find(m_values, value);
    return found == m_values.end() ? -1 : static_cast<int>(found - m_values.begin());
}

std::int32_t CSettingList::GetValue(std::int32_t otherwise) const
{
    const int item = GetSelectedItem();
    // With nothing selected the index is negative and must not reach m_values.
    return item < 0 ? otherwise : m_values[item];
}

bool CSettingPage::Create(const CDialogObject& tabs)
{
    return CreatePage(tabs, MakeLook());
}

void CSettingPage::OnInitDialog()
{
    Attach(*this, m_drawModes, kDrawModes);
    Attach(*this, m_windowModes, kWindowModes);
    Attach(*this, m_switches, kSwitches);
    for (std::size_t i = 0; i < std::size(kLists); ++i)
    {
        m_lists[i].AttachById(*this, kLists[i].id, kLists[i].name);
        for (const Choice& choice : kLists[i].choices)
            m_lists[i].AddChoice(choice.text, choice.value);
    }
    // Appended behind the fixed choices, so the default stays item 0 in both lists.
    AddRefreshRates();
    AddWindowSizes();

    // Has to be settled before Load(), which asks whether this button is enabled.
    m_drawModes[0].Enable(CanUseDirect3D());
    m_switches[kAutoUpdate].Enable(!g_systemData.updateUrls[0].empty());
    // The game decides by itself how far one can go back.
    m_lists[kHistorySize].Enable(false);
    m_window.GetControl(kLists[kHistorySize].labelId).Enable(false);
}

// Those of the modes that can show the game.
void CSettingPage::AddRefreshRates()
{
    const int bitsPerPixel = host::GetDisplayMode(0).bitsPerPixel;
    // The set drops duplicates and sorts: modes with 144, 60 and 60 Hz give the items 60 and 144.
    std::set<int> rates;
    for (const host::DisplayMode& mode : host::GetDisplayModes(0))
        if (mode.width >= g_systemData.baseWidth && mode.height >= g_systemData.baseHeight &&
            mode.bitsPerPixel == bitsPerPixel && mode.refreshRate > 0)
            rates.insert(mode.refreshRate);
    for (const int rate : rates)
        m_lists[kRefreshRate].AddChoice(std::to_string(rate), rate);
}

// The setting counts the game's sizes from 1, whether they fit on this desktop or not.
void CSettingPage::AddWindowSizes()
{
    const Rect desktop = host::GetDesktopArea();
    int number = 0;
    for (const Point size : g_systemData.windowSizes)
    {
        // Counted before the test, so sizes left out keep their number. If the second of three
        // does not fit, the items carry the values 1 and 3.
        ++number;
        if (size.x > 0 && size.y > 0 && size.x <= desktop.Width() && size.y <= desktop.Height())
            m_lists[kWindowSize].AddChoice(GetSizeText(size.x, size.y), number);
    }
}

void CSettingPage::Load(const Settings& settings)
{
    // Where Direct3D cannot be used the second button gets checked instead, and Save() then stores
    // 0 even if the setting was on.
    const bool useDirect3D = settings.useDirect3D != 0 && m_drawModes[0].IsEnabled();
    m_drawModes[useDirect3D ? 0 : 1].SetChecked(true);
    const bool isFullScreen =
        settings.windowMode == WindowMode::FullScreen || settings.windowMode == WindowMode::CoverScreen;
    // The mode doubles as the index of its button; values other than the two full-screen modes
    // show as a window.
    m_windowModes[isFullScreen ? settings.windowMode : WindowMode::Window].SetChecked(true);
    for (std::size_t i = 0; i < std::size(kSwitches); ++i)
        m_switches[i].SetChecked(settings.*kSwitches[i].setting != 0);

    // A window that the player has resized.
    if (const std::int32_t size = settings.windowSize; size > static_cast<int>(std::size(g_systemData.windowSizes)))
        m_lists[kWindowSize].AddChoice('(' + GetSizeText(size & 0xFFFF, size >> 16) + ')', size);
    for (std::size_t i = 0; i < std::size(kLists); ++i)
    {
        // A value without an item falls back to `unlisted`. A backlog of 250 selects item 0, and
        // saving makes it 100; a window size too large for this desktop selects nothing, and
        // Save() keeps its number.
        const int item = m_lists[i].FindValue(settings.*kLists[i].setting);
        m_lists[i].SelectItem(item < 0 ? kLists[i].unlisted : item);
    }
}

void CSettingPage::Save(Settings& settings) const
{
    settings.useDirect3D = m_drawModes[0].IsChecked();
    // The position of the checked button is the mode, the reverse of what Load() does.
    settings.windowMode = static_cast<std::int32_t>(std::ranges::find_if(m_windowModes, &CDialogCheckBox::IsChecked) -
                                                    std::begin(m_windowModes));
    for (std::size_t i = 0; i < std::size(kSwitches); ++i)
        settings.*kSwitches[i].setting = m_switches[i].IsChecked();

    settings.refreshRate = 0; // unless the display still knows the one that was chosen
    // The old value is the fallback for a list without a selection, which is why the refresh rate
    // was cleared first: a stored 75 that the display no longer offers ends as 0, not 75.
    for (std::size_t i = 0; i < std::size(kLists); ++i)
        settings.*kLists[i].setting = m_lists[i].GetValue(settings.*kLists[i].setting);
}
