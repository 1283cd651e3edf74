/*
 * Finds out what a press on a system button does. FindSystemAction turns a button's id into a
 * SystemAction: first by the fixed ranges in kActions, then by the ranges of the current button
 * list, and last by the button's kind. The functions get the id, so one of them can serve a whole
 * range. Settings are written through the button's own pointer, and OnSliderMoved carries out what
 * has to take effect while a slider moves.
 */
#include "adv/menu/SystemActions.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/FontDialog.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/backlog/BackLogManager.h"
#include "adv/menu/bar/StoryActions.h"
#include "adv/menu/gallery/GalleryActions.h"
#include "adv/menu/keys/Hotkeys.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "adv/menu/settings/ConfigMenu.h"
#include "adv/menu/settings/SettingsActions.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/script/LookaheadThread.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <iterator>

namespace
{

bool PressScrollBar(int)
{
    return GetSystemCommand().OnScrollBarPress();
}

// Serves the scroll buttons and those of the save bar; an id that is not one of the two for up
// counts as down. The sound depends on whether the list has moved, hence Sound::Own in its
// entries.
bool ScrollList(int button)
{
    const bool isUp = button == SystemButton::ScrollUp || button == SystemButton::SaveBarUp;
    const bool hasMoved = isUp ? GetSystemCommand().ScrollUp(false) : GetSystemCommand().ScrollDown(false);
    if (hasMoved)
        PlaySystemSe(SystemSe::Select);
    else
        Refuse("これ以上スクロールできません");
    return hasMoved;
}

// A script can forbid the way to the title and supply the message for it. Otherwise this only
// asks; the step itself is handed over as a pending confirmation.
bool AskForTitle(int)
{
    if (g_stateMap.GetInt(key::TitleDisabled))
        return Refuse(g_stateMap.GetString(key::TitleDisabledMessage));
    AskFirst(CheckKind::ToTitle, PendingConfirmation::ToTitle);
    PlaySystemVoice(SystemVoiceLine::ToTitle);
    return true;
}

bool AskToQuit(int)
{
    AskFirst(CheckKind::Quit, PendingConfirmation::Quit);
    PlaySystemVoice(SystemVoiceLine::Quit);
    return true;
}

bool GoBack(int)
{
    CMenuManager::GetInstance().GoBack();
    return true;
}

bool AnswerQuestion(int button)
{
    // The window may have gone by the time of the press, which is then dropped. The cast relies on
    // this slot holding nothing but a CCheckWindow.
    if (g_checkWindow)
        static_cast<CCheckWindow*>(g_checkWindow.Get())->Press(button);
    return true;
}

// The mode comes from the button's value, not from its id, so the quick buttons and those of the
// settings menu can share this function.
bool ChooseWindowMode(int id)
{
    if (const CButton* button = g_buttonList.Find(id))
        ChangeWindowMode(button->GetValue());
    return true;
}

bool AssignKey(int button)
{
    return GetSystemCommand().AssignKey(button);
}

bool DragSlider(int)
{
    GetSystemCommand().StartSliderDrag();
    return true;
}

// Both ends of a range belong to it, and a single button has the same id twice. The first match
// wins, so ranges should not overlap. A button listed here is never judged by its kind.
constexpr SystemAction kActions[] = {
    {SystemButton::ScrollBar, SystemButton::ScrollBar, PressScrollBar},
    {SystemButton::ScrollUp, SystemButton::ScrollDown, ScrollList, SystemAction::Sound::Own},
    {SystemButton::ControlBarPin, SystemButton::ControlBarPin, ToggleBarPin},
    {SystemButton::HideWindows, SystemButton::HideWindows, HideWindows},
    {SystemButton::ReplayVoice, SystemButton::ReplayVoice, ReplayVoice},
    {SystemButton::StepBack, SystemButton::StepBack, AskToStepBack},
    {SystemButton::Backlog, SystemButton::Backlog, OpenBacklog},
    {SystemButton::Auto, SystemButton::Auto, StartAutoMode},
    {SystemButton::Skip, SystemButton::Skip, StartSkipMode},
    {SystemButton::NextChoice, SystemButton::NextChoice, AskToJumpAhead},
    {SystemButton::SaveMenu, SystemButton::LoadMenu, OpenSaveOrLoadMenu},
    {SystemButton::SettingsMenu, SystemButton::SettingsMenu, OpenSettingsMenu},
    {SystemButton::SaveBarUp, SystemButton::SaveBarUp, ScrollList, SystemAction::Sound::Own},
    {SystemButton::FirstSaveSlot, SystemButton::LastSaveSlot, PressSaveSlot},
    {SystemButton::SaveBarDown, SystemButton::SaveBarDown, ScrollList, SystemAction::Sound::Own},
    {SystemButton::SaveBarPin, SystemButton::SaveBarPin, ToggleBarPin},
    {SystemButton::ToTitle, SystemButton::ToTitle, AskForTitle},
    {SystemButton::Quit, SystemButton::Quit, AskToQuit},
    {SystemButton::Back, SystemButton::Back, GoBack},
    {SystemButton::AutoBarPin, SystemButton::AutoBarPin, ToggleBarPin},
    {SystemButton::EndAuto, SystemButton::EndAuto, EndAutoMode},
    {SystemButton::SkipBarPin, SystemButton::SkipBarPin, ToggleBarPin},
    {SystemButton::EndSkip, SystemButton::EndSkip, EndSkipMode},
    {SystemButton::FirstQuickWindowMode, SystemButton::LastQuickWindowMode, ChooseWindowMode},
    {SystemButton::FirstSaveTab, SystemButton::LastSavePage, TurnToSavePage},
    {SystemButton::MoveSaves, SystemButton::CommentSaves, ToggleSaveMenuMode},
    {SystemButton::FirstSettingsTab, SystemButton::LastSettingsPage, TurnToSettingsTab},
    {SystemButton::RestoreDefaults, SystemButton::RestoreDefaults, AskForDefaults},
    {SystemButton::HideGallery, SystemButton::NextPicture, PressGalleryButton},
    {SystemButton::FirstGalleryTab, SystemButton::LastGalleryTab, PressGalleryButton},
    {SystemButton::Yes, SystemButton::DoNotAsk, AnswerQuestion},
    {SystemButton::FirstWindowMode, SystemButton::LastWindowMode, ChooseWindowMode},
    {SystemButton::FirstWindowSize, SystemButton::LastWindowSize, ChooseWindowSize},
    {SystemButton::ConfineCursor, SystemButton::ConfineCursor, ToggleCursorClipping},
    {SystemButton::WindowFrame, SystemButton::WindowFrame, ToggleWindowFrame},
    {SystemButton::FirstCursor, SystemButton::LastCursor, ChooseCursor},
    {SystemButton::BackdropColor, SystemButton::BackdropColor, RestoreBackdropColor},
    {SystemButton::Preview, SystemButton::Preview, TogglePreview},
    {SystemButton::Font, SystemButton::Font, RunFontDialog, SystemAction::Sound::Own},
    {SystemButton::PreviousFont, SystemButton::NextFont, StepFont},
    {SystemButton::FirstFontLook, SystemButton::LastFontLook, ChooseFontLook},
    {SystemButton::AlternativeWindow, SystemButton::AlternativeWindow, ToggleAlternativeWindow},
    {SystemButton::CommonColor, SystemButton::CommonColor, ToggleCommonColor},
    {SystemButton::FirstKeyAssignment, SystemButton::LastKeyAssignment, AssignKey},
};

// For all others, by what they are.
constexpr SystemAction kBacklogLine{0, 0, PressBacklogLine};
// The zeros are no range: these actions are picked by name in FindSystemAction, which does not
// compare their ids.
constexpr SystemAction kBacklogVoice{0, 0, PressBacklogVoice};
constexpr SystemAction kChoose{0, 0, ChooseSetting};
constexpr SystemAction kToggle{0, 0, ToggleSetting};
constexpr SystemAction kDrag{0, 0, DragSlider};
constexpr SystemAction kMascot{0, 0, ToggleMascot};
constexpr SystemAction kSystemVoice{0, 0, ChooseSystemVoice};
constexpr SystemAction kColor{0, 0, PressColorButton};

// Half open, unlike the ranges in kActions: the id at the end is no longer a colour button.
bool IsColorButton(int id)
{
    const ButtonList::Ranges ranges = ButtonList::GetRanges();
    return id >= ranges.colors && id < ranges.end;
}

} // namespace

// Several buttons can share one setting and differ in their value: of three with 0, 1 and 2, a
// press on the last stores 2. A button without a setting changes nothing.
bool ChooseSetting(int id)
{
    const CButton* button = g_buttonList.Find(id);
    if (button && button->GetSetting())
        *button->GetSetting() = button->GetValue();
    return true;
}

// Zero becomes 1, and any other value becomes 0.
bool ToggleSetting(int id)
{
    const CButton* button = g_buttonList.Find(id);
    if (button && button->GetSetting())
        *button->GetSetting() = !*button->GetSetting();
    return true;
}

// The order of the tests matters, from the most specific to the most general. Null means that the
// button has no action here.
const SystemAction* FindSystemAction(int id)
{
    const auto action = std::ranges::find_if(kActions, [=](const SystemAction& candidate) {
        return id >= candidate.firstButton && id <= candidate.lastButton;
    });
    if (action != std::end(kActions))
        return action;
    const CButton* button = g_buttonList.Find(id);
    if (!button)
        return nullptr;
    // Two groups lie side by side. Were the three bounds 500, 510 and 520, then 505 would be a
    // mascot and 515 a system voice, while 520 would go on to the tests below.
    if (const ButtonList::Ranges ranges = ButtonList::GetRanges(); id >= ranges.mascots && id < ranges.voiceSwitches)
        return id < ranges.voiceCharacters ? &kMascot : &kSystemVoice;
    // Comes before the test for sliders, because colour buttons can be sliders too and need their
    // own function.
    if (IsColorButton(id))
        return &kColor;
    // Asked before the kind, since the switch below has no case for sliders and would give null
    // for them.
    if (button->IsSlider())
        return &kDrag;
    switch (button->GetKind())
    {
    case ButtonKind::BacklogLine:
        return &kBacklogLine;
    case ButtonKind::BacklogVoice:
        return &kBacklogVoice;
    case ButtonKind::QuickChoice:
    case ButtonKind::SettingChoice:
        return &kChoose;
    case ButtonKind::QuickSwitch:
    case ButtonKind::SettingSwitch:
        return &kToggle;
    default:
        return nullptr;
    }
}

// Most sliders need nothing here. The volume has to reach the sound device at once, and a new
// voice speed makes the sounds loaded so far useless.
void OnSliderMoved(int button)
{
    if (button == SystemButton::QuickMasterVolume || button == SystemButton::MasterVolume)
        SetMasterVolume(GetVolume(g_settings.masterVolume));
    else if (button == SystemButton::QuickVoiceSpeed || button == SystemButton::VoiceSpeed)
        ReleaseCachedSounds(); // its voices were loaded for the speed of before
    else if (IsColorButton(button))
        OnColorSliderMoved(button);
}

// The settings menu need not be open, because settings can be changed from elsewhere too.
void RefreshSettingsEntries()
{
    if (CConfigMenu* const menu = FindConfigMenu())
        menu->RefreshAll();
    // Set even without an open settings menu: the next CMenuManager::CloseAll sees it, redraws the
    // story's texts in their colours and writes the config file.
    CMenuManager::GetInstance().m_bSettingsChanged = true;
}
