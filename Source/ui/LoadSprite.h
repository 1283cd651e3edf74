#pragma once

#include <memory>
#include <string>

class CAnime;

// Sprites for objects that draw them without a question: a missing file gives an empty one, which draws nothing and
// measures 0. Main thread only.

// Each of its pictures is loaded when it is drawn first.
std::shared_ptr<CAnime> LoadSpriteOrEmpty(const std::string& name);

// All its pictures are asked for now, and while a player plays their loader reads them: for what must not halt when it
// appears.
std::shared_ptr<CAnime> LoadSpriteWithPictures(const std::string& name);
