#pragma once

// The commands that set the scene. Each writes its record into the state map first, then changes what is live,
// then lets the script wait; while the state is being replayed only the record is written. So a scene can be
// made again from its records alone.
//
// The program signs all families up at its start.

void AddSwitchCommands();       // what the player may do, flags, values that outlive a game
void AddVisualCommands();       // the picture behind everything else
void AddTransitionCommands();   // from one picture of the screen to the next
void AddScreenEffectCommands(); // filters, shaking, zoom and the like, of the whole screen
void AddPlaneCommands();
void AddStandCommands();
void AddObjectCommands();     // pictures that scripts place by number
void AddObjectCreation();     // how they are made; belongs to the former
void AddCallObjectCommands(); // scripts that run beside the main one
void AddGroupCommands();      // rain, sparks: many sprites from one emitter
void AddBufferCommands();
void AddChoiceCommands(); // among pictures
void AddBgmCommands();
void AddVoiceCommands();
void AddSoundCommands(); // effects and loop voices
void AddMovieCommands(); // in place of the whole picture

// Music as a script would start it, at its own volume and speed.
void PlayBgmNo(int bgm);
