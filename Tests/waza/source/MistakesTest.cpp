// What the sample tool says to somebody who writes a game of his own: each case is the sample game with one mistake.

#include "sampledata/Mistakes.h"
#include "TempFolder.h"
#include "sampledata/Aliases.h"
#include "sampledata/Definition.h"
#include "sampledata/art/Faces.h"
#include "sampledata/art/Font.h"
#include "sampledata/art/Friends.h"
#include "sampledata/art/Movies.h"
#include "sampledata/art/OwnPictures.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Rules.h"
#include "sampledata/art/Stands.h"
#include "sampledata/field/Fields.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/SoundFile.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/model/Models.h"
#include "sampledata/script/ScriptStep.h"
#include "sampledata/sound/OwnSounds.h"
#include "sampledata/sound/Sounds.h"
#include "sampledata/sprite/Sprite.h"

#include <gtest/gtest.h>

namespace
{

using namespace sampledata;

using Write = void (*)(const Sources& sources, Content& content);

// Those whose files and numbers others ask for. Nothing is painted or played: a step tells at once what it will make.
constexpr Write kSteps[] = {WriteDefinition, WriteFonts,      WriteSounds, WriteOwnSounds, WritePictures,
                            WriteRules,      WriteFriends,    WriteFaces,  WriteStands,    WriteMovies,
                            WriteSprites,    WriteMasterData, WriteModels, WriteFields,    WriteScripts};

// The copy of the sample game and the results of its steps are made once and shared by the tests
// of this suite. A test that edits the copy therefore has to put the old text back before it ends,
// or the next one would meet two mistakes. Tests that need a nearly empty game make a folder of
// their own and pass it to GetComplaint.
class MistakesTest : public testing::Test
{
protected:
    // Runs once before the first test. "Sample" is a relative path, so the tests have to be
    // started from the folder that holds it. The edits go into the copy and leave the sample
    // itself alone.
    static void SetUpTestSuite()
    {
        s_game = std::make_unique<TempFolder>();
        std::filesystem::copy("Sample", *s_game / "", std::filesystem::copy_options::recursive);
        const Sources sources(*s_game / "");
        // Each step gets a Content of its own. GetComplaint can then leave out what the step under
        // test made from the unspoilt game and keep what the others made.
        for (const Write step : kSteps)
            step(sources, s_made[step]);
    }
    static void TearDownTestSuite()
    {
        // Statics outlive the suite, so the results and the folder are let go here and not at the
        // end of the program.
        s_made.clear();
        s_game.reset();
    }

    // Runs one step, beside what the others have made. Empty when it has nothing to say.
    static std::string GetComplaint(Write step, const TempFolder& game = *s_game)
    try
    {
        // New for each call, so that a file edited since the last call is read again.
        const Sources sources(game / "");
        Content own; // pictures of the author's own are drawn, so that they have their size
        WriteOwnPictures(sources, own);
        own.Complete();
        Content whole;
        whole.Merge(own);
        // The pictures of one's own were made above for any step, and a mistake in them has been
        // thrown from there. Running that step again would add the same pictures twice.
        if (step != WriteOwnPictures)
            step(sources, whole);
        // The step refers to files that other steps make. To spare running those steps, an empty
        // file is added for each place they had filled, its name split at the first slash into
        // archive and file. Left out are the places of the step itself, so that what it no longer
        // makes is missed, the marks of what is required, and names that are there already.
        for (const auto& [other, content] : s_made)
            for (const auto& [name, place] : content.GetPlaces())
                if (other != step && !name.starts_with("(required)") && !whole.GetPlaces().contains(name))
                    whole.Add(name.substr(0, name.find('/')), name.substr(name.find('/') + 1), "");
        // A step can ask for a file that is made later, so whether somebody makes it can be told
        // only after the places of the others are filled in.
        whole.CheckRequired();
        return "";
    }
    catch (const std::exception& error)
    {
        // Steps report by throwing, so the first mistake ends the run. That is why each case holds
        // a single one and expects the whole text.
        return error.what();
    }

    static inline std::unique_ptr<TempFolder> s_game;
    // Keyed by the function itself. std::map compares with std::less, which orders unrelated
    // pointers too. That order may differ from run to run, but nothing here depends on it.
    static inline std::map<Write, Content> s_made;
};

// One edit of the shared game and what is said about it. The texts are char8_t, because a u8
// literal is UTF-8 whatever character set the compiler uses for plain ones.
struct Mistake
{
    Write step;
    const char8_t* file;
    const char8_t* from; // the first such text is replaced; without one `to` is the whole new file
    const char8_t* to;
    // The whole message with file and line, or empty when the edit is allowed.
    const char8_t* complaint;
};

std::string Text(const char8_t* text)
{
    // The bytes stay as they are and just change their type; char may look at any object.
    return reinterpret_cast<const char*>(text);
}

std::string Repeat(const std::string& text, int count)
{
    // One call deeper for each copy, and a negative count would not end. The largest count here is
    // 124.
    return count == 0 ? "" : text + Repeat(text, count - 1);
}

std::string Repeat(const char8_t* text, int count)
{
    return Repeat(Text(text), count);
}

std::string ReadFile(const std::string& path)
{
    // Binary, so that writing the text back restores the file byte for byte. A file that is not
    // there reads as empty, which the test of the edits uses to tell new files from old ones.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
}

} // namespace

// In a folder that holds nothing else.
TEST_F(MistakesTest, OneFileIsToldWithItsLine)
{
    const struct
    {
        Write step;
        const char8_t* file;
        const char8_t* text;
        const char8_t* complaint;
    } mistakes[] = {
        {WriteSprites, u8"Sprites/Own.txt", u8"include Own.txt",
         u8"Sprites/Own.txt:1: Sprites/Own.txt includes itself"},
        {WriteSprites, u8"Sprites/Own.txt", u8"include None.inc", u8"Sprites/Own.txt:1: cannot read Sprites/None.inc"},
        {WriteSprites, u8"Sprites/Own.txt", u8"set n 0\nset x {12/$n}", u8"Sprites/Own.txt:2: a division by zero"},
        {WriteSprites, u8"Sprites/Own.txt", u8"repeat i 2000000000\nend",
         u8"Sprites/Own.txt:1: this makes more than 2000000 lines"},
        {WriteSprites, u8"Sprites/Own.txt", u8"anime 0 caf\u00E9",
         u8"Sprites/Own.txt:1: the character \u00E9 (U+00E9) has no CP932 form"},
        {WriteSounds, u8"Sounds/Own.txt", u8"[Own.ogg]\nharp: c\n[Own.ogg]",
         u8"Sounds/Own.txt:3: Own.ogg is made twice, also by Sounds/Own.txt:1"},
        {WriteSounds, u8"Sounds/Own.txt", u8"\n[Own.ogg] # \x93", u8"Sounds/Own.txt:2: this is no UTF-8 text"},
        {WriteSounds, u8"Sounds/Own.txt", u8"[Own.ogg]\nbeats 0", u8"Sounds/Own.txt:2: beats is 1 at least"},
        {WriteFields, u8"Fields/Own.txt", u8"row 0.1\nexit 0 0 left\nexit 1 1 right",
         u8"Fields/Own.txt:3: no way leads to this exit"},
    };
    for (const auto& mistake : mistakes)
    {
        // A new folder for each case, since the sample's own files could add complaints. The files
        // of other steps are still taken as made, from the results kept for the suite.
        const TempFolder folder;
        folder.Write(Text(mistake.file), Text(mistake.text));
        EXPECT_EQ(GetComplaint(mistake.step, folder), Text(mistake.complaint));
    }
}

TEST_F(MistakesTest, EachIsToldWithItsPlace)
{
    const Mistake mistakes[] = {
        // None at all: a picture's own size, a start item that is none, an archive that may come later.
        {WriteDefinition, u8"Tables/Visual.tsv", u8"\t1280\t720", u8"\t-1\t-1", u8""},
        {WriteDefinition, u8"Tables/StartItems.tsv", u8"\n0\t-1\t0", u8"\n0\t-1\t-1", u8""},
        {WriteDefinition, u8"Tables/Pack.tsv", u8"\nScript\t1", u8"\nPatch\t0\nScript\t1", u8""},
        {WriteDefinition, u8"Tables/Pack.tsv", u8"\nScript\t1", u8"\nScripts\t1",
         u8"Tables/Pack.tsv:3: there is no archive Scripts"},

        // Tables.
        {WriteDefinition, u8"Tables/Bgm.tsv", u8"title\tloopStart", u8"loopStart\ttitle",
         u8"Tables/Bgm.tsv:1: column 2 is title, not loopStart"},
        {WriteDefinition, u8"Tables/Bgm.tsv", u8"\t476280\t62", u8"\t476280",
         u8"Tables/Bgm.tsv:2: the row has 3 cells, not 4"},
        {WriteDefinition, u8"Tables/Bgm.tsv", u8"\t476280", u8"\tsoon", u8"Tables/Bgm.tsv:2: no number: soon"},
        {WriteDefinition, u8"Tables/Bgm.tsv", u8"BgmQuay", u8"BgQuay", u8"Tables/Bgm.tsv:2: BgQuay is no sound"},
        {WriteDefinition, u8"Tables/Visual.tsv", u8"BgQuay.png", u8"BgSea.png",
         u8"Tables/Visual.tsv:3: nobody makes BgSea.png"},
        {WriteDefinition, u8"Tables/FieldMap.tsv", u8"FieldInn.map", u8"FieldOut.map",
         u8"Tables/FieldMap.tsv:3: nobody makes FieldOut.map"},
        {WriteDefinition, u8"Tables/System.txt", u8"\ntitleId", u8"\ntitelId",
         u8"Tables/System.txt:5: no member titelId"},
        {WriteScripts, u8"Tables/System.txt", u8"quitScript.entry 9", u8"quitScript.entry 19",
         u8"Tables/System.txt:16: Start has no marker 19"},
        {WriteMasterData, u8"Tables/EnemyUnitInfo.tsv", u8"\n51\t0", u8"\n52\t0",
         u8"Tables/EnemyUnitInfo.tsv:3: there is no unit group 52"},
        {WriteMasterData, u8"Tables/EnemyUnitInfo.tsv", u8"\n51\t0", u8"\n51\t4",
         u8"Tables/EnemyUnitInfo.tsv:3: unit group 51 has no algorithm 4"},

        // Rows that are not there, or somebody else's.
        {WriteDefinition, u8"Tables/StartItems.tsv", u8"\n0\t-1\t0", u8"\n0\t-1\t77",
         u8"Tables/StartItems.tsv:3: Weapon.tsv has no row 77 (row)"},
        {WriteDefinition, u8"Tables/StartItems.tsv", u8"\n0\t0\t0", u8"\n0\t20\t0", u8""},
        {WriteDefinition, u8"Tables/StartItems.tsv", u8"\n0\t0\t0", u8"\n0\t21\t0",
         u8"Tables/StartItems.tsv:4: there is no slot 21, only -1 for the weapon and 0 to 20 for techniques"},
        {WriteDefinition, u8"Tables/Weapon.tsv", u8"\n灯芯の剣",
         u8"\n新しい剣\t0\t1000\t20\t2\t1\t7\t0\t1\t0\t8\t9\t1\t9\n灯芯の剣",
         u8"Tables/StartItems.tsv:11: row 10 of Weapon.tsv belongs to somebody else than heroine 1; new rows go to the "
         u8"end "
         u8"of that table"},
        {WriteMasterData, u8"Tables/Command.tsv", u8"\nひと打ち\t0\t-1\t0", u8"\nひと打ち\t0\t-1\t999",
         u8"Tables/Command.tsv:3: unit group 28 has no move record 999"},
        {WriteDefinition, u8"Tables/Costume.tsv", u8"\t10000\t", u8"\t9\t",
         u8"Tables/Costume.tsv:4: there is no item 9"},
        {WriteDefinition, u8"Tables/CharacterViewer.tsv", u8"ViewerMood", u8"ViewerMode",
         u8"Tables/CharacterViewer.tsv:4: nobody makes ViewerMode.spm"},
        {WriteDefinition, u8"Tables/QuestInfo.tsv", u8"QuestLetter", u8"QuestLater",
         u8"Tables/QuestInfo.tsv:3: nobody makes QuestLater"},
        {WriteDefinition, u8"Tables/EsBgm.tsv", u8"\n2\t0", u8"\n9\t0",
         u8"Tables/EsBgm.tsv:3: Bgm.tsv has no row 9 (bgm)"},

        // Values that do harm.
        {WriteDefinition, u8"Tables/Weapon.tsv", u8"\t8\t100\t1\t30", u8"\t-8\t100\t1\t30",
         u8"Tables/Weapon.tsv:3: conversionValue is 0 at least"},
        {WriteDefinition, u8"Tables/Visual.tsv", u8"\t1280\t720", u8"\t640\t360",
         u8"Tables/Visual.tsv:3: a picture fills the screen, at least 1280 x 720 pixels"},
        {WriteStands, u8"Tables/Character.tsv", u8"Soriha.spm\t1", u8"Soriha.spm\t11",
         u8"Tables/Character.tsv:5: Figures/Expressions.txt has no line 11 (standAnimation), only 0 to 10"},
        {WriteFields, u8"Fields/Own.txt", u8"", u8"row 0000\nrow ....",
         u8"Fields/Own.txt: the map has 4 x 2 letters; to fill the screen, it needs 7 x 4"},
        {WriteMasterData, u8"Moves/Own.txt", u8"", u8"group Tour\nmove 70 Nothing なにも",
         u8"Moves/Own.txt:2: nothing happens in the move Nothing of Moves/Own.txt:2"},
        {WriteOwnPictures, u8"Pictures/Own.svg", u8"",
         u8"<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\">\n<image href=\"Sea.png\"/></svg>",
         u8"Pictures/Own.svg:2: the picture Sea.png is only linked; embed it"},

        // The definition.
        {WriteDefinition, u8"Tables/System.txt", u8"\nbaseHeight 720", u8"",
         u8"Tables/System.txt: baseHeight is missing"},
        {WriteScripts, u8"Tables/System.txt", u8"\nbaseHeight 720", u8"", u8"Tables/System.txt: baseHeight is missing"},
        {WriteFields, u8"Tables/System.txt", u8"\nbaseHeight 720", u8"", u8"Tables/System.txt: baseHeight is missing"},
        {WriteFields, u8"Tables/System.txt", u8"\ntitleId", u8"\ntitelId", u8"Tables/System.txt:5: no member titelId"},
        {WriteDefinition, u8"Tables/System.txt", u8"saveFolder Emberquill", u8"saveFolder ../../Fog",
         u8"Tables/System.txt:8: saveFolder is the name of one folder, without separators"},
        {WriteScripts, u8"Tables/System.txt", u8"cursorSprite System", u8"cursorSprite Systen",
         u8"Tables/System.txt:23: there is no Sprites/Systen.txt"},

        // Names.
        {WriteFaces, u8"Pictures/Figures/Kiyane.svg", u8"id=\"face\"", u8"id=\"head\"",
         u8"Tables/Character.tsv:84: there is no Pictures/FaceKiyane00.png, and Pictures/Figures/Kiyane.svg has no "
         u8"square "
         u8"called face to cut it out of"},
        {WriteScripts, u8"Scripts/letter.txt", u8"", u8"marker 1\n    Return()",
         u8"Scripts/letter.txt:1: there is another script of that name, Scripts/Letter.txt"},
        {WriteSprites, u8"Sprites/title.txt", u8"", u8"anime 0 a",
         u8"Sprites/title.txt: title.spm is made twice, also by "
         u8"Sprites/Title.txt"},
        {WriteMasterData, u8"Moves/Your.txt", u8"", u8"group Tour\nmove 0 Own なにか",
         u8"Moves/Your.txt:2: the number is taken: this move stands in the group Tour, as that of Moves/Tour.txt:10"},

        // Units.
        {WriteMasterData, u8"Units/Own.txt", u8"", u8"unit 60 OWN Nobody",
         u8"Units/Own.txt:1: nobody makes Nobody.unt"},
        {WriteMasterData, u8"Units/Own.txt", u8"",
         u8"unit 60 OWN 001_KIYANE\nalgorithm Fight\ntask Hit attack 技番号=1",
         u8"Units/Own.txt:3: the unit has no move record 1"},

        // Scripts.
        {WriteScripts, u8"Scripts/Own/Letter.txt", u8"", u8"marker 1\n    Return()",
         u8"Scripts/Own/Letter.txt:1: there is another script of that name, Scripts/Letter.txt"},
        {WriteScripts, u8"Scripts/Own.tsv", u8"", u8"a\tb\nint\tint\n1",
         u8"Scripts/Own.tsv:3: the row has 1 cells, not 2"},
    };
    for (const Mistake& mistake : mistakes)
    {
        const std::string path = *s_game / Text(mistake.file);
        // Kept for two purposes: to find the place of the edit and to restore the file afterwards.
        const std::string old = ReadFile(path);
        const std::string from = Text(mistake.from);
        // Were the sample changed so that the text is gone, replace would throw for a position
        // outside the string. The test stops here instead and names the file, at a point where the
        // cases before it have been undone.
        ASSERT_NE(old.find(from), old.npos) << path << ": " << from;
        // Works on a copy of the old text. For a new file both the old text and the part to
        // replace are empty, which is found at position 0, so the new text becomes the whole file.
        s_game->Write(Text(mistake.file), std::string(old).replace(old.find(from), from.size(), Text(mistake.to)));
        EXPECT_EQ(GetComplaint(mistake.step), Text(mistake.complaint));
        // A file that was made for the case is removed. Left behind empty, it would still be
        // listed in its folder and take part in the cases that follow.
        if (old.empty())
            std::filesystem::remove(path);
        else
            s_game->Write(Text(mistake.file), old);
    }
}

// The lines of a marker in a script of one's own, from line 2 on.
TEST_F(MistakesTest, ScriptsAreReadForThePlayer)
{
    // Said wherever a scene can run out without anything to lead on. The line number stands in
    // front of it.
    const std::string stillness = "the scene stands still behind this line. Jump, JumpToMarker and QuitGame lead on, "
                                  "Return only where a script was called (a Jump behind it serves both); what runs "
                                  "beside a scene ends with `end`";
    // Added where the line may have been meant as speech: it begins with a plain letter and is
    // therefore read as code.
    const std::string forPlayer = "; a line for the player begins with a full-width character";
    // The window has four such lines, so 124 letters fit and 125 do not. Behind an opening bracket
    // the lines hang one letter in, which leaves 30 in each of the four: 119 letters and the
    // closing bracket make 120 and fit, 120 letters and the bracket do not. Codes such as @w0010
    // and the reading of an @r take no width.
    const std::string line = Repeat(u8"あ", 31); // as wide as the window
    const auto choose = [](const std::string& one, const std::string& other) {
        return "choose\n    \"a\" if " + one + "\n        QuitGame()\n    \"b\" if " + other + "\n        QuitGame()";
    };
    // The conditions are compared by meaning. "> 5" and "<= 5" leave no gap, but "> 5" and "< 5"
    // leave out 5, and "> 5" and "not (<= 5)" are the same condition twice. Random(2) is asked
    // anew for each answer, so its "not" is no true opposite, while a script flag has the same
    // value both times. A choice without a sure answer is also accepted when something behind it
    // leads on.
    const std::pair<std::string, std::string> cases[] = {
        // What is asked for.
        {Text(u8"CreateObjectAnime(1, \"Gull.spm\")\nFileExists(\"Anything.txt\")\nJump(\"Own\", 1)"), ""},
        {"PlaySE(\"BgQuay\")\nend", "2: BgQuay is no sound"},
        {"Wait(1)\nJump(\"Gull\")", "3: Gull is no script"},
        {"Jump(\"Strat\")", "2: nobody makes Strat"},
        {"Jump(\"Start\", 77)", "2: Start has no marker 77"},
        {"JumpToMarker(5)", "2: Own has no marker 5"},
        {"SelectButton(\"\", 6)\nQuitGame()", "2: Own has no marker 6"},
        {"Enter(Left)\nend", "2: Enter needs a value for row"},
        {"Jump(Story.DarkLight)", "2: Jump asks for the name of a script, and this is a number"},
        {"GetEnemyInfoA(12)\nend", "2: there is no enemy 12 in Tables/EnemyUnitInfo.tsv"},
        {"SendFoe(12)\nend", "2: there is no enemy 12 in Tables/EnemyUnitInfo.tsv"},
        {"PutFoe(1, 12, 300)\nend", "2: there is no enemy 12 in Tables/EnemyUnitInfo.tsv"},
        {"AddFieldUnitMove(1, 0, OnTalk, 12)\nend", "2: there is no enemy 12 in Tables/EnemyUnitInfo.tsv"},
        {"EnterMap(7)\nend", "2: there is no field 7 in Tables/FieldMap.tsv"},
        {"EnterMap(MapOfHunt)\nend", ""},
        {Text(u8"StopLookahead(\"港の朝\")\nend"), ""}, // a text for the player
        {"OpenField(77)\nend", "2: there is no battle map 77"},
        {"AddWeaponItem(999, 1)\nend", "2: there is no weapon 999 in Tables/Weapon.tsv"},
        {"Quest(5)\nend", "2: there is no quest 5 in Tables/QuestInfo.tsv"}, // between two that there are
        {"RunQuestScript(99)\nend", "2: there is no quest 99 in Tables/QuestInfo.tsv"},
        {"PutPlayers(900, 60)\nend", "2: there is no unit group 60"},
        {"CreateEffect(1, 0, 999, 1, 1)\nend", "2: there is no move of group 0, number 999"},
        {"SubEnigmatite(-5)\nend", "2: a price is 0 at least"},
        {"ShowHelpInfoWindow(HelpBurst + 2)\nend", ""},
        {"ShowHelpInfoWindow(HelpBurst + 3)\nend", "2: there is no page of help 67, only 0 to 66"},
        {Text(u8"ソリハ「@vSoriha_999はい」\nend"), "2: nobody makes Soriha_999"},

        // Markup.
        {Text(u8"{courage}回。@i{courage}はい、@@です。\nend"), ""},
        {"Say(Leader, Soriha, \"\", \"@z\")\nend", "2: @z means nothing; an at sign is written @@"},
        {Text(u8"灯台の@r灯り@あかり。\nend"), "2: @r needs an @ behind the words, and one behind their reading"},
        {Text(u8"待って。@w30\nend"), "2: @w needs 4 digits"},
        {Text(u8"ソリハ「@hproudえへん」\nend"),
         Text(u8"2: ソリハ, character 28, has no expression proud in Tables/Character.tsv")},
        {Text(u8"ソリハ(proud)「えへん」\nend"),
         Text(u8"2: ソリハ, character 28, has no expression proud in Tables/Character.tsv")},
        {Text(u8"一\ncaf\u00E9\nend"), Text(u8"3: the character \u00E9 (U+00E9) has no CP932 form")},
        {Text(u8"灯台の@r灯り@あかり\n港。\nend"), "2: @r needs an @ behind the words, and one behind their reading"},
        {Text(u8"港は@r静@しず@か\n@r灯り@あかり。\n海。\nend"),
         "3: @r needs an @ behind the words, and one behind their reading"},
        {Text(u8"ソリハ「@r灯り@あかり@\n@r港@みなと@nya@@\n{courage}」\nend"), ""},

        // What is for the player, and what for the game.
        {Text(u8"SL（汽車）が来た。\nend"), Text(u8"2: （ is a full-width character; write (") + forPlayer},
        {Text(u8"OK　わかった。\nend"), "2: a full-width space stands here; write a plain one" + forPlayer},
        {Text(u8"SOS――\nend"), Text(u8"2: ― is a full-width character; write -") + forPlayer},
        {Text(u8"SOS――SOS！\nend"), ""},
        {Text(u8"courage——\nend"), Text(u8"2: — is a full-width character; write -") + forPlayer},
        {Text(u8"courage＝5\nend"), Text(u8"2: ＝ is a full-width character; write =")},
        {Text(u8"courage = 5−3\nend"), Text(u8"2: − is a full-width character; write -")},
        {Text(u8"Say（Leader, Soriha, \"\", \"港\"）\nend"), Text(u8"2: （ is a full-width character; write (")},
        {Text(u8"courage = 5 ／／ 勇気\nend"), Text(u8"2: ／ is a full-width character; write /")},

        // The window.
        {Text(u8"看板には「休み」とある。\nend"), ""},
        {Repeat(line, 4) + "\nend", ""},
        {Repeat(u8"@w0010@rあ@いいいい@", 31 * 4) + "\nend", ""},
        {Repeat(line, 4) + Text(u8"あ\nend"), "2: the message runs out of its window"},
        {Text(u8"「") + Repeat(u8"あ", 119) + Text(u8"」\nend"), ""}, // its lines hang behind the bracket
        {Text(u8"「") + Repeat(u8"あ", 120) + Text(u8"」\nend"), "2: the message runs out of its window"},
        {Text(u8"一\n二\n三\n四\n五\nend"), "2: the message runs out of its window"},
        {"@s4040" + Repeat(line, 2) + Text(u8"あ\nend"), "2: the message runs out of its window"},

        // The way on.
        {Text(u8"灯りが消えた。"), "2: " + stillness},
        {"if courage\n    QuitGame()", "2: " + stillness},
        {"if courage\n    QuitGame()\nelse\n    Return()", ""},
        {"choose\n    \"a\" if courage\n        QuitGame()\n    \"b\"\n        Return()", ""},
        {choose("courage", "answer"), "5: when no answer can be taken, " + stillness},
        {choose("courage > 5", "courage <= 5"), ""},
        {choose("courage >= answer + 1", "(courage < answer + 1)"), ""},
        {choose("courage != 5", "courage == 5"), ""},
        {choose("not (courage and answer)", "courage and answer"), ""},
        {choose("courage", "courage == 0"), ""},
        {choose("GetScriptFlag(7)", "not GetScriptFlag(7)"), ""},
        {choose("courage > 5", "courage < 5"), "5: when no answer can be taken, " + stillness},
        {choose("courage > 5", "not (courage <= 5)"), "5: when no answer can be taken, " + stillness},
        {choose("Random(2)", "not Random(2)"), "5: when no answer can be taken, " + stillness},
        {choose("courage", "not courage") + "\n    \"c\" if answer\n        Wait(1)", "8: " + stillness},
        {"choose\n    \"a\" if courage\n        QuitGame()\n    cancel\n        QuitGame()", ""},
        {"choose\n    \"a\" if courage\n        QuitGame()\n    timeout 5s\n        QuitGame()", ""},
        {"choose\n    \"a\" if courage\n        QuitGame()\nReturn()", ""},
        {"while 1\n    Wait(1)", ""},
        {"Leave()", ""},
    };
    for (const auto& [lines, complaint] : cases)
    {
        std::string script = "marker 1\n";
        std::istringstream text(lines);
        // Indents each line to put it into the marker; what a case indents by itself stays
        // relative to that.
        for (std::string each; std::getline(text, each);)
            script += "    " + each + '\n';
        // Stands behind the case, so that the lines above keep their numbers. It leads on in both
        // branches, so a marker that calls it last is complete.
        script += "function Leave()\n    if courage\n        Return()\n    QuitGame()\n";
        // The three bytes are the UTF-8 byte order mark, which must neither be read as part of
        // "marker" nor count as a line.
        s_game->Write("Scripts/Own.txt", "\xEF\xBB\xBF" + script); // as some editors begin a file
        // The name of the file is put in front here, because it is the same for every case.
        EXPECT_EQ(GetComplaint(WriteScripts), complaint.empty() ? "" : "Scripts/Own.txt:" + complaint) << script;
    }
    // The script is new to the sample, so it is removed rather than restored. The cases before it
    // simply overwrite one another.
    std::filesystem::remove(*s_game / "Scripts/Own.txt");
}

// Where the title begins a script of one's own.
TEST_F(MistakesTest, ScenesLeadOnTogether)
{
    // The stops of the round follow, beginning and ending with the same marker.
    const std::string round = "the game never gets out of these jumps: ";
    // The name of the marker goes between this and the next text: "lead to Own.A from the title".
    const std::string waits = "the scene stands still behind this line. Jumps or a walk lead to ";
    const std::string nowhere = " from the title, and nothing calls it, so neither Return nor `end` leads on; a Jump "
                                "does, behind Return or in place of `end`";
    // SetBattleMode(5, -1) is the walk meant here. Calling it in a function changes nothing, and
    // the complaint then names the line of the call.
    const std::string walkEnds = "a loaded game goes on behind this walk, and the scene stands still there; put "
                                 "`while 1` around the walk";
    const std::string walk = "    SetBattleMode(5, -1)\n    QuitGame()\nmarker 2 Talk\n    Wait(1)\n    ";
    // Sets marker 2 as the talk of a person and then calls marker 3. A walk in there runs inside a
    // call, so a Return in the talk has somebody to go back to.
    const std::string putAndCall = "marker 1\n    Put(2)\n    CallLabel(3)\n    QuitGame()\n";
    // Without an argument next is 0 and the jump is not taken, so marker 0 must not be reported as
    // missing. It begins with a line break because the scripts in front of it end without one.
    const std::string go = "\nfunction Go(next = 0)\n    if next\n        JumpToMarker(next)";
    // Passes its parameter on as the marker of a talk, so marker 2 is known only by following the
    // value from the call.
    const std::string putPerson = "\nfunction Put(talk)\n    SetMobTalkScript(7, \"\", talk)";
    // Here the script is given whole, so lines are counted from its own first line. A round of
    // jumps is harmless once something in it waits or may lead out. Markers with parameters are
    // followed by value: A jumps to 3, which jumps to A with 4, which quits, so this is no round
    // although A is entered twice. Return and end are told only if the title can reach them and
    // nothing calls that marker; a marker that no jump leads to is passed over.
    const std::pair<std::string, std::string> cases[] = {
        // Rounds of jumps.
        {"marker 1 A\n    JumpToMarker(B)\nmarker 2 B\n    var x = 1\n    Jump(\"Own\", A)",
         "2: " + round + "Own.A, Own.B, Own.A. One of them has to lead elsewhere"},
        {"marker 1\n    JumpToMarker(2)\nmarker 2\n    JumpToMarker(2)",
         "4: " + round + "marker 2 of Own, marker 2 of Own. One of them has to lead elsewhere"},
        {"marker 1 A\n    JumpToMarker(B)\nmarker 2 B\n    if courage\n        QuitGame()\n    JumpToMarker(A)", ""},
        {"marker 1 A\n    JumpToMarker(B)\nmarker 2 B\n    Wait(1)\n    JumpToMarker(A)", ""},
        {"marker 1 A(next = 3)\n    JumpToMarker(next)\nmarker 3\n    JumpToMarker(A, 4)\nmarker 4\n    QuitGame()",
         ""},

        // A function that need not be given a marker.
        {"marker 1\n    Go()\n    QuitGame()" + go, ""},
        {"marker 1\n    Talk()\n    QuitGame()\nfunction Talk(next = 0)\n    Go(next)" + go, ""},
        {"marker 1\n    Go(7)\n    QuitGame()" + go, "2: Own has no marker 7"},

        // Nobody waits for a scene that was not called.
        {"marker 1 A\n    Return()", "2: " + waits + "Own.A" + nowhere},
        {"marker 1 A\n    Wait(1)\n    JumpToMarker(B)\nmarker 2 B\n    Leave()\nfunction Leave()\n    Return()",
         "5: " + waits + "Own.B" + nowhere},
        {"marker 1\n    Return()\n    Jump(\"Start\", Start.Title)", ""},
        {"marker 1\n    CallScript(\"Own\", 2)\n    QuitGame()\nmarker 2\n    JumpToMarker(3)\nmarker 3\n    Return()",
         ""},
        {"marker 1\n    JumpToMarker(2)\nmarker 2\n    Return()\nmarker 3\n    CallLabel(1)\n    QuitGame()", ""},
        {"marker 1\n    Return()\nmarker 2 B(any)\n    CallLabel(any)\n    QuitGame()", ""},
        {"marker 1\n    Return()\nmarker 2\n    CreateCallObject(1, \"Own\", 1, -1, -1)\n    QuitGame()", ""},
        {"marker 2\n    Return()\nmarker 1\n    QuitGame()", ""}, // nothing leads there
        {"marker 1 A\n    Wait(1)\n    end", "3: " + waits + "Own.A" + nowhere},
        {"marker 1\n    OpenGameOverMenu()\n    end", ""},
        {"marker 1 A\n    if courage\n        OpenGameOverMenu()\n    end", "4: " + waits + "Own.A" + nowhere},
        {"marker 1 A\n    SetBattleMode(1, -1)\n    end", "3: " + waits + "Own.A" + nowhere},
        {"marker 1 A\n    Finish()\nfunction Finish()\n    end", "2: " + waits + "Own.A" + nowhere},
        {"marker 1\n    CreateCallObject(1, \"Own\", 2, -1, -1)\n    QuitGame()\nmarker 2\n    end", ""},
        {"marker 1\n    SelectButton(\"\", 2)\n    QuitGame()\nmarker 2\n    end", ""},

        // A walk, and talks on it.
        {"marker 1\n    SetBattleMode(5, -1)\n    end", "2: " + walkEnds},
        {"marker 1\n    CallLabel(2)\n    QuitGame()\nmarker 2\n    while courage\n        SetBattleMode(5, -1)\n    "
         "end",
         "6: " + walkEnds},
        {"marker 1\n    Stroll()\n    end\nfunction Stroll()\n    SetBattleMode(5, -1)", "2: " + walkEnds},
        {"marker 1\n    while 1\n        SetBattleMode(5, -1)", ""},
        {"marker 1\n    while courage\n        SetBattleMode(5, -1)\n    OpenGameOverMenu()\n    end", ""},
        {"marker 1\n    SetMobTalkScript(7, \"\", 2)\n" + walk + "Return()", "7: " + waits + "Own.Talk" + nowhere},
        {"marker 1\n    SetRangeEntry(1, 0, 9, \"Own\", 2)\n" + walk + "end", "7: " + waits + "Own.Talk" + nowhere},
        {"marker 1\n    Put(2)\n" + walk + "Return()" + putPerson, "7: " + waits + "Own.Talk" + nowhere},
        {"marker 1\n    Put(2)\n" + walk + "JumpToMarker(1)" + putPerson, ""},
        {"marker 1\n    CallLabel(3)\n    QuitGame()\nmarker 3\n    Put(2)\n" + walk + "Return()" + putPerson, ""},
        {putAndCall + "marker 3\n" + walk + "Return()" + putPerson, ""},
        {putAndCall + "marker 2\n    Return()\nmarker 3\n    RunFight(5)\n    Return()" + putPerson, ""}, // a walk, too
    };
    const std::string title = ReadFile(*s_game / "Scripts/Start.txt");
    const std::string begins = "Jump(\"Journey\", Journey.Beginning)";
    // Without this jump the title would not lead to the script under test, and what can be reached
    // from the title could not be judged.
    ASSERT_NE(title.find(begins), title.npos);
    // The journey is replaced by the script under test. It stays so for all cases below and is
    // undone at the end.
    s_game->Write("Scripts/Start.txt",
                  std::string(title).replace(title.find(begins), begins.size(), "Jump(\"Own\", 1)"));
    for (const auto& [script, complaint] : cases)
    {
        // Overwrites the script of the case before, so each one is judged alone.
        s_game->Write("Scripts/Own.txt", script);
        EXPECT_EQ(GetComplaint(WriteScripts), complaint.empty() ? "" : "Scripts/Own.txt:" + complaint) << script;
    }

    // A game that begins anew where a script ends.
    const std::string definition = ReadFile(*s_game / "Tables/System.txt");
    // The member is added behind the old text, whose lines keep their numbers. With it, both
    // endings below are accepted, although "end" behind a wait is told above as standing still.
    s_game->Write("Tables/System.txt", definition + "\nrestart 1\n");
    for (const std::string last : {"Return()", "end"})
    {
        s_game->Write("Scripts/Own.txt", "marker 1\n    Wait(1)\n    " + last);
        EXPECT_EQ(GetComplaint(WriteScripts), "") << last;
    }
    // Three files were touched: two get their old text back, and the third did not exist before.
    // The checks in the loops do not stop the test when they fail, so this point is reached after
    // them.
    s_game->Write("Tables/System.txt", definition);
    std::filesystem::remove(*s_game / "Scripts/Own.txt");
    s_game->Write("Scripts/Start.txt", title);
}

// Files of the author's own, which only have to be right.
TEST_F(MistakesTest, OwnPicturesAndSoundsFitTheirRows)
{
    // One colour throughout, since the size is what the cases are about. The picture is handed
    // over as a pointer with a width, a height and a row length, so the vector has to live until
    // ToPng is done.
    const auto makePng = [](int width, int height) {
        const std::vector<std::uint32_t> pixels(std::size_t(width) * height, 0xFF204060);
        return ToPng({pixels.data(), width, height, width}, PngKind::Color);
    };
    // One channel of 1000 samples; the second list is empty.
    const Bytes wave = ToWave({std::vector<float>(1000), {}});
    Bytes longHeader = wave;
    // Makes a format chunk of 40 bytes out of one of 16, as the extensible header has it. Its
    // length stands four bytes behind the start of "fmt ", lowest byte first, so one byte is
    // enough to change it. The 24 zeros in front of "data" fill the chunk up: 16 + 24 is 40. The
    // first edit keeps the length, so the place of "data", found in the unchanged wave, is still
    // right.
    longHeader.replace(wave.find("fmt ") + 4, 1, 1, 40).insert(wave.find("data"), 24, '\0');
    const std::string ownSound = "nobody reads this file. A sound of one's own is an Ogg Vorbis or WAVE file and ends "
                                 "with .ogg or .wav, in small letters";
    // The file is new in the game, and the complaint names either the file or the row that uses
    // it. BgmQuay.wav is sound in itself, but its row wants to go back to a sample far behind the
    // 1000 it has. The first 30 bytes of a wave end within its header. A picture named Face and
    // the name may be larger than the 72 x 72 of a finished one.
    const struct
    {
        Write step;
        std::string file;
        Bytes bytes;
        std::string complaint;
    } cases[] = {
        {WriteDefinition, "Pictures/BgQuay.png", makePng(640, 360),
         "Tables/Visual.tsv:3: BgQuay.png has 640 x 360 pixels, not 1280 x 720"},
        {WriteDefinition, "Pictures/BgQuay.png", makePng(1280, 720), ""},
        {WriteFaces, "Pictures/Soriha00.png", makePng(100, 100),
         "Tables/Character.tsv:4: Soriha00.png has 100 x 100 pixels, not 72 x 72"},
        {WriteFaces, "Pictures/FaceSoriha00.png", makePng(144, 144), ""},
        {WriteOwnSounds, "Sounds/Own.wav", wave, ""},
        {WriteOwnSounds, "Sounds/Own.wav", wave.substr(0, 30),
         "Sounds/Own.wav: the game cannot play this; save it as Ogg Vorbis or as WAVE with 16 bits, with one channel "
         "or two"},
        {WriteOwnSounds, "Sounds/Own.wav", longHeader,
         "Sounds/Own.wav: the game cannot play a WAVE file with the extensible header; save it with the plain one "
         "(PCM, 16 bits), or as Ogg Vorbis"},
        {WriteOwnSounds, "Sounds/BgmQuay.wav", wave,
         "Tables/Bgm.tsv:2: Sounds/BgmQuay.wav has only 1000 samples (loopStart)"},

        // That nobody reads, unless it was kept beside what somebody does.
        {WriteOwnSounds, "Sounds/Own.WAV", wave, "Sounds/Own.WAV: " + ownSound},
        {WriteOwnSounds, "Sounds/Waves.mp3", "", "Sounds/Waves.mp3: " + ownSound},
        {WriteOwnSounds, "Sounds/Kept.WAV", wave, ""},
        {WriteOwnSounds, "Sounds/Own.aup3", "", ""},
        {WriteOwnPictures, "Pictures/Moon.PNG", makePng(9, 9),
         "Pictures/Moon.PNG: nobody reads this file. A picture of one's own is a PNG or SVG file and ends with .png or "
         ".svg, in small letters"},
        {WriteOwnPictures, "Pictures/Figures/Sketch.jpg", "", ""},
    };
    // There for all cases, because Kept.WAV passes only beside a file of that name which is read.
    s_game->Write("Sounds/Kept.wav", wave);
    for (const auto& each : cases)
    {
        s_game->Write(each.file, each.bytes);
        EXPECT_EQ(GetComplaint(each.step), each.complaint) << each.file;
        // Removed at once, so that the next case has one new file again. This needs the sample to
        // have no files of these names, or they would be lost here.
        std::filesystem::remove(*s_game / each.file);
    }
    std::filesystem::remove(*s_game / "Sounds/Kept.wav");
}

// The last sample is the last that a tune can go back to.
TEST_F(MistakesTest, WrittenTunesGoBackIntoThemselves)
{
    // Two beats at 240 a minute last half a second, which is 22050 samples at 44100 a second. The
    // tune has 6 such bars, 132300 samples, numbered 0 to 132299. Going back to the last of them
    // is allowed, to the one behind it is not.
    const std::pair<int, std::string> cases[] = {
        {6 * 22050 - 1, ""},
        {6 * 22050, "Tables/Bgm.tsv:3: Sounds/Own.txt:2 has only 132300 samples (loopStart)"},
    };
    for (const auto& [loopStart, complaint] : cases)
    {
        const TempFolder game;
        game.Write("Sounds/Own.txt", "\n[Own.ogg]\nbeats 2 tempo 240 intro 2\nharp: c2 | c2 | c2 | c2 |");
        game.Write("Tables/Bgm.tsv",
                   "file\ttitle\tloopStart\tvolume\nNone\t\t99\t1\nOwn\t\t" + std::to_string(loopStart) + "\t1");
        EXPECT_EQ(GetComplaint(WriteOwnSounds, game), complaint);
    }
}

// Whatever the ending of either.
TEST_F(MistakesTest, OwnSoundsAreHeardUnderAllNamesOfTheWrittenOnes)
{
    const TempFolder game;
    game.Write("Sounds/Own.txt", "[Lock.ogg]\nharp: c\n[Bell.ogg]\nharp: c");
    game.Write("Sounds/Lock.wav", ToWave({std::vector<float>(1000), {}}));
    game.Write("Sounds/Knock.wav", ToWave({std::vector<float>(2000), {}}));
    // Just the heading, because none of these sounds has a place to go back to.
    game.Write("Tables/Bgm.tsv", "file\ttitle\tloopStart\tvolume");
    game.Write("Aliases.tsv", "LockOn.ogg\tLock.ogg\nKnock.ogg\tBell.ogg");
    Content content;
    // Unlike in GetComplaint, the steps share one Content: what a name stands for in the end
    // depends on the written sounds, the author's files and the aliases together.
    for (const Write step : {WriteSounds, WriteOwnSounds, WriteAliases})
        step(Sources(game / ""), content);
    content.Complete();
    EXPECT_NO_THROW(content.CheckRequired());
    std::set<std::string> sounds;
    for (const auto& [name, bytes] : content.GetArchives().at(std::string(archive::kSound)))
        sounds.insert(name);
    // Lock.wav takes the place of the written Lock.ogg, and LockOn, another name for it, follows
    // with the new ending. Knock.ogg would be another name for Bell, but the author's Knock.wav
    // has that name and wins. Bell has no file of its own and stays as written.
    EXPECT_EQ(sounds, (std::set<std::string>{"Bell.ogg", "Knock.wav", "Lock.wav", "LockOn.wav"}));
}

// The game asks for the icon behind those of all rows.
TEST_F(MistakesTest, ANewCostumeDoesNotLookLikeNone)
{
    const std::string table = ReadFile(*s_game / "Tables/Costume.tsv");
    // Reads the table anew at each call, so that the row added between the two calls is seen.
    const auto countIcons = [] {
        const Sources sources(*s_game / "");
        const SpriteReader read = [&](const std::string& name) { return sources.Read(name); };
        return ReadSprite(read, "Sprites/CostumeIcon.txt").patterns.at("none");
    };
    EXPECT_EQ(countIcons(), 161);
    // Adds the last row a second time. The table ends with a line break, so the search for the one
    // before the last row starts in front of it, at size - 2, and the copied row brings its own
    // break along.
    s_game->Write("Tables/Costume.tsv", table + table.substr(table.rfind('\n', table.size() - 2) + 1));
    // The icon for none has to move up by one with the new row, or the new costume would get it.
    EXPECT_EQ(countIcons(), 162);
    s_game->Write("Tables/Costume.tsv", table);
}

// The next build has to bring it in.
TEST_F(MistakesTest, WhatIsEditedWhileTheGameIsBuiltIsNotCurrent)
{
    const TempFolder game;
    game.Write("Tables/Bgm.tsv", "old");
    // The stamps belong to this object: it notes what was read and which folders were listed
    // through it. The later checks therefore have to ask the same object, not a new one.
    const Sources sources(game / "");
    EXPECT_EQ(sources.Read("Tables/Bgm.tsv"), "old");
    // The folder does not exist yet. That gives an empty list and is remembered like any other
    // answer.
    EXPECT_EQ(sources.List("Sounds", ".txt"), std::vector<std::string>());
    EXPECT_TRUE(sources.AreCurrent(sources.GetStamps()));
    // As long as the old text, so its size alone would not give the change away.
    game.Write("Tables/Bgm.tsv", "new");
    EXPECT_FALSE(sources.AreCurrent(sources.GetStamps()));
    game.Write("Tables/Bgm.tsv", "old");
    // The table has its old text again, so the text is no longer what differs. The new file lies
    // in a folder that was listed, and a build that knows the old list would leave it out.
    game.Write("Sounds/Own.txt", "");
    EXPECT_FALSE(sources.AreCurrent(sources.GetStamps()));
}

// As some editors end their lines.
TEST_F(MistakesTest, LinesMayEndAsOnWindows)
{
    // Three kinds of text: a list of members, a table with tabs and a list of terms. A carriage
    // return left at the end of a line would become part of its last value, and a name with one
    // would match nothing.
    const std::pair<Write, std::string> files[] = {
        {WriteDefinition, "Tables/System.txt"}, {WriteAliases, "Aliases.tsv"}, {WriteMasterData, "Moves/Terms.lst"}};
    for (const auto& [step, file] : files)
    {
        const std::string old = ReadFile(*s_game / file);
        std::string text;
        for (const char letter : old)
            text += letter == '\n' ? std::string("\r\n") : std::string(1, letter);
        // The game has to take the file as before, so no complaint is expected, and the old line
        // ends are put back for the other tests.
        s_game->Write(file, text);
        EXPECT_EQ(GetComplaint(step), "") << file;
        s_game->Write(file, old);
    }
}
