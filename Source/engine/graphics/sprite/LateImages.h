#pragma once

class CAnime;
class CSurface;

// The picture that is drawn anew in every frame. Images that are still being read are left out of it and come some
// frames later; draws onto everything else wait for them. Null outside of such a frame.
inline const CSurface* g_livePicture = nullptr;

// An image of a sprite, ready to draw; null while the game goes on without it (IsStillLoading).
CSurface* RequestImage(CAnime& sprite, int entry);
