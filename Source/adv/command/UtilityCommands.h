#pragma once

// Commands that change nothing in the scene.

void AddStringCommands(); // positions and counts are characters, not bytes
void AddFileCommands();   // files, folders, documents to open, tables of numbers
