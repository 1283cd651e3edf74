#pragma once

#include "ui/ObjectPointer.h"

#include <array>
#include <cstdint>
#include <string>

class CMessageLine;
class CMessageWindow;
class CNameWindow;
class CString;

// The message screen: the story's words, who says them, and the windows behind both.
//
// Whoever makes one of its objects puts it into its place here; each leaves by itself when it is released.
inline TObjectPointer<CMessageWindow> g_messageWindow;
inline TObjectPointer<CString> g_messageText; // in a balloon, the balloon's
inline TObjectPointer<CNameWindow> g_nameWindow;
inline TObjectPointer<CString> g_nameText;
inline CObjectPointer g_currentFace; // its id is the row of the character table
inline std::array<TObjectPointer<CMessageLine>, 8> g_messageLines;
inline CObjectPointer g_voiceGauge;
inline CObjectPointer g_autoGauge;

// Shows a message in the window, or without one where the script wants it. `kind`: TextKind::Message, or
// TextKind::Complete for one that comes back from a save. `row`: of the character table; -1 no face.
void ShowMessage(int character, int row, const std::string& name, const std::string& text, std::uint32_t kind);

// Once a frame, before the script: types on, waits, and goes on when the player, auto mode or skipping says so.
void UpdateMessage();

// Takes the message away with what belongs to it; windows, name and face stay.
void ResetMessageState();

// The window, unless there is one.
void CreateMessageWindow(int kind);
// The plate beside the face, or where there is none.
void UpdateNameWindow();

// These fade away.
void DeleteMessageWindow();
void DeleteNameWindow();
void DeleteNameText();
void DeleteFace();
