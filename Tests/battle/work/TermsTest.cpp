/*
 * Asks short texts of conditions, actions, directions and numbers about two objects, a subject and
 * its parent, and compares the answers. Read turns a text into a CTerm, and the group in which
 * reading starts decides what kind of term it is. Check, Apply, GetDirection and GetParameter then
 * work it out for the subject. The tests mostly set the fields of the two objects directly and run
 * frames only where a change of move has to be noticed. The subject has no target, so a term about
 * Target shows what a missing object does.
 */
#include "GameFixture.h"
#include "base/Random.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/term/TermCheck.h"
#include "battle/term/TermReadings.h"
#include "battle/work/MovePlayer.h"
#include "engine/collision/Shapes.h"
#include "engine/graphics/DrawMode.h"
#include "state/BattleScene.h"
#include "waza/term/TermChange.h"

#include <set>

namespace
{

using enum TermAnswer;

// The subject stands at the origin and faces right; its parent stands 100 pixels to the right, and faces it.
class Terms : public GameFixture, public MovePlayer
{
protected:
    CTerm Read(const char* text, int startGroup = kTermRoot) const
    {
        return sampledata::ReadTerm({"test", {}}, text, startGroup, m_names);
    }

    TermAnswer Ask(const char* text) { return Check(Read(text), m_subject); }
    // Reads with the direction group and rounds the result to degrees, in which 0 is down, 90
    // left, 180 up and 270 right.
    int Direction(const char* text) { return ToDegrees(GetDirection(Read(text, kTermDirection), m_subject)); }

    static void GiveBody(CBattleObject& object, int halfWidth, int height)
    {
        // Starts from an empty set, so that a second call replaces the body instead of adding to
        // it. The rectangle begins at the feet, and OnShapesChanged comes last, when shapes and
        // height are both in place.
        object.m_contact.bodyShapes = {};
        object.m_contact.bodyShapes.Add(std::make_unique<collision::CRect>(-halfWidth, 0, halfWidth, height));
        object.m_contact.bodyHeight = height;
        object.OnShapesChanged();
    }

    // Has to be declared before m_subject: members are initialized in this order, and the subject
    // takes this object as its parent.
    CBattleObject& m_parent = Play("0 Variable 0", {.position = {100, 0, 0}, .direction = kFaceLeft});
    CBattleObject& m_subject = Play("0 Variable 7", {.parent = &m_parent, .direction = kFaceRight, .hp = 3});
};

TEST_F(Terms, CompareWhatTheStepBeforeHasLoaded)
{
    // One of three hit points left is 33 percent, rounded down.
    m_subject.m_combat.hp = 1;
    // A missing object gives its own answer, and a leading "!" does not turn that into Yes. Asking
    // whether something is missing is the exception, as it needs no object. Variable has no
    // greatest value, so no percentage of it is within any range.
    const std::pair<const char*, TermAnswer> cases[] = {
        {"Always", Yes},
        {"!Always", No},
        {"Hp.Is(1)", Yes},
        {"Hp.IsNot(1)", No},
        {"Hp.AtMost(1)", Yes},
        {"Hp.AtLeast(2)", No},
        {"Hp.Below(1)", No},
        {"Hp.Above(0)", Yes},
        {"Hp.Within(1,1)", Yes},
        {"Hp.Outside(0,1)", No},
        {"Hp.PercentIs(33)", Yes},
        {"Variable.Is(7)", Yes},
        {"Variable.PercentWithin(1,1000)", No},
        {"Variable.Is(0):Parent", Yes},
        {"Hp.Above(0):Target", NoObject1},
        {"!Hp.Above(0):Target", NoObject1},
        {"!FaceToFace:Self:Target", NoObject2},
        {"Missing:Target", Yes},
        {"Missing:Parent", No},
        {"CountOfOwner.Is(5):Target", No},
        {"OverOwnerLimit:Target", Yes},
        {"OldestOfOwner:Self", NoObject1},
        {"Standing:Self", No},
        {"IsSelf:Parent", No},
    };
    for (const auto& [text, answer] : cases)
        EXPECT_EQ(Ask(text), answer) << text;
}

TEST_F(Terms, APathThatLeavesTheTableIsNotTrue)
{
    // Set before the table grows, so that the copies of group 0 filling it up carry the jump too.
    // Group 40 then leads back to itself, and checking must still come to an end.
    g_termManager->groups[0].items[0].jump = 40;
    g_termManager->groups.resize(41, g_termManager->groups[0]);
    for (const CTerm& term :
         {CTerm(0, {0, 0}), CTerm(0, {1}), CTerm(0, {1, 99}), CTerm(99, {0}), CTerm(5, {-7}), CTerm()})
        EXPECT_EQ(Check(term, m_subject), No);
}

TEST_F(Terms, TheRestrictedPassOnlyAsksAboutContact)
{
    g_termRestrictGroup = kTermContact;
    EXPECT_EQ(Ask("Grounded:Self"), Yes);
    EXPECT_EQ(Ask("Always"), Yes);
    EXPECT_EQ(Ask("Hp.Above(0):Self"), Restricted);
    // The subject has 3 hit points, so this would normally be Yes. Negating a question that may
    // not be asked does not make it true either.
    EXPECT_EQ(Ask("!Hp.Above(9):Self"), No);
    // The restriction is global and would also apply to whatever is checked next.
    g_termRestrictGroup = -1;
}

TEST_F(Terms, AChanceIsDrawnOnceAFrameAndNotWhenAllIsDecided)
{
    // Chances count in ten-thousandths, so 10000 is certain.
    EXPECT_EQ(Ask("Chance(10000)"), Yes);
    EXPECT_EQ(Ask("Chance(0)"), No);

    SeedRand(3);
    // Remembers the number that comes first after this seed and seeds again. If the checks below
    // drew even one number, the last line would get a different one.
    const int next = Rand();
    SeedRand(3);
    using Mode = CTermChange::Mode;
    // Always settles the Or before the chance is reached; the missing target does the same for the
    // And in the next line.
    EXPECT_TRUE(Check(CTermChange{{Read("Always"), Read("Chance(1)")}, CTerm(), Mode::Or}, m_subject));
    EXPECT_FALSE(Check(CTermChange{{Read("Hp.Above(0):Target"), Read("Chance(1)")}, CTerm(), Mode::And}, m_subject));
    // With no conditions at all, And holds and Or does not; a mode that is neither does not hold.
    EXPECT_TRUE(Check(CTermChange{{}, CTerm(), Mode::And}, m_subject));
    EXPECT_FALSE(Check(CTermChange{{}, CTerm(), Mode::Or}, m_subject));
    EXPECT_FALSE(Check(CTermChange{{Read("Always")}, CTerm(), Mode{2}}, m_subject));
    // The frame still has a tick to go, so the chance is not drawn again and even a certain one
    // says No. In slow motion it would otherwise get several tries in a frame.
    m_subject.m_move.ticksLeft = 1;
    EXPECT_EQ(Ask("Chance(10000)"), No);
    EXPECT_EQ(Rand(), next);
}

TEST_F(Terms, ActionsBecomeCommands)
{
    using Kind = PendingCommand::Kind;
    const std::pair<const char*, PendingCommand> cases[] = {
        {"Next", {Kind::GoToEntry, {1}}},
        {"To(4)", {Kind::GoToEntry, {4}}},
        {"End", {Kind::GoToEntry, {-1}}},
        {"Move(5,7)", {Kind::StartMove, {5, 7}}},
        {"OwnMove(5,7)", {Kind::StartUnitMove, {5, 7}}},
        {"Become(3)", {Kind::ChangeMekaGroup, {3}}},
        {"Remove", {Kind::Remove}},
    };
    for (const auto& [text, command] : cases)
    {
        // Only stores the command, and nothing carries it out here. Next is worked out from the
        // running entry, so from entry 0 it becomes 1, while End is entry -1.
        Apply({{}, Read(text, kTermAction)}, m_subject);
        EXPECT_EQ(m_subject.m_move.command.kind, command.kind) << text;
        EXPECT_EQ(m_subject.m_move.command.arguments, command.arguments) << text;
    }
}

TEST_F(Terms, KnowWhoFacesWhom)
{
    // Joins the names of all relations that hold. Comparing with a single name therefore also
    // shows that the other three do not.
    const auto holding = [this] {
        std::string names;
        for (const std::string name : {"FaceToFace", "BackToBack", "Behind", "InFront"})
            names += Ask((name + ":Self:Parent").c_str()) == Yes ? name : "";
        return names;
    };
    EXPECT_EQ(holding(), "FaceToFace");
    m_parent.SetDirection(kFaceRight);
    EXPECT_EQ(holding(), "Behind");
    m_parent.SetPosition(-5, 0, 0);
    EXPECT_EQ(holding(), "InFront");
    m_parent.SetDirection(kFaceLeft);
    EXPECT_EQ(holding(), "BackToBack");
    // At the same x neither is in front of the other, so no relation holds, whichever way they
    // face.
    m_parent.SetPosition(0, 0, 0);
    EXPECT_EQ(holding(), "");
}

TEST_F(Terms, MeasureTheGapBetweenBodies)
{
    GiveBody(m_subject, 10, 40);
    GiveBody(m_parent, 30, 200);
    // The distance of 100 less the half widths 10 and 30.
    EXPECT_EQ(Ask("Gap.Is(60):Self:Parent"), Yes);
    EXPECT_EQ(Ask("SightGap.Is(60):Self:Parent"), Yes);
    EXPECT_EQ(Ask("HeightOver.Is(-220):Self.Middle:Parent.Feet"), No);
    EXPECT_EQ(Ask("HeightOver.Is(220):Self.Middle:Parent.Middle300"), Yes);
    EXPECT_EQ(Ask("FacingAngle.Is(0):Self:Parent"), Yes);

    // The bodies now overlap by 20. Gap stops at 0 and SightGap answers -1, so neither tells how
    // deep the overlap is.
    m_parent.SetPosition(20, 0, 0);
    EXPECT_EQ(Ask("Gap.Is(0):Self:Parent"), Yes);
    EXPECT_EQ(Ask("SightGap.Is(-1):Self:Parent"), Yes);
}

TEST_F(Terms, MeasureAnglesAsDirections)
{
    for (const auto& [place, direction] : {std::pair{Vector3{0, 90, 0}, 180},
                                           {Vector3{0, -90, 0}, 0},
                                           {Vector3{90, 90, 0}, 225},
                                           {Vector3{-90, 0, 0}, 90}})
    {
        m_parent.SetPosition(place.x, place.y, place.z);
        m_subject.SetDirection(ToFixed(direction));
        // Both angles are put 10 degrees past the way to the parent, so they must answer 10 where
        // the facing answers 0.
        m_subject.m_facing.attack.angle = m_subject.m_vectors.direction.angle = ToFixed(direction + 10);
        EXPECT_EQ(Ask("FacingAngle.Is(0):Self:Parent"), Yes) << direction;
        EXPECT_EQ(Ask("AttackAngle.Is(10):Self:Parent"), Yes) << direction;
        EXPECT_EQ(Ask("VectorAngle.Is(10):Self:Parent"), Yes) << direction;
    }
}

TEST_F(Terms, KnowWhatWasTouched)
{
    // Written directly, so no shapes have to meet. Touching and overlapping are kept apart, and
    // UsedUpOrTouching holds by the wall alone, as the subject still has hit points.
    m_subject.m_contact.touching.flags = Contact::Wall;
    EXPECT_EQ(Ask("Touching:Self"), Yes);
    EXPECT_EQ(Ask("Overlapping:Self"), No);
    EXPECT_EQ(Ask("TouchingMap(2):Self"), Yes);
    EXPECT_EQ(Ask("TouchingMap(29):Self"), No);
    EXPECT_EQ(Ask("TouchingUnit:Self"), No);
    EXPECT_EQ(Ask("UsedUpOrTouching(2):Self"), Yes);
    EXPECT_EQ(Ask("UsedUp:Self"), No);
}

TEST_F(Terms, SeeThatTheParentPlaysAnotherMove)
{
    EXPECT_EQ(Ask("ParentsMoveChanged:Self"), No);
    EXPECT_EQ(Ask("ParentsMoveChanged:Parent"), Yes); // it has none
    EXPECT_EQ(Ask("ParentsGroupChanged:Parent"), No);
    // The command waits for the next Step. The new move is in group 0 as well, so the move changes
    // but the group does not.
    m_parent.m_move.command = PendingCommand::StartMove(0, AddMove("0 Variable 1"));
    Step();
    EXPECT_EQ(Ask("MoveChanged:Parent"), Yes);
    EXPECT_EQ(Ask("GroupChanged:Parent"), No);
    Step();
    // MoveChanged holds for one frame, whereas the subject still sees a frame later that its
    // parent plays another move.
    EXPECT_EQ(Ask("MoveChanged:Parent"), No);
    EXPECT_EQ(Ask("ParentsMoveChanged:Self"), Yes);
}

TEST_F(Terms, GiveDirections)
{
    EXPECT_EQ(Direction("Between:Self:Parent"), 270);
    EXPECT_EQ(Direction("Between:Parent:Self"), 90);
    m_parent.SetPosition(100, 60, 40);
    // The depth counts as height: 60 + 40 is as much as the 100 to the right, hence the diagonal
    // between 180 and 270.
    EXPECT_EQ(Direction("Between:Self:Parent"), 225);
    EXPECT_EQ(Direction("Between:Self:Parent:level"), 270);
    EXPECT_EQ(Direction("Between:Target:Parent"), 0); // an effect's facing does not count
    // Level keeps just the side to which an angle leans: 179 is still on the left, -10 on the
    // right.
    EXPECT_EQ(Direction("Fixed(179):level"), 90);
    EXPECT_EQ(Direction("Fixed(-10):level"), 270);

    EXPECT_EQ(Direction("Facing(20):Parent"), 110);
    m_parent.m_look.spriteFlags = DrawMode::MirrorX;
    // The parent faces 90. The offset of 20 gives 110, and with -1 a mirrored sprite turns it the
    // other way, to 70.
    EXPECT_EQ(Direction("Facing(20,-1):Parent"), 70);
    EXPECT_EQ(Direction("Facing(20):Target"), 0);

    // Without a movement the step falls back to the facing; a displacement upwards then gives 180.
    EXPECT_EQ(Direction("Step:Self"), 270);
    m_subject.GetVectors().m_displacement = {0, 512, 0};
    EXPECT_EQ(Direction("Step:Self"), 180);
    m_subject.GetInputHistory().newDirection = 45;
    EXPECT_EQ(Direction("NewInput:Self"), 45);

    std::set<int> spread;
    for (int i = 0; i < 300; ++i)
        spread.insert(Direction("Facing(0,10):Self"));
    // A spread of 10 covers 270 - 5 to 270 + 5, which is eleven whole degrees. With 300 draws it
    // is practically certain that each of them turns up.
    EXPECT_EQ(spread.size(), 11u);
    EXPECT_EQ(*spread.begin(), 265);
}

TEST_F(Terms, GiveParameters)
{
    EXPECT_EQ(GetParameter(Read("Number(3)", kTermParameter), m_subject), ToFixed(3));
    EXPECT_EQ(ToWhole(GetParameter(Read("Distance:Self:Parent", kTermParameter), m_subject)), 100);
    // With no target there is no distance to measure, and the result is 0.
    EXPECT_EQ(GetParameter(Read("Distance:Self:Target", kTermParameter), m_subject), 0);
}

} // namespace
