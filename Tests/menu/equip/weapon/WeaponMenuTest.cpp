/*
 * Runs the weapon menu from its main screen through weapon lists, technique slots, boosts and
 * their confirmation, and checks what reaches the party and the items. The fixture's helpers press
 * real buttons and then run enough frames for the slides to end, because presses during a slide
 * are dropped. A boost goes from OpenBoost to Pick to Confirm, and the menu returns to its main
 * mode when its means are used up. Wealth closes the file with an account of everything owned,
 * which a long random run must keep constant.
 */
#include "menu/equip/weapon/WeaponMenu.h"

#include "adv/menu/CheckWindow.h"
#include "engine/platform/sound/Wave.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "menu/equip/WeaponFixture.h"
#include "menu/equip/weapon/LibidoBoostWindow.h"
#include "menu/equip/weapon/TrainingModeButton.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>
#include <array>
#include <deque>
#include <memory>
#include <random>
#include <set>
#include <vector>

namespace
{

using Mode = CWeaponMenu::Mode;

constexpr int kSlideFrames = 10; // both halves of the longest way

class WeaponMenuTest : public WeaponFixture
{
protected:
    // Members are initialised before this body, so the sword already exists and can be worn. The
    // party menu is a bare object: going back from the weapon menu needs somewhere to arrive. The
    // character bar is registered because some tests change the heroine with it.
    WeaponMenuTest()
    {
        g_menuMakers = {CWeaponMenu::GetMaker(),
                        {MenuType::Party, [](int) { return RegisterObject(std::make_unique<CObject>()); }}};
        g_menuCompanions = {{"character bar", ArrangeCharacterBar, PutCharacterBarAway}};
        m_heroine.weapon = m_sword;
        m_party.heroines[1].weapon = AddWeapon(small::Hammer);
    }

    // The companions are global and would otherwise stay registered for whatever test runs next.
    ~WeaponMenuTest() override { g_menuCompanions.clear(); }

    // Looked up anew at each call, since the menu object is replaced when the menu is closed and
    // opened again. The cast throws if another type of object is registered there.
    static CWeaponMenu& Menu() { return dynamic_cast<CWeaponMenu&>(*GetMenuObject(MenuType::Weapon)); }

    static void Open()
    {
        CMenuManager::GetInstance().SwitchMenu(MenuType::Weapon);
        Play("0 wheel 0", 2);
    }

    static void OpenWeapons()
    {
        Menu().OnSelectEquipWeapon();
        RunFrames(kSlideFrames);
    }

    // The slots are spread over one window per group, so the group is worked out first. It also
    // works while a list is open, which then serves the new slot.
    static void OpenSlot(int slot)
    {
        Press(*Menu().GetSlotWindow(GetSlotGroup(slot))->FindButton(slot));
        RunFrames(kSlideFrames);
    }

    static void OpenBoost(int kind)
    {
        Press(*Menu().GetBoostWindow()->FindButton(kind));
        RunFrames(kSlideFrames);
    }

    // -1 is the none entry.
    static void Pick(int item)
    {
        Press(GetTile(*Menu().GetItemWindow(), item));
        RunFrames(kSlideFrames);
    }

    static void Back()
    {
        CMenuManager::GetInstance().GoBack();
        RunFrames(kSlideFrames);
    }

    // The yes button comes first: !isYes is 0 for yes and 1 for no.
    static void Answer(bool isYes) { Press(*static_cast<CAnimeWindow&>(*g_checkWindow).GetButtons()[!isYes]); }

    // Until the result is gone; false when none came.
    static bool Confirm()
    {
        Answer(true);
        // The result has to be up after these frames. Whether it is shown must be read before it
        // is closed, and the frames after that let the menu slide back.
        RunFrames(33);
        const bool isShown = CPopupEffectManager::GetInstance().HasGetItemRare();
        CPopupEffectManager::GetInstance().CloseGetItemRare();
        RunFrames(32 + kSlideFrames);
        return isShown;
    }

    // Each kind of boost is paid from the stock of one heroine, whoever wears the item: kind 2
    // uses heroine 0, kind 3 heroine 1. Kinds paid with money have no stock and must not be
    // passed.
    int& Stock(int kind) { return m_party.heroines[kind - 2].libidoBoosts; }

    HeroineStatus& m_heroine = m_party.heroines[0];
    const int m_sword = AddWeapon(small::Sword);
};

TEST_F(WeaponMenuTest, WeaponNeedsLevelAndCapacityAndOpensItsChains)
{
    // One weapon is refused for its level 2, the other because its capacity of 6 is below the 7
    // that the punch costs. After either refusal the list stays open for another choice.
    const int high = AddWeapon(small::Blade, 2);
    const int weak = AddWeapon(small::Sword, 1, [](WeaponItem& item) { item.capacity = 6; });
    const int blade = AddWeapon(small::Blade);
    m_heroine.commands[0] = AddCommand(small::Punch);
    Open();
    EXPECT_EQ(Menu().GetSlotWindow(SlotGroup::Normal)->GetButtons().size(), 2u);

    OpenWeapons();
    for (const int refused : {high, weak})
    {
        Pick(refused);
        EXPECT_EQ(m_heroine.weapon, m_sword);
        EXPECT_EQ(Menu().GetMode(), Mode::WeaponList);
    }
    Pick(blade);
    EXPECT_EQ(m_heroine.weapon, blade);
    ASSERT_EQ(Menu().GetMode(), Mode::Main);
    const CCommandWindow& chain = *Menu().GetSlotWindow(SlotGroup::Normal);
    ASSERT_EQ(chain.GetButtons().size(), 6u);
    // The window must have grown with the chain from two places to six, or its last button would
    // hang out below.
    EXPECT_LE(GetObjectRect(*chain.FindButton(5)).bottom, GetObjectRect(chain).bottom);
}

TEST_F(WeaponMenuTest, TechniqueLeavesItsOldSlotAndMustFitTheCapacity)
{
    const int punch = m_party.heroines[1].commands[5] = AddCommand(small::Punch); // beyond her hammer's four places
    const int dear = AddCommand(small::Punch, [](CommandItem& item) { item.cost = 14; });
    Open();
    OpenSlot(0);
    // Equipping moves the technique: it leaves the other heroine's slot even though her weapon
    // never reached that place.
    Pick(punch);
    EXPECT_EQ(m_heroine.commands[0], punch);
    EXPECT_EQ(m_party.heroines[1].commands[5], -1);

    // In slot 1 the cost is added to the punch in slot 0, and 7 + 14 = 21 is more than the sword
    // holds. In slot 0 it replaces the punch, and 14 alone fits.
    OpenSlot(1);
    Pick(dear);
    EXPECT_EQ(m_heroine.commands[1], -1);
    OpenSlot(0); // the list serves the other slot now, whose own cost is given back
    Pick(dear);
    EXPECT_EQ(m_heroine.commands[0], dear);

    OpenSlot(0);
    Pick(-1);
    EXPECT_EQ(m_heroine.commands[0], -1);
    EXPECT_EQ(Menu().GetMode(), Mode::Main);
}

TEST_F(WeaponMenuTest, FirstFinisherIsExplained)
{
    const int finish = AddCommand(small::Finish);
    // Marks all help pages as unseen, so that the flag below can only come from this pick.
    std::ranges::fill(m_party.helpSeen, 0u);
    Open();
    OpenSlot(CommandSlot::Break);
    Pick(finish);
    EXPECT_TRUE(m_party.IsHelpSeen(59));
    // Only the matching page may be used up; another one marked here would never be shown to the
    // player.
    EXPECT_FALSE(m_party.IsHelpSeen(55));
}

TEST_F(WeaponMenuTest, BackLeavesTheListFirstAndKeepsTheHeroine)
{
    Open();
    GetCharacterBar().Select(1);
    OpenWeapons();
    Back();
    EXPECT_EQ(Menu().GetMode(), Mode::Main);
    EXPECT_EQ(Menu().GetCharNo(), 1);
    EXPECT_EQ(GetCharacterBar().GetSelected(), 1);
    // Four places are those of the second heroine's hammer; the first heroine's sword would show
    // two.
    EXPECT_EQ(Menu().GetSlotWindow(SlotGroup::Normal)->GetButtons().size(), 4u);
    Back();
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    EXPECT_FALSE(GetMenuObject(MenuType::Weapon));
}

TEST_F(WeaponMenuTest, PressesDuringTheSlidesAreDropped)
{
    const int punch = AddCommand(small::Punch);
    Open();
    // Called directly, without the frames that OpenSlot adds, so the pick comes while the list is
    // still sliding in. The frames within Pick then finish the slide.
    Menu().SelectChangeCommand(0);
    Pick(punch);
    // The same for the way out: GoBack starts the slide and the next pick follows at once.
    CMenuManager::GetInstance().GoBack();
    Pick(punch);
    EXPECT_EQ(m_heroine.commands[0], -1);
    EXPECT_EQ(Menu().GetMode(), Mode::Main);
}

TEST_F(WeaponMenuTest, KeysReachEveryButtonOfTheMainScreen)
{
    // The blade's six places and a boost in every stock give the main screen its buttons to visit.
    m_heroine.weapon = AddWeapon(small::Blade);
    for (HeroineStatus& status : m_party.heroines)
        status.libidoBoosts = 1;
    Open();
    const ButtonKinds kinds = FindMenuRow(MenuType::Weapon)->kinds;
    std::set<CButton*> reached{g_focus.Get()};
    // A breadth-first search over the focus: each button found is queued once and later tried in
    // all four directions. The set stops it from going round in circles.
    for (std::deque<CButton*> open{g_focus.Get()}; !open.empty(); open.pop_front())
    {
        for (const Direction direction : {Direction::Up, Direction::Down, Direction::Left, Direction::Right})
        {
            // The previous direction moved the focus away, so it is put back on the button under
            // test before each move.
            GetSystemCommand().SetFocus(open.front()->m_nId);
            GetSystemCommand().MoveFocus(direction, kinds, {.isSameLine = true});
            if (reached.insert(g_focus.Get()).second)
                open.push_back(g_focus.Get());
        }
    }
    EXPECT_EQ(std::ranges::count(reached, ButtonKind::Equipment, &CButton::GetKind), 1 + 21 + 7 + 1);
}

TEST_F(WeaponMenuTest, EachBoostSpendsItsOwnStockAndTellsWhatItDid)
{
    m_heroine.weapon = AddWeapon(small::Blade);
    const int slash = AddCommand(small::Slash);
    const struct
    {
        int kind;
        int item;
        const char* result;
    } cases[] = {
        {BoostKind::WeaponCapacity, m_heroine.weapon, "装備可能量が 3 増えた！"},
        {BoostKind::WeaponEffect, m_heroine.weapon, "x(+2)"},
        {BoostKind::CommandCost, slash, "コストが 1 下がった！"},
        {BoostKind::CommandAttack, slash, "攻撃力が 3 上がった！"},
        {BoostKind::CommandEffect, slash, "x(+2)"},
    };
    // Five kinds draw on five separate stocks, so a boost that took from the wrong one would leave
    // its own at 1 or find a later one empty.
    for (const auto& test : cases)
        Stock(test.kind) = 1;
    Open();
    for (const auto& test : cases)
    {
        OpenBoost(test.kind);
        Pick(test.item);
        EXPECT_TRUE(Confirm());
        EXPECT_EQ(Menu().GetPowerup().GetResult(), test.result);
        EXPECT_EQ(Stock(test.kind), 0);
        ASSERT_EQ(Menu().GetMode(), Mode::Main) << "the stock is used up";
        // With nothing left in the stock, the button must not open a list.
        OpenBoost(test.kind);
        ASSERT_EQ(Menu().GetMode(), Mode::Main);
    }
}

TEST_F(WeaponMenuTest, ATechniqueThatCostsNothingTakesNoBoostForIt)
{
    const int free = AddCommand(small::Slash, [](CommandItem& item) { item.cost = 0; });
    Stock(BoostKind::CommandCost) = 1;
    Open();
    OpenBoost(BoostKind::CommandCost);
    Pick(free);
    // The refusal comes before the question, so neither the stock nor the slot is touched.
    EXPECT_FALSE(g_checkWindow);
    EXPECT_EQ(Stock(BoostKind::CommandCost), 1);
    EXPECT_EQ(m_items.FindCommand(free).slots[0], PowerupSlot::Empty);
}

TEST_F(WeaponMenuTest, SlotIsPaidOnlyAfterYesAndTheListStaysWhileMoneyIsLeft)
{
    // The second slot of a level 1 weapon costs 2 * 2 * 10 = 40 and leaves 1. The third would cost
    // 3 * 3 * 10 = 90.
    m_party.money = 41;
    Open();
    OpenBoost(BoostKind::WeaponSlot);
    Pick(m_sword);
    // Going back while the question is open must not close it; it still waits for its answer.
    Back();
    ASSERT_TRUE(g_checkWindow);
    Answer(false);
    RunFrames(2);
    EXPECT_EQ(m_party.money, 41);

    Pick(m_sword);
    EXPECT_TRUE(Confirm());
    EXPECT_EQ(m_party.money, 1);
    EXPECT_THAT(m_items.FindWeapon(m_sword).slots, testing::ElementsAre(1, 1, 0, 0, 0, 0, 0, 0, 0, 0));
    ASSERT_EQ(Menu().GetMode(), Mode::Powerup);
    Pick(m_sword);
    EXPECT_FALSE(g_checkWindow) << "90 are needed";
}

TEST_F(WeaponMenuTest, SkippingAsksNothingAndNeverSpendsAnEmptyStock)
{
    const int slash = AddCommand(small::Slash);
    Stock(BoostKind::CommandAttack) = 2;
    Open();
    OpenBoost(BoostKind::CommandAttack);
    // Holding this input skips the question and the result, so each pick boosts at once. The third
    // pick meets an empty stock, which must stay at 0 and not drop to -1.
    g_inputState.held[0] = InputBit::Third;
    for (int press = 0; press < 3; ++press)
        Pick(slash);
    RunFrames(30);
    EXPECT_EQ(m_items.FindCommand(slash).attack, 66);
    EXPECT_EQ(Stock(BoostKind::CommandAttack), 0);
    EXPECT_FALSE(CPopupEffectManager::GetInstance().HasGetItemRare());
    EXPECT_EQ(Menu().GetMode(), Mode::Main);
}

TEST_F(WeaponMenuTest, ChallengesHaveNoPowerups)
{
    g_gameMode = GameMode::Checker;
    Open();
    EXPECT_FALSE(Menu().GetBoostWindow());
}

TEST_F(WeaponMenuTest, TrainingIsRefusedInFreeActionOverTheMapAndInATalk)
{
    Open();
    CTrainingModeButton training(0, 0);
    g_battleMode = BattleMode::FreeAction;
    training.Execute();
    g_battleMode = BattleMode::Script;
    // An object in the location menu's place stands for the open map. It is released again below,
    // so that the next refusal can only come from the talk.
    GetMenuObject(MenuType::Location).Set(RegisterObject(std::make_unique<CObject>()));
    training.Execute();
    EXPECT_EQ(g_currentMenuType, MenuType::Weapon);

    GetMenuObject(MenuType::Location)->Release();
    g_nWaitWord = WaitWord::Message;
    training.Execute();
    EXPECT_EQ(g_currentMenuType, MenuType::Weapon) << "somebody talks";
    g_nWaitWord = WaitWord::Stopped;
    training.Execute();
    // Once nothing stands in the way, the menu closes and the practice is left as a pending action
    // for the controller.
    EXPECT_EQ(g_currentMenuType, MenuType::None);
    EXPECT_EQ(g_nControllerState, ControllerState::PendingAction);
    EXPECT_EQ(g_pendingAction, PendingAction::EnterPractice);
}

TEST_F(WeaponMenuTest, EveryPressSoundsOnce)
{
    struct Sound : CWave
    {
        void Play() override { ++plays; }
        int plays = 0;
    };
    const auto select = std::make_shared<Sound>();
    Open();
    // Set after Open, so that sounds of the opening are not counted.
    g_systemSounds[SystemSe::Select] = select;
    OpenSlot(0);
    EXPECT_EQ(select->plays, 1);
    Pick(-1);
    EXPECT_EQ(select->plays, 2) << "a tile plays it itself";
    CTrainingModeButton training(0, 0);
    Press(training);
    EXPECT_EQ(select->plays, 3);
    // The table is global and would keep the counter beyond this test.
    g_systemSounds[SystemSe::Select] = nullptr;
}

// Everything that the party owns, with what is in the items counted back at its price.
struct Wealth
{
    std::multiset<int> ids;
    int money = 0;
    std::array<int, kHeroineCount> boosts{};

    bool operator==(const Wealth&) const = default;

    // A weaponLevel of 0 marks a technique, which has another price list. Open slots come before
    // closed ones, so the loop can stop at the first closed one. The third slot of a level 5
    // weapon counts 5 * 3 * 3 * 10 = 450, the second slot of a technique 2 * 2 * 100 = 400. Slots
    // that were open from the start are counted too, which does no harm, as they are in both
    // totals.
    void Add(const ItemRecord& item, int weaponLevel)
    {
        constexpr int kWeaponBases[] = {1, 2, 3, 4, 5, 6, 8, 12, 16, 20};
        ids.insert(item.id);
        for (int i = 0; i < ItemRecord::kSlotCount && item.slots[i] != PowerupSlot::Closed; ++i)
        {
            money += weaponLevel > 0 ? weaponLevel * kWeaponBases[i] * kWeaponBases[i] * 10 : (i + 1) * (i + 1) * 100;
            if (item.slots[i] != PowerupSlot::Empty)
                ++boosts.at(item.slots[i] - 2);
        }
    }

    // Money and unspent boosts are added to what the items contain. Paying for a slot or a boost
    // only shifts value from one side to the other, so the totals stay equal.
    static Wealth Count(const BATTLESTATUS& party, const ITEMSTORAGE& items)
    {
        Wealth wealth{.ids = {}, .money = party.money};
        for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        {
            wealth.boosts[heroine] += party.heroines[heroine].libidoBoosts;
            for (int i = 0; i < items.GetWeaponCount(heroine); ++i)
                wealth.Add(items.GetWeapon(heroine, i), items.GetWeapon(heroine, i).level);
            for (int i = 0; i < items.GetCommandCount(heroine); ++i)
                wealth.Add(items.GetCommand(heroine, i), 0);
        }
        for (int i = 0; i < items.GetSharedCommandCount(); ++i)
            wealth.Add(items.GetSharedCommand(i), 0);
        return wealth;
    }
};

// Presses, answers and steps back come at any moment, also in the middle of slides and flashes.
TEST_F(WeaponMenuTest, NoSequenceLosesOrDoublesAnItemOrMoney)
{
    for (const int row : {small::Blade, small::Heirloom, small::Hammer})
        for (const int level : {1, 5})
            AddWeapon(row, level);
    for (const int row : {small::Punch, small::AirPunch, small::Slash, small::Smash, small::Finish})
        for (int copy = 0; copy < 3; ++copy)
            AddCommand(row);
    m_party.money = 9000;
    for (HeroineStatus& status : m_party.heroines)
        status.libidoBoosts = 3;
    const Wealth atFirst = Wealth::Count(m_party, m_items);
    const int changesAtFirst = m_party.equipmentChanges;

    // The fixed seed repeats the same presses in each run, so the step in a failure message can be
    // reached again.
    std::mt19937 random(50);
    for (int step = 0; step < 4000; ++step)
    {
        // Going back can have left the menu for the party menu.
        if (g_currentMenuType != MenuType::Weapon)
            CMenuManager::GetInstance().SwitchMenu(MenuType::Weapon);
        CMenuManager::GetInstance().Update();
        std::vector<CButton*> buttons;
        // Collects what a player could press now. The training button is left out because it would
        // close the menu for practice.
        for (CButton* button : g_buttonList)
            if (button && button->m_bEnabled && button->GetRow() < 0 && button->AcceptsInput() &&
                !dynamic_cast<CTrainingModeButton*>(button))
                buttons.push_back(button);

        g_inputState.held[0] = random() % 2 * InputBit::Third;
        // When no button takes input, a result may be covering the menu, and closing it lets the
        // run go on.
        if (buttons.empty())
            CPopupEffectManager::GetInstance().CloseGetItemRare();
        else if (random() % 16 == 0 && !g_checkWindow)
            CMenuManager::GetInstance().GoBack();
        else
            Press(*buttons[random() % buttons.size()]);
        // One or two frames are far fewer than a slide takes, so many presses fall into the middle
        // of one.
        RunFrames(1 + random() % 2);

        ASSERT_TRUE(Wealth::Count(m_party, m_items) == atFirst) << step;
        ASSERT_GE(m_party.money, 0);
        // Shared by both heroines, so a technique worn twice fails even when the two slots belong
        // to different ones.
        std::set<int> equipped;
        for (const int heroine : {0, 1})
        {
            const HeroineStatus& status = m_party.heroines[heroine];
            ASSERT_GE(status.libidoBoosts, 0);
            ASSERT_EQ(m_items.CanEquipWeapon(status.weapon, heroine), ITEMSTORAGE::CanEquip) << step;
            for (const int id : status.commands)
                ASSERT_TRUE(id == -1 || (atFirst.ids.contains(id) && equipped.insert(id).second)) << step;
        }
    }
    // Proves that the run really paid, boosted and equipped; a menu that ignored every press would
    // pass the checks above.
    EXPECT_LT(m_party.money, 9000);
    EXPECT_LT(Stock(BoostKind::CommandAttack), 3);
    EXPECT_GT(m_party.equipmentChanges, changesAtFirst + 50);
}

} // namespace
