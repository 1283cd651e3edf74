/*
 * Creates, moves, copies and deletes numbered objects through script commands, then compares three
 * views of them: pixels on the screen, the live object of the current plane, and the record in the
 * state maps. Commands write the record at once, while the live object catches up frame by frame,
 * so many tests run a number of frames between a command and its check. A replay keeps only the
 * records, and a rebuilt scene makes the live objects from them again.
 */
#include "adv/command/CommandFixture.h"
#include "adv/scene/ScreenCopy.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "game/GameManager.h"
#include "state/BattleScene.h"

namespace
{

class ObjectCommands : public CommandFixture
{
protected:
    static constexpr std::uint32_t kRed = 0xFF0000;
    static constexpr std::uint32_t kBlue = 0x0000FF;

    ~ObjectCommands() override { DropScreenCopy(); }

    // It moves from the next frame on.
    static void AddField(int number, int left, int top, int right, int bottom, std::uint32_t color = kRed,
                         int attributes = 0)
    {
        // The colour is shifted but not masked: for kRed the three values are 0xFF, 0xFF00 and
        // 0xFF0000. The tests see pure red, so only the low byte of each counts.
        Call("CreateObjectRect",
             {number, left, top, right, bottom, int(color >> 16), int(color >> 8), int(color), attributes, 0, 0, 0, 0});
        Run(1);
    }

    static CScriptObject* GetLive(int number) { return GetCurrentPlaneObjects().objects[number].Get(); }

    // Drops the live objects and their planes but leaves the records, which a rebuild needs.
    static void ForgetLiveObjects()
    {
        DeleteScriptObjects(true);
        g_planeObjects.clear();
    }

    // The end is tested before a frame is run, so a wait that is over from the start gives 0. The
    // wait word itself is still required.
    static int CountFramesOfWait()
    {
        EXPECT_EQ(TakeWait(), WaitWord::ScriptObject);
        int frames = 0;
        for (; !HasObjectWaitEnded(); ++frames)
            Run(1);
        return frames;
    }
};

} // namespace

TEST_F(ObjectCommands, NumbersAndAttributesSayWhatLiesInFront)
{
    struct Row
    {
        int attributes;
        int priority;
    };
    // The object number is added to the base of its layer: 50138 + 7 = 50145 without attributes.
    // Where two bits meet, one decides: 0x1040 lands where 0x40 does, and 0x3 where 0x2 does.
    for (const Row& row : {Row{0, 50138}, Row{0x1, 160138}, Row{0x2, 180218}, Row{0x40, 170138}, Row{0x80, 190218},
                           Row{0x1000, 134438}, Row{0x4000, 114}, Row{0x1040, 170138}, Row{0x3, 180218}})
    {
        AddField(7, 0, 0, 4, 4, kRed, row.attributes);
        EXPECT_EQ(GetLive(7)->m_nPriority, row.priority + 7) << row.attributes;
        // The next row uses number 7 again, and a number that is still taken would keep the old
        // object.
        Call("DelObject", {7});
        EXPECT_FALSE(GetLive(7));
    }
}

TEST_F(ObjectCommands, ATakenNumberKeepsItsObject)
{
    AddField(1, 0, 0, 10, 10);
    AddField(1, 50, 50, 60, 60, kBlue);
    EXPECT_EQ(See(5, 5), kRed);
    EXPECT_EQ(See(55, 55), 0u);
    EXPECT_EQ(Call("GetObjectX", {1}), 0);

    // Each plane has its own.
    Call("SelectPlane", {1});
    EXPECT_FALSE(Call("IsObject", {1}));
    AddField(1, 50, 50, 60, 60, kBlue);
    EXPECT_EQ(See(5, 5), kRed);
    EXPECT_EQ(See(55, 55), kBlue);
    // -1 stands for all objects of the selected plane, so the red one on plane 0 stays.
    Call("DelObject", {-1});
    EXPECT_EQ(See(5, 5), kRed);
    EXPECT_EQ(See(55, 55), 0u);
}

TEST_F(ObjectCommands, FindFreeNumbersInBothDirections)
{
    AddField(5, 0, 0, 1, 1);
    AddField(6, 0, 0, 1, 1);
    // Both ends belong to the range and the order of the ends gives the direction. From 5 up, 5
    // and 6 are taken, so 7 is free; from 6 down to 3, the first free one is 4.
    EXPECT_EQ(Call("FindFreeObject", {5, 9}), 7);
    EXPECT_EQ(Call("FindFreeObject", {6, 3}), 4);
    EXPECT_EQ(Call("FindFreeObject", {5, 6}), -1);
    EXPECT_EQ(Call("FindFreeObject", {5, 5}), -1);
    EXPECT_EQ(Call("FindFreeObject", {8, 8}), 8);
}

TEST_F(ObjectCommands, MoveNowInTurnOrWithTheScriptWaiting)
{
    AddField(1, 0, 0, 10, 10);
    Call("MoveObject", {9, 100, 50, 50, 0, 1}); // no such object, no wait
    EXPECT_EQ(TakeWait(), WaitWord::Run);

    Call("MoveObject", {1, 100, 60, 0, 1, 0}); // idle: begins at once
    // A duration of 100 takes 60 frames. This move is queued behind the first, so after 30 frames
    // the object is halfway through the first, at x 30, and 30 + 60 = 90 frames are left to wait
    // for.
    Call("MoveObject", {1, 100, 60, 60, 1, 1});
    // GetObjectY answers with the target as soon as the move is ordered; the screen position
    // follows later.
    EXPECT_EQ(Call("GetObjectY", {1}), 60);
    EXPECT_EQ(Call("GetObjectScreenY", {1}), 0);
    Run(30);
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 30);
    EXPECT_NEAR(CountFramesOfWait(), 90, 1); // for all that moves it
    EXPECT_EQ(Call("GetObjectScreenY", {1}), 60);

    Call("MoveObject", {1, 100, 0, 0, 1, 0});
    Call("MoveObject", {1, 100, 100, 100, 1, 0});
    Call("RotateObject", {1, 50, 90, 0, 0}); // settles what is queued
    Call("WaitObject", {-1});
    // The two moves one after the other would take 120 frames. Only 60 are left because the
    // rotation, which is not queued, cut the queue short; the last target of 100 is reached all
    // the same.
    EXPECT_NEAR(CountFramesOfWait(), 60, 1);
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 100);

    // Unlike a move of a missing object, this does set the wait word, but the wait ends without a
    // frame.
    Call("WaitObject", {9});
    EXPECT_EQ(CountFramesOfWait(), 0);
}

TEST_F(ObjectCommands, LetGoAfterWhatIsQueued)
{
    AddField(1, 0, 0, 10, 10);
    Run(1);
    Call("MoveObject", {1, 50, 100, 0, 0, 0});
    Call("DelObject", {1, 1});
    // The number is given up at once, though the picture stays until its move is over.
    EXPECT_FALSE(Call("IsObject", {1}));
    AddField(1, 0, 50, 10, 60, kBlue); // the number is free
    EXPECT_EQ(See(5, 55), kBlue);
    // The move of 50 takes 30 frames. AddField has run one and these are 26 more, so the left edge
    // is near 90 and the picture still covers x 98. Ten frames later it has arrived and is gone.
    Run(26);
    EXPECT_EQ(See(98, 5), kRed);
    Run(10);
    EXPECT_EQ(See(100, 5), 0u);
    EXPECT_EQ(See(5, 55), kBlue);

    Call("MoveObject", {1, 50, 100, 50, 0, 0});
    Call("DelObject", {-1, 1});
    EXPECT_NE(See(8, 55), 0u);
    DeleteScriptObjects(true); // the scene ends
    EXPECT_EQ(See(8, 55), 0u);
    EXPECT_EQ(g_nScriptObjects, 0);
}

TEST_F(ObjectCommands, CopiesKeepWhatTheyShow)
{
    AddField(1, 10, 10, 30, 30);
    Call("CreateObjectCaptureObject", {2, 1, 5, 5, 25, 15, 100, 100}); // its last five columns lie beside the picture
    Call("CreateObjectCaptureScreen", {3, 0, 0, 20, 20, 200, 100});
    // The source changes between two captures of one frame. Both must show it where it was, or the
    // picture would depend on the order of commands within the frame.
    Call("SetObjectOrigin", {1, 0, 100});
    Call("CreateObjectCaptureScreen", {4, 0, 0, 20, 20, 250, 100}); // still the same frame
    // The right edge lies left of the left one, so no object comes of it. A missing source, as in
    // the next line, does leave an object.
    Call("CreateObjectCaptureObject", {5, 1, 20, 20, 10, 30, 150, 100});
    Call("CreateObjectCaptureObject", {6, 99, 0, 0, 10, 10, 0, 0});
    Call("DelObject", {1});
    // The picture is 20 wide and the copy begins at its column 5, so 15 columns are filled, from
    // 100 to 114. The width stays the 20 that were asked for.
    EXPECT_EQ(See(114, 105), kRed);
    EXPECT_EQ(See(116, 105), 0u);
    EXPECT_EQ(Call("GetObjectWidth", {2}), 20);
    for (const int left : {200, 250})
    {
        EXPECT_EQ(See(left + 15, 115), kRed);
        EXPECT_EQ(See(left + 5, 105), 0u);
    }
    EXPECT_FALSE(GetLive(5));
    EXPECT_TRUE(GetLive(6));
}

TEST_F(ObjectCommands, ButtonsAndHits)
{
    AddPicture("Ring.png", 20, 20, [](int x, int y) { return x > 5 && x < 15 && y > 5 && y < 15 ? 0 : 0xFFFF0000; });
    Call("CreateObject", {1, "Ring.png", 40, 40});
    // The point is 10, 10 within the picture, in the transparent hole from 6 to 14. The last
    // argument chooses between the whole rectangle and the drawn pixels.
    EXPECT_EQ(Call("HitTestObject", {1, 50, 50, 0}), 1);
    EXPECT_EQ(Call("HitTestObject", {1, 50, 50, 1}), 0);
    EXPECT_EQ(Call("HitTestObject", {1, 42, 50, 1}), 1);
    EXPECT_EQ(Call("HitTestObject", {1, 61, 50, 0}), 0);
    EXPECT_EQ(Call("HitTestObject", {2, 42, 50, 0}), 0);
    EXPECT_FALSE(GetLive(1)->m_bHitsDrawnPixels);
    Call("SetObjectButton", {1, "ring", 1, 1, 1});
    EXPECT_TRUE(GetLive(1)->m_bButton && GetLive(1)->m_bEnabled && GetLive(1)->m_bHitsDrawnPixels);
    EXPECT_EQ(GetObjectMap(0, 1).GetString(key::ButtonName), "ring");
}

TEST_F(ObjectCommands, ComeBackFromTheirRecords)
{
    LoadRows(g_gameTables.visuals, "255\t255\t255\t0\t0\t100\t100\t100\tRing.png\tDot.png\t3\t6\t0\t0\n");
    AddPicture("Ring.png", 20, 20, [](int x, int) { return x > 5 && x < 15 ? 0xFF00FF00 : 0xFFFF0000; });
    AddPicture("Dot.png", 4, 4, [](int, int) { return 0xFF0000FF; });
    Call("CreateObject", {1, "Ring.png", 40, 40, 0x8, FilterKind::Dark, 50});
    Call("CreateObjectVisual", {2, 0, 100, 40, 0, FilterKind::MirrorX});
    AddField(3, 150, 40, 170, 70, kBlue);
    Call("CreateObjectCaptureScreen", {4, 30, 30, 60, 60, 200, 140});
    Call("CreateObject", {5, "Missing.png", 40, 40});
    Call("ZoomObject", {1, 0, 200, 150});
    Call("SetObjectCenter", {1, 0, 0});
    Call("SetObjectReverse", {1, 0, 1});
    Call("FadeObject", {2, 0, 3, 70});
    Call("RotateObject", {3, 0, 30});
    Call("SetObjectRotateCenter", {3, 0, 0});
    Call("SetObjectTile", {4, 1, 0});
    Call("SetObjectAnime", {2, 5, 0}); // shows no sprite
    Call("ScrollPlane", {0, 10, 0});
    Call("SelectPlane", {2});
    AddField(1, 10, 120, 20, 130);
    Call("SelectPlane", {0});
    EXPECT_EQ(See(116, 47), 0u); // 14 + 100 - 10 is where the mirrored dot begins, at 70 percent
    EXPECT_EQ(See(105, 47) & 0xFF, 178u);

    std::vector<std::uint32_t> before;
    std::vector<std::uint32_t> after;
    // Taken before anything is torn down; the rebuilt picture has to equal it pixel for pixel.
    m_screen.CopyFromPixels(before);
    g_sceneRebuildSteps = {{"", [] {
                                for (const int plane : {0, 2})
                                {
                                    // MakeScriptObject is given only a number, so the plane is
                                    // chosen through the state map first.
                                    g_stateMap.m_mapInt[key::CurrentPlane] = plane;
                                    for (int number = 1; number <= 5; ++number)
                                        if (HasObject(plane, number))
                                            MakeScriptObject(number);
                                }
                            }}};
    ForgetLiveObjects();
    // The object has left the screen, so the later match cannot come from an old picture.
    EXPECT_EQ(See(105, 47), 0u);
    GetGameManager().RebuildScene();
    g_sceneRebuildSteps.clear();
    // Called for drawing the rebuilt scene; the colour it returns is of no interest.
    See(0, 0);
    m_screen.CopyFromPixels(after);
    EXPECT_EQ(after, before);
}

TEST_F(ObjectCommands, ReplayRecordsAndAnswers)
{
    g_bStateReplay = true;
    AddField(1, 30, 20, 50, 60);
    Call("MoveObject", {1, 100, 70, 80, 0, 1});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    // No frame of movement is played: the target is reached at once and the script does not wait.
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 70);
    EXPECT_EQ(Call("GetObjectHeight", {1}), 40);
    Call("CreateObjectCaptureObject", {2, 1, 0, 0, 5, 5, 0, 0});
    // Even a replay keeps the copied picture: 5 by 5 pixels of 4 bytes are 100.
    EXPECT_EQ(GetObjectMap(0, 2).FindBinary(key::ImageData)->size(), 100u);
    EXPECT_FALSE(GetLive(1) || GetLive(2));
    Call("DelObject", {1});
    EXPECT_EQ(Call("GetObjectHeight", {1}), 0);
}

TEST_F(ObjectCommands, StopAllOfAPlane)
{
    AddField(1, 0, 0, 10, 10);
    Call("MoveSpeedObject", {1, 0, 100, 0});
    Run(5);
    // A speed of 100 is one pixel a frame. The five frames under the stop add nothing, and the
    // movement then goes on from 5 to 10.
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 5);
    Call("SetObjectsStop", {1});
    Run(5);
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 5);
    EXPECT_EQ(GetObjectMap(0, 1).GetInt(key::Stopped), 1);
    Call("SetObjectsStop", {0});
    Run(5);
    EXPECT_EQ(Call("GetObjectScreenX", {1}), 10);
}
