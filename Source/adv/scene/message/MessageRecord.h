#pragma once

#include <string>

// What the state map and the backlog know of the message on screen. The commands that show messages write it in
// every mode; nothing here touches live objects.

// `row`: of the character table; -1 none.
void StoreMessage(int character, int row, const std::string& name, const std::string& text);
// The message that was stored last stands in a balloon, which has a record of its own.
void MarkMessageInBalloon();
bool IsMessageInBalloon(); // false when it has ended
// The message goes on.
void StoreMessageText(const std::string& text);
void StoreBacklogText(const std::string& text); // without a message on screen
// The newest line of the backlog leads back to this place in the story.
void StoreBacklogPlace();

// Whose lips move with the voice of this text.
void SetVoiceCharacters(const std::string& text, int row);

// The speaker's stands take the message's expression, or the one that its text names; `isAppended` texts change it
// only when they name one.
void ApplyExpressionToStandMaps(const std::string& text, int row, bool isAppended);

// The row in which the character stands in the scene; -2 when he does not.
int FindStandingRow(int character);
