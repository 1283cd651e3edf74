/*
 * Checks the thread that runs ahead of the main script and loads the pictures, sounds and movies
 * it will need. Start compiles a script and sets the main script to its beginning; GetHeld lets
 * the look-ahead work until it rests and gives the bytes it holds, and GetHeldAt does the same
 * after telling it how far the main script has come. Most tests compare these bytes with the sizes
 * of a few known files. Later tests cover jumps, slow files, waiting for pictures, and stops while
 * a load is under way.
 */
#include "engine/script/LookaheadThread.h"

#include "adv/command/MessageCommands.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/stand/StandFixture.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/file/ContentListener.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "game/GameManager.h"
#include "game/ScriptWait.h"
#include "host/Text.h"
#include "sampledata/formats/MovieFile.h"
#include "sampledata/script/ScriptCompiler.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace
{

// Bytes of the fixture's files.
constexpr int kWhite = 320 * 180 * 4;
// Four bytes for each pixel, here 80 * 104 * 4 = 33280. The files differ in size, so a sum tells
// which of them are held.
constexpr int kDoll = 80 * 104 * 4;
constexpr int kFace = 10 * 10 * 4;
constexpr int kSmall = 4 * 4 * 4;
// At 9,000,000 bytes, two of these fill the usual budget and one does not.
constexpr int kLarge = 1500 * 1500 * 4;

// Stands outside the class because the lambda that reads it captures nothing.
bool g_hasButtons = false;

class Lookahead : public StandFixture
{
protected:
    Lookahead()
    {
        // The command table outlives a fixture, so these commands are added just by the first one
        // that finds them missing.
        if (!FindCommand(95))
            AddMessageCommands();
        if (!FindCommand(3))
            AddMovieCommands();
        g_systemData.faceFolder = "Face";
        AddPlain("FaceSmile.png", 10);
        AddPlain("Small.png", 4);
        AddFlat("Line.wav", kSecond / 10, 1000);
        // Asked of the decoder, so that the expected sums hold whatever form a decoded sound has.
        m_sound = static_cast<int>(CWave::GetDecodedSize(g_contentPack.get(), "Line.wav"));
        g_movieManager = std::make_unique<CVostrelMovieManager>(*g_surfaceManager);

        g_hasButtons = false;
        // The real scene with one answer replaced, so that a test can pretend that choice buttons
        // are shown. This has to happen before the thread is made from it.
        LookaheadScene scene = GetLookaheadScene();
        scene.hasChoiceButtons = [] { return g_hasButtons; };
        g_lookahead = std::make_unique<CLookaheadThread>(scene);
    }

    // The order matters: the look-ahead stops first because its loads use the managers, then the
    // objects go, and then the movie manager, which refers to the surface manager and must not
    // outlive it.
    ~Lookahead() override
    {
        g_lookahead.reset();
        g_objectManager.reset();
        g_movieManager.reset();
    }

    void AddPlain(const std::string& name, int size)
    {
        AddPicture(name, size, size, [](int, int) { return 0xFF102030; });
    }

    // Starts a script of these lines, of which the first has label 1. A function may follow them.
    void Start(const std::string& lines)
    {
        // The thread may still be reading, and below the files change and the content is opened
        // anew.
        g_lookahead->StopAndWait();
        // A new name each time, so that a test can start several scripts without one standing in
        // for another.
        const std::string name = "Script" + std::to_string(m_scripts++);
        const std::string source = host::ToUtf8("marker 1\n" + lines);
        for (const auto& [file, bytes] : sampledata::CompileScripts({{name + ".txt", source}}))
            m_folder.Write(file, std::string(bytes.begin(), bytes.end()));
        OpenContent();
        ASSERT_TRUE(GetGameManager().LoadScript(name, 1));
    }

    // When it has done all that it can.
    static std::int64_t GetHeld()
    {
        // Gives it up to 20,000 rounds of at least a millisecond. Follow is called in each round,
        // as the thread may need the game's side to go on.
        for (int i = 0; i < 20'000 && !g_lookahead->IsResting(); ++i, g_lookahead->Follow())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_TRUE(g_lookahead->IsResting());
        return g_lookahead->GetScript().GetBytes();
    }

    static std::int64_t GetHeldAt(int mainLabel)
    {
        // Lets it finish first, so that Sync finds everything loaded and the second result shows
        // what was let go or added.
        GetHeld();
        g_lookahead->Sync(mainLabel);
        return GetHeld();
    }

    // Decoded bytes of Line.wav.
    int m_sound = 0;
    // Number of scripts started, which gives the next one its name.
    int m_scripts = 0;
};

} // namespace

// Each command runs in a script of its own, and the bytes must match exactly, so loading too much
// fails as well. Commands that show a stand need her picture and her face. The huge range of
// CreateObjectGroup still comes to a single doll. In the nested case StrFind gives 2, and deleting
// two characters from xxSmall.png leaves Small.png, so the look-ahead has to work out such
// arguments itself.
TEST_F(Lookahead, HoldsWhatEachCommandWillNeed)
{
    const std::pair<std::string, int> cases[] = {
        {"CreateBuffer(0, \"Small.png\")", kSmall},
        {"CreateObject(0, \"Small.png\")", kSmall},
        {"CreateBufferAnimeFile(0, \"Doll.spm\", -1)", kDoll},
        {"CreateObjectAnime(0, \"Doll.spm\", 1)", kDoll},
        {"CreateObjectAnimePattern(0, \"Doll.spm\", 1, 3)", kDoll},
        {"CreateObjectGroup(0, \"Doll.spm\", -2000000000, 2147483647)", kDoll},
        {"ShowVisual(1)", kWhite},
        {"CreateBufferVisual(0, 1)", kWhite},
        {"CreateObjectVisual(0, 1)", kWhite},
        {"CreateBufferStand(0, 1)", kDoll + kFace},
        {"CreateStandEx(0, 1)", kDoll + kFace},
        {"CreateStand(0, 1)", kDoll + kFace},
        {"ChangeStandEx(0, 1)", kDoll + kFace},
        {"ChangeStand(0, 1)", kDoll + kFace},
        {"CreateObjectStandFile(0, 1, \"Face\")", kFace},
        {"CreateBufferWave(0, \"Line\")", m_sound},
        {"PlaySE(\"Line.ogg\")", m_sound},
        {"PlaySEFile(0, \"Line\")", m_sound},
        {"PlaySEFileEx(0, \"Line\")", m_sound},
        {"PlayLoopVoice(0, \"Line\")", m_sound},
        {"PlayLoopVoiceEx(0, \"Line\")", m_sound},
        {"PlayVoice(0, \"Line\")", m_sound},
        {"Message(3, 1, \"\", \"あ@vLine。\")", kFace + m_sound},
        {"AddMessage(\"@hsmile@vLine\")", kFace + m_sound},
        {"CreateBuffer(0, StrDelete(\"xxSmall.png\", 0, StrFind(\"abc\", \"c\")))", kSmall},

        // Numbers and names that lead nowhere.
        {"ShowVisual(-5)", 0},
        {"CreateStandEx(2147483647, 99999)", 0},
        {"CreateStandEx(0, 3)", 0},
        {"ChangeStandPosition(-7, 1000000)", 0},
        {"Message(0, 2147483647, \"\", \"@hnobody@v@h\")", 0},
        {"CreateObjectAnime(0, \"Doll.spm\", 2)", 0},
        {"CreateObjectAnimePattern(0, \"Doll.spm\", 0, 4)", 0},
        {"CreateBufferAnimeFile(0, \"Doll.spm\", 2147483647)", 0},
        {"CreateObjectAnime(0, \"Small.png\", 0)", 0},
        {"CreateObject(0, \"Line.wav\")", 0},
        {"CreateObjectMovie(0, \"Missing.qmv\")", 0},
    };
    for (const auto& [command, bytes] : cases)
    {
        Start("    " + command + "\n");
        EXPECT_EQ(GetHeld(), bytes) << command;
    }
}

TEST_F(Lookahead, DecodesTheBeginningOfOurOwnMovies)
{
    sampledata::Movie movie{16, 16, 10, 10};
    movie.paint = [](int) { return std::vector<std::uint32_t>(16 * 16, 0xFF405060); };
    // Both names get the same bytes. That just the first is decoded shows that the extension
    // decides.
    for (const char* name : {"Clip.qmv", "Clip.avi"})
        m_folder.Write(name, ToQmv(movie, QmvCodec::Zlib));
    Start("    PlayMovie(\"Clip.qmv\")\n");
    EXPECT_GT(GetHeld(), 0);
    EXPECT_EQ(GetHeldAt(2), 0);
    Start("    PlayMovie(\"Clip.avi\")\n");
    EXPECT_EQ(GetHeld(), 0);
}

// The frame in which one begins reads nothing, also when it stands right behind another one.
TEST_F(Lookahead, OpensMoviesForWhoeverPlaysThem)
{
    sampledata::Movie movie{32, 32, 75, 25};
    movie.paint = [](int frame) { return std::vector<std::uint32_t>(32 * 32, 0xFF000000 + frame); };
    m_folder.Write("First.qmv", ToQmv(movie, QmvCodec::Zlib));
    m_folder.Write("Second.qmv", ToQmv(movie, QmvCodec::Zlib));
    Start("    PlayMovie(\"First.qmv\")\n"
          "    PlayMovie(\"Second.qmv\")\n");
    GetHeld();
    static int s_reads;
    // Counts from here, after the look-ahead has read both files.
    s_reads = 0;
    g_contentListener = [](const std::string&) { ++s_reads; };
    for (const char* name : {"First.qmv", "Second.qmv"})
        EXPECT_TRUE(CreateVostrelMovie(name)) << name;
    EXPECT_EQ(s_reads, 0);
    // The opened movie was handed over to the first who asked, so a second one has to read the
    // file itself.
    CreateVostrelMovie("Second.qmv");
    EXPECT_EQ(s_reads, 1);
    // The listener is global and would go on counting in later tests.
    g_contentListener = nullptr;
}

TEST_F(Lookahead, APictureIsHeldUntilItsLastRequestIsPassedAndASoundAskedForTwiceUntilItIsCleared)
{
    Start("    CreateObject(0, \"Small.png\")\n"
          "    PlaySE(\"Line\")\n"
          "    CreateObject(0, \"SMALL.png\")\n"
          "    PlaySE(\"line.wav\")\n");
    EXPECT_EQ(GetHeldAt(3), kSmall + m_sound);
    EXPECT_EQ(GetHeldAt(4), m_sound);
    EXPECT_EQ(GetHeldAt(9), m_sound);
    ReleaseCachedSounds();
    EXPECT_EQ(GetHeld(), 0);
}

TEST_F(Lookahead, LeavesTheLabelOfTheMainScriptAloneAndBeginsAnewAfterAJumpBack)
{
    Start("    CreateObject(0, \"Small.png\")\n"
          "    ShowVisual(0)\n");
    // The main script carries out the command at label 1 itself, so the look-ahead begins behind
    // it and holds the visual alone.
    g_lookahead->JumpToLabel(1);
    EXPECT_EQ(GetHeld(), kWhite);
    // Jumping back to the marker puts the picture ahead again, and loading the same script anew
    // gives the same result.
    GetGameManager().JumpToBank(1);
    EXPECT_EQ(GetHeld(), kSmall + kWhite);
    g_lookahead->LoadScript(g_mainScript->m_strName);
    EXPECT_EQ(GetHeld(), kSmall + kWhite);
}

TEST_F(Lookahead, RestsAtItsBudgetUntilTheMainScriptHasPassed)
{
    AddPlain("A.png", 1500);
    AddPlain("B.png", 1500);
    Start("    CreateObject(0, \"A.png\")\n"
          "    CreateObject(0, \"B.png\")\n"
          "    CreateObject(0, \"Small.png\")\n");
    EXPECT_EQ(GetHeld(), 2 * kLarge);
    EXPECT_EQ(GetHeldAt(2), kLarge + kSmall);
}

// A function asks for more than fits, and what the main script shows next comes behind it.
TEST_F(Lookahead, GoesOnBehindAPlaceThatTakesMoreThanItsBudget)
{
    AddPlain("A.png", 1500);
    AddPlain("B.png", 1500);
    Start("    SetScriptFlag(1, 1)\n"
          "    Show()\n"
          "    CreateObject(0, \"Small.png\")\n"
          "function Show()\n"
          "    CreateObject(0, \"A.png\")\n"
          "    CreateObject(0, \"B.png\")\n");
    // Both large pictures belong to the one line that calls Show, and they already fill the
    // budget.
    EXPECT_EQ(GetHeld(), 2 * kLarge);
    // With the main script right before that line, its 18,000,000 bytes no longer keep the
    // look-ahead from what follows, and the 64 of Small.png are added.
    EXPECT_EQ(GetHeldAt(1), 2 * kLarge + kSmall);
}

TEST_F(Lookahead, WhatAPlaceBeginsWithMayTakeMoreWhileTheMainScriptWaitsForIt)
{
    std::string lines;
    for (const char* name : {"A.png", "B.png", "C.png", "D.png", "E.png"})
    {
        AddPlain(name, 1500);
        lines += "    CreateObject(0, \"" + std::string(name) + "\")\n";
    }
    // While files load beside the game, four of the five pictures fit instead of two: 36,000,000
    // bytes against 18,000,000.
    g_loadsBesideGame = true;
    Start(lines);
    EXPECT_EQ(GetHeld(), 4 * kLarge);
    g_loadsBesideGame = false;
    Start(lines);
    EXPECT_EQ(GetHeld(), 2 * kLarge);
}

// The endless loop and the function that calls itself must come to an end, and the branch that is
// never taken is still loaded. No flag, object or wait may result from it, because the look-ahead
// shares these with the main script.
TEST_F(Lookahead, WalksThroughEveryBranchOnceAndChangesNothing)
{
    Start("    while 1\n"
          "        SetScriptFlag(1, 5)\n"
          "    if 0\n"
          "        ShowVisual(1)\n"
          "    Again()\n"
          "function Again()\n"
          "    CreateObject(7, \"Small.png\")\n"
          "    Again()\n");
    EXPECT_EQ(GetHeld(), kWhite + kSmall);
    EXPECT_EQ(GetScriptFlag(1), 0);
    EXPECT_TRUE(GetCurrentPlaneObjects().objects.empty());
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(Lookahead, GoesOnWhileTheMainScriptIsInAFunction)
{
    Start("    Pause()\n"
          "    SetScriptFlag(1, 1)\n"
          "    Show()\n"
          "    SetScriptFlag(1, 2)\n"
          "function Show()\n"
          "    ShowVisual(0)\n"
          "function Pause()\n"
          "    SetScriptFlag(1, 0)\n");
    // One step of the main script for each number. The visual is held through Pause, and still
    // while Show is showing it; the step behind Show lets it go.
    for (const int bytes : {kWhite, kWhite, kWhite, 0})
    {
        g_mainScript->Execute();
        EXPECT_EQ(GetHeld(), bytes);
    }
}

TEST_F(Lookahead, LoadsAnotherExpressionOfTheStandOnlyWhileSheStandsThere)
{
    // She stands there for all the cases, since the main script never runs here. The look-ahead
    // has to work out for itself what a DelStand or a move ahead of the message would change.
    Put(Left, Normal);
    // The face is needed for the message either way. The doll's picture is added just where she is
    // still in her place when the message comes.
    const std::pair<std::string, int> cases[] = {
        {"Wait(1)", kDoll + kFace}, {"ChangeStandPosition(0, 1)", kDoll + kFace},
        {"DelStand(0)", kFace},     {"ChangeStandPosition(0, 2)", kFace},
        {"DelStand(-1)", kFace},
    };
    for (const auto& [before, bytes] : cases)
    {
        Start("    " + before + "\n    Message(3, 1, \"\", \"あ\")\n");
        EXPECT_EQ(GetHeld(), bytes) << before;
    }
}

// On a busy machine a file can take it seconds.
TEST_F(Lookahead, NobodyWaitsForTheFileThatItReads)
{
    static const std::thread::id s_mainThread = std::this_thread::get_id();
    static std::atomic<int> s_files;
    static std::atomic<bool> s_mayGoOn;
    static std::atomic<bool> s_isReading;
    s_files = 0;
    s_mayGoOn = false;
    // Reads of the main thread pass at once. One of the look-ahead is held here until the test
    // lets it go on, or for 5,000 rounds at most, so that a failure cannot block for good.
    g_contentListener = [](const std::string&) {
        if (std::this_thread::get_id() == s_mainThread)
            return;
        s_isReading = true;
        ++s_files;
        for (int i = 0; i < 5'000 && !s_mayGoOn; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        s_isReading = false;
    };
    Start("    CreateStandEx(0, 1)\n" // her sprite, its picture, her face
          "    ShowVisual(0)\n");
    // The calls below prove something only if a file is already being read.
    while (s_files == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    GetGameManager().JumpToBank(1);
    g_lookahead->Stop();
    GetGameManager().JumpToBank(1);
    g_lookahead->Sync(1);
    // Had one of the four calls above waited for the file, the listener would have run through its
    // rounds and this would be false.
    EXPECT_TRUE(s_isReading);
    EXPECT_FALSE(g_lookahead->IsResting());
    s_mayGoOn = true;
    // It was stopped, so the file it was reading is not kept either.
    EXPECT_EQ(GetHeld(), 0);
    EXPECT_EQ(s_files, 1) << "it gives up the rest of the command";
    g_lookahead->Resume();
    EXPECT_EQ(GetHeld(), kWhite) << "the main script has gone on";
    g_contentListener = nullptr;
}

// The sound lasts 60 frames at normal speed and about 30 at setting 10. In the first half the
// setting changes after the load, so the held sound must be fitted when it is spoken; in the
// second it is in force from the beginning.
TEST_F(Lookahead, AVoiceHasTheSpeedOfTheMomentInWhichItIsSpoken)
{
    AddFlat("Long.wav", kSecond, 1000);
    const auto speak = [] {
        g_mainScript->Execute();
        int frames = 0;
        // The limit of 100 ends the loop if the voice never stops.
        for (; g_currentVoice && frames < 100; ++frames)
            Run(1);
        return frames;
    };
    Start("    PlayVoice(-1, \"Long\")\n");
    ASSERT_GT(GetHeld(), 0);
    g_settings.voiceSpeed = 10;
    EXPECT_NEAR(speak(), 30, 5);

    // Drops the sound of the first half, so that the next script has to load it again.
    g_waveManager->ReleaseAll();
    Start("    PlayVoice(-1, \"Long\")\n");
    ASSERT_GT(GetHeld(), 0);
    EXPECT_NEAR(speak(), 30, 5);
}

TEST_F(Lookahead, StaysAwayWhereItIsNotWanted)
{
    const std::string lines = "    AddMessage(\"@vLine\")\n";
    g_settings.noLookahead = 1;
    Start(lines);
    EXPECT_EQ(GetHeldAt(-1), 0);

    g_settings.noLookahead = 0;
    // Two conditions together keep it from loading: the setting, and a game that is skipping. The
    // line holds nothing but a voice.
    g_settings.noVoiceWhileSkipping = 1;
    g_nSkipLevel = SkipLevel::Forced;
    Start(lines);
    EXPECT_EQ(GetHeld(), 0);

    g_nSkipLevel = SkipLevel::None;
    Start(lines);
    g_hasButtons = true;
    EXPECT_EQ(GetHeldAt(5), m_sound);
    // A jump while the buttons are there drops what was held and begins nothing new. Once they are
    // gone, the voice is loaded again.
    g_lookahead->JumpToMarker(1);
    EXPECT_EQ(GetHeld(), 0);
    g_hasButtons = false;
    EXPECT_EQ(GetHeldAt(-1), m_sound);
}

TEST_F(Lookahead, AfterAJumpTheScriptGoesOnWhenThePicturesOfItsFirstStepsAreThere)
{
    constexpr int kSecondOfFrames = 60;
    // One frame of the main script. Flag 1 tells whether it has got past its first line, and the
    // scripts set 1 and 2 in turn so that an old value cannot pass for a new one.
    const auto runFrame = [] {
        g_mainScript->RefillBudget();
        UpdateWait();
        return GetScriptFlag(1);
    };
    const std::string lines = "    SetScriptFlag(1, 1)\n    CreateObject(0, \"Small.png\")\n    Wait(100)\n";
    g_loadsBesideGame = true;
    Start(lines);
    GetHeld();
    EXPECT_EQ(runFrame(), 0);
    EXPECT_EQ(runFrame(), 0);
    // Finishes the picture that was still being loaded. Until then the script stood before its
    // first line, though that line needs no picture.
    g_surfaceManager->FlushLoader();
    EXPECT_EQ(runFrame(), 1);

    g_surfaceManager->Purge();
    Start("    SetScriptFlag(1, 2)\n    CreateObject(0, \"FaceSmile.png\")\n    Wait(100)\n");
    // The last script ended in Wait(100), which would otherwise hold up this one.
    g_nWaitWord = WaitWord::Run;
    int frames = 1;
    // Nothing drives the loader here, so the picture stays away and the script has to go on by
    // itself within 60 frames.
    while (runFrame() != 2 && frames <= kSecondOfFrames)
        ++frames;
    EXPECT_GT(frames, 1);
    EXPECT_LE(frames, kSecondOfFrames) << "a loader that gets no time must not hold the story up";

    g_loadsBesideGame = false;
    Start(lines);
    g_nWaitWord = WaitWord::Run;
    // When files do not load beside the game there is nothing to wait for, and the first frame
    // already runs the script.
    EXPECT_EQ(runFrame(), 1);
}

// For the sanitizers: the main script draws and plays what the look-ahead is loading, and jumps at any moment. Whoever
// plays waits for no lock.
TEST_F(Lookahead, JumpsStopsAndTheEndMayComeAtAnyMoment)
{
    std::string lines;
    // Twenty times five commands, far more than the 12 steps of the longest round, so a jump
    // always comes in the middle of the script.
    for (int i = 0; i < 20; ++i)
    {
        lines += "    CreateStandEx(0, " + std::to_string(i % 2) + ", 0, 0, 1)\n    ShowVisual(0)\n";
        lines += "    CreateObjectAnime(1, \"Doll.spm\", 0)\n    PlayVoice(-1, \"Line\")\n    DelStandNow(-1)\n";
    }
    Start(lines);
    for (int round = 0; round < 120; ++round)
    {
        // Odd rounds load beside the game and even ones do not. The steps vary from 0 to 12, and
        // as 2, 13, 3 and 4 do not run in step, the rounds meet in many combinations.
        g_loadsBesideGame = round % 2 == 1;
        for (int command = 0; command < round % 13; ++command)
        {
            g_mainScript->Execute();
            g_surfaceManager->StartLoader();
            g_waveManager->GetLoader().StartIfPending();
            See(0, 0);
            g_lookahead->Follow();
            g_lookahead->IsPlaceReady();
        }
        // Sweeps the pictures that nobody holds while the look-ahead may be loading some.
        g_surfaceManager->Purge();
        // A changed speed means that voices already loaded no longer fit as they are.
        g_settings.voiceSpeed = round % 3;
        if (round % 4 == 0)
        {
            // Every fourth round waits for the thread to stop, and then nothing may be held. The
            // other rounds jump while it is still at work.
            g_lookahead->StopAndWait();
            ASSERT_EQ(g_lookahead->GetScript().GetBytes(), 0);
        }
        GetGameManager().JumpToBank(1);
        // After the last round it has just begun again, so the fixture's destructor may meet it in
        // the middle of a load.
        g_lookahead->Resume();
    }
    g_loadsBesideGame = false;
}
