/*
 * Drives the galleries of a small sample game through scripts and keys, and checks which entries
 * are open, where focus and scrolling end up, and how the play list steers pictures, music and
 * scenes. The fixture writes the pictures and clears the persistent flags; a test then sets flags
 * or swaps a table, opens a gallery and presses keys. Results are read from the globals the
 * galleries work on, so a table has to be swapped before the gallery that shows it is opened. The
 * character tree is tested apart from this, on a table built in memory.
 */
#include "adv/menu/gallery/Gallery.h"

#include "adv/menu/StoryFixture.h"
#include "adv/menu/gallery/ExtraMode.h"
#include "adv/menu/gallery/GalleryActions.h"
#include "adv/menu/gallery/PlayList.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Visual.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/Table.h"
#include "state/PersistentTables.h"
#include "ui/widgets/ScrollBar.h"

#include <gtest/gtest.h>

namespace
{

// `types`: one letter for each column, i or t.
template <class Row>
DataTable<Row> MakeTable(const std::string& types, const std::string& rows)
{
    // Becomes one line with a tab between columns: "iit" gives int, int, text. It goes in twice,
    // as the two header lines ahead of the cells.
    std::string head;
    for (const char type : types)
        head += std::string(head.empty() ? "" : "\t") + (type == 'i' ? "int" : "text");
    std::string cells = rows;
    // Every space turns into a tab, which keeps the rows readable in the tests but means that no
    // cell can hold a space.
    std::ranges::replace(cells, ' ', '\t');
    const sampledata::Bytes bytes = sampledata::MakeTable(head + "\n" + head + "\n" + cells);
    CFile file;
    file.OpenMemory({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    DataTable<Row> table;
    EXPECT_TRUE(table.Read(file));
    return table;
}

// The sample's galleries: nine pictures in three columns and two rows, six of everything else.
class Galleries : public StoryFixture
{
protected:
    Galleries()
    {
        // The same one-pixel PNG is written under each non-empty picture and overlay name, so that
        // a visual has a file to load.
        const std::uint32_t pixel = 0xFF808080;
        const sampledata::Bytes picture = sampledata::ToPng({&pixel, 1, 1, 1}, sampledata::PngKind::Color);
        for (const VisualRow& row : g_gameTables.visuals)
            for (const std::string& name : {row.picture, row.overlay})
                if (!name.empty())
                    m_game.folder.Write(name, std::string(picture.begin(), picture.end()));
        g_persistentTables.Reset();
        g_settings.effectSpeed = 32;
        // At 0 the slideshow does not advance on its own; the test of the marked pictures raises
        // it to 30 to see it move.
        g_settings.slideshowSpeed = 0;
        // Gives the wait for the gallery its end condition, so that a script can go on behind
        // OpenExtraMode.
        g_scriptWaits = {{WaitWord::ExtraMode, HasExtraModeEnded}};
    }

    static void Unlock(CNumberTable& flags, std::initializer_list<int> numbers)
    {
        for (const int number : numbers)
            flags.Set(number, 1);
    }

    void Open(int kind, int tabs = 31)
    {
        // The kind is a single bit (1 pictures, 2 music, 4 scenes, 16 characters) and the tabs are
        // a mask of such bits; 31 sets all five.
        Run("    OpenExtraMode(" + std::to_string(kind) + ", " + std::to_string(tabs) + ")\n    Wait(100s)\n");
    }

    static int GetVisual() { return GetCurrentPlaneObjects().visual->GetNumber(); }
    static int GetCell() { return FindExtraMode()->GetFocus(); }
    static int GetBgm() { return g_stateMap.GetInt(key::BgmNumber); }
    static void Press(int button) { GetSystemCommand().ExecuteAction(button); }
};

TEST_F(Galleries, OnlyWhatWasSeenIsUnlocked)
{
    EXPECT_FALSE(IsEntryUnlocked(Gallery::Cg, 1));
    Unlock(g_persistentTables.cgFlags, {12}); // which is not meant for the thumbnail
    EXPECT_EQ(GetSeenPictures(1, true), std::vector{12});
    // As long as 12 is the only one seen it has to serve as the thumbnail; once 11 is seen it
    // gives way, though the full list keeps both.
    Unlock(g_persistentTables.cgFlags, {11});
    EXPECT_EQ(GetSeenPictures(1, true), std::vector{11});
    EXPECT_EQ(GetSeenPictures(1), (std::vector{11, 12}));

    Unlock(g_persistentTables.sceneFlags, {1});
    EXPECT_EQ(GetScenePictures(1), (std::vector{3, 13}));
    // Entry 0 is scene 1, which has been seen. Entries 1 and 2 hold numbers that are no valid
    // flag, and -1 and 3 lie outside the three rows; these four must count as locked.
    g_gameTables.sceneGallery = MakeTable<NumberRow>("i", "1\n5000\n-3");
    for (const int entry : {-1, 1, 2, 3})
        EXPECT_FALSE(IsEntryUnlocked(Gallery::Scene, entry));
}

TEST_F(Galleries, TheKeysScrollTheGridAndComeRoundAgain)
{
    // Seven entries in three columns make the rows 0-2, 3-5 and 6, of which two rows are visible.
    g_gameTables.cgGallery = MakeTable<PictureListRow>("i", "1\n2\n3\n4\n5\n6\n7");
    Open(1);
    const auto expectAt = [](int cell, int scroll) {
        EXPECT_EQ(GetCell(), cell);
        EXPECT_EQ(g_gallery.scroll[Gallery::Cg], scroll);
    };
    Tap({"Left", "Down"});
    // The cell is counted on the visible page, not in the table: entry = scroll * 3 + cell.
    expectAt(5, 0);
    Tap({"Down"}); // the last row has one entry
    // Below entry 5 there would be entry 8, so the focus falls back to entry 6: scroll 1 * 3 +
    // cell 3.
    expectAt(3, 1);
    Tap({"Down"});
    expectAt(0, 0);
    Tap({"Up"});
    expectAt(3, 1);

    Tap({"Enter"}); // locked
    EXPECT_EQ(g_nControllerState, ControllerState::GalleryCg);
    Tap({"Escape"});
    EXPECT_FALSE(FindExtraMode());
    Open(1);
    // The scroll position outlives the closing of the gallery.
    EXPECT_EQ(g_scrollBar->GetPosition(), 1);
}

TEST_F(Galleries, AWheelStepIsOneRow)
{
    // Five rows with two in view leave room to scroll by three, so a step of scrollAmount would
    // show up as 3 instead of 1.
    g_gameTables.cgGallery = MakeTable<PictureListRow>("i", "1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n13\n14\n15");
    g_settings.scrollAmount = 3;
    Open(1);
    Play("0 wheel -1");
    EXPECT_EQ(g_gallery.scroll[Gallery::Cg], 1);
}

TEST_F(Galleries, ThePlayListKeepsItsNumbersAndItsPlace)
{
    // The second 2 takes the entry out and the third puts it back at the end, which gives 7, 9, 2.
    for (const int entry : {7, 2, 9, 2, 2})
        TogglePlayListEntry(Gallery::Cg, entry);
    EXPECT_EQ(g_playList.entries, (std::vector{7, 9, 2}));
    for (int place = 0; place < 3; ++place)
        EXPECT_EQ(g_playList.markers[place]->GetNumber(), place + 1);
    EXPECT_EQ(GetNextPlayListEntry(), -1);

    // Playing stands on 9 when 9 is taken out. The list is then 7, 2 and the next entry must still
    // be 2, not the end.
    g_playList.position = 1;
    TogglePlayListEntry(Gallery::Cg, 9);
    EXPECT_EQ(GetNextPlayListEntry(), 2);
    EXPECT_EQ(GetNextPlayListEntry(), -1);
    g_playList.position = 0;
    // Taking out the first entry while it plays leaves the position at 0, on what is now the
    // first; only the emptied list brings it to -1.
    TogglePlayListEntry(Gallery::Cg, 7);
    EXPECT_EQ(g_playList.position, 0);
    TogglePlayListEntry(Gallery::Cg, 2);
    EXPECT_EQ(g_playList.position, -1);
}

TEST_F(Galleries, MarkedPicturesAreShownInTheirOrder)
{
    Unlock(g_persistentTables.cgFlags, {10, 11, 12});
    Open(1);
    // Marks the second entry and then the first, so the second one's pictures 11 and 12 come
    // before picture 10.
    Tap({"Right", "C", "Left", "C", "Right", "Enter"});
    EXPECT_EQ(GetVisual(), 11);
    Tap({"Left"});
    // There is nothing before the first picture, so Left stays on it.
    EXPECT_EQ(GetVisual(), 11);
    // The long wait shows that nothing advances by itself at speed 0; the wheel does it.
    Play("400 wheel -1");
    EXPECT_EQ(GetVisual(), 12);
    g_settings.slideshowSpeed = 30;
    // A wheel step of 0 turns nothing and just lets the time pass.
    Play("45 wheel 0");
    EXPECT_EQ(GetVisual(), 10);
    Play("45 wheel 0");
    EXPECT_EQ(g_nControllerState, ControllerState::GalleryCg);

    // Escape first drops the marks and leaves the gallery open.
    Tap({"Escape"});
    EXPECT_TRUE(g_playList.entries.empty());
    EXPECT_TRUE(FindExtraMode());
}

TEST_F(Galleries, MusicGoesThroughWhatWasHeardOrMarked)
{
    Unlock(g_persistentTables.bgmFlags, {1, 2, 4});
    Open(2);
    // Piece 3 was not heard and is passed over: back from 1 comes round to 4, and forward from 4
    // to 1.
    for (const auto& [button, bgm] : {std::pair{SystemButton::NextBgm, 1},
                                      {SystemButton::PreviousBgm, 4},
                                      {SystemButton::NextBgm, 1},
                                      {SystemButton::NextBgm, 2}})
    {
        Press(button);
        EXPECT_EQ(GetBgm(), bgm);
    }

    // Without their files the pieces are over at once.
    TogglePlayListEntry(Gallery::Bgm, 4);
    TogglePlayListEntry(Gallery::Bgm, 1);
    Press(SystemButton::PlayBgm);
    // The marked order 4, 1 repeats. The last pass ends with 1 playing again, and after the stop
    // it must stay there for longer than a piece lasted.
    for (const int bgm : {4, 1, 4})
    {
        EXPECT_EQ(GetBgm(), bgm);
        RunFrames(181);
    }
    Press(SystemButton::StopBgm);
    RunFrames(200);
    EXPECT_EQ(GetBgm(), 1);
}

TEST_F(Galleries, MarkedScenesAreReplayedOneAfterAnother)
{
    Unlock(g_persistentTables.sceneFlags, {1, 2});
    g_systemData.sceneReplayScript = {"Main", 2};
    g_sceneResetSteps = {{"menus", [](const SceneReset&) { CloseExtraMode(false); }}};
    Run("    OpenExtraMode(4, 31)\n"
        "marker 2 Again(scene)\n"
        "    SetSystemValue(50, GetSystemValue(50) * 10 + scene)\n"
        "    OpenExtraMode(4, 31)\n");
    Tap({"Left", "C", "Left", "C", "Right", "Enter"});
    Play("30 wheel 0");
    g_sceneResetSteps.clear();
    EXPECT_EQ(GetSystemValue(50), 21);
    EXPECT_EQ(g_nControllerState, ControllerState::GalleryScene);
    EXPECT_EQ(GetCell(), 2);
}

TEST_F(Galleries, WhatIsMissingIsEmptyOrRefused)
{
    g_gameTables.cgGallery = {};
    g_systemData.galleryGrids[Gallery::Bgm].columns = 0;
    g_systemData.characterViewerTable = "None.dat";
    // The mask is 1 + 2 + 16 and leaves out 4, so the scene tab is refused; the character tab is
    // in the mask but has no table.
    Open(1, 0b10011);
    Tap({"Down", "Enter", "C"});
    Press(SystemButton::FirstGalleryTab + int{Gallery::Scene});
    Press(SystemButton::FirstGalleryTab + int{Gallery::Characters});
    EXPECT_EQ(g_nControllerState, ControllerState::GalleryCg);
    Press(SystemButton::FirstGalleryTab + int{Gallery::Bgm});
    // A grid of zero columns must take the arrow keys and Enter without leaving the gallery.
    Tap({"Down", "Down", "Enter", "Tab"});
    EXPECT_EQ(g_nControllerState, ControllerState::GalleryBgm);
    EXPECT_EQ(GetFocus(), SystemButton::FirstGalleryTab);

    Press(SystemButton::LeaveGallery);
    EXPECT_EQ(g_mainScript->m_nRegisterA, -1);
    Open(16);
    Tap({"Down", "Enter", "Escape"});
    EXPECT_FALSE(FindExtraMode());
}

TEST(CharacterTree, KeepsWhatItCanAndPassesOverEmptyPlaces)
{
    // Four level numbers, a name and three stands make a row. The first two rows share their
    // levels and form one list: -1 is an empty place, and -2 ends the list, so 99 is never
    // reached.
    CharacterTree tree(MakeTable<CharacterViewerRow>("iiiitiii", "0 5 0 0 a -1 10 11\n"
                                                                 "0 5 0 0 a 12 -2 99\n"
                                                                 "0 5 0 1 a 20 21 -2\n"
                                                                 "0 5 1 0 b 30 31 32\n"
                                                                 "0 6 0 0 a -1 -1 -1\n"
                                                                 "1 5 0 0 a 40 41 42"));
    const struct
    {
        int level; // -1 the list
        int step;
        // Step by step: back from 10 wraps to 12; the next level 3 has just 20 and 21, so the last
        // is taken. Row b starts at its first stand, 30. From 11, the third place, a change of
        // level 0 keeps the place and gives 42.
        int stand;
    } steps[] = {{-1, -1, 12}, {3, 1, 21}, {2, 1, 30}, {2, 1, 10},  {-1, 1, 11},
                 {0, 1, 42},   {0, 1, 11}, {1, 1, -1}, {-1, 1, -1}, {1, 1, 10}};
    EXPECT_EQ(tree.GetStand(), 10);
    for (const auto& [level, step, stand] : steps)
    {
        level < 0 ? tree.StepStand(step) : tree.StepLevel(level, step);
        EXPECT_EQ(tree.GetStand(), stand);
    }
}

} // namespace
