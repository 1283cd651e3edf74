#pragma once

#include "engine/graphics/GFont.h"
#include "engine/platform/thread/ResourceCache.h"

#include <memory>
#include <string>

class CPack;

// Fonts by file name, each opened once and closed with its last user.
class CGFontManager
{
public:
    // Null when the file is missing or is no font. A null `pack` means the disk.
    std::shared_ptr<CGFont> Get(const CPack* pack, const std::string& name);

private:
    ResourceCache<CGFont> m_fonts;
};

// The game's cache, and the short way to it: fonts come from the content archive.
extern std::unique_ptr<CGFontManager> g_gfontManager;

std::shared_ptr<CGFont> LoadGFont(const std::string& name);
