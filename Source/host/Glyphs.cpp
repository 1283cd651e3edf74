/*
 * Lists the installed fonts through fontconfig and draws single characters with FreeType. The
 * constructor of GlyphFont finds the nearest font file, sets its size and works out how far to
 * stretch and thicken it; Draw() applies both to each outline. If no font could be opened, the
 * face stays null and Draw() gives empty pictures. The list uses GlyphFont itself to measure
 * whether a Japanese font has a fixed pitch.
 */
#include "host/Glyphs.h"

#include "host/Text.h"

#include <algorithm>
#include <cmath>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace host
{
namespace
{

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;

// The Japanese name where the font has one, as players know it.
std::string GetFamilyName(const FcPattern* font)
{
    FcChar8* name = nullptr;
    FcChar8* language = nullptr;
    // The languages and the names are parallel lists: entry i of one belongs to entry i of the
    // other.
    for (int i = 0; FcPatternGetString(font, FC_FAMILYLANG, i, &language) == FcResultMatch; ++i)
        if (std::string_view(reinterpret_cast<char*>(language)) == "ja" &&
            FcPatternGetString(font, FC_FAMILY, i, &name) == FcResultMatch)
            return FromUtf8(reinterpret_cast<char*>(name));
    if (FcPatternGetString(font, FC_FAMILY, 0, &name) == FcResultMatch)
        return FromUtf8(reinterpret_cast<char*>(name));
    return {};
}

// The font system takes a font for proportional as soon as one of its thousands of characters is of another width.
bool HasFixedPitch(const std::string& family)
{
    GlyphFont font(family, 0, 64, GlyphFont::kRegular);
    const int half = font.Draw('i').advance;
    // Two narrow letters of equal width and a Japanese character of twice that: with 30 pixels for
    // i and W, the third must have 60.
    return font.Draw('W').advance == half && font.Draw(0x82A0).advance == 2 * half;
}

// 0 when the code is no character.
FcChar32 ToUnicode(unsigned code)
{
    std::string text;
    // A two-byte code is split with its lead byte first: 0x82A0 becomes 82 A0, while 0x41 stays
    // one byte.
    if (code > 0xFF)
        text += static_cast<char>(code >> 8);
    text += static_cast<char>(code);
    const std::string utf8 = ToUtf8(text);
    FcChar32 character = 0;
    const int size = static_cast<int>(utf8.size());
    // The whole text has to be used up by one character; anything longer counts as none.
    return FcUtf8ToUcs4(reinterpret_cast<const FcChar8*>(utf8.data()), &character, size) == size ? character : 0;
}

} // namespace

std::vector<FontFamily> GetFontFamilies()
{
    const Pattern all(FcPatternCreate(), &FcPatternDestroy);
    const std::unique_ptr<FcObjectSet, decltype(&FcObjectSetDestroy)> wanted(
        FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_LANG, FC_SPACING, FC_SCALABLE, nullptr), &FcObjectSetDestroy);
    const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> fonts(FcFontList(nullptr, all.get(), wanted.get()),
                                                                        &FcFontSetDestroy);
    std::vector<FontFamily> families;
    for (int i = 0; fonts && i < fonts->nfont; ++i)
    {
        const FcPattern* font = fonts->fonts[i];
        FcLangSet* languages = nullptr;
        // These values stand when a font does not state the property.
        int spacing = FC_PROPORTIONAL;
        FcBool isScalable = FcFalse;
        FcPatternGetLangSet(font, FC_LANG, 0, &languages);
        FcPatternGetInteger(font, FC_SPACING, 0, &spacing);
        FcPatternGetBool(font, FC_SCALABLE, 0, &isScalable);
        const std::string name = GetFamilyName(font);
        const bool isJapanese =
            languages && FcLangSetHasLang(languages, reinterpret_cast<const FcChar8*>("ja")) == FcLangEqual;
        // A font that calls itself dual width or stricter is believed. Measuring means opening the
        // font, so it is left to Japanese ones that claim to be proportional.
        families.push_back(
            {name, isJapanese, spacing >= FC_DUAL || (isJapanese && HasFixedPitch(name)), isScalable == FcTrue});
    }
    // Regular, bold and other faces of a family arrive as separate entries. unique() drops equal
    // neighbours, so the sort has to come first.
    std::ranges::sort(families, {}, &FontFamily::name);
    const auto surplus = std::ranges::unique(families, {}, &FontFamily::name);
    families.erase(surplus.begin(), surplus.end());
    return families;
}

struct GlyphFont::Face
{
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    double stretch = 1;    // of the width
    double thickening = 0; // of upright strokes, in pixels
    FT_Int32 hinting = FT_LOAD_NO_HINTING;

    ~Face()
    {
        // This frees the faces of the library too, so `face` needs no call of its own.
        if (library)
            FT_Done_FreeType(library);
    }
};

GlyphFont::GlyphFont(const std::string& family, int halfWidth, int cellHeight, int weight)
    : m_face(std::make_unique<Face>())
{
    const Pattern wish(FcPatternCreate(), &FcPatternDestroy);
    FcPatternAddString(wish.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(ToUtf8(family).c_str()));
    // Steers the choice towards a font with Japanese characters when the family is missing.
    FcPatternAddString(wish.get(), FC_LANG, reinterpret_cast<const FcChar8*>("ja"));
    FcPatternAddBool(wish.get(), FC_SCALABLE, FcTrue);
    FcPatternAddInteger(wish.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
    // FcFontMatch() expects a pattern that has been through both substitutions.
    FcConfigSubstitute(nullptr, wish.get(), FcMatchPattern);
    FcDefaultSubstitute(wish.get());
    FcResult result = FcResultNoMatch;
    const Pattern font(FcFontMatch(nullptr, wish.get(), &result), &FcPatternDestroy);
    FcChar8* file = nullptr;
    int index = 0;
    // From here on `file` belongs to `font`, which must live until the face is open. Returning
    // early leaves the face null.
    if (!font || FcPatternGetString(font.get(), FC_FILE, 0, &file) != FcResultMatch ||
        FT_Init_FreeType(&m_face->library))
        return;
    FcPatternGetInteger(font.get(), FC_INDEX, 0, &index);
    FT_Face& face = m_face->face;
    if (FT_New_Face(m_face->library, reinterpret_cast<char*>(file), index, &face))
        return;

    constexpr int largeEnough = 20; // strokes are readable between the pixels too, and drawn twice as fast
    if (cellHeight < largeEnough)
        m_face->hinting = FT_LOAD_TARGET_LIGHT;
    // Sizes are in 64ths of a pixel, so 24 rows are 1536. REAL_DIM fits ascender and descender
    // together into the cell, not the em square; a width of 0 takes the scale of the height.
    FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_REAL_DIM, 0, std::clamp(cellHeight, 1, 1000) * 64, 0, 0};
    FT_Request_Size(face, &size);
    // Measured without hinting, which could round the advance. A half width of 12 asks for 24
    // pixels or 1536 units; a font with 1280 gets a stretch of 1.2. A font without this character
    // keeps its own width.
    if (halfWidth > 0 && FT_Load_Char(face, 0x3042, FT_LOAD_NO_BITMAP | FT_LOAD_NO_HINTING) == 0 &&
        face->glyph->advance.x > 0)
        m_face->stretch = halfWidth * 2 * 64.0 / face->glyph->advance.x;

    int ownWeight = FC_WEIGHT_REGULAR;
    FcPatternGetInteger(font.get(), FC_WEIGHT, 0, &ownWeight);
    // A gap of up to 100 is left alone, as is a font that is too heavy. From 300 on the full 1/24
    // of the height is added: 900 wanted and 400 found at 48 rows gives 2 pixels, 600 wanted gives
    // 1.33.
    const double missing = weight - FcWeightToOpenTypeDouble(ownWeight);
    if (missing > 100)
        m_face->thickening = cellHeight / 24.0 * std::min(missing / 300, 1.0);
}

// Defined here because unique_ptr can delete a Face only where the type is complete.
GlyphFont::~GlyphFont() = default;

GlyphPicture GlyphFont::Draw(unsigned code)
{
    GlyphPicture picture;
    const FT_Face face = m_face->face;
    const FT_UInt index = face ? FT_Get_Char_Index(face, ToUnicode(code)) : 0;
    // Index 0 is the font's sign for a missing character. Embedded bitmaps are refused because the
    // stretching and thickening below need an outline.
    if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | m_face->hinting))
        return picture;

    const FT_GlyphSlot glyph = face->glyph;
    // Set before the other returns, so a character without a picture keeps its width. The
    // thickening does not count: 1280 units at 1.2 are 24 pixels.
    picture.advance = static_cast<int>(std::lround(glyph->advance.x * m_face->stretch / 64));
    if (glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return picture;
    const FT_Matrix widen{std::lround(m_face->stretch * 0x10000), 0, 0, 0x10000};
    FT_Outline_Transform(&glyph->outline, &widen);
    // Comes after the widening, so the added thickness is not stretched as well. Sideways it is
    // the full amount, up and down a quarter: 2 pixels are passed as 128 and 32.
    FT_Outline_EmboldenXY(&glyph->outline, std::lround(m_face->thickening * 64), std::lround(m_face->thickening * 16));
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL))
        return picture;

    const FT_Bitmap& bitmap = glyph->bitmap;
    picture.width = static_cast<int>(bitmap.width);
    picture.height = static_cast<int>(bitmap.rows);
    // A width of 13 gives a pitch of 16; resize() below fills the surplus with 0.
    picture.pitch = (picture.width + 3) / 4 * 4;
    picture.left = glyph->bitmap_left;
    // The ascender is the distance from the top of the cell to the baseline, bitmap_top from the
    // baseline up to the ink: 20 and 17 leave 3 empty rows.
    picture.top = static_cast<int>(std::lround(face->size->metrics.ascender / 64.0)) - glyph->bitmap_top;
    picture.coverage.resize(static_cast<std::size_t>(picture.pitch) * picture.height);
    // Row by row, since FreeType's pitch need not be ours.
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(bitmap.buffer + y * bitmap.pitch, picture.width, picture.coverage.begin() + y * picture.pitch);
    return picture;
}

} // namespace host
