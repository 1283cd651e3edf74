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

// Shows a message in the window, or without one where the script wants it. `kind`: TextKind::Message, or
// TextKind::Complete for one that comes back from a save. `row`: of the character table; -1 no face.
void ShowMessage(int character, int row, const std::string& name, const std::string& text, std::uint32_t kind);

// Lets the player end the wait as he turns a page, with or without a message on the screen.
void WaitForClick();

// A step of the frame, before the script: the message waits, and goes on when the player, auto mode, a voice or
// skipping says so.
void UpdateMessage();
// A step before it: the player takes the pages back into his own hands.
void UpdateMessageModes();
void StopAutoMode();
void StopSkipMode();
// Frames that auto mode leaves for reading the message.
int GetAutoDelay();
int GetAutoDelay(int readingTime); // for any text
// In auto mode the player can listen to voices without reading along: the windows stay away then.
bool IsMessageOnlyHeard();
// The row of WaitWord::Message: there is nothing to wait for.
bool HasMessageEnded();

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
// All of it.
void CloseMessageScreen();

// As the state map describes it, complete and waiting for nobody.
void RebuildMessageScreen();
// When the waits are back. A voice that the rest of the message waited for would now end it, unread.
void RebuildMessageWait();

// Shows or hides an object that may be gone.
void SetShown(const CObjectPointer& object, bool isShown);

// Message, name, face and message lines together.
void ShowStoryWindows(bool isShown);
