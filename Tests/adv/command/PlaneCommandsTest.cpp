/*
 * Selects, shows, hides and deletes planes through commands and compares the plane variables with
 * the planes of the object manager. The variables change with the command, the manager's planes
 * when a frame has run, so several commands within one frame are judged by their outcome. During a
 * replay only the variables change.
 */
#include "adv/command/CommandFixture.h"

namespace
{

using PlaneCommands = CommandFixture;

} // namespace

TEST_F(PlaneCommands, SelectedPlanesKeepWhetherTheyAreShown)
{
    Call("SelectPlane", {2});
    EXPECT_TRUE(g_objectManager->IsPlaneShown(2));
    Call("HidePlane", {2});
    EXPECT_TRUE(g_objectManager->IsPlaneShown(2)); // until the frame ends
    Run(1);
    EXPECT_FALSE(g_objectManager->IsPlaneShown(2));
    // Selecting a hidden plane again does not show it, and -1 leaves the selection at 2.
    Call("SelectPlane", {0});
    Call("SelectPlane", {2});
    Call("SelectPlane", {-1});
    Run(1);
    EXPECT_EQ(Call("GetPlane"), 2);
    EXPECT_FALSE(g_objectManager->IsPlaneShown(2));
    EXPECT_EQ(GetPlaneVariables(2).GetInt(key::Shown), 0);
    // Showing a plane that was not selected before does not create it.
    Call("ShowPlane", {7});
    EXPECT_FALSE(g_objectManager->HasPlane(7));

    // All in one frame.
    Call("ShowPlane", {2});
    Call("SelectPlane", {2});
    Run(1);
    EXPECT_TRUE(g_objectManager->IsPlaneShown(2));
    Call("HidePlane", {2});
    Run(1);
    Call("SelectPlane", {0});
    // Deleting drops the hidden state, so the plane selected next under this number begins shown,
    // even within the same frame.
    Call("DelPlane", {2});
    Call("SelectPlane", {2});
    Run(1);
    EXPECT_TRUE(g_objectManager->IsPlaneShown(2)); // a new one
}

TEST_F(PlaneCommands, GoWithAllThatStandsOnThem)
{
    for (const int plane : {1, 2, 3})
    {
        Call("SelectPlane", {plane});
        GetPlaneVisualMap().m_mapInt[key::Filter] = 0;
        GetObjectMap(plane, 5);
        Call("ScrollPlane", {0, 10 * plane, 0, 0});
    }
    Call("DelPlane", {3}); // the current one stays
    Call("DelPlane", {0});
    Call("DelPlane", {1});
    Run(1);
    EXPECT_FALSE(HasVisualCg(1) || HasObject(1, 5) || g_objectManager->HasPlane(1));
    EXPECT_TRUE(HasVisualCg(3) && HasObject(3, 5) && g_objectManager->HasPlane(3));

    // -1 also takes the current plane, and the selection falls back to 0.
    Call("DelPlane", {-1});
    Run(1);
    EXPECT_EQ(Call("GetPlane"), 0);
    EXPECT_FALSE(HasVisualCg(3) || g_objectManager->HasPlane(3) || g_objectManager->HasPlane(2));
    Call("SelectPlane", {3});
    // Both the recorded scroll position and the running track must be back at 0, or a new plane 3
    // would begin at 30.
    EXPECT_EQ(Call("GetScrollX"), 0);
    EXPECT_EQ(g_screenEffectTracks.planes[3].scrollX.GetValue(), 0);
}

TEST_F(PlaneCommands, ReplayOnlyRecords)
{
    g_bStateReplay = true;
    Call("SelectPlane", {4});
    Call("MovePlane", {100, 30, 40, 1});
    Call("HidePlane", {4});
    Run(1);
    EXPECT_FALSE(g_objectManager->HasPlane(4));
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    // The target of the move is recorded though no plane 4 was made.
    EXPECT_EQ(GetPlaneVariables(4).GetInt(key::X), 30);
    EXPECT_EQ(GetPlaneVariables(4).GetInt(key::Shown), 0);
}
