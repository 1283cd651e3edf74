/*
 * Shows messages and checks which face appears beside the text and how the stands on the stage
 * change with it. Say sends a message through the live path, which changes the face, the stands
 * and their records, while ApplyExpressionToStandMaps changes the records alone, as a replay does.
 * The last tests hold the two paths against each other, so a change to one of them needs the same
 * change in the other.
 */
#include "adv/scene/stand/Expression.h"

#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageRecord.h"
#include "adv/scene/message/SceneTextEvents.h"
#include "adv/scene/stand/StandFixture.h"
#include "ui/text/TextKind.h"

namespace
{

class Expression : public StandFixture
{
protected:
    static constexpr std::uint32_t kNormalFace = 0x102030;
    static constexpr std::uint32_t kSmilingFace = 0x405060;
    // The white of the stage behind, seen where no face is drawn.
    static constexpr std::uint32_t kNoFace = 0xFFFFFF;

    Expression()
    {
        g_textEvents = std::make_unique<CSceneTextEvents>();
        g_systemData.fontSizes[3] = g_systemData.fontSizes[8] = {20, 20, 0, 4};
        g_systemData.messageTextWidth = 200;
        g_systemData.messageText = {100, 0};
        g_systemData.messageWindow = {10, 10};
        g_systemData.face = {5, 5};
        // Put straight before the picture's name, without a separator: "Big" and "Normal.png" give
        // BigNormal.png.
        g_systemData.faceFolder = "Big";
        g_settings.windowSpeed = 16;
        AddPicture("BigNormal.png", 8, 8, [](int, int) { return 0xFF000000 | kNormalFace; });
        AddPicture("BigSmile.png", 8, 8, [](int, int) { return 0xFF000000 | kSmilingFace; });
        CreateMessageWindow(0);
    }

    // The handler is a global that outlives the test, so the plain one is put back for the tests
    // that follow.
    ~Expression() override { g_textEvents = std::make_unique<TextEvents>(); }

    static void Say(int row, const std::string& text = "a", std::uint32_t kind = TextKind::Message)
    {
        StoreMessage(3, row, "", text);
        ShowMessage(3, row, "", text, kind);
    }

    // When its fade is over.
    std::uint32_t SeeFace()
    {
        Run(5);
        // The window at 10 plus the face at 5 gives 15, the corner of the face picture.
        return See(15, 15);
    }

    // -99 stands for a key that the record lacks. It cannot be -1, which is itself a value that a
    // row may hold.
    static int GetRecorded(int position, const char* name) { return FindStandRecord(position)->GetInt(name, -99); }
};

} // namespace

TEST_F(Expression, AFaceFadesInAndOutAndKeepsAwayWhenTheScriptSaysSo)
{
    Say(Normal);
    Run(2);
    EXPECT_THAT(See(15, 15), testing::AllOf(testing::Ne(kNoFace), testing::Ne(kNormalFace)));
    EXPECT_EQ(SeeFace(), kNormalFace);
    const CObjectPointer first = g_currentFace;
    Say(Smile);
    // The old face lives on while it fades out, and is gone once the new one is fully there.
    EXPECT_TRUE(first);
    EXPECT_EQ(SeeFace(), kSmilingFace);
    EXPECT_FALSE(first);

    Call("HideFace");
    EXPECT_EQ(See(15, 15), kNoFace);
    const CObjectPointer second = g_currentFace;
    DeleteFace();
    EXPECT_FALSE(second);

    // No row, a row whose picture does not exist, and a row past the end of the table. The plus
    // makes an int of the enumerator, because a braced list in a range-for needs elements of one
    // type.
    for (const int row : {-1, +Broken, 99})
    {
        Say(row);
        EXPECT_FALSE(g_currentFace) << row;
    }
    g_systemData.face.x = -1;
    Say(Normal);
    EXPECT_FALSE(g_currentFace);
}

TEST_F(Expression, AStandHidesHerFaceAsGameAndPlayerWantIt)
{
    Put(Right, Normal);
    // Mode 0 leaves the choice to the player, -1 hides the face whatever the player wants, and 2
    // shows it. The last case shows a face in spite of -1, because that character has no stand
    // here; her row uses the same picture, Normal.png.
    const struct
    {
        int mode;
        int alwaysShow;
        int row;
        bool isSeen;
    } cases[] = {{0, 0, Normal, false},
                 {0, 1, Normal, true},
                 {-1, 1, Normal, false},
                 {2, 0, Normal, true},
                 {-1, 0, Other, true}};
    for (const auto& [mode, alwaysShow, row, isSeen] : cases)
    {
        g_systemData.faceMode = mode;
        g_settings.alwaysShowFace = alwaysShow;
        DeleteFace();
        Say(row);
        EXPECT_EQ(SeeFace(), isSeen ? kNormalFace : kNoFace) << mode << ' ' << alwaysShow << ' ' << row;
    }

    Say(Normal);
    Call("DelStandNow", {Right});
    // The hidden face still exists as an object. Show decides anew, and now no stand is in the
    // way.
    g_currentFace->Show();
    EXPECT_EQ(SeeFace(), kNormalFace);
}

TEST_F(Expression, StandsFollowAMessageButALoadedMessageFollowsItsStand)
{
    Put(Left, Normal);
    Put(Right, Other);
    Call("LipsynchStand", {Left, 2, 0});
    Say(Smile);
    EXPECT_EQ(FindStand(Left)->GetRow(), Smile);
    EXPECT_TRUE(FindStand(Left)->IsBusy());
    EXPECT_EQ(GetRecorded(Left, key::Number), Smile);
    // The new expression drops the mouth that LipsynchStand had fixed.
    EXPECT_EQ(GetRecorded(Left, key::MouthNumber), -99);
    EXPECT_EQ(FindStand(Right)->GetRow(), Other);

    DeleteFace();
    Say(Normal, "a", TextKind::Complete);
    // A message shown as Complete asks for Normal, but the stand still wears Smile, and the face
    // takes that.
    EXPECT_EQ(g_currentFace->m_nId, Smile);
    EXPECT_EQ(FindStand(Left)->GetRow(), Smile);

    Put(Left, Normal);
    EXPECT_EQ(g_currentFace->m_nId, Normal) << "the face follows a command";
}

TEST_F(Expression, CodesInTheTextChangeFaceStandsEyesAndMouth)
{
    Put(Left, Normal);
    Put(Right, Normal);
    // An unknown name changes nothing, and the capital H changes the face but not the stands.
    Say(Normal, "@hnowhere @Hsmile a");
    EXPECT_EQ(g_currentFace->m_nId, Smile);
    EXPECT_EQ(FindStand(Left)->GetRow(), Normal);

    Say(Normal, "@hsmile @je2@jm3 a");
    // Lets the change of expression finish, so that the picture shows the new body.
    Run(20);
    for (const int position : {Left, Right})
    {
        EXPECT_EQ(GetRecorded(position, key::Number), Smile);
        EXPECT_EQ(GetRecorded(position, key::EyeNumber), 2);
        EXPECT_EQ(GetRecorded(position, key::MouthNumber), 3);
    }
    EXPECT_EQ(See(80, 150), kBodies[1]);
    EXPECT_EQ((Point{GetEyes(), GetMouth()}), (Point{2, 3}));

    // Character 3 has only normal and smile; the first stern is in row 2, which belongs to
    // character 5.
    Say(Smile, "@hstern a");
    EXPECT_EQ(g_currentFace->m_nId, Other) << "a name that she lacks is looked for further on";
}

TEST_F(Expression, AReplayedMessageFreesEyesAndMouthAsALiveOneDoes)
{
    g_stateMap.m_mapInt[key::WindowType] = 0;
    Put(Left, Normal);
    Call("LipsynchStand", {Left, 2, 0});
    ApplyExpressionToStandMaps("a", Normal, false);
    EXPECT_EQ(GetRecorded(Left, key::MouthNumber), 2);
    ApplyExpressionToStandMaps("a", Smile, false);
    EXPECT_EQ(GetRecorded(Left, key::MouthNumber), -99);
}

TEST_F(Expression, AReplayedMessageLeavesTheStandsThatALiveOneLeaves)
{
    g_systemData.messageWidth = 200;
    const char* const texts[] = {"a", "@hnormal a", "@hstern a", "@hnowhere a", "@hstern @hnormal a"};
    // The case with a window comes first: the other one deletes the window, and nothing here makes
    // it again.
    for (const bool hasWindow : {true, false})
    {
        g_stateMap.m_mapInt[key::WindowType] = 0;
        if (!hasWindow)
        {
            g_stateMap.m_mapInt.erase(key::WindowType);
            DeleteMessageWindow();
        }
        for (const std::string text : texts)
        {
            std::vector<std::pair<int, int>> seen;
            // Both paths start from the same two stands, and seen holds the live result first,
            // then the replayed one.
            for (const bool isReplayed : {false, true})
            {
                DeleteFace();
                Put(Left, Normal);
                Put(Right, Other);
                if (isReplayed)
                    ApplyExpressionToStandMaps(text, Smile, false);
                else
                    Say(Smile, text);
                seen.emplace_back(GetRecorded(Left, key::Number), GetRecorded(Right, key::Number));
            }
            EXPECT_EQ(seen[0], seen[1]) << text << ' ' << hasWindow;
        }
    }
}
