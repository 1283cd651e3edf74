#pragma once

#include <cstdint>
#include <string_view>

// How the speaker of a message looks: her stands on the stage, and her face in the window. A row of the character
// table is one character in one expression.

// -1 for a row that the table lacks.
int GetRowCharacter(int row);
// The first row with that expression, from the first one of `row`'s character to the end of the table; -1 none.
int FindExpression(int row, std::string_view name);
// The row's character stands on some plane, in whatever expression.
bool IsOnStage(int row);

// In place of the current face; nothing without a message window, or in a game without faces.
void ShowFace(int row);

// A message begins: the speaker's stands take its row, and her face appears. For one that comes back from a save
// (`kind` TextKind::Complete) the face follows the stand instead. Nothing happens while a face is shown.
void ShowFaceForStand(int row, std::uint32_t kind);

// What the codes of a text ask for.
void ChangeExpression(std::string_view name, bool withStands);
void SetSpeakerEyes(int frame);  // -1 they blink again
void SetSpeakerMouth(int layer); // -1 it moves again
