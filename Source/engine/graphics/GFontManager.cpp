/*
 * Shares fonts through a cache whose key is the name alone, without the pack.
 */
#include "engine/graphics/GFontManager.h"

#include "engine/platform/file/Pack.h"

std::unique_ptr<CGFontManager> g_gfontManager;

std::shared_ptr<CGFont> CGFontManager::Get(const CPack* pack, const std::string& name)
{
    return m_fonts.Get(name, [&] {
        auto font = std::make_unique<CGFont>();
        // A font that fails to open becomes null.
        return font->Open(pack, name) ? std::move(font) : nullptr;
    });
}

std::shared_ptr<CGFont> LoadGFont(const std::string& name)
{
    // g_gfontManager must be set by now.
    return g_gfontManager->Get(g_contentPack.get(), name);
}
