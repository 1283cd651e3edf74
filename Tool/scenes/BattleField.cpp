/*
 * Sets up everything a battle needs outside the full game, and takes it down again. The
 * constructor writes and opens the content, makes the global managers and then starts the battle
 * system on map 0. AddUnit, Update and Draw work on that global state, so they need a living
 * BattleField, and two at once would replace each other's managers. Update has to run once per
 * frame; Draw only shows what is there.
 */
#include "scenes/BattleField.h"

#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapChange.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/work/Works.h"
#include "engine/graphics/GFontManager.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "host/Text.h"
#include "sampledata/Definition.h"
#include "sampledata/arena/Arenas.h"
#include "sampledata/master/MasterData.h"
#include "sampledata/model/Models.h"
#include "sampledata/model/Motions.h"
#include "sampledata/sprite/Sprite.h"
#include "scenes/Surfaces.h"
#include "state/BattleScene.h"
#include "state/GameData.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "waza/unit/MekaGroupManager.h"

namespace scenes
{
namespace
{

// Writes the sample game's battle content anew, and opens it as the game would.
void OpenContent()
{
    using namespace sampledata;
    // The sources are named before the working folder changes below, and the content is complete
    // on disk before the game's loaders look for it.
    const std::filesystem::path folder = scenes::GetScratchFolder("battle");
    const Sources sources("Sample");
    Content content;
    for (const auto write : {WriteDefinition, WriteSprites, WriteMasterData, WriteModels, WriteMotions, WriteArenas})
        write(sources, content);
    content.Write(folder);

    // Comes before LoadGameData, so that the reset cannot undo what is loaded.
    ResetGlobalState();
    // LoadGameData gets a bare file name, so the working folder is switched for this one call. It
    // is put back because other relative paths count on the former one.
    const std::filesystem::path former = std::filesystem::current_path();
    std::filesystem::current_path(folder);
    LoadGameData("System.dat");
    std::filesystem::current_path(former);
    g_contentPack = std::make_unique<CPack>();
    for (const char* archive : {"Picture.pac", "Sprite.pac"})
        g_contentPack->Open(host::FromUtf8((folder / archive).string()));
}

} // namespace

// The order matters: the split surface and anime managers are handed *g_surfaceManager, so that
// one is made first. The battle modes are filled in before InitBattleMode, and the map is changed
// only once the battle manager exists.
BattleField::BattleField()
{
    OpenContent();
    m_screen = scenes::NewSurface(g_nBaseScreenWidth, g_nBaseScreenHeight);
    g_surfaceManager = scenes::NewSurfaceManager(128 << 20);
    g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
    g_waveManager = std::make_unique<CWaveManager>(0);
    g_gfontManager = std::make_unique<CGFontManager>();
    g_objectManager = std::make_unique<CObjectManager>();

    g_battleModes = {g_scriptBattleMode, g_adventureBattleMode};
    SignUpWorks();
    InitBattleSystem();
    InitBattleMode();
    CreateBattleManager(BattleMode::Script, -1);
    ChangeMap(0);
}

// The battle system goes first, while the managers still exist. They follow in the reverse order
// of their making, so the surface manager outlives the two that were given a reference to it.
BattleField::~BattleField()
{
    ReleaseBattleSystem();
    g_objectManager.reset();
    g_gfontManager.reset();
    g_waveManager.reset();
    g_animeManager.reset();
    g_splitSurfaceManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
}

CMeka* BattleField::AddUnit(int group, int side, int x, int facing)
{
    // The motions and other assets of the group are loaded before the unit is made from them. The
    // group must be a known one, as the result of the search is used directly.
    FindMekaGroup(group)->LoadAll({MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kFirst}, {});
    return CBattleCommon::CreateUnitRecordAt(side, -1, group, CUnit::kRelativeTension, x, GetFloorHeight(), 0, facing);
}

// Both flushes come last, after the objects and the battle's later steps have run, so that what
// those steps add or end is dealt with in the same frame.
void BattleField::Update()
{
    CBattleCommon::UpdateBattleView();
    g_objectManager->Update(0);
    CBattleCommon::RunBattlePostUpdate();
    g_objectManager->FlushNewObjects();
    g_objectManager->FlushDeadObjects();
}

void BattleField::Draw(Canvas& canvas, std::string_view caption)
{
    // The game draws into its own surface, which is then copied to the canvas. The half-clear bar
    // and the caption come afterwards, or the picture would cover them.
    g_objectManager->DrawScreen(*m_screen);
    Show(canvas, 0, 0, *m_screen);
    canvas.Fill({0, 0, canvas.Width(), 40}, 0xA0101828);
    canvas.Text(16, 10, caption, 0xFFFFF6E0, 20);
}

} // namespace scenes
