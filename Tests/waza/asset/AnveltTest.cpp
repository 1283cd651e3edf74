/*
 * Checks how CAnvelt gathers the numbers of the assets that moves and map objects need, and how it
 * loads and releases them through the global tables. A set is made ready with InitWazaFlags, takes
 * numbers through its Add methods, and then counts its own loads, so that the tables see one load
 * however often it is asked. Saving writes the lists and empties the set. The tests look at the
 * lists, at the load counts in the tables, and at whether the assets really leave memory.
 */
#include "waza/TableFixture.h"

#include "Damage.h"
#include "dressup/model/DressUpMotion.h"
#include "engine/graphics/sprite/Anime.h"
#include "waza/map/MapGroupManager.h"
#include "waza/map/MapLoader.h"

using testing::ElementsAre;

namespace
{

class AnveltTest : public TableFixture
{
protected:
    // A new set is not initialized, and has to be before it can take numbers.
    AnveltTest() { m_set.InitWazaFlags(); }

    CAnvelt m_set;
};

TEST_F(AnveltTest, AMoveIsRegisteredOnceAndLeavesItsGroupLoaded)
{
    // Gives move group -1 its meaning: the group named in the status data of this unit, which is
    // 0. That is why the status has to be loaded first.
    m_set.m_nMekaGroupNo = 0;
    Unit().LoadStatus();
    g_spriteGroupManager->LoadSprite(0);
    m_set.AddWaza(0, 2);
    // The same move as in the line before, so it is not listed twice.
    m_set.AddWaza(-1, 2);
    m_set.AddWaza(-1, 1);
    // A number past the end, a negative one and groups that do not exist add nothing.
    for (const auto& [group, move] : {std::pair{0, kMoves}, {0, -1}, {1, 0}, {99999, 0}})
        m_set.AddWaza(group, move);

    // The lists keep the order of registration, 2 before 1; sorting waits until the set is saved.
    for (const unsigned kind : {AssetKind::Sprite, AssetKind::Se, AssetKind::Voice, AssetKind::Motion})
        EXPECT_THAT(m_set.GetList(kind, 0), ElementsAre(2, 1)) << kind;
    EXPECT_EQ(g_wazaGroupManager->Get(0)->GetLoadCount(), 1);
}

TEST_F(AnveltTest, AFrameStandsForThePatternsOfItsDirections)
{
    struct Case
    {
        int directions, mirror, patterns;
    };
    // The frame names pattern 2 and stands for a run of patterns from there on, whose length
    // depends on the directions and the mirroring. The last case reaches the end of the file: 20
    // patterns less the 2 in front leave 18.
    for (const auto [directions, mirror, patterns] :
         {Case{0, 1, 1}, {3, 0, 8}, {4, 1, 9}, {4, 2, 5}, {6, 2, 11}, {7, 0, 1}, {6, 0, 18}})
    {
        sampledata::SpriteFile sprite;
        for (int n = 0; n < 20; ++n)
        {
            sprite.images.push_back("none.png");
            sprite.patterns.emplace_back().m_chips.emplace_back().m_nSurface = n;
        }
        sprite.sequences.push_back({"", directions, mirror, {{{2}, 0}}});
        Put("sprite.spm", sprite.Write());
        OpenPack();
        g_spriteGroupManager->LoadSprite(0);
        m_set.InitWazaFlags();

        // Neither group -2 nor a second sequence exists, so only the third call adds anything.
        m_set.AddSprite(-2, 0, 0);
        m_set.AddSprite(0, 1, 0);
        m_set.AddSprite(0, 0, 0);
        EXPECT_THAT(m_set.GetList(AssetKind::Sprite, 0), testing::SizeIs(patterns)) << directions << ' ' << mirror;
        m_set.AddSprite(0, -1, 0);
        EXPECT_THAT(m_set.GetList(AssetKind::Sprite, 0), testing::SizeIs(patterns + 20));
        // Returns the load from the top of the round; otherwise the next round would still find
        // the old file in memory.
        g_spriteGroupManager->ReleaseSprite(0);
    }
}

TEST_F(AnveltTest, OnlyTheFirstLoadAndTheLastReleaseReachTheTables)
{
    // AddSprite looks up the sequence in the loaded file, so the file has to be in memory while it
    // runs. Afterwards the set has its numbers and can do without it.
    g_spriteGroupManager->LoadSprite(0);
    m_set.AddSprite(0, 3, 0);
    g_spriteGroupManager->ReleaseSprite(0);
    // The second 1 is a repeat and 500 lies beyond the table, which leaves 1 and 4.
    for (const int number : {1, 1, 4, 500})
    {
        m_set.AddSe(0, number);
        m_set.AddMotion(0, number);
    }
    EXPECT_TRUE(m_set.IsLoading());

    m_set.Load();
    m_set.Load();
    EXPECT_FALSE(m_set.IsLoading());
    // Two loads need two releases, so this one changes nothing in the tables, where the count is
    // still the 1 from the first load.
    EXPECT_EQ(m_set.Release(), 0u);
    EXPECT_EQ(SeUsers(1), 1);
    EXPECT_EQ(Loaded(MotionUsers), "14");
    // Weak pointers, because a shared one held by the test would itself keep the asset in memory.
    const std::weak_ptr<CSurface> picture = g_spriteGroupManager->GetSprite(0)->FindSurface(3);
    const std::weak_ptr<CWave> sound = m_lpSeGroupManager->GetSe(0, 1)->GetWave();
    const std::weak_ptr<const CDressUpMotion> motion = g_motionGroupManager->FindEntry(0, 4)->GetMotion();
    EXPECT_FALSE(picture.expired() || sound.expired() || motion.expired());

    EXPECT_EQ(m_set.Release(), 0u);
    EXPECT_TRUE(picture.expired() && sound.expired() && motion.expired());
    ExpectAllGivenBack();
    // One release too many is reported in the four low bits, while a set that was never
    // initialized returns 0.
    EXPECT_EQ(m_set.Release(), 15u);
    EXPECT_EQ(CAnvelt().Release(), 0u);
}

TEST_F(AnveltTest, IsSavedAsSortedListsAndEmptiedByThat)
{
    m_set.AddSe(0, 4);
    m_set.AddSe(0, 1);
    m_set.AddSe(0, 4);
    std::vector<std::uint8_t> bytes;
    const auto file = CreateToolFile(ToolForm::Binary);
    file->GetStream().OpenVector(bytes);
    m_set.SaveData(*file);

    CFile numbers(bytes);
    // Each of the four kinds writes its number of groups and then, for a group, a count and the
    // numbers. The sounds are 1, 2, 1, 4: one group with two entries, sorted although 4 was added
    // first. The other three kinds are 1, 0: one group without entries.
    EXPECT_THAT(numbers.ReadArray<int>(bytes.size() / 4), ElementsAre(1, 0, 1, 2, 1, 4, 1, 0, 1, 0));
    // After saving, InitWazaFlags has to be called again before the set can be used.
    EXPECT_FALSE(m_set.IsInitialized());

    // Whatever a set makes of damaged bytes, it must release as much as it loaded, which the check
    // after this call proves.
    ReadDamaged(
        bytes,
        [](const std::vector<std::uint8_t>& damaged) {
            const auto source = CreateToolFile(ToolForm::Binary);
            source->GetStream().OpenMemory(damaged);
            CAnvelt set(*source);
            set.Load();
            set.Release();
        },
        500);
    ExpectAllGivenBack();
}

TEST_F(AnveltTest, AMapIsSavedWithTheAssetsOfItsObjects)
{
    for (const ToolForm form : {ToolForm::Binary, ToolForm::Text})
    {
        CMapGroupManager table;
        CMapGroup& map = table.Append();
        map.assets.InitWazaFlags();
        // No object needs sound 0. Saving gathers the assets anew from the objects, whose moves 2
        // and 3 need the sounds 2 and 3, so this one is gone after loading.
        map.assets.AddSe(0, 0);
        map.InsertObject(-1) = {7, 0, 2, 0};
        map.InsertObject(-1) = {7, 0, 3, 1};
        CapturedSaves saved;
        ASSERT_TRUE(table.Save(form));

        const auto file = CreateToolFile(form);
        file->GetStream().OpenMemory(saved.files.begin()->second);
        m_lpMapGroupManager = std::make_unique<CMapGroupManager>();
        ASSERT_TRUE(m_lpMapGroupManager->LoadFields(*file));
        EXPECT_THAT(m_lpMapGroupManager->Get(0)->assets.GetList(AssetKind::Se, 0), ElementsAre(2, 3));
        // Both objects have the number 7, and the first entry is the one found.
        EXPECT_EQ(m_lpMapGroupManager->Get(0)->FindObjectEntry(7), 0);
        EXPECT_EQ(m_lpMapGroupManager->Get(0)->FindObjectEntry(8), -1);
    }

    // Works on the table left by the last round above. A release without a load before it and a
    // map that does not exist must not disturb the load of map 0.
    CMapLoader loader;
    loader.RequestRelease(0);
    loader.RequestLoad(0);
    loader.RequestLoad(9);
    loader.Poll();
    EXPECT_EQ(Loaded(SeUsers), "23");
    loader.RequestRelease(0);
    loader.Release();
    EXPECT_EQ(Loaded(SeUsers), "");
}

// A damaged table fills up with records that have none, and they take no room for any.
TEST_F(AnveltTest, AMapWithoutAssetsCanBeLoadedAndReleased)
{
    CMapGroup map;
    EXPECT_FALSE(map.assets.IsInitialized());
    map.assets.Load();
    EXPECT_EQ(map.assets.Release(), 0u);
}

TEST_F(AnveltTest, UnlistedMotionsAreMadeOnceAndNeverFoundByNumber)
{
    // Start values that are no valid answer here, so it shows that both calls write to them, the
    // failing one too.
    int group = 5;
    int index = 5;
    EXPECT_TRUE(g_motionGroupManager->FindMotion("asset3.mot", &group, &index));
    EXPECT_EQ(std::pair(group, index), std::pair(0, 3));
    // A listed name gives the entry of the table, which is not loaded by this and so has no motion
    // yet.
    EXPECT_EQ(g_motionGroupManager->FindOrCreateMotion("asset3.mot").GetMotion(), nullptr);
    EXPECT_EQ(g_motionGroupManager->FindEntry(0, 3)->CreateDressUpMotion()->GetTrackCount(), 0);

    // Names are compared by case, so this one is not in the table. It gets an entry of its own,
    // with a motion at once, and the next request for the name returns the same entry.
    CMotionData& unlisted = g_motionGroupManager->FindOrCreateMotion("Asset3.mot");
    EXPECT_NE(unlisted.GetMotion(), nullptr);
    EXPECT_EQ(&g_motionGroupManager->FindOrCreateMotion("Asset3.mot"), &unlisted);
    EXPECT_FALSE(g_motionGroupManager->FindMotion("Asset3.mot", &group, &index));
    EXPECT_EQ(std::pair(group, index), std::pair(-1, -1));
}

TEST_F(AnveltTest, FillerRowsKeepTheNumbersBehindThem)
{
    // Two groups: a filler, and one with a filler and the sound "c".
    const char bytes[] = "\2\0\0\0"
                         "\0\0\0\0"
                         "\1\0\0\0g\0G\0\2\0\0\0"
                         "\0\0\0\0"
                         "\1\0\0\0a\0b\0c";
    // sizeof counts the closing zero of the literal, which ends the name "c".
    m_folder.Write("SeGroup.grp", std::string(bytes, sizeof bytes));
    OpenPack();
    CSeGroupManager table;
    ASSERT_TRUE(table.Load());
    EXPECT_EQ(table.Get(0)->name, "未定");
    // The filler group has no sounds, but it still takes number 0, so the group behind it is found
    // as 1.
    EXPECT_EQ(table.GetSe(0, 0), nullptr);
    // A filler sound is a real entry without a wave; were it skipped, "c" would move from 1 to 0.
    EXPECT_EQ(table.GetSe(1, 0)->GetWave(), nullptr);
    EXPECT_EQ(table.GetSe(1, 1)->fileName, "c");
    EXPECT_EQ(table.GetSe(1, 1)->GetWave(), nullptr);
    EXPECT_EQ(table.GetSe(1, 1)->GetLoadCount(), 1);
    EXPECT_EQ(table.GetSe(2, 0), nullptr);
}

} // namespace
