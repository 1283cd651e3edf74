/*
 * Checks where the layout puts characters, where it breaks lines, when characters appear and how
 * it treats markup. Layout runs a text to its end or to a code that stops it, and the tests then
 * read the characters, either one by one or as lines through GetLines. Base characters and
 * readings stand in the same list, so indexes into it count both. Some codes also change the
 * global g_nWaitWord, which the tests set again before they look at it.
 */
#include "ui/text/TextLayout.h"

#include "GameFixture.h"
#include "state/ControllerState.h"
#include "state/Settings.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace
{

constexpr int kSize = 20; // pixels of a full-width character

class TextLayoutTest : public GameFixture
{
protected:
    TextLayoutTest()
    {
        // The four values are width, height, space between letters and space between lines. A line
        // of size 3 is therefore 20 + 8 = 28 high, and a letter of size 4 takes 30 + 2 = 32.
        g_systemData.fontSizes[3] = {kSize, kSize, 0, 8};
        g_systemData.fontSizes[4] = {30, 30, 2, 10};
        g_systemData.fontSizes[7] = {10, 10, 0, 0};
        g_systemData.rubyHeight = 10;
        g_systemData.kinsoku = 1;
        g_systemData.bracketIndent = 1;
        g_systemData.backlogTextSize = 5;
        g_settings = DefaultSettings();
        g_settings.messageSpeed = 24;
        g_nWaitWord = WaitWord::Message;
    }

    // The width is given in full-width characters, so 10 columns are 200 pixels. With 0 there is
    // no limit and only codes break the line.
    static TextLayout Layout(const std::string& text, int columns = 0, std::uint32_t kind = TextKind::Message)
    {
        TextLayout layout(kind, text, {.width = columns * kSize});
        layout.Run();
        return layout;
    }

    // The characters of each line, readings left out.
    static std::vector<std::string> GetLines(const TextLayout& layout)
    {
        std::vector<std::string> lines;
        for (const CChar& character : layout.GetChars())
        {
            // Only readings are 10 high in the texts given to this function, so the height tells
            // them apart.
            if (character.height == 10)
                continue;
            // The resize also adds the empty lines between two @n. It relies on characters coming
            // in the order of their lines, for a smaller number would cut lines off. Two-byte
            // codes are written with the high byte first, as in the source text.
            lines.resize(character.line + 1);
            if (character.code > 0xFF)
                lines.back() += static_cast<char>(character.code >> 8);
            lines.back() += static_cast<char>(character.code);
        }
        return lines;
    }
};

struct Sentence
{
    const char* text;
    std::vector<std::string> lines; // of ten characters
};

TEST_F(TextLayoutTest, LinesEndWhereAReaderExpectsIt)
{
    // In the second sentence ten characters would end with 話 and leave 。 to begin the next line,
    // so 話 moves down with it. For the half-width case, 灯台の階段は108段、 fills nine and a half columns,
    // and 六 no longer fits.
    const Sentence sentences[] = {
        {"港の灯りがひとつずつ消えていく。", {"港の灯りがひとつずつ", "消えていく。"}},
        // No point or closing bracket begins a line ...
        {"だれも知らない夜の話。おしまい。", {"だれも知らない夜の", "話。おしまい。"}},
        {"波の音が遠くなった。」と彼女は言う", {"波の音が遠くなっ", "た。」と彼女は言う"}},
        {"朝の市場には林檎、梨、", {"朝の市場には林檎、", "梨、"}},
        // ... and no opening one ends it.
        {"だから彼は笑って、「はい」と答えた", {"だから彼は笑って、", "「はい」と答えた"}},
        {"森の奥の石が光った『灯台』という本", {"森の奥の石が光った", "『灯台』という本"}},
        // Half-width characters take half the room.
        {"灯台の階段は108段、六つの踊り場", {"灯台の階段は108段、", "六つの踊り場"}},
        {"Ember & Quill 12345", {"Ember & Quill 12345"}},
        // Characters whose second byte is "@" or a backslash are no markup.
        {"ァ、ソ、表、十、予、申、ァァソソ", {"ァ、ソ、表、十、予、", "申、ァァソソ"}},
        // Codes take no room; one at the end of the line hides what follows it from these rules.
        {"だれも@m16知らない@f10夜の歌。です", {"だれも知らない夜の", "歌。です"}},
        {"だれも知らない夜の歌@w0100。", {"だれも知らない夜の歌", "。"}},
        // Nothing stands outside its line, behind a code or a reading.
        {"港の灯りがひとつず1@i03つ", {"港の灯りがひとつず1", "つ"}},
        {"きのうの夜に聞く@r潮鳴@しおな@り", {"きのうの夜に聞く潮鳴", "り"}},
        // A line that is full anyway needs no code to end it.
        {"港の灯りがひとつずつ@n消えていく。", {"港の灯りがひとつずつ", "消えていく。"}},
        {"港の灯りが@n@nひとつずつ", {"港の灯りが", "", "ひとつずつ"}},
        // Words that share a reading stay together.
        {"きのうの夜に聞いた@r潮鳴@しおな@りの洞", {"きのうの夜に聞いた", "潮鳴りの洞"}},
    };
    for (const Sentence& sentence : sentences)
        EXPECT_THAT(GetLines(Layout(sentence.text, 10)), ElementsAreArray(sentence.lines)) << sentence.text;
}

TEST_F(TextLayoutTest, OtherTextsBreakWhereTheyAreFull)
{
    // The rules for points and brackets are left out for this kind of text, and for messages too
    // once kinsoku is 0.
    EXPECT_THAT(GetLines(Layout("だれも知らない夜の話。", 10, TextKind::Sample)),
                ElementsAre("だれも知らない夜の話", "。"));
    g_systemData.kinsoku = 0;
    EXPECT_THAT(GetLines(Layout("だれも知らない夜の話。", 10)), ElementsAre("だれも知らない夜の話", "。"));
}

TEST_F(TextLayoutTest, LineThatEndsEarlyIsSpreadEvenly)
{
    const TextLayout layout = Layout("だれも知らない夜の話。", 10);
    const std::vector<CChar>& chars = layout.GetChars();
    EXPECT_EQ(chars[0].position.x, 0);
    // Nine characters need 180 of the 200 pixels. The ninth moves from 160 to 177, the result
    // rounded down.
    EXPECT_EQ(chars[8].position.x, 177); // 160 * 200 / 180
    for (int i = 1; i <= 8; ++i)
        EXPECT_NEAR(chars[i].position.x - chars[i - 1].position.x, 22, 1);
    EXPECT_EQ(chars[9].position, (Point{0, 10 + 28})); // below the room for readings
}

TEST_F(TextLayoutTest, SpeechHangsUnderItsBracketUntilItCloses)
{
    // The first speech fills three lines. The inner 』 closes in the second, yet the third is still
    // indented, so only the bracket that opened the speech ends it. After @- the last speech has a
    // second line that starts at 0.
    const TextLayout layout =
        Layout("「だれも知らない夜の話、『灯台』のことだよ」@n「うん」@n@-「だれも知らない夜の話だよ」", 10);
    std::vector<int> starts;
    // Takes the first character of each new line, whose number equals the count of starts found so
    // far.
    for (const CChar& character : layout.GetChars())
        if (character.line == static_cast<int>(starts.size()))
            starts.push_back(character.position.x);
    EXPECT_THAT(starts, ElementsAre(0, kSize, kSize, 0, 0, 0));
}

TEST_F(TextLayoutTest, ReadingAndBaseShareTheirMiddle)
{
    const TextLayout layout = Layout("@r灯@ともしび@と@r潮鳴@しお@");
    const std::vector<CChar>& chars = layout.GetChars();
    ASSERT_EQ(chars.size(), 1u + 4 + 1 + 2 + 2);
    // The reading is 4 * 10 = 40 wide and the base 20, so the base moves in by 10 and と follows at
    // 40. For 潮鳴 the base is wider: it begins at 60, and its reading of 20 stands at 60 + 10 = 70.
    EXPECT_EQ(chars[0].position, (Point{10, 10}));
    EXPECT_EQ(chars[1].position, (Point{0, 0}));
    EXPECT_EQ(chars[5].position.x, 40);
    EXPECT_EQ(chars[8].position, (Point{70, 0}));
    EXPECT_EQ(layout.GetPlainText(), "灯と潮鳴");
}

TEST_F(TextLayoutTest, NoLetterSpacingFollowsAReading)
{
    // と stands at 30, right behind the base, although size 4 would add 2 between letters.
    EXPECT_EQ(Layout("@s0004@r灯@ひ@と").GetChars().back().position.x, 30);
}

TEST_F(TextLayoutTest, SizesShareTheBottomOfTheLine)
{
    const TextLayout layout = Layout("あ@s0004い@s1012う@s0003え@nお");
    const std::vector<CChar>& chars = layout.GetChars();
    // The larger character reaches up into the room for readings instead of pushing the line down.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(chars[i].GetCell().bottom, 30) << i;
    EXPECT_EQ(chars[2].position.x, kSize + 32);
    EXPECT_EQ(chars[3].position.x, kSize + 32 + 12); // a size in digits keeps the spacing
    EXPECT_EQ(chars[4].position.y, 10 + 28);
}

TEST_F(TextLayoutTest, CenteredLinesStandInTheMiddle)
{
    const TextLayout wide = Layout("@cあい@nう", 10);
    // Two characters leave 200 - 40 = 160, half of it on each side; one leaves 180. Without a
    // width the line is centred around 0, hence -20 below.
    EXPECT_EQ(wide.GetChars()[0].position.x, 80);
    EXPECT_EQ(wide.GetChars()[2].position.x, 90);
    EXPECT_EQ(Layout("@cあa", 10).GetChars()[0].position.x, 80) << "the last character counts as a full cell";
    EXPECT_EQ(Layout("@cあい").GetChars()[0].position.x, -20);
}

TEST_F(TextLayoutTest, CharactersAppearAtTheirTime)
{
    g_settings.punctuationPause = 1;
    const auto getDelays = [](const std::string& text, std::uint32_t kind = TextKind::Message) {
        const TextLayout layout = Layout(text, 0, kind);
        std::vector<int> delays;
        for (const CChar& character : layout.GetChars())
            delays.push_back(character.delay);
        return delays;
    };
    // A full-width character takes 8 and a half-width one 4. The point adds a pause of 24, so い
    // comes at 8 + 8 + 24 = 40.
    EXPECT_THAT(getDelays("あ、いaう"), ElementsAre(0, 8, 40, 48, 52)); // eighths of a frame
    // @w0100 waits 480 eighths, which is 60 frames: 8 + 480 = 488. Behind @m32 characters take no
    // time, so う and え appear together.
    EXPECT_THAT(getDelays("あ@w0100い@m32うえ"), ElementsAre(0, 488, 496, 496));
    // The reading is typed along with its base, and が goes on from the end of the base.
    EXPECT_THAT(getDelays("@r灯台@とう@が"), ElementsAre(0, 8, 0, 8, 16));
    EXPECT_THAT(getDelays("あ@w0100い", TextKind::Help), ElementsAre(0, 0));
}

TEST_F(TextLayoutTest, CodesWaitAndSpeakOnlyInMessages)
{
    const TextLayout stopped = Layout("あ@pい");
    EXPECT_FALSE(stopped.IsFinished());
    EXPECT_EQ(g_nWaitWord, WaitWord::MessagePage);
    // The wait word is global and was changed by @p, so it is set again before the next layout.
    g_nWaitWord = WaitWord::Message;
    Layout("あ@k");
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);

    g_nWaitWord = WaitWord::Message;
    // A backlog text runs past the codes that stop a message and leaves the wait word alone. It
    // keeps the name of the voice without starting it.
    const TextLayout backlog = Layout("@vSoriha01あ@p@a@hsmileい@je5", 0, TextKind::Backlog);
    EXPECT_THAT(GetLines(backlog), ElementsAre("あい"));
    EXPECT_EQ(backlog.GetVoice().name, "Soriha01"); // to be heard again
    EXPECT_FALSE(backlog.HasStartedVoice());
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
}

TEST_F(TextLayoutTest, DamagedMarkupShowsWhatIsThere)
{
    // A doubled @ gives one, while an unknown code and an @ at the end stay as text.
    EXPECT_THAT(GetLines(Layout("a@@b@xc@")), ElementsAre("a@b@xc@"));
    // Codes that break off in the middle vanish, as does the first half of a two-byte character.
    // With a width of one column, a character left over would show up as a second line.
    for (const char* text : {"あ@w01", "あ@s", "あ@i", "あ@j", "あ@q-", "あ@r", "あ@g", "あ@v", "あ\x82"})
        EXPECT_THAT(GetLines(Layout(text, 1)), ElementsAre("あ")) << text;
    // The reading is missing, but the base still holds together, although it is twice as wide as
    // the line.
    EXPECT_THAT(GetLines(Layout("@r灯台", 1)), ElementsAre("灯台"));
    EXPECT_TRUE(Layout("").GetChars().empty());
}

} // namespace
