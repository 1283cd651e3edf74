#include "base/Format.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapChange.h"
#include "battle/shot/Shot.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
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
#include "waza/asset/SpriteGroupManager.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroupManager.h"

namespace
{

// The moves of Sample/Moves/Tour.txt; their sprite group has the number of their own.
constexpr int kTour = 49;
constexpr int kWisp = 0;
constexpr int kLock = 2;

constexpr int kHeroine = 28;
constexpr int kSmallFoe = 51;
constexpr int kTallFoe = 53;
constexpr int kMiddleX = 1100;

// Writes the sample game's battle content anew, and opens it as the game would.
void OpenContent()
{
    using namespace sampledata;
    const std::filesystem::path folder = scenes::GetScratchFolder("moves");
    const Sources sources("Sample");
    Content content;
    for (const auto write : {WriteDefinition, WriteSprites, WriteMasterData, WriteModels, WriteMotions, WriteArenas})
        write(sources, content);
    content.Write(folder);

    ResetGlobalState();
    const std::filesystem::path former = std::filesystem::current_path();
    std::filesystem::current_path(folder);
    LoadGameData("System.dat");
    std::filesystem::current_path(former);
    g_contentPack = std::make_unique<CPack>();
    for (const char* archive : {"Picture.pac", "Sprite.pac"})
        g_contentPack->Open(host::FromUtf8((folder / archive).string()));
}

// A flame plays the tour of the body's events on the quay. Space slows the battle down, Enter tries the multi-lock, and
// Up lets the flame begin again.
class MovesPage final : public scenes::Page
{
public:
    MovesPage()
    {
        OpenContent();
        m_screen = scenes::NewSurface(g_nBaseScreenWidth, g_nBaseScreenHeight);
        g_surfaceManager = scenes::NewSurfaceManager(128 << 20);
        g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
        g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
        g_waveManager = std::make_unique<CWaveManager>(0);
        g_gfontManager = std::make_unique<CGFontManager>();
        g_objectManager = std::make_unique<CObjectManager>();

        g_battleModes = {g_scriptBattleMode};
        SignUpWorks();
        InitBattleSystem();
        InitBattleMode();
        CreateBattleManager(BattleMode::Script, -1);
        ChangeMap(0);
        g_wazaGroupManager->LoadGroup(kTour);
        g_spriteGroupManager->LoadSprite(kTour);

        m_heroine.Set(AddUnit(kHeroine, Side::Player, kMiddleX - 100, 270));
        AddUnit(kSmallFoe, Side::Enemy, kMiddleX - 400, 270);
        AddUnit(kTallFoe, Side::Enemy, kMiddleX + 250, 90);
        m_opCamera->LockObject(m_heroine.Get());
        m_opCamera->UpdateNow();
        StartWisp();
    }

    ~MovesPage() override
    {
        g_spriteGroupManager->ReleaseSprite(kTour);
        ReleaseBattleSystem();
        g_objectManager.reset();
        g_gfontManager.reset();
        g_waveManager.reset();
        g_animeManager.reset();
        g_splitSurfaceManager.reset();
        g_surfaceManager.reset();
        g_contentPack.reset();
    }

    void Update(const scenes::Input& input) override
    {
        if (input.IsDown(host::key::Space))
            m_lpScreenSpeed->SetChannel(SlowChannel::MoveEvent, 10, 200, 200);
        if (input.IsPressed(host::key::Up))
            StartWisp();
        if (input.IsPressed(host::key::Enter))
            StartLock();
        if (m_isLocking && !m_caster)
            FindMultiLock(*m_heroine)->ReleaseLocks();
        m_isLocking = static_cast<bool>(m_caster);

        CBattleCommon::UpdateBattleView();
        g_objectManager->Update(0);
        CBattleCommon::RunBattlePostUpdate();
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        g_objectManager->DrawScreen(*m_screen);
        scenes::Show(canvas, 0, 0, *m_screen);
        canvas.Fill({0, 0, canvas.Width(), 40}, 0xA0101828);
        if (m_wisp)
            canvas.Text(16, 10,
                        Format("%s  ブロック %d  HP %d    Space:スロー  Enter:マルチロック  ↑:はじめから",
                               m_wisp->GetWazaName().c_str(), m_wisp->m_move.running.block, m_wisp->m_combat.hp),
                        0xFFFFF6E0, 20);
    }

private:
    static CMeka* AddUnit(int group, int side, int x, int facing)
    {
        FindMekaGroup(group)->LoadAll({MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kFirst}, {});
        return CBattleCommon::CreateUnitRecordAt(side, -1, group, CUnit::kRelativeTension, x, GetFloorHeight(), 0,
                                                 facing);
    }

    void StartWisp()
    {
        if (m_wisp)
            m_wisp->Release();
        CBattleObjectParam param;
        param.moveGroup = kTour;
        param.move = kWisp;
        param.position = {kMiddleX - 260, GetFloorHeight(), 0};
        param.direction = kFaceRight;
        param.hp = 100;
        m_wisp.Set(CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false));
    }

    void StartLock()
    {
        CBattleObjectParam param;
        param.parent = m_heroine.Get();
        param.moveGroup = kTour;
        param.move = kLock;
        m_caster.Set(CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Player), param, false));
    }

    std::shared_ptr<CSurface> m_screen;
    BattleObjectPointer m_heroine;
    BattleObjectPointer m_wisp;
    BattleObjectPointer m_caster;
    bool m_isLocking = false;
};

const scenes::PageEntry<MovesPage> entry("moves", "技で動く物");

} // namespace
