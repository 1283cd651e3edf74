#pragma once

#include "engine/graphics/GFont.h"

#include <map>
#include <memory>
#include <string>

class CPack;

// Fonts by file name, each opened once and closed with its last user. Main thread only.
class CGFontManager
{
public:
    // Null when the file is missing or is no font.
    std::shared_ptr<CGFont> Get(CPack* pack, const std::string& name);

private:
    std::map<std::string, std::weak_ptr<CGFont>> m_fonts;
};

extern std::unique_ptr<CGFontManager> g_gfontManager;
