// What the player's devices mean for the frame.

#include "game/GameManager.h"

#include "engine/platform/file/MapData.h"
#include "engine/platform/window/Input.h"
#include "game/AttackLock.h"
#include "game/FixedKeys.h"
#include "game/HeldKeys.h"
#include "game/MainWindow.h"
#include "game/save/SaveEditBox.h"
#include "host/dialog/Dialogs.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/widgets/Button.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace
{

constexpr int kIdleFrames = 128; // after which the mouse is no longer in use
constexpr int kTapFrames = 20;   // that the skip button is held before it skips: a tap starts auto mode
constexpr int kWheelNotch = 120;

int g_skipButtonFrames = 0;       // that it has been held
int g_mouseFrames = 0;            // that the resting mouse still leads
std::optional<Point> g_lastMouse; // in the window; none before the first frame
FixedKeys g_fixedKeys{};
const GlobalState kState(g_skipButtonFrames, g_mouseFrames, g_lastMouse, g_fixedKeys);

// For a button or a hotkey. No hotkey takes Enter away, with which menus can always be answered.
bool IsChosen(std::uint8_t key)
{
    return std::ranges::count(g_settings.keyMap, key) > 0 ||
           (key != host::key::Enter &&
            std::ranges::any_of(kHotkeys, [=](const auto hotkey) { return g_settings.*hotkey == key; }));
}

void ApplyFixedKeys()
{
    int table = 1;
    for (CInput::KeyTable keys : g_fixedKeys)
    {
        std::ranges::replace_if(keys, IsChosen, host::key::None);
        g_input->SetKeyAssign(0, table++, keys);
    }
}

bool IsPadCancelPressed()
{
    constexpr int kCancelButton = 1; // in the pad's map
    const host::PadState* const pad = g_input->GetJoypadRaw(0);
    const std::size_t button = g_settings.joypadMap[kCancelButton];
    return pad && button < pad->down.size() && pad->down[button] && g_input->GetTrigger(0) & InputBit::Cancel;
}

void ReadKeysAndPads(InputState& state)
{
    for (int player = 0; player < CInput::kPlayers; ++player)
    {
        state.trigger[player] = g_input->GetTrigger(player);
        state.held[player] = g_input->GetState(player);
    }
    for (std::size_t code = 0; code < state.keyHeld.size(); ++code)
    {
        state.keyHeld[code] = g_input->IsKeyHeld(static_cast<std::uint8_t>(code));
        state.keyPressed[code] = g_input->IsKeyTriggered(static_cast<std::uint8_t>(code));
    }
    state.home = state.keyPressed[host::key::Home];
    state.pageUp = state.keyPressed[host::key::PageUp];
    state.end = state.keyPressed[host::key::End];
    state.pageDown = state.keyPressed[host::key::PageDown];
    state.anyTrigger =
        state.trigger[0] || std::ranges::any_of(state.keyPressed, [](std::uint8_t key) { return key != 0; });
}

void ReadMouseButtons(InputState& state)
{
    state.mouseLeft = g_input->GetMouseButton(host::MouseButton::Left);
    state.mouseRight = g_input->GetMouseButton(host::MouseButton::Right);
    state.mouseMiddle = g_input->GetMouseButton(host::MouseButton::Middle);
    state.wheel = std::exchange(g_nWheel, 0) / kWheelNotch;
}

bool IsControlHeld(const InputState& state)
{
    return state.IsKeyHeld(host::key::LeftControl) || state.IsKeyHeld(host::key::RightControl);
}

// Something that skips, or will in a moment.
bool IsSkipKeyHeld()
{
    return g_inputState.IsHeld(InputBit::Third) || IsControlHeld(g_inputState);
}

std::uint32_t GetActions(const InputState& state, bool isSkipButtonHeld)
{
    std::uint32_t actions = 0;
    if (state.RightClick() || state.IsTriggered(InputBit::Cancel))
        actions |= ActionBit::HideWindows;
    if (state.MiddleClick() || state.IsTriggered(InputBit::Third))
        actions |= ActionBit::StartAuto;
    if (IsControlHeld(state))
        actions |= ActionBit::SkipKey;
    if (isSkipButtonHeld)
        actions |= ActionBit::SkipButton;
    return actions;
}

// The mouse leads from its first movement on, until it has rested for a while or keys or pad are used. It has not moved
// when it only lies where the window opens.
void UpdateMouseActivity(InputState& state)
{
    const Point mouse = g_input->GetMouse().GetPosition();
    const bool hasMoved = std::exchange(g_lastMouse, mouse).value_or(mouse) != mouse;
    if (!g_bWindowActive || state.anyTrigger)
        g_mouseFrames = 0;
    else if (hasMoved && state.mouseX >= 0)
        g_mouseFrames = kIdleFrames;
    else if (g_mouseFrames > 0)
        --g_mouseFrames;
    state.mouseActive = g_mouseFrames > 0;
}

void UnlockReleasedKeys()
{
    if (g_inputState.swallowed) // nobody knows what is held
        return;
    g_bHorizontalLocked &= g_inputState.IsHeld(InputBit::Left | InputBit::Right);
    g_bSkipKeysLocked &= IsSkipKeyHeld();
}

} // namespace

void CGameManager::ApplyKeySettings()
{
    if (!g_input)
        return;
    CInput::KeyTable keys;
    std::copy(std::begin(g_settings.keyMap), std::end(g_settings.keyMap), keys.begin());
    g_input->SetKeyAssign(0, 0, keys);
    ApplyFixedKeys();

    CInput::ButtonMap buttons;
    std::copy(std::begin(g_settings.joypadMap), std::end(g_settings.joypadMap), buttons.begin());
    for (int player = 0; player < CInput::kPlayers; ++player)
        g_input->SetJoypadButtonMap(player, buttons);
    host::SetDialogButtons(buttons[0], buttons[1]);
}

void SetFixedKeys(const FixedKeys& keys)
{
    g_fixedKeys = keys;
    if (g_input)
        ApplyFixedKeys();
}

void CGameManager::PollInput()
{
    if (!g_input)
        return;
    g_input->Update();
    InputState state;
    if (g_bWindowActive)
    {
        ReadKeysAndPads(state);
        ReadMouseButtons(state);
        const Point mouse = GetMainWindow().ToGame(g_input->GetMouse().GetPosition());
        if (Rect{0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight}.Contains(mouse.x, mouse.y))
        {
            state.mouseX = mouse.x;
            state.mouseY = mouse.y;
        }
    }

    UpdateMouseActivity(state);
    IgnoreLateStrikes(state);
    // The keyboard writes the comment, so only the pad's own button gives it up.
    if (g_saveEditBox && IsPadCancelPressed())
        g_saveEditBox->Release();
    if (std::exchange(g_bInputReset, false) || g_bEditingComment || IsLoading())
    {
        g_input->GetMouse().ForgetEvents(); // also those that have piled up while the game was busy
        state.Release();
        state.swallowed = true;
    }
    const bool isSkipButtonHeld = state.IsHeld(InputBit::Third) && !g_focus; // a focused button has its own use for it
    g_skipButtonFrames = isSkipButtonHeld ? g_skipButtonFrames + 1 : 0;
    state.actions = GetActions(state, g_skipButtonFrames > kTapFrames);
    g_inputState = state;
    UnlockReleasedKeys();
    if (g_stateMap.GetInt(key::InputDisabled))
        ApplyInputLock();
}

void LockHeldKeys()
{
    g_bHorizontalLocked = g_inputState.IsHeld(InputBit::Left | InputBit::Right);
    g_bSkipKeysLocked = IsSkipKeyHeld();
}

// A scene that the script has closed to input can only be skipped as a whole, where the script allows it.
void CGameManager::ApplyInputLock()
{
    const InputState input = g_inputState;
    g_inputState.Release();
    const int marker = g_stateMap.GetInt(key::SkipBank);
    const bool isSkipped =
        input.RightClick() || input.IsTriggered(InputBit::Cancel) ||
        (!g_bSkipKeysLocked && input.actions & ActionBit::AnySkip) ||
        (g_stateMap.GetInt(key::LeftClickSkips) && (input.LeftClick() || input.IsTriggered(InputBit::Decide)));
    if (marker < 0 || !isSkipped)
        return;
    g_stateMap.m_mapInt[key::InputDisabled] = 0;
    JumpToBank(marker);
    g_nWaitWord = WaitWord::Run;
}
