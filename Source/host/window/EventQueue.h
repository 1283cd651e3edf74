#pragma once

#include "host/window/Events.h"

#include <functional>

// How the parts of this folder pass events on; nobody else includes it.
namespace host
{

// Where events go after the input state has them: the open window.
void SetEventTarget(std::function<void(const WindowEvent&)> target);

// Where events come from when none waits: posts what there is.
void SetEventSource(std::function<void()> source);

// Done whenever the window has no event left. An open modal dialog sees to it by itself.
void SetIdleStep(std::function<void()> step);

// While a modal dialog lies over the window, the player's input does not reach it.
void BlockInput(bool blocked);
bool IsInputBlocked();

// The open window as the X server knows it; 0 without one.
unsigned long GetX11Window();

// Once a window is open: from now on the program survives the end of its display for as long as it needs to save.
// What was made later is destroyed before that, so it comes last.
void WatchDisplay();

// Keeps the input state.
void ApplyToInput(const WindowEvent& event);

// The pads as the handled events left them.
std::array<std::optional<PadState>, 2> GetPads();

// While a dialog has the focus that the window lacks, its pads go on telling what they do. Calls add up.
void ReadPadsInBackground(bool reads);

// Done before each poll of the input: recorded play posts the events of the frame here.
void SetFrameStep(std::function<void()> step);

// Code of the key at an SDL scan code; `key::None` for keys that the game does not know.
std::uint8_t KeyFromScancode(int scancode);

} // namespace host
