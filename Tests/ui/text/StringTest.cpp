/*
 * Checks a text from its typing to its release, and the picture it draws. Most tests build a
 * CString, advance it with Update and measure with GetInk what can be seen; others read the pixels
 * of m_surface or the glyphs directly. Font sizes and settings are globals that are read while a
 * text is built, so a test sets them before it makes its text.
 */
#include "ui/text/String.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Text.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/text/Glyph.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

constexpr int kSize = 24;

class StringTest : public GameFixture
{
protected:
    StringTest()
    {
        g_systemData.fontSizes[3] = {kSize, kSize, 0, 8};
        g_systemData.fontFace = "IPAゴシック";
        g_settings = DefaultSettings();
        g_settings.messageSpeed = 24;
    }

    // The part of the screen in which the text can be seen, from the text's position.
    static Rect GetInk(CString& text)
    {
        // Grey serves as the ground because neither the white strokes nor the dark edge has that
        // colour. The start values of 1000 lie outside the surface of 400 by 100, so a left side
        // still at 1000 means that nothing was drawn, and the result is an empty Rect.
        CMemorySurface screen(400, 100);
        screen.Clear(0xFF808080);
        text.Draw(screen, 0, 0);
        Rect ink{1000, 1000, 0, 0};
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 400; ++x)
                if (screen.GetPixel(x, y) != 0xFF808080)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                           std::max(ink.bottom, y + 1)};
        return ink.left == 1000 ? Rect{} : ink.Shifted(-text.m_nX, -text.m_nY);
    }
};

TEST_F(StringTest, CharactersAreTypedOneAfterAnother)
{
    CString text(TextKind::Message, "灯台の灯り", 40, 30);
    EXPECT_FALSE(text.IsComplete());
    EXPECT_TRUE(GetInk(text).IsEmpty());
    // Eight updates must show more than the first character but less than all five, that is, a
    // right side between 24 and 120.
    for (int frame = 0; frame < 8; ++frame)
        text.Update();
    const Rect begun = GetInk(text);
    EXPECT_GT(begun.right, kSize);
    EXPECT_LT(begun.right, 5 * kSize);

    for (int frame = 0; frame < 20; ++frame)
        text.Update();
    EXPECT_TRUE(text.IsComplete());
    EXPECT_GT(GetInk(text).right, 4 * kSize);
}

TEST_F(StringTest, EndsWithItsLastWordNotWithTheReading)
{
    g_systemData.fontSizes[7] = {8, 8, 0, 0};
    CString text(TextKind::Complete, "あ@r灯台@とう@", 40, 30);
    // The end is where the last base character stands, not its right side: 台 is the third one, so
    // 40 + 2 * 24 = 88. The reading follows it in the layout but does not count. An empty text
    // ends at its own position.
    EXPECT_EQ(text.GetEndPosition(), (Point{40 + 2 * kSize, 30}));
    EXPECT_EQ(CString(TextKind::Complete, "", 40, 30).GetEndPosition(), (Point{40, 30}));
}

TEST_F(StringTest, NothingIsCutOff)
{
    g_settings.fontEdge = 3;
    g_settings.fontShadow = 2;
    g_settings.fontBold = 2;
    for (const char* letters : {"鬱｜鬱", "Wjgf@", "ガギグ"})
    {
        CString text(TextKind::Complete, letters, 40, 30);
        const Rect ink = GetInk(text);
        // Joins the boxes of the glyphs at their places in the layout. The ink must equal this
        // exactly, so a picture that is too small fails, and so does a glyph box with unused room
        // at the outer sides.
        Rect wanted{1000, 1000, 0, 0};
        for (const CChar& character : text.GetLayout().GetChars())
        {
            const Glyph& glyph = GetGlyph(character.code, false, kSize, kSize);
            const Point at{character.position.x + glyph.origin.x, character.position.y + glyph.origin.y};
            wanted = {std::min(wanted.left, at.x), std::min(wanted.top, at.y),
                      std::max(wanted.right, at.x + glyph.width), std::max(wanted.bottom, at.y + glyph.height)};
        }
        EXPECT_EQ(ink, wanted) << letters;
    }
}

TEST_F(StringTest, WithoutAnEdgeEveryPixelTakesAsMuchColorAsItIsCovered)
{
    g_settings.fontEdge = g_settings.fontShadow = g_settings.fontBold = 0;
    const Glyph& glyph = GetGlyph('o', false, kSize, kSize);
    int partly = 0;
    for (std::size_t i = 0; i < glyph.strokes.size(); ++i)
    {
        EXPECT_EQ(glyph.strokes[i] & 255, glyph.opacity[i] >> 24);
        // Counts pixels that are neither empty nor full. Without enough of them the comparison
        // above would say nothing about soft borders.
        partly += glyph.strokes[i] != 0 && glyph.strokes[i] != 0xFFFFFF;
    }
    EXPECT_GT(partly, 10);
}

TEST_F(StringTest, AppendedTextIsTypedBehindTheFirst)
{
    CString text(TextKind::Message, "灯台@pの灯り", 0, 0);
    text.ShowAll();
    // The text stops at @p even after ShowAll. Continue returns true while there is more to type
    // and false once the end is reached.
    EXPECT_TRUE(text.Continue());
    EXPECT_FALSE(text.IsComplete());
    EXPECT_GT(GetInk(text).right, kSize); // what was there stays
    text.ShowAll();
    EXPECT_FALSE(text.Continue());
    text.AppendText("だよ");
    EXPECT_FALSE(text.IsComplete());
    // Two characters before @p, three after it and two appended make seven.
    EXPECT_EQ(text.m_nWidth, 7 * kSize);
}

TEST_F(StringTest, TextThatComesWhileItIsInvisibleIsSeenWithTheRest)
{
    CString text(TextKind::Complete, "灯台", 40, 30);
    text.Vanish();
    text.AppendText("の灯り");
    EXPECT_TRUE(GetInk(text).IsEmpty());
    text.Show();
    for (int frame = 0; frame < 10; ++frame)
        text.Update();
    EXPECT_GT(GetInk(text).right, 4 * kSize);
}

TEST_F(StringTest, FadesOutAndGoes)
{
    CString text(TextKind::Complete, "灯台", 0, 0);
    EXPECT_TRUE(text.IsComplete());
    // Hide can be undone by a later Show, but Close cannot: the text fades and is then released.
    text.Hide();
    for (int frame = 0; frame < 6; ++frame)
        text.Update();
    EXPECT_TRUE(GetInk(text).IsEmpty());
    text.Show();
    text.Update();
    EXPECT_FALSE(GetInk(text).IsEmpty());
    text.Close();
    text.Show(); // comes too late
    for (int frame = 0; frame < 6; ++frame)
        text.Update();
    EXPECT_TRUE(text.IsReleased());

    // With forced skipping a message is complete from the start, and Close releases it without any
    // update.
    g_nSkipLevel = SkipLevel::Forced;
    CString skipped(TextKind::Message, "灯台", 0, 0);
    EXPECT_TRUE(skipped.IsComplete());
    skipped.Close();
    EXPECT_TRUE(skipped.IsReleased());
}

TEST_F(StringTest, BacklogTextsKeepAPictureOnlyOnTheScreen)
{
    g_systemData.baseHeight = 720;
    // At 800 the text lies below the screen height of 720, so it has no picture. Update makes one
    // when the text comes into view and drops it again once it is above the top.
    CString text(TextKind::Backlog, "灯台", 0, 800);
    EXPECT_FALSE(text.m_surface);
    text.SetPos(0, 10);
    text.Update();
    EXPECT_FALSE(GetInk(text).IsEmpty());
    text.SetPos(0, -100);
    text.Update();
    EXPECT_FALSE(text.m_surface);
}

TEST_F(StringTest, OwnCharactersComeFromTheGamesFiles)
{
    const auto makeFile = [](int width, int height) {
        // The header holds the width with its low byte first, so 1000 becomes E8 03. The data is
        // always 48 bytes, enough for 8 by 6 but far too short for 1000 by 6.
        std::string bytes{char(width), char(width >> 8), 0, 0, char(height), 0, 0, 0};
        return bytes + std::string(8 * 6, '\xFF');
    };
    TempFolder folder;
    folder.Write(host::ToUtf8("Gaiji石2424.fil"), makeFile(8, 6));
    folder.Write("GaijiA2424.fil", makeFile(1000, 6));
    g_contentPack = std::make_unique<CPack>();
    g_contentPack->OpenFolder(folder / "");
    g_settings.fontEdge = 2;
    g_settings.fontShadow = 1;
    CString text(TextKind::Complete, "@g石@gA@g無い", 40, 30);
    // The picture grows by the edge of 2 on both sides and by the shadow of 1: 8 + 4 + 1 = 13. The
    // file that is too short and the one that does not exist both give an empty picture.
    EXPECT_EQ(text.GetLayout().GetChars()[0].picture.Width(), 8 + 2 * 2 + 1);
    EXPECT_TRUE(text.GetLayout().GetChars()[1].picture.IsEmpty());
    EXPECT_TRUE(text.GetLayout().GetChars()[2].picture.IsEmpty());
    // The pack is closed before the folder it reads from goes out of scope.
    g_contentPack.reset();
}

TEST_F(StringTest, ColorOfTheStrokesSurvivesTheNeighboursEdge)
{
    g_settings.fontEdge = 4;
    g_settings.fontShadow = 0;
    const auto countWhite = [](const char* letters) {
        CString text(TextKind::Complete, letters, 0, 0);
        const std::vector<std::uint32_t> pixels(text.m_surface->GetBits(),
                                                text.m_surface->GetBits() +
                                                    text.m_surface->GetPitch() * text.m_surface->GetHeight());
        return std::ranges::count(pixels, 0xFFFFFFFFu);
    };
    // An edge of 4 reaches into the next character. If it were drawn over finished strokes, three
    // characters would have fewer pure white pixels than three times one.
    EXPECT_EQ(countWhite("鬱鬱鬱"), 3 * countWhite("鬱"));
}

// As words in balloons have it. The backlog repeats them on a dark ground.
TEST_F(StringTest, InkHasAPaleEdgeAndStaysOutOfTheBacklog)
{
    constexpr std::uint32_t ink = 0x101A30;
    constexpr std::uint32_t pale = 0xFFD678;
    // @i01 takes entry 1 of the table, so the table needs two entries.
    g_charColorTable.Resize(2);
    g_charColorTable.Set(1, ink);
    g_settings.fontEdge = 2;
    g_settings.fontShadow = 0;
    const CString text(TextKind::Complete, "@i01鬱鬱", 0, 0, {.color = pale});
    const auto count = [&](std::uint32_t color) {
        const std::uint32_t* const pixels = text.m_surface->GetBits();
        return std::count(pixels, pixels + text.m_surface->GetPitch() * text.m_surface->GetHeight(), color);
    };
    EXPECT_GT(count(0xFF000000 | ink), 0);
    EXPECT_GT(count(0xFFFFFFFF), 0);
    // No opaque black may remain: with a dark ink the edge is white instead.
    EXPECT_EQ(count(0xFF000000), 0);

    // The backlog ignores the colour from the table and keeps the one the text was given.
    const CString repeated(TextKind::Backlog, "@i01鬱鬱", 0, 0, {.color = pale});
    EXPECT_EQ(repeated.GetLayout().GetChars()[0].color, pale);
}

} // namespace
