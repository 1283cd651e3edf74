/*
 * Times the item window's lists at their full size: building and sorting them, and drawing frames
 * while the largest one scrolls. FullShelves fills the shelves of weapons, commands and costumes
 * in the global storage and equips the first heroine. The sorting benchmark needs nothing more,
 * while the scrolling one also writes and opens the sample's pictures and fonts and puts a real
 * window on the screen.
 */
#include "GameFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/equip/items/ItemWindow.h"
#include "sampledata/art/Font.h"
#include "sampledata/sprite/Sprite.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ScreenEffects.h"
#include "ui/SystemFonts.h"
#include "ui/SystemSprites.h"
#include "ui/widgets/ScrollBar.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <memory>

// Lists of 999 items: built and sorted in under 5 ms, and scrolled in software within a frame of 16 ms.

namespace
{

constexpr int kCount = CItemShelf<WeaponItem>::kCapacity;
constexpr int kByValue = 2; // the order: cost, attack, toughness

// The base given to GameFixtureOn. Its virtual destructor is all that it brings.
struct Nothing
{
    virtual ~Nothing() = default;
};

// The first heroine's shelves are full, of all rows that she can have.
struct FullShelves : GameFixtureOn<Nothing>
{
    using GameFixtureOn::RunFrames;

    FullShelves()
    {
        g_settings = DefaultSettings();
        CBattleCommon::g_battleStatus.Initialize(true);
        ITEMSTORAGE& items = GetItemStorage();
        for (int i = 0; i < kCount; ++i)
        {
            // Levels run from 1 to 99 in a scattered order: i = 3 gives 1 + 111 % 99 = 13. As 37
            // and 99 have no common factor, any 99 items in a row have all 99 levels, and sorting
            // has real work to do.
            const int level = 1 + i * 37 % 99;
            items.AddWeapon(CreateWeaponItem(i % 10, level, i % 5 == 0));
            items.AddCommand(CreateCommandItem(i % 8, level, i % 5 == 0));
            items.AddCostume(CreateCostumeItem(i % 14, level, i % 5 == 0));
        }
        HeroineStatus& heroine = CBattleCommon::g_battleStatus.heroines[0];
        heroine.level = BATTLESTATUS::kMaxLevel;
        // Slot 0 gets the last command of the shelf, slot 1 the one before it, and so on.
        for (int slot = 0; slot < CommandSlot::Count; ++slot) // those that take longest to find
            heroine.commands[slot] = items.GetSharedCommand(kCount - 1 - slot).id;
    }

    ~FullShelves() override
    {
        // This body runs before the members and the base are destroyed, so fonts and sprites go
        // while the game around them still exists.
        ReleaseSystemGlyphFonts();
        ReleaseSystemSprites();
    }

    // The path starts at the current directory, so the benchmark has to be run from the folder
    // that holds "Sample".
    const sampledata::Sources sources{(std::filesystem::current_path() / "Sample").string()};
    SampleGame game;
};

// The argument is the ItemType.
void BuildAndSortItemList(benchmark::State& state)
{
    const FullShelves shelves;
    const auto type = static_cast<ItemType>(state.range(0));
    for (auto _ : state)
    {
        // Built anew in each round, because SortItemList changes the list in place and a second
        // sort would meet one already in order. Building is therefore part of the time.
        ItemList list = BuildItemList(type, type == ItemType::Command ? ItemAction::Equip : ItemAction::Convert, 0, 0);
        SortItemList(list, type, kByValue, true);
        state.counters["entries"] = static_cast<double>(list.size());
    }
}
BENCHMARK(BuildAndSortItemList)->DenseRange(0, 2)->Unit(benchmark::kMillisecond);

// One frame of the largest list, which moves by half a row each time.
void ScrollItemList(benchmark::State& state)
{
    const FullShelves shelves;
    sampledata::Content content;
    sampledata::WriteSprites(shelves.sources, content);
    sampledata::WriteFonts(shelves.sources, content);
    // The packs have to be on disk and open before the system's sprites and fonts are loaded from
    // them.
    content.Write(shelves.game.folder / "game");
    for (const auto& file : std::filesystem::directory_iterator(shelves.game.folder / "game"))
        if (file.path().extension() == ".pac")
            g_contentPack->Open(file.path().string());
    LoadSystemSprites();
    LoadSystemGlyphFonts();
    GetScreenEffects().LoadFromStateMap(false);

    CObject& owner = *RegisterObject(std::make_unique<CObject>());
    const ItemListSetup setup{0, ItemType::Command, ItemAction::OpenSlot, 10, 10};
    RegisterObject(std::make_unique<CItemWindow>(owner, setup, 0, 33))->SetSortOrder(kByValue, true);
    // Lets the new window run for some frames before anything is measured.
    shelves.RunFrames(30);
    const auto screen = g_surfaceManager->Create(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Plain);
    g_objectManager->DrawScreen(*screen); // reads the pictures
    int step = 0;
    for (auto _ : state)
    {
        // Moves by 30, half a row, from 0 to 179 * 30 = 5370. The benchmark is registered with 180
        // iterations, so each position is drawn once and the list does not jump back to its top.
        g_scrollBar->SetPosition(step++ % 180 * 30);
        shelves.RunFrames(1);
        g_objectManager->DrawScreen(*screen);
    }
    // Without pictures the frames would have less to draw and the times would look too good, so
    // the result is then marked as an error.
    if (!g_systemSprites[SystemSprite::Window] || !g_glyphFonts[SystemFont::Ascii16B])
        state.SkipWithError("the pictures are missing");
}
BENCHMARK(ScrollItemList)->Iterations(180)->Unit(benchmark::kMillisecond);

} // namespace
