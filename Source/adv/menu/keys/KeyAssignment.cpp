// The player gives a button or a hotkey another key: all keys are let go, the new one is pressed, and let go again. The
// game sees nothing of it, so the devices are asked directly.

#include "adv/menu/SystemCommand.h"

#include "adv/menu/SystemActions.h"
#include "engine/platform/window/Input.h"
#include "game/GameManager.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/MessageBox.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <optional>
#include <span>

namespace
{

constexpr int kFirstButtonKey = 8; // in the key map: A, then B, C and D
constexpr int kButtons = 4;
constexpr int kCancelButton = 1; // in the pad's map
constexpr int kMappedPadButtons = 12;

// By button, from SystemButton::FirstKeyAssignment on.
constexpr const char* kPurposes[] = {"Ａボタン",       "Ｂボタン",       "Ｃボタン",       "Ｄボタン",
                                     "Ａボタン",       "Ｂボタン",       "Ｃボタン",       "Ｄボタン",
                                     "スタートボタン", "パニックモード", "高速モード",     "画面保存",
                                     "画面モード切替", "セーブメニュー", "ロードメニュー", "設定メニュー"};
// GetPrompt indexes the table by id, so an id added without its text fails here instead of reading
// past the end.
static_assert(std::size(kPurposes) == SystemButton::LastKeyAssignment - SystemButton::FirstKeyAssignment + 1);

// The ids run from the keyboard's buttons over the pad's to the hotkeys; Capture splits them at
// the same two borders.
bool IsForPad(int id)
{
    return id >= SystemButton::FirstPadAssignment && id < SystemButton::FirstHotkeyAssignment;
}

std::string GetPrompt(int id)
{
    return std::string(kPurposes[id - SystemButton::FirstKeyAssignment]) + "に割り当てる" +
           (IsForPad(id) ? "ボタン" : "キー") + "を押してください@n（右クリック、ＥＳＣキーでキャンセル）";
}

// Only keys with a name can be assigned.
std::optional<std::uint8_t> FindHeldKey()
{
    // With several keys down the lowest code wins. Held keys without a name are passed over here,
    // so they do not hold up the wait for release either.
    for (int code = 0; code < 256; ++code)
    {
        const KeyNameRow* const row = g_gameTables.keyNames.Find(code);
        if (row && !row->name.empty() && g_input->IsKeyHeld(static_cast<std::uint8_t>(code)))
            return static_cast<std::uint8_t>(code);
    }
    return std::nullopt;
}

bool IsPadButtonHeld(std::size_t button)
{
    // There is no state without a pad, and the number may come from the settings, so both are
    // checked before the array is read.
    const host::PadState* const pad = g_input->GetJoypadRaw(0);
    return pad && button < pad->down.size() && pad->down[button];
}

// By default it looks at the whole array of the pad state; the lowest button held wins.
std::optional<std::uint8_t> FindHeldPadButton(int count = std::tuple_size_v<decltype(host::PadState::down)>)
{
    for (std::uint8_t button = 0; button < count; ++button)
        if (IsPadButtonHeld(button))
            return button;
    return std::nullopt;
}

bool IsAnythingHeld()
{
    return FindHeldKey() || FindHeldPadButton(kMappedPadButtons);
}

// Losing the focus cancels too. The pad's cancel button counts only while a keyboard key is being
// chosen, because for a pad assignment it is itself a possible choice.
bool IsCancelled(int id)
{
    return g_input->GetMouseButton(host::MouseButton::Right) || g_input->IsKeyHeld(host::key::Escape) || !g_focus ||
           (!IsForPad(id) && IsPadButtonHeld(g_settings.joypadMap[kCancelButton]));
}

// The first button and the first hotkey that have this key get the other one instead.
void HandOverKey(std::uint8_t key, std::uint8_t instead)
{
    // Call it before the slot is overwritten, with the slot's old key as `instead`. If A has 90
    // and B has 88, giving A the key 88 first sets B to 90, and then CaptureKey sets A to 88. If
    // the slot already has the key, it is replaced by itself.
    const std::span buttons = std::span(g_settings.keyMap).subspan(kFirstButtonKey, kButtons);
    if (const auto button = std::ranges::find(buttons, key); button != buttons.end())
        *button = instead;
    for (const auto hotkey : kHotkeys)
    {
        if (g_settings.*hotkey == key)
        {
            g_settings.*hotkey = instead;
            break;
        }
    }
}

// A template because buttons and hotkeys need not be stored in the same integer type; the old
// value is narrowed to a key code.
template <class Slot>
bool CaptureKey(Slot& slot)
{
    const std::optional<std::uint8_t> key = FindHeldKey();
    if (!key)
        return false;
    HandOverKey(*key, static_cast<std::uint8_t>(slot));
    slot = *key;
    return true;
}

// A to D exchange their buttons; Start may share one with them.
bool CapturePadButton(int position)
{
    const std::optional<std::uint8_t> button = FindHeldPadButton();
    if (!button)
        return false;
    const std::span buttons = std::span(g_settings.joypadMap).first(kButtons);
    std::uint8_t& slot = g_settings.joypadMap[position];
    // The old value has to move before the slot is written. With A on 0 and B on 1, pressing 1 for
    // A gives B 0 and A 1. From position 4 on nothing is exchanged.
    if (const auto other = std::ranges::find(buttons, *button); position < kButtons && other != buttons.end())
        *other = slot;
    slot = *button;
    return true;
}

// False while nothing is pressed.
bool Capture(int id)
{
    // The third button has the id FirstKeyAssignment + 2 and so the entry 8 + 2 = 10 of the key
    // map.
    if (id < SystemButton::FirstPadAssignment)
        return CaptureKey(g_settings.keyMap[kFirstButtonKey + id - SystemButton::FirstKeyAssignment]);
    if (IsForPad(id))
        return CapturePadButton(id - SystemButton::FirstPadAssignment);
    return CaptureKey(g_settings.*kHotkeys[id - SystemButton::FirstHotkeyAssignment]);
}

} // namespace

bool CSystemCommand::AssignKey(int id)
{
    // Without a pad the wait for a press could end only by cancelling.
    if (IsForPad(id) && !g_input->GetJoypadRaw(0))
        return Refuse("ジョイパッドが無効になっています");
    CloseHelpChip();
    m_keyPrompt.Set(RegisterObject(std::make_unique<CMessageBox>(GetPrompt(id))));
    m_nAssignedButton = id;
    // The press that chose this entry may still be held and would otherwise be captured at once.
    m_keyAssignment = KeyAssignment::WaitForRelease;
    g_bInputReset = true;
    return true;
}

// Called repeatedly while an assignment runs; true means that it took this frame, the last one
// included.
bool CSystemCommand::UpdateKeyAssignment()
{
    if (m_keyAssignment == KeyAssignment::None)
        return false;
    // Set anew on each call, before the step, so that the frame in which the assignment ends is
    // covered as well.
    g_bInputReset = true;
    if (m_keyAssignment == KeyAssignment::WaitForRelease)
        WaitKeysReleased();
    else if (m_keyAssignment == KeyAssignment::Capture)
        CaptureAssignedKey();
    else
        WaitKeyReleasedAfterAssign();
    return true;
}

void CSystemCommand::WaitKeysReleased()
{
    if (!IsAnythingHeld())
        m_keyAssignment = KeyAssignment::Capture;
}

void CSystemCommand::CaptureAssignedKey()
{
    // Asked before Capture, so that Escape cancels even if it has a name. With neither a cancel
    // nor a press the state stays and the next call tries again.
    if (IsCancelled(m_nAssignedButton))
    {
        PlaySystemSe(SystemSe::Cancel);
    }
    else if (Capture(m_nAssignedButton))
    {
        GetGameManager().ApplyKeySettings();
        RefreshSettingsEntries();
        PlaySystemSe(SystemSe::Select);
    }
    else
    {
        return;
    }
    // The box may already be gone, since losing the focus also leads here.
    if (m_keyPrompt)
        m_keyPrompt->Close();
    m_keyPrompt.Set(nullptr);
    m_keyAssignment = KeyAssignment::WaitAfterwards;
}

void CSystemCommand::WaitKeyReleasedAfterAssign()
{
    constexpr std::uint32_t kButtonBits = InputBit::Decide | InputBit::Cancel | InputBit::Third | InputBit::Fourth;
    // Escape is asked for separately because FindHeldKey skips keys without a name. The game's own
    // button bits must be clear too, or the key just assigned would act on the menu as soon as
    // input counts again.
    if (!g_input->IsKeyHeld(host::key::Escape) && !IsAnythingHeld() && !(g_input->GetState(0) & kButtonBits))
        m_keyAssignment = KeyAssignment::None;
}
