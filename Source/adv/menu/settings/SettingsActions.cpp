/*
 * Carries out presses in the settings menu that need more than a stored value. An action typically
 * checks whether the change is allowed, writes g_settings, then brings the window, the mascots or
 * the menu's texts into line with it. A refusal comes before the write, so the setting stays as it
 * was. The texts are refreshed through the open menu, and without one that step does nothing.
 */
#include "adv/menu/settings/SettingsActions.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/FocusMemory.h"
#include "adv/menu/FontDialog.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/SystemActions.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/settings/ConfigMenu.h"
#include "adv/menu/settings/ConfigString.h"
#include "adv/scene/Mascot.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/NameWindow.h"
#include "base/Sjis.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "game/PendingActions.h"
#include "host/window/Display.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/MouseCursor.h"
#include "ui/SystemSounds.h"
#include "ui/text/String.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>

namespace
{

bool RefuseInFullScreen()
{
    return Refuse("フルスクリーンモードでは変更できません");
}

// True when the player has yet to earn it, and has been told so.
bool RefuseLocked(int requiredValue)
{
    // A negative required value means no condition. Refuse runs only when both tests hold, and its
    // false becomes true here.
    return requiredValue >= 0 && GetSystemValue(requiredValue) == 0 && !Refuse("クリアしないと使用できません");
}

void RefreshEntry(int entry)
{
    if (CConfigMenu* const menu = FindConfigMenu())
        menu->RefreshEntry(entry);
}

void ApplyWindowFrame()
{
    GetMainWindow().GetHostWindow().SetStyle({.hasFrame = true, .isResizable = !g_settings.fixedFrame});
}

void ApplyAlternativeWindow()
{
    if (g_nameText)
        g_nameText->SetHidden(CNameWindow::IsNameHidden());
}

int GetColorOf(int button)
{
    // A colour owns a run of neighbouring buttons, so whole division gives its row: with runs of
    // 4, offset 9 would be colour 2.
    return (button - ButtonList::GetRanges().colors) / ButtonList::kButtonsOfColor;
}

} // namespace

bool TurnToSettingsTab(int button)
{
    CConfigMenu* const menu = FindConfigMenu();
    if (!menu || !g_scrollBar)
        return true;
    const int tab = button - SystemButton::FirstSettingsTab;
    g_scrollBar->SetPosition(menu->GetTabScroll(tab));
    // Read back from the bar, so that the list follows the position the bar really has. Refresh
    // must come after this.
    g_settings.settingsMenuScroll = g_scrollBar->GetPosition();
    g_lastFocus.settings = menu->GetTabFirstButton(tab);
    menu->Refresh();
    return true;
}

bool AskForDefaults(int)
{
    AskFirst(CheckKind::RestoreDefaults, PendingConfirmation::RestoreDefaults);
    return true;
}

void ConfirmDefaultsInMenu()
{
    // The defaults cover the settings, the scroll position among them; putting it back keeps the
    // list where the player was. The calls after it pass the new values on to what does not read
    // them by itself.
    const int scroll = g_settings.settingsMenuScroll;
    ConfirmDefaults();
    g_settings.settingsMenuScroll = scroll;
    CreateMascots();
    ApplyWindowFrame();
    ApplyAlternativeWindow();
    OnSliderMoved(SystemButton::VoiceSpeed);
    RefreshSettingsEntries();
}

bool ChooseWindowSize(int button)
{
    const int number = GetButtonRow(button).value;
    // Stands before the full screen test, so choosing the present size is never refused.
    if (number == GetWindowSizeNumber())
        return true;
    if (g_settings.windowMode != WindowMode::Window)
        return RefuseInFullScreen();
    // Presets count from 1: number 2 takes windowSizes[1]. A number outside the table means the
    // base screen size and is stored as 0.
    const bool isPreset = number >= 1 && number <= std::ssize(g_systemData.windowSizes);
    const Point size = isPreset ? g_systemData.windowSizes[number - 1] : Point{g_nBaseScreenWidth, g_nBaseScreenHeight};
    const Rect desktop = host::GetDesktopArea();
    // Equality is refused too: 1920x1080 does not fit a desktop of 1920x1080.
    if (size.x >= desktop.Width() || size.y >= desktop.Height())
        return Refuse("ディスプレイの解像度が足りません");
    GetMainWindow().RememberWindowPosition();
    g_settings.windowSize = isPreset ? number : 0;
    GetMainWindow().FitToWorkArea();
    return true;
}

bool ToggleCursorClipping(int button)
{
    ToggleSetting(button);
    GetGameManager().ClipCursorToWindow();
    return true;
}

bool ToggleWindowFrame(int button)
{
    if (g_settings.windowMode != WindowMode::Window)
        return RefuseInFullScreen();
    ToggleSetting(button);
    ApplyWindowFrame();
    return true;
}

bool ChooseCursor(int button)
{
    ChooseSetting(button);
    if (g_mouseCursor)
        g_mouseCursor->SetShape(g_settings.cursorShape);
    return true;
}

bool RestoreBackdropColor(int)
{
    std::ranges::copy(g_systemData.backdropColor, g_settings.backdropColor);
    return true;
}

bool TogglePreview(int)
{
    g_settings.messagePreview = !g_settings.messagePreview;
    // Ends the running sentence; the text's own Update starts another only if the preview is now
    // on.
    RefreshEntry(ConfigEntry::Preview);
    return true;
}

bool StepFont(int button)
{
    const std::vector<std::string> fonts = GetOfferedFonts();
    const auto current = std::ranges::find(fonts, g_settings.fontFace);
    std::string_view name = g_systemData.fontFace;
    if (current != fonts.end())
    {
        // Going back adds the count less one, which keeps the unsigned sum from dropping below
        // zero: of 5 fonts, 0 goes back to (0 + 4) % 5 = 4. A font that is not offered leaves the
        // default name, and this also keeps an empty list away from the division.
        const std::size_t step = button == SystemButton::NextFont ? 1 : fonts.size() - 1;
        name = fonts[(current - fonts.begin() + step) % fonts.size()];
    }
    // The whole array is cleared and at most its size less one copied, so a terminating zero
    // remains after a shorter name or a full one.
    std::ranges::fill(g_settings.fontFace, '\0');
    std::ranges::copy(sjis::Truncate(name, sizeof g_settings.fontFace - 1), g_settings.fontFace);
    RefreshSettingsEntries();
    return true;
}

bool ChooseFontLook(int button)
{
    const ButtonRow& row = GetButtonRow(button);
    if (g_settings.Word(row.setting) == row.value)
        return true;
    ChooseSetting(button);
    RefreshSettingsEntries();
    RefreshHelpChip();
    return true;
}

bool ToggleAlternativeWindow(int button)
{
    ToggleSetting(button);
    ApplyAlternativeWindow();
    return true;
}

bool ToggleCommonColor(int button)
{
    ToggleSetting(button);
    CMenuManager::GetInstance().m_bSettingsChanged = true;
    return true;
}

bool ToggleMascot(int button)
{
    // Several buttons may stand for one mascot, a full set after another: with 5 mascots, offsets
    // 2 and 7 both mean mascot 2. The lock is asked about only when showing; a shown mascot can be
    // hidden regardless.
    const int mascot = (button - ButtonList::GetRanges().mascots) % g_gameTables.mascots.GetCount();
    if (IsMascotShown(mascot))
        HideMascot(mascot);
    else if (RefuseLocked(g_gameTables.mascots.Find(mascot)->requiredValue))
        return false;
    else
        ShowMascot(mascot);
    return true;
}

bool ChooseSystemVoice(int button)
{
    const int character = (button - ButtonList::GetRanges().voiceCharacters) % g_gameTables.voiceCharacters.GetCount();
    if (RefuseLocked(g_gameTables.voiceCharacters.Find(character)->requiredValue))
        return false;
    g_settings.systemVoiceCharacter = character;
    PlaySystemVoice(SystemVoiceLine::Chosen);
    return true;
}

bool PressColorButton(int button)
{
    const CButton* const pressed = g_buttonList.Find(button);
    // A slider only begins its drag here, and OnColorSliderMoved applies the colour. Any other
    // button of the run resets its colour at once.
    if (pressed && pressed->IsSlider())
        GetSystemCommand().StartSliderDrag();
    else
    {
        ResetCharColor(GetColorOf(button));
        RefreshEntry(ConfigEntry::FirstColor + GetColorOf(button));
    }
    CMenuManager::GetInstance().m_bSettingsChanged = true;
    return true;
}

void OnColorSliderMoved(int button)
{
    ApplyCharColor(GetColorOf(button));
    // The name is drawn in the colour it names, so it needs a new picture: row 3 is entry 21.
    RefreshEntry(ConfigEntry::FirstColor + GetColorOf(button));
}
