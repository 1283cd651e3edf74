/*
 * Exercises speech balloons, balloon choices, notices and objectives through script commands, and
 * then looks at the objects and records that these leave. Balloons live in a shared manager, while
 * their lasting form is a set of records in g_stateMap. Several tests collect or replay records,
 * release the live balloons and rebuild them, and compare the two. The fixture resets the
 * settings, state map and screen zoom that positions and timing depend on, and places one figure
 * for balloons to point at.
 */
#include "command/BalloonCommands.h"

#include "GameFixture.h"
#include "TraceNotes.h"
#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/BalloonRecord.h"
#include "adv/balloon/NoticeManager.h"
#include "adv/balloon/ScriptSequenceManager.h"
#include "adv/balloon/SelectBalloon.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "adv/menu/choice/SelectMenuManager.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageRecord.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CallCommand.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "game/save/LastSave.h"
#include "game/save/SaveWriter.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/text/String.h"

namespace
{

// The comma expression adds both groups of commands once, while the globals are initialised, so
// the fixture does not add them for each test.
const bool g_isSignedUp = (AddBalloonCommands(), AddNoticeCommands(), true);

constexpr int kFigure = 7; // her head is a point at (600, 400)
// The frame reaches this far beyond the text area on all four sides, so the text begins at GetX()
// + kBorder and GetY() + kBorder.
constexpr int kBorder = 35;

class Balloons : public GameFixture
{
protected:
    Balloons()
    {
        g_settings = DefaultSettings();
        // Alpha rises by this much a frame, so a balloon is half open (128) after 8 frames and
        // fully open (256) after 16.
        g_settings.windowSpeed = 16;
        ResetStateMap();
        g_mainScript = std::make_unique<CScript>();
        g_nControllerState = ControllerState::Play;
        // The middle of the 1280 by 720 screen. It is the fixed point of the zoom, and a balloon
        // without a figure is placed from it.
        g_screenZoom.centerX.SetValue(640);
        g_screenZoom.centerY.SetValue(360);
        m_figure = GetCostumeManager().RegisterUnit(kFigure, m_model, -1);
        m_figure->isActive = true;
        m_figure->position = {600, 400};
    }
    // The costume manager outlives the fixture, so the model has to be taken out before the member
    // is destroyed.
    ~Balloons() override { GetCostumeManager().UnregisterUnit(m_model); }

    struct Options
    {
        Point side = {10, -50};
        int type = BalloonType::Speech;
        int isKept = 0;
        int staysOnScreen = 0;
    };

    // Gives whatever balloon is the latest afterwards, which is null when none exists, as with an
    // empty text or during a replay. Tests that expect a balloon dereference the result directly.
    static CBalloon* Say(int charId, const std::string& text, const Options& options)
    {
        Call("AddBalloon", {charId, "", text, options.side.x, options.side.y, options.type, 1, options.isKept, "", -1,
                            options.staysOnScreen});
        return Manager().GetLatestBalloon();
    }
    // An overload and not a default argument, because compilers commonly reject `= {}` for a
    // nested struct with member initialisers while the outer class is still incomplete.
    static CBalloon* Say(int charId, const std::string& text) { return Say(charId, text, {}); }

    static CBalloonManager& Manager() { return CBalloonManager::GetInstance(); }
    static CMapData& Records() { return g_stateMap.m_mapChild[key::Balloons]; }

    // The semicolon after each text tells a balloon with an empty text (";") from no balloon (""),
    // and "?" stands for one that has no text object.
    static std::string GetTexts(int charId)
    {
        std::string texts;
        for (const CBalloon* balloon : Manager().GetBalloonsOfChar(charId))
            texts += (balloon->GetText() ? balloon->GetText()->GetLayout().GetText() : "?") + ";";
        return texts;
    }

    // As a load does it.
    static void Rebuild()
    {
        Manager().ReleaseAll();
        CloseMessageScreen();
        RebuildMessageScreen();
        // Works from the records in g_stateMap, which the calls above it are not meant to replace;
        // a test must have collected or replayed them beforehand.
        RebuildBalloons();
    }

    SampleGame m_game;
    CDressUpUnit m_model;
    std::shared_ptr<CostumeUnit> m_figure;
};

} // namespace

TEST_F(Balloons, StandOverOrUnderTheHeadAndPointAtIt)
{
    // Bit 0x10000000 is set when the balloon's centre is left of the head, and 0x20000000 when the
    // balloon stands under it. An offset of 0 counts as right and as under, so {0, 0} gives
    // 0x20000000 alone.
    const std::pair<Point, std::uint32_t> cases[] = {
        {{10, -50}, 0}, {{-10, -50}, 0x10000000}, {{0, 0}, 0x20000000}, {{-1, 50}, 0x30000000}};
    for (const auto& [side, flags] : cases)
    {
        const CBalloon& balloon = *Say(kFigure, "おはよう", {.side = side});
        const int top = balloon.GetY() + kBorder;
        EXPECT_EQ(balloon.GetCenter().x, 600 + side.x);
        // Over the head, the offset places the bottom of the text area (400 - 50 = 350); under it,
        // the offset places the top.
        EXPECT_EQ(side.y < 0 ? top + balloon.m_nHeight : top, 400 + side.y);
        ASSERT_EQ(balloon.GetTails().size(), 1u);
        const BALLOONTAIL& tail = balloon.GetTails()[0];
        EXPECT_EQ(tail.flags, flags);
        // Tail positions count from the frame's own corner. The tail is level with the head and
        // sits 25 inside the edge that faces it.
        EXPECT_EQ(tail.position, (Point{600 - balloon.GetX(), side.y < 0 ? balloon.GetFrameSize().y - 25 : 25}));
    }
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    // Four balloons were spoken, but a new one replaces the one before it unless that was kept.
    EXPECT_EQ(GetTexts(kFigure), "おはよう;");
}

TEST_F(Balloons, ATailAimedAtAPointLeadsAwayFromTheBody)
{
    const CBalloon& balloon = *Say(-1, "だれ？");
    // Character -1 has no figure, so the offset of 10 is added to the screen's middle, 640, and
    // there is no tail until a target is given.
    EXPECT_EQ(balloon.GetCenter().x, 650);
    EXPECT_TRUE(balloon.GetTails().empty());
    Call("AddBalloonTargetPos", {-1, 1000, 700});
    Call("AddBalloonTargetPos", {-1, 0, 0});
    Call("AddBalloonTarget", {-1, kFigure});
    // Neither an unknown target nor, in the next call, an unknown speaker adds a tail, so five
    // calls leave three.
    Call("AddBalloonTarget", {-1, 99});
    Call("AddBalloonTargetPos", {99, 0, 0});
    ASSERT_EQ(balloon.GetTails().size(), 3u);
    EXPECT_EQ(balloon.GetTails()[0].flags, 0x10000000u);
    EXPECT_EQ(balloon.GetTails()[1].flags, 0x20000000u);
    EXPECT_EQ(balloon.GetTails()[2].flags, 0u);
}

TEST_F(Balloons, KeepTheirWholeTextOnTheScreenWhenAsked)
{
    std::string text;
    for (const int length : {3, 40, 300})
    {
        // The text carries over from one length to the next and only grows. The size counts bytes,
        // not characters.
        while (std::ssize(text) < 2 * length)
            text += "あ";
        for (const int x : {20, 1260})
        {
            m_figure->position.x = x;
            // The offset pushes the centre off the near edge, to 20 - 80 = -60 or 1260 + 80 =
            // 1340, so the balloon has to be moved back to fit.
            const CBalloon& balloon = *Say(kFigure, text, {.side = {x < 640 ? -80 : 80, -50}, .staysOnScreen = 1});
            EXPECT_GE(balloon.ToScreenX(balloon.GetX()), 0);
            EXPECT_LE(balloon.ToScreenX(balloon.GetX()) + balloon.GetFrameSize().x, 1280);
            EXPECT_LE(balloon.GetText()->m_nWidth, balloon.m_nWidth);
            EXPECT_EQ(balloon.GetText()->m_nHeight, balloon.m_nHeight);
            EXPECT_EQ(balloon.GetTails().at(0).flags, x < 640 ? 0 : 0x10000000u); // it has changed sides
        }
    }
}

TEST_F(Balloons, FollowTheirFigureAndTheZoomButKeepTheirSize)
{
    const CBalloon& balloon = *Say(kFigure, "まって");
    const Point before = balloon.GetMarkPosition();
    m_figure->position.x += 140;
    m_figure->height = 30;
    Flush();
    RunFrames(1);
    EXPECT_EQ(balloon.GetMarkPosition(), (Point{before.x + 140, before.y - 30}));
    g_screenZoom.x.SetValue(512);
    // A zoom of 512 is double size. The mark went from 600 to 740, 100 right of the middle, and
    // doubling that gives 840, which is 240 more than before.
    EXPECT_EQ(balloon.GetMarkPosition().x, before.x + 240);
}

TEST_F(Balloons, OpenAtTheWindowSpeedAndAtOnceWhileSkipping)
{
    CBalloon* balloon = Say(kFigure, "あ");
    Flush();
    RunFrames(8);
    EXPECT_EQ(balloon->m_nAlpha, 128);
    RunFrames(8);
    EXPECT_EQ(balloon->m_nAlpha, 256);
    // Has to be set before the balloon is made: the next one is fully open without a single frame
    // being run.
    g_nSkipLevel = SkipLevel::Forced;
    balloon = Say(kFigure, "い");
    EXPECT_EQ(balloon->m_nAlpha, 256);
    Manager().HideAll();
    EXPECT_EQ(balloon->m_nAlpha, 0);
}

TEST_F(Balloons, KeptOnesOutliveTheirMessageWithTheirText)
{
    const CBalloon& kept = *Say(1, "ひとつ", {.isKept = 1});
    ResetMessageState();
    // Each new balloon takes a priority 3 above the last, and a kept one still holds its place
    // after the message state is reset.
    EXPECT_EQ(Say(2, "ふたつ")->m_nPriority, kept.m_nPriority + 3);
    Call("AddBalloonMessage", {"みっつ", 0, 0});
    EXPECT_EQ(GetTexts(2), "ふたつ;みっつ;");
    ResetMessageState();
    RunFrames(30);
    EXPECT_EQ(GetTexts(1) + GetTexts(2), "ひとつ;");

    Call("CloseBalloons", {-1});
    EXPECT_FALSE(Manager().IsKeptChar(1));
    // With the kept balloon closed as well, the count is back at its starting value.
    EXPECT_EQ(Manager().GetNextPriority(), 180183);
    // An empty text makes no balloon, and the message must count as ended or the script would wait
    // for something that nobody can see.
    EXPECT_EQ(Say(1, ""), nullptr);
    EXPECT_TRUE(HasMessageEnded());
}

TEST_F(Balloons, ComeBackFromTheirRecords)
{
    Say(1, "ひとつ", {.isKept = 1});
    Say(9, "ふたつ", {.isKept = 1});
    const Point mark = Say(kFigure, "みっつ", {.type = BalloonType::Thought})->GetMarkPosition();
    CollectBalloons();
    // Kept balloons are numbered from 0 in their records, so this is the second one. The latest
    // balloon has a record of its own.
    EXPECT_EQ(Records().m_mapChild["フキダシ1"].GetString("メッセージ"), "ふたつ");
    EXPECT_EQ(Records().m_mapChild["最新のフキダシ"].m_mapChild["フキダシの角0"].GetInt("ページ番号"), 3);

    Rebuild();
    EXPECT_EQ(GetTexts(1) + GetTexts(9) + GetTexts(kFigure), "ひとつ;ふたつ;みっつ;");
    EXPECT_EQ(Manager().GetLatestBalloon()->GetMarkPosition(), mark);
    // Compares pointers: the current message must be the very text that the rebuilt balloon holds,
    // not an equal copy.
    EXPECT_EQ(g_messageText.Get(), Manager().GetLatestBalloon()->GetText());
    // Three balloons came back, each moving the next priority on by 3.
    EXPECT_EQ(Manager().GetNextPriority(), 180183 + 9);
    EXPECT_TRUE(Manager().IsKeptChar(9));
}

TEST_F(Balloons, AMessageInTheWindowStaysTheMessageBesideOtherBalloons)
{
    Say(1, "ひとつ", {.isKept = 1});
    // Character 1's kept balloon stays on, but it no longer counts as the current message, which
    // leaves that role to the window's text stored next.
    DeleteLatestBalloon();
    StoreMessage(0, -1, "", "まど");
    CollectBalloons();
    Rebuild();
    Call("AddNotice", {0, "", "お知らせ", -1, 0});
    Call("ShowPendingNotices");
    ASSERT_TRUE(g_messageText);
    EXPECT_EQ(g_messageText->GetLayout().GetText(), "まど");
    EXPECT_EQ(GetTexts(1), "ひとつ;");
}

TEST_F(Balloons, AReplayOnlyRecordsThem)
{
    g_bStateReplay = true;
    // Set to Run first, so that a replayed message which made the script wait would show.
    g_nWaitWord = WaitWord::Run;
    EXPECT_EQ(Say(kFigure, "ひとつ"), nullptr);
    Call("AddBalloonMessage", {"ふたつ@k", 5, 6});
    Call("AddBalloonMessage", {"みっつ", 0, 0});
    CollectBalloons();
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);

    g_bStateReplay = false;
    g_nWaitWord = WaitWord::Message;
    Rebuild();
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    EXPECT_EQ(GetTexts(kFigure), "ひとつ;ふたつ@k;みっつ;");
    EXPECT_EQ(g_messageText->GetLayout().GetText(), "みっつ");
    // The two added messages continue the same speech, and the tail is found on the last of the
    // three balloons and no longer on the first.
    EXPECT_TRUE(Manager().GetBalloonsOfChar(kFigure)[0]->GetTails().empty());
    EXPECT_EQ(Manager().GetLatestBalloon()->GetTails().size(), 1u);
}

TEST_F(Balloons, ReplayedOnesStandWhereTheOthersStand)
{
    const auto tell = [] {
        Say(kFigure, "ひとつ", {.side = {-30, -50}, .isKept = 1});
        Say(3, "ふたつ");
        Say(kFigure + 1, "みっつ", {.side = {40, 20}, .staysOnScreen = 1});
    };
    const auto look = [] {
        std::vector<std::tuple<int, int, int, std::size_t, std::string>> seen;
        for (const int charId : {3, kFigure, kFigure + 1})
            for (const CBalloon* balloon : Manager().GetBalloonsOfChar(charId))
                seen.emplace_back(balloon->GetX(), balloon->GetY(), balloon->m_nPriority, balloon->GetTails().size(),
                                  GetTexts(charId));
        return seen;
    };
    tell();
    RunFrames(60);
    const auto read = look();
    // The second balloon was not kept and is gone once the third is spoken, which leaves the first
    // and the third.
    EXPECT_EQ(read.size(), 2u);

    Manager().ReleaseAll();
    Records().Clear();
    // The replay must not depend on where the figure stands at that moment; the position is worked
    // out in Rebuild, after the figure is active again.
    m_figure->isActive = false; // nobody is there yet
    g_bStateReplay = true;
    tell();
    g_bStateReplay = false;
    m_figure->isActive = true;
    Rebuild();
    EXPECT_EQ(look(), read);
}

TEST_F(Balloons, ADamagedRecordGivesABalloonThatCanBeDrawnOrNone)
{
    Say(kFigure, "ひとつ");
    CollectBalloons();
    CMapData& record = Records().m_mapChild[balloonKey::Latest];
    record.m_mapInt[balloonKey::Type] = 77;
    record.m_mapInt[balloonKey::Width] = 2'000'000'000;
    record.m_mapInt[balloonKey::Height] = -9;
    // This record holds a character and nothing else, so no balloon may come of it.
    Records().m_mapChild["フキダシ0"].m_mapInt[balloonKey::CharId] = 3;
    Rebuild();
    EXPECT_EQ(GetTexts(3), "");
    CBalloon& balloon = *Manager().GetLatestBalloon();
    // The width is cut to 4096 and the negative height is raised to 0, with the border then added
    // on both sides.
    EXPECT_EQ(balloon.GetFrameSize(), (Point{4096 + 2 * kBorder, 2 * kBorder}));

    CMemorySurface screen;
    screen.Create(1280, 720, SurfaceType::Plain);
    Flush();
    RunFrames(16);
    balloon.Draw(screen, 0, 0);
    // The point just inside the border must be white; the mask drops the top byte of the pixel.
    EXPECT_EQ(screen.GetPixel(balloon.GetX() + kBorder, balloon.GetY() + kBorder) & 0xFFFFFF, 0xFFFFFFu);
}

TEST_F(Balloons, TwoAnswersStandSideBySideAndTheFocusedOneGrows)
{
    g_stateMap.m_mapChild[key::Choices].m_mapString = {{"2", "はい"}, {"5", "いいえ"}};
    Call("SelectWithBalloon", {5, 0, 0, 0});
    Flush();
    RunFrames(60);
    const auto getBalloon = [](int row) -> CSelectBalloon& {
        // The cast is unchecked and relies on the first child of each row being its balloon,
        // whereas at() throws if a row or child is missing.
        return static_cast<CSelectBalloon&>(*g_choiceMenu->GetChildren().at(row)->GetChildren().at(0));
    };
    EXPECT_EQ(getBalloon(0).GetX() + getBalloon(0).m_nWidth, 640 - 90);
    EXPECT_EQ(getBalloon(1).GetX(), 650);
    EXPECT_TRUE(g_choiceMenu->MoveFocus(ChoiceMove::Left));
    RunFrames(6);
    // The focused balloon has grown by an eighth, from 256 to 288, while the other keeps its size
    // and is drawn at half alpha.
    EXPECT_EQ(getBalloon(0).GetScale(), 288);
    EXPECT_EQ(getBalloon(1).GetScale(), 256);
    EXPECT_EQ(getBalloon(1).m_nAlpha, 128);

    // The menu that it replaces leaves the key alone.
    Call("SelectWithBalloon", {5, 0, 0, 100});
    EXPECT_EQ(g_stateMap.GetInt(key::ChoiceTimeLimit), 60);
    EXPECT_EQ(g_stateMap.GetInt(key::IsBalloonChoice), 1);
    g_nWaitWord = WaitWord::Run;
    g_choiceMenu->Release();
    EXPECT_EQ(g_stateMap.GetInt(key::IsBalloonChoice), 0);
}

TEST_F(Balloons, AnswersThatNobodyCanTakeEndWithAPress)
{
    g_stateMap.m_mapChild[key::Choices].m_mapString = {{"0", "はい"}, {"1", "いいえ"}};
    g_stateMap.m_mapChild[key::ChoicesDisabled].m_mapInt = {{"0", 1}, {"1", 1}};
    g_settings.lastSavedSlot = -1;
    RememberSavedParty();
    Call("SelectWithBalloon", {0, 0, 1, 0});
    g_saveWriter.Finish();
    // Asked after the save writer has finished, so a save begun by the choice would have changed
    // the slot by now.
    EXPECT_EQ(g_settings.lastSavedSlot, -1);
    Flush();
    RunFrames(60);
    // The menu does not close by itself when both answers are disabled; it stays until the press
    // below, which is held for one frame.
    ASSERT_TRUE(g_choiceMenu);
    g_inputState.trigger[0] = InputBit::Decide;
    RunFrames(1);
    g_inputState.Release();
    RunFrames(60);
    EXPECT_FALSE(g_choiceMenu);
    EXPECT_EQ(g_mainScript->m_nRegisterA, ChoiceResult::Cancelled);
}

TEST_F(Balloons, OneTimeNoticesGoWhenTheyAreDueAtTheClosing)
{
    Call("AddNotice", {3, "h", "once", -1, 1});
    Call("AddNotice", {2, "h", "", -1, 1});
    Call("AddNotice", {1, "h", "t", 40, 1});
    SetScriptFlag(40, 1);
    Call("ShowPendingNotices");
    // Notice 1 was due when shown but is not at the closing, so it stays. Notices 3 and 2 have no
    // flag (-1) and go, the one with an empty text included.
    SetScriptFlag(40, 0);
    Call("CloseNotices");

    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    CNoticeManager::GetInstance().Save(file);
    // In order: the count 1, the notice number 1, the two texts each ended by a zero, the flag 40,
    // and one byte for one-time. Numbers take four bytes, lowest first, which makes 17 bytes.
    EXPECT_THAT(bytes, testing::ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, 'h', 0, 't', 0, 40, 0, 0, 0, 1));

    // A size of 16 lacks the last byte, and 6 breaks off inside the notice number. Both must be
    // refused.
    for (const std::size_t size : {bytes.size(), bytes.size() - 1, std::size_t{6}})
    {
        CFile stored;
        stored.OpenMemory({bytes.data(), size});
        EXPECT_EQ(CNoticeManager::GetInstance().Load(stored), size == bytes.size());
    }
}

TEST_F(Balloons, NoticesThatWereShownComeBackAndCloseAsUsual)
{
    Call("AddNotice", {0, "", "once", -1, 1});
    Call("ShowPendingNotices");
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    CNoticeManager::GetInstance().Save(file);
    const CMapData scene = g_stateMap;

    const auto load = [&] {
        Call("CloseNotices"); // as the end of a scene does
        g_stateMap = scene;
        CFile stored;
        stored.OpenMemory(bytes);
        EXPECT_TRUE(CNoticeManager::GetInstance().Load(stored));
        CNoticeManager::GetInstance().Rebuild();
    };
    load();
    // Loading a second time over restored notices must not leave a duplicate, which would still be
    // in the saved count below.
    load();
    Call("CloseNotices");
    std::vector<std::uint8_t> left;
    CFile leftFile(left);
    CNoticeManager::GetInstance().Save(leftFile);
    EXPECT_THAT(left, testing::ElementsAre(0, 0, 0, 0));
}

TEST_F(Balloons, ThreeObjectivesAreKeptAndTheLowestIsTheCurrentOne)
{
    CBattleCommon::g_battleStatus.Initialize(false);
    EXPECT_EQ(Call("GetCurrentObjective"), -1);
    const TraceNotes notes;
    for (const int number : {2, 999, 2, 0})
        Call("AddObjective", {number, 1});
    EXPECT_THAT(notes.Take(), testing::ElementsAre("Tables/Sequence.tsv has no row 999"));
    // 0 is kept too, yet 2 is the current one: the lowest place counts, not the lowest number. The
    // repeated 2 takes no second place.
    EXPECT_EQ(Call("GetCurrentObjective"), 2);
    Call("RemoveObjective", {2});
    Call("RemoveObjective", {8});
    // Removing 2 leaves its place empty and does not move the next objective up. Removing 8, which
    // was never added, changes nothing.
    EXPECT_THAT(CScriptSequenceManager::GetInstance().GetActiveTexts(),
                testing::ElementsAre("", "かもめ亭で、したくをととのえる"));
}
