#pragma once

#include "engine/script/LookaheadThread.h"

#include <array>
#include <string>

// What the look-ahead does in place of a command (ScriptCommand::preload). Each takes the arguments of its commands;
// `Rest` is how many more numbers follow that it has no use for. They run on the look-ahead's thread.
namespace preload
{

using Script = CLookaheadScript;
template <std::size_t Count>
using Unused = std::array<int, Count>;

template <std::size_t Rest>
void Picture(Script& script, int, std::string file, Unused<Rest>)
{
    script.PreloadImage(file);
}

template <std::size_t Rest>
void Sound(Script& script, int, std::string file, Unused<Rest>)
{
    script.PreloadSound(file);
}

template <std::size_t Rest>
void VisualOf(Script& script, int, int row, Unused<Rest>)
{
    script.PreloadVisual(row);
}

template <std::size_t Rest>
void Stand(Script& script, int position, int row, Unused<Rest>)
{
    script.PreloadStandPicture(row);
    script.PreloadFace(row);
    script.SetStand(position, row);
}

void StandBuffer(Script& script, int, int row);
void DelStand(Script& script, int position, Unused<3>);
void ChangeStandPosition(Script& script, int from, int to, Unused<2>);

void Message(Script& script, int, int row, std::string, std::string text);
void AddMessage(Script& script, std::string text);

void Visual(Script& script, int row, Unused<4>);
void FaceObject(Script& script, int, int row, std::string prefix, Unused<7>);
void SpritePattern(Script& script, int, std::string file, int pattern, int);
void SpriteAnime(Script& script, int, std::string file, int anime, Unused<3>);
void SpriteFrame(Script& script, int, std::string file, int anime, int frame, Unused<3>);
void SpriteAnimes(Script& script, int, std::string file, int first, int last, int);

void SoundWithoutId(Script& script, std::string file, Unused<4>);
void Voice(Script& script, int, std::string file, int);
void Movie(Script& script, std::string file, Unused<3>);
void MovieObject(Script& script, int, std::string file, Unused<3>);

} // namespace preload

// The story's scene answers the look-ahead.
LookaheadScene GetLookaheadScene();
