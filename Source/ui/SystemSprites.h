#pragma once

#include <array>
#include <memory>

class CAnime;

// The sprites that all screens share.
namespace SystemSprite
{
enum : int
{
    Cursor,         // the cursors and everything else that the game's definition names by animation
    Effect,         // "SystemEffect.spm"
    Value,          // "Value.spm": digits
    Window,         // "Window.spm": see WindowParts.h
    ItemBackground, // "IconBG.spm"
    MenuParts,      // "WeaponMenuParts.spm"
    Count,
};
}

extern std::array<std::shared_ptr<CAnime>, SystemSprite::Count> g_systemSprites;

// Loads them, or loads them anew when another definition is in use.
void LoadSystemSprites();
void ReleaseSystemSprites();
