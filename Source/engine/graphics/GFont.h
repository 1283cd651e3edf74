#pragma once

#include "base/Geometry.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CFile;
class CPack;
class CSurface;

// Text from a file of drawn characters (*.fnt), for labels and numbers whose size never changes.
//
// Each character is a small picture of brightness and alpha. Its pixels are read from the still open
// file when it is drawn for the first time, so a font costs memory only for what the game shows.
// Draw() writes text into an empty surface, DrawA() over a picture; GetTextRect() says how large a
// surface a text needs:
//
//     const Rect box = font->GetTextRect(text);
//     auto label = CreateSurfaceShared(box.Width(), box.Height(), SurfaceType::Texture);
//     font->Draw(*label, text, -box.left, -box.top, 0xFFFFFF);
//
// Characters that the font does not have are left out and take no room; so are line feeds.
// Main thread only.
class CGFont
{
public:
    CGFont();
    ~CGFont();

    // An entry of `pack`, or a file of the disk when `pack` is null.
    bool Open(const CPack* pack, const std::string& name);

    // Colours are 0xRRGGBB. False when the surface cannot be locked.
    bool Draw(CSurface& target, std::string_view text, int x, int y, std::uint32_t color);
    bool DrawA(CSurface& target, std::string_view text, int x, int y, std::uint32_t color);

    // Where the text's pixels lie when it is drawn at (0, 0).
    Rect GetTextRect(std::string_view text) const;

    // Pen step of a two-byte character; single-byte ones take half of it.
    int GetAdvance() const { return m_advance; }

private:
    struct Glyph
    {
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
        std::uint64_t position = 0; // of the pixels in the file
        bool isLoaded = false;
        std::vector<std::uint16_t> pixels = {}; // alpha in the high byte, brightness in the low one
    };

    template <class Visit>
    void ForEachGlyph(std::string_view text, Visit visit) const;
    template <class Mix>
    bool Paint(CSurface& target, std::string_view text, int x, int y, Mix mix);
    Glyph& Load(Glyph& glyph);

    std::unique_ptr<CFile> m_file;
    std::vector<Glyph> m_glyphs;
    int m_advance = 0;
};
