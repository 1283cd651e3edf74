/*
 * Puts a unit group's tables through loads, releases, damaged files and saved states, and reads
 * the outcome from what is still held. Most tests follow one path: load with some arguments,
 * compare the held sounds and voices with a string of their numbers, release with the same
 * arguments, then let ExpectAllGivenBack find leftovers. A release must repeat the arguments of
 * its load, because they decide what is given back. The last two tests leave the groups aside and
 * draw voice lines and partner answers from lists that were written and read again.
 */
#include "waza/TableFixture.h"

#include "Damage.h"
#include "base/Random.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaPartnerCpuList.h"

using testing::ElementsAre;

namespace
{

// Holds one party for all tests, so that a load and its release resolve their negative selectors
// against the same slots and records.
class MekaGroupTest : public TableFixture
{
protected:
    MekaGroupTest()
    {
        m_party.leaderHeroine = 2;
        m_party.leaderSlots[4] = {1, 0};
        m_party.partnerSlots[20] = {0, 1};
        m_party.equipment.push_back({0, {}});
        // All records become -1 first, which leaves record 7 as the only one with another value.
        m_party.equipment[0].records.fill(-1);
        m_party.equipment[0].records[7] = 2;
    }

    // The file writes into the vector it was built on, so the vector has to be declared first and
    // holds the state when the call returns.
    static std::vector<std::uint8_t> SaveState()
    {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        Unit().WriteAnveltState(file);
        return bytes;
    }

    // Takes a copy of its own, so a caller can read the same const bytes again and again.
    static void ReadState(std::vector<std::uint8_t> bytes)
    {
        CFile file(bytes);
        Unit().ReadAnveltState(file);
    }

    Loadout m_party;
};

TEST_F(MekaGroupTest, LoadsWhatItsArgumentsSelectAndGivesItAllBack)
{
    struct Case
    {
        int group;
        MekaAssets assets;
        const char* sounds;
        const char* voices;
        int algorithm;
    };
    // Each digit in a string is the number of one held entry: "05" expects 0 and 5 and nothing
    // else. The last column follows the third asset number. 0, 1 and 9 come back as they are, even
    // though 9 loads nothing; in group 0, -1 gives 0 and -4 gives 1; -2 and -3 leave it at -1.
    const Case cases[] = {
        {0, {0, -2, -2}, "", "", -1},    {0, {1, -2, -2}, "5", "", -1},
        {0, {126, -1, -2}, "", "6", -1}, {0, {127, 1, 0}, "05", "057", 0},
        {0, {0, -2, -1}, "0", "", 0},    {0, {0, -2, -3}, "4", "", -1},
        {0, {0, -2, -4}, "3", "", 1},    {0, {0, -999, -999}, "034", "03467", 0},
        {0, {0, 9, 9}, "", "", 9},       {1, {0, -2, 0}, "2", "", 0},
        {1, {0, -2, 1}, "3", "", 1},     {1, {0, -2, -3}, "", "", -1},
    };
    for (const Case& each : cases)
    {
        // The trace shows the index of the row. It is a difference of addresses, so the loop must
        // go by reference; a copy of the row would give nonsense.
        SCOPED_TRACE(&each - cases);
        Unit(each.group).LoadAll(each.assets, m_party);
        EXPECT_EQ(Loaded(SeUsers), each.sounds);
        EXPECT_EQ(Loaded(MotionUsers), each.sounds);
        EXPECT_EQ(Loaded(VoiceUsers, kVoices), each.voices);
        EXPECT_EQ(Unit(each.group).GetDefaultCpuAlgorithm(), each.algorithm);
        Unit(each.group).ReleaseAll(each.assets, m_party);
        ExpectAllGivenBack();
    }
}

TEST_F(MekaGroupTest, SelectsMovesByRecordAndLevel)
{
    struct Case
    {
        int group, selector, level;
        const char* sounds;
    };
    // The same selector means different moves in each group: selector 0 at level 1 takes sound 0
    // in group 0 and sound 1 in group 1. At level 3 group 1 has nothing for it. Selectors 3 and -1
    // match nothing in group 0 and must do no harm, while -999 takes the widest set.
    for (const Case& each : {Case{0, 0, 1, "0"},
                             {1, 0, 1, "1"},
                             {1, 1, 1, "3"},
                             {1, 0, 3, ""},
                             {0, 3, 0, ""},
                             {0, -1, 0, ""},
                             {0, -2, 0, "3"},
                             {1, -3, 0, "1"},
                             {0, -4, 0, "034"},
                             {1, -999, 0, "01234"}})
    {
        CMekaGroup& group = Unit(each.group);
        // Default assets bring no sound of their own, as the rows with an empty string show, so
        // what is counted below comes from the selected moves alone.
        group.LoadAll({}, m_party);
        group.LoadWeaponWazaAnvelt(each.selector, each.level, m_party);
        EXPECT_EQ(Loaded(SeUsers), each.sounds) << each.group << ' ' << each.selector;
        group.ReleaseWeaponWazaAnvelt(each.selector, each.level, m_party);
        group.ReleaseAll({}, m_party);
        ExpectAllGivenBack();
    }
}

TEST_F(MekaGroupTest, AnyBalancedSequenceEndsWithNothingLoaded)
{
    // A fixed seed repeats the same sequence in each run, so a failure can be followed again.
    RandomEngine random(1);
    // Between includes both of its ends, hence the last index and not the size.
    const auto pick = [&](std::vector<int> values) { return values[random.Between(0, std::ssize(values) - 1)]; };
    for (int round = 0; round < 100; ++round)
    {
        CMekaGroup& group = Unit(round % 2);
        group.LoadAll({}, m_party);
        std::vector<std::function<void()>> releases;
        for (int step = 0; step < 20; ++step)
        {
            // Picks inside braces are evaluated from left to right, which keeps the drawn sequence
            // the same with every compiler.
            const MekaAssets assets{pick({0, 1, 3, 127}), pick({-2, -1, 0, 1}), pick({-4, -3, -2, -1, 1, 2})};
            const int record = pick({-3, -2, 0, 1, 2});
            const unsigned kinds = random.Between(1, 15);
            group.LoadAll(assets, m_party);
            group.LoadWeaponWazaAnvelt(record, 1, m_party);
            group.LoadAnveltKinds(kinds);
            // The arguments are copied because they end with this step, while the release may run
            // many steps later. The group is captured by reference, since it stays for the whole
            // round.
            releases.push_back([&, assets] { group.ReleaseAll(assets, m_party); });
            releases.push_back([&, record] { group.ReleaseWeaponWazaAnvelt(record, 1, m_party); });
            releases.push_back([&, kinds] { group.ReleaseAnveltKinds(kinds); });
            // Three releases were just added, so drawing up to three can never run out of them.
            // The last step, 19, carries out all that remain.
            for (int count = step == 19 ? std::ssize(releases) : random.Between(0, 3); count > 0; --count)
            {
                const auto release = releases.begin() + random.Between(0, std::ssize(releases) - 1);
                (*release)();
                releases.erase(release);
            }
        }
        // Gives back the load that opened the round. It was held all the while, so the random
        // releases never had to bring the group down to nothing.
        group.ReleaseAll({}, m_party);
        ExpectAllGivenBack();
    }
}

TEST_F(MekaGroupTest, AReleaseTooManyCostsTheNextLoadNothing)
{
    const MekaAssets assets{127, -1, 0};
    // Nothing is loaded yet. If this pushed a use count below zero, the load that follows would
    // only bring it back to zero, and the three moves and two sounds would be missing.
    Unit().ReleaseAll(assets, m_party);
    Unit().LoadAll(assets, m_party);
    EXPECT_EQ(Unit().GetWazaCount(), 3);
    EXPECT_EQ(Loaded(SeUsers), "05");
    Unit().ReleaseAll(assets, m_party);
    ExpectAllGivenBack();
    EXPECT_EQ(Unit().GetMotionSlot(MotionSlot::Stand).waza, 5);
}

TEST_F(MekaGroupTest, MoveRecordsOutlastTheirReleaseWhileAFightRuns)
{
    g_battleMode = BattleMode::Adventure;
    Unit().LoadWaza();
    const auto record = Unit().GetWaza(1);
    // The record is given up and asked for again before the deferred ones are freed. Freeing must
    // then spare it, and the second load must return the same record instead of a new one.
    Unit().ReleaseWaza();
    Unit().LoadWaza();
    g_mekaGroupManager->FreeDeferredWaza();
    EXPECT_EQ(Unit().GetWazaCount(), 3);
    EXPECT_EQ(Unit().GetWaza(1), record);

    Unit().ReleaseWaza();
    // A released move still counts in its category until FreeDeferredWaza runs; only after that
    // does its name turn into the error text.
    EXPECT_EQ(Unit().CountWazaOfCategory(1), 2);
    g_mekaGroupManager->FreeDeferredWaza();
    EXPECT_EQ(Unit().GetWazaName(1), "ERROR(1)");
    // The handle taken at the start must keep its record readable even after the group has dropped
    // it.
    EXPECT_EQ(record->wazaNo, 3);
    // The mode is a global and would outlive this test.
    g_battleMode = BattleMode::Script;
}

TEST_F(MekaGroupTest, TheStatusFileIsTwoTextsAnd56Numbers)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteString("name");
    file.WriteString("");
    // Number i has the value 100 + i, so each expected value tells its place in the file: baseHp
    // is 108 and therefore number 8. Only 55 are written, the last being 154 in partnerCpu[5];
    // partnerCpu[6] lies past the end and has to read as -1.
    for (int i = 0; i < 55; ++i)
        file.WriteInt(100 + i);
    Put("PlainStatus.mek", bytes);
    OpenPack();

    Unit().LoadStatus();
    const MekaStatusData& status = *Unit().m_pStatusData;
    EXPECT_THAT((std::vector{status.wazaGroup, status.baseHp, status.guardPoints, status.parameters[17], status.defence,
                             status.comboGradeBase, status.weight, status.jumpPower, status.bodyScaleNoEffect,
                             status.partnerCpu[5], status.partnerCpu[6]}),
                ElementsAre(100, 108, 112, 130, 131, 150, 132, 141, 148, 154, -1));
    // The search goes by the first number of the status file, here 100, and answers with the index
    // of the group, or -1 when none has it.
    EXPECT_EQ(g_mekaGroupManager->FindByWazaGroup(100), 0);
    EXPECT_EQ(g_mekaGroupManager->FindByWazaGroup(0), -1);
}

TEST_F(MekaGroupTest, AFillerRowLoadsAsAUnitWithDefaults)
{
    CMekaGroup& filler = g_mekaGroupManager->Append();
    // All parts are asked for although this row has no files. The load must still leave a status
    // record with default values, and the release must remove it again.
    filler.LoadAll({127, -1, -1}, m_party);
    EXPECT_EQ(filler.m_pStatusData->baseHp, 10);
    EXPECT_EQ(filler.GetWaza(0), nullptr);
    filler.ReleaseAll({127, -1, -1}, m_party);
    EXPECT_EQ(filler.m_pStatusData, nullptr);
    EXPECT_FALSE(g_mekaGroupManager->HasAllStatusFiles());
    EXPECT_EQ(g_mekaGroupManager->InsertGroup(1).fileName, "Plain2");
}

TEST_F(MekaGroupTest, DamagedPartsLoadAndReleaseWithoutHarm)
{
    for (int part = 0; part < kMekaParts; ++part)
    {
        const std::string name = Unit().GetPartEntryName(static_cast<MekaPart>(part));
        CFile file;
        ASSERT_TRUE(file.OpenFromPack(g_contentPack.get(), name));
        const auto good = file.ReadArray<std::uint8_t>(file.GetSize());
        // Packs the changed bytes and opens the pack again before each load, so that the group
        // meets them. The load and release with -999 walk through as many entries as a damaged
        // table may claim to have.
        const auto read = [&](const std::vector<std::uint8_t>& bytes) {
            Put(name, bytes);
            OpenPack();
            Unit().LoadAll({127, -999, -999}, m_party);
            Unit().ReleaseAll({127, -999, -999}, m_party);
        };
        ReadDamaged(good, read, 100);
        // The whole file goes back, so the next part is damaged among sound neighbours and the
        // count of leftovers starts from a good load.
        read(good);
        ExpectAllGivenBack();
    }
}

TEST_F(MekaGroupTest, ASavedStateComesBackEitherWay)
{
    Unit().LoadAll({}, m_party);
    Unit().AddMotionMask(1);
    Unit().LoadVoiceAnvelt(-999);
    Unit().LoadCpuEventAnvelt(1, m_party);
    const CMekaGroupAnveltState saved = Unit().GetAnveltState();
    const auto bytes = SaveState();

    // Both ways of restoring are tried, and the shortcut once more after the full way, to show
    // that a full restore leaves a state on which the shortcut still works.
    for (const bool shortcut : {true, false, true})
    {
        // Moves the group away from the saved state, so that a restore which did nothing would be
        // noticed.
        Unit().ReleaseCpuEventAnvelt(1, m_party);
        Unit().ReleaseVoiceAnvelt(0);
        Unit().LoadVoiceAnvelt(1);
        Unit().LoadCpuEventAnvelt(2, m_party);
        // A weak pointer watches the wave without keeping it alive. With the shortcut the wave
        // must survive the restore; without it, the wave must have been dropped and sound 5 loaded
        // afresh.
        const std::weak_ptr<CWave> shared = m_lpSeGroupManager->GetSe(0, 5)->GetWave();

        // The order counts: prepare while the current state is still known, then read the saved
        // one over it, then restore.
        Unit().PrepareAnveltRestore(shortcut, m_party);
        ReadState(bytes);
        Unit().RestoreAnveltState(shortcut);

        CMekaGroupAnveltState restored = Unit().GetAnveltState();
        // The voices may come back in another order, which is no difference.
        std::ranges::sort(restored.voices);
        EXPECT_EQ(restored, saved) << shortcut;
        EXPECT_EQ(Loaded(SeUsers), "35");
        EXPECT_EQ(Loaded(VoiceUsers, kVoices), "3567");
        EXPECT_EQ(shared.expired(), !shortcut);
    }

    Unit().StashAnveltState();
    Unit().ReleaseStashedAnvelt(m_party);
    Unit().ReleaseAll({}, m_party);
    ExpectAllGivenBack();
}

TEST_F(MekaGroupTest, ADamagedStateCanStillBeGivenUp)
{
    Unit().LoadAll({3, -1, 1}, m_party);
    const auto good = SaveState();
    ReadDamaged(
        good,
        [&](const std::vector<std::uint8_t>& bytes) {
            // In the first pass this gives up what LoadAll took; otherwise reading a state over it
            // would lose track of those sounds.
            Unit().ReleaseAllAnvelt(m_party);
            ReadState(bytes);
            Unit().RestoreAnveltState(false);
            Unit().ReleaseAllAnvelt(m_party);
            EXPECT_EQ(Loaded(SeUsers), "");
        },
        500);
}

TEST_F(MekaGroupTest, VoiceLinesAreDrawnByTheirChances)
{
    CMekaGroupVoiceManager table;
    table.characterGroup = 0;
    table.InsertEmotion(-1);
    // Two lines of 30 in a hundred leave 40 for silence, so 1000 draws should give about 300, 300
    // and 400. The first line names group -1 and falls back to characterGroup, which is 0; the
    // second keeps its own 5.
    table.InsertOwnCategory(-1).name = "own";
    *table.EditRow(1, 0) = {{1, -1, 30}, {2, 5, 30}};
    std::vector<std::uint8_t> bytes;
    const auto file = CreateToolFile(ToolForm::Text);
    file->GetStream().OpenVector(bytes);
    table.SaveData(*file);
    // Cleared before reading, so everything checked below has come through the text form.
    table.Clear();
    file->GetStream().OpenMemory(bytes);
    table.LoadData(*file);

    EXPECT_EQ(table.GetCategoryName(0) + table.GetCategoryName(1) + table.GetCategoryName(2), "sharedownERROR!!");
    g_randomEngine.Seed(1);
    std::map<int, int> groups;
    for (int i = 0; i < 1000; ++i)
    {
        const MekaVoiceLine* line = table.SelectLine(1, 0);
        ++groups[line ? table.GetVoiceGroup(*line) : -1];
    }
    EXPECT_NEAR(groups[0], 300, 50);
    EXPECT_NEAR(groups[5], 300, 50);
    EXPECT_NEAR(groups[-1], 400, 50);
    EXPECT_EQ(table.SelectLine(1, 1), nullptr);

    CAnvelt set;
    set.InitWazaFlags();
    table.RegisterVoices(set, -1);
    EXPECT_THAT(set.GetList(AssetKind::Voice, 0), ElementsAre());
    // Only voice 1 lands in list 0; voice 2 has a group of its own, 5.
    table.RegisterCategory(set, 1);
    EXPECT_THAT(set.GetList(AssetKind::Voice, 0), ElementsAre(1));
}

TEST_F(MekaGroupTest, ThePartnerAnswersByTriggerNumberAndChance)
{
    CMekaPartnerCpuList written;
    // Both entries have the same key, and the second is empty, so Find must return the first. Task
    // 12 has -1 for its number, which fits any, but its trailing zeros keep it from being chosen.
    written.entries = {{0, 1, 2, {{5, 7, 10}, {2, 7, 11}, {2, -1, 12, 0, 0}, {1, -1, 13}}}, {0, 1, 2, {}}};
    CapturedSaves saved;
    ASSERT_TRUE(written.Save());
    Put("MekaPartnerCpuList.dat", saved.files.begin()->second);
    OpenPack();
    CMekaPartnerCpuList list;
    ASSERT_TRUE(list.Load());

    const auto task = [&](int cpu, int trigger, int number) {
        const PartnerAlgorithm* found = list.SelectAlgorithm(list.Find(0, 1, cpu), trigger, number);
        return found ? found->task : -1;
    };
    // Trigger 5 ignores the number: 0 finds task 10 although its row says 7. Trigger 2 does
    // compare, so 7 gives 11 and 6 gives nothing. Cpu 1 is not in the list, and SelectAlgorithm
    // must bear what Find returns then.
    EXPECT_THAT((std::vector{task(2, 5, 0), task(2, 2, 7), task(2, 2, 6), task(2, 1, 6), task(1, 5, 0)}),
                ElementsAre(10, 11, -1, 13, -1));
    EXPECT_TRUE(list.IsValid(list.entries[0]));
    EXPECT_FALSE(list.IsValid({0, 1, 3, {}}));
}

} // namespace
