/*
 * Builds and takes down what battles need, on nested levels. InitBattleSystem loads the lasting
 * tables and makes the script manager, InitBattleMode adds loaders, rules and screen objects, and
 * BeginBattle runs InitBattle and has CreateBattleManager start the mode. g_battleModeReady is
 * true from the end of InitBattleMode to the end of ReleaseBattleMode, and BeginBattle and
 * ReleaseBattle do nothing without it. ReleaseBattleMode works through kReleaseSteps from top to
 * bottom. ChangeCharacter swaps who plays leader or partner, in the middle of a battle if need be.
 */
#include "battle/mode/BattleSetup.h"

#include "base/Sjis.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleScript.h"
#include "battle/object/BattleObjectShadow.h"
#include "battle/object/ContactPairRegistry.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleRewards.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/BattleStep.h"
#include "battle/rule/EncountManager.h"
#include "battle/rule/MapChange.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleSounds.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Camera.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/FiredModels.h"
#include "battle/stage/Map.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/ModelTypeManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"
#include "ui/RadialLineManager.h"
#include "ui/SpeedLineManager.h"
#include "waza/asset/Anvelt.h"
#include "waza/asset/BattleVoiceGroupManager.h"
#include "waza/asset/MotionFaceGroupManager.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/map/MapGroupManager.h"
#include "waza/map/MapLoader.h"
#include "waza/move/WazaGroup.h"
#include "waza/term/TermManager.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"
#include "waza/unit/MekaPartnerCpuList.h"

#include <cstdarg>
#include <cstdio>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFirstLeader = 28;
constexpr int kFirstPartner = 29;

// A game mode in which the party does not remember who has played.
constexpr int kPassingCharacters = -999;

// What any battle may play.
constexpr int kCommonMoveGroups[] = {8, 0, 1, 2, 3, 4, 5, 6, 7, 10};
// The same groups as above in another order. A group added to one list belongs in the other too,
// or its loads and releases no longer match.
constexpr int kCommonMoveGroupsReleased[] = {10, 8, 0, 1, 2, 3, 4, 5, 6, 7};

// What the program itself plays and shows in battles.
std::unique_ptr<CAnvelt> g_programAnvelt;

template <class Table>
void LoadTable(std::unique_ptr<Table>& table)
{
    // The holder has the new table before Load runs, so code that Load calls can already reach it
    // through the global; a former table is destroyed here.
    table = std::make_unique<Table>();
    table->Load();
}

void LogHeading(const char* rule, const char* text)
{
    for (const char* line : {rule, text, rule})
        BattleLog("%s", line);
}

constexpr char kDoubleRule[] = "==============================================";
constexpr char kSingleRule[] = "------------------------------------";

template <class T, class... Arguments>
void MakeOnce(TObjectPointer<T>& object, Arguments... arguments)
{
    if (!object)
        object = RegisterObject(std::make_unique<T>(arguments...));
}

void ReleaseObject(const CObjectPointer& object)
{
    if (object)
        object->Release();
}

void LoadModelTables()
{
    GetModelTypeManager().Load(g_contentPack.get(), CModelTypeManager::kFileName);
    LoadItemList(g_contentPack.get());
    LoadDefaultParts(*g_surfaceManager, g_contentPack.get());
}

void LoadProgramAnvelt()
{
    g_programAnvelt = std::make_unique<CAnvelt>();
    // Without the file the object stays empty but exists, as LoadCommonAssets and
    // ReleaseCommonAssets use the pointer without a check.
    if (const auto file = OpenToolFileFromPack(kProgramAnveltPaths.entry))
        g_programAnvelt->LoadData(*file);
}

void MakeScreenObjects()
{
    MakeOnce(m_opScreenEffectManager);
    MakeOnce(m_opSpeedLineManager, false);
    MakeOnce(m_opRadialLineManager, false);
    if (!g_battleStatus.effectLines)
        m_opSpeedLineManager->m_bEnabled = m_opRadialLineManager->m_bEnabled = false;
    GetBattleHud().OnPlayBegins();
}

void MakeRules()
{
    m_lpScreenSpeed = std::make_unique<CScreenSpeed>();
    m_lpEncountManager = std::make_unique<CEncountManager>();
    m_lpBattleEventManager = std::make_unique<CBattleEventManager>();
    m_lpTeam = std::make_unique<CTeam>();
    for (const int side : {Side::MapObjects, Side::Player, Side::Enemy})
        m_lpTeam->AddSlot(side);
}

void LoadCommonAssets()
{
    g_spriteGroupManager->LoadSprite(CSpriteGroupManager::kCommonGroup);
    for (const int group : kCommonMoveGroups)
        g_wazaGroupManager->LoadGroup(group);
    g_programAnvelt->Load();
}

void ReleaseCommonAssets()
{
    g_spriteGroupManager->ReleaseSprite(CSpriteGroupManager::kCommonGroup);
    for (const int group : kCommonMoveGroupsReleased)
        g_wazaGroupManager->ReleaseGroup(group);
    g_programAnvelt->Release();
    ReleaseModelShadowSprite();
}

void EndBattleOfPlay()
{
    DeleteTemporaryUnitRecords();
    ReleaseBattle();
}

void SilenceAndFlush()
{
    ClearSeRequests();
    CBattleSE::ReleaseAll();
    // The objects released by the steps before this one are flushed here, while the loaders and
    // tables that later steps delete still exist.
    g_objectManager->FlushDeadObjects();
}

void LeaveBattleMode()
{
    // Does its work only in practice, and then sets the mode to Script itself; the line after it
    // covers the other modes.
    CBattleCommon::ReleasePractice();
    g_battleMode = BattleMode::Script;
    CBattleCommon::SetDefaultKeyMap(g_battleMode);
}

void EndLoaders()
{
    // The queue is emptied before the loader goes. This also reaches the map loader, which is
    // deleted only in a later step.
    FlushBattleLoaders();
    m_lpMekaLoader.reset();
}

void DeleteMapTable()
{
    m_lpMapGroupManager.reset();
    SetBattleViewRect(-1, -1, -1, -1);
}

// The global is a template argument, so each instance is a plain function without parameters and
// fits the run pointer of kReleaseSteps.
template <auto& Holder>
void Delete()
{
    Holder.reset();
}

template <auto& Object>
void Release()
{
    ReleaseObject(Object);
}

// The order matters: first the battle and its objects, then the flush of dead objects, then the
// unit loader, and the rules and tables last, since what goes early may still use what goes late.
// The name is only written to the log; run does the work.
constexpr struct
{
    const char* name;
    void (*run)();
} kReleaseSteps[] = {
    {"ReleaseBattle", EndBattleOfPlay},
    {"ナビゲーションボイスを解放する", ReleaseNaviVoices},
    {"汎用的に使う技データを解放する", ReleaseCommonAssets},
    {"DeleteAllObject", [] { CBattleCommon::DeleteObjectsOfType(CBattleCommon::kAllObjectTypes); }},
    {"m_opBattle->Delete", Release<m_opBattle>},
    {"m_opScreenEffectManager->Delete", Release<m_opScreenEffectManager>},
    {"m_opSpeedLineManager->Delete", Release<m_opSpeedLineManager>},
    {"m_opRadialLineManager->Delete", Release<m_opRadialLineManager>},
    {"m_lpMapGroupManager->Delete", ReleaseMapAnvelt},
    {"m_opGaugeManager->Delete", [] { GetBattleHud().ReleaseGauges(); }},
    {"m_opBattleInfoManager->Delete", [] { GetBattleHud().ReleaseOverlay(); }},
    {"m_spObjectManager->ControlDelete", SilenceAndFlush},
    {"プラクティス", LeaveBattleMode},
    {"m_lpMekaLoader", EndLoaders},
    {"m_lpScriptManager->Release", [] { m_lpScriptManager->ReleaseScriptObjects(); }},
    {"DeleteUnit", [] { CBattleCommon::DeleteUnitRecord(nullptr); }},
    {"m_lpScreenSpeed", Delete<m_lpScreenSpeed>},
    {"m_lpBattleEventManager", Delete<m_lpBattleEventManager>},
    {"m_lpEncountManager", Delete<m_lpEncountManager>},
    {"m_lpTeam", Delete<m_lpTeam>},
    {"m_lpMapLoader", Delete<m_lpMapLoader>},
    {"g_pMekaPartnerCpuList", Delete<g_pMekaPartnerCpuList>},
    {"m_lpMapGroupManager", DeleteMapTable},
    {"m_lpTermManager", Delete<g_termManager>},
    {"m_lpSpriteGroupManager", Delete<m_lpSeGroupManager>},
    {"m_lpVoiceGroupManager", Delete<m_lpVoiceGroupManager>},
};

// What the leader and the partner each have.
struct Role
{
    int player;
    int unitId;
    int algorithm; // MekaAssets
};

// Takes the battle apart before the swap and puts the unit back after it: the screen is cleared,
// the assets of the former character are released and the new ones requested, then the records
// change and the live unit is made anew. A negative number stands for nobody, so no assets are
// released or requested for it.
void ChangeCharacter(const Role& role, int charNo)
{
    const int former = CBattleCommon::GetPlayerCharNo(role.player);
    if (charNo == former)
        return;
    const UnitHandle record = CBattleCommon::FindUnitRecord(0, role.player);
    // Asked now, since clearing the screen below can take the live unit away.
    const bool wasOnField = record && record->GetLiveUnit();
    if (m_opBattle)
    {
        m_opBattle->ClearBattleScreen(true);
        m_opBattle->OnPlayersChange();
    }

    CScriptManager* scripts = GetScriptManager();
    const MekaAssets assets{MekaAssets::kAllMotions, MekaAssets::kFirst, role.algorithm};
    if (scripts && former >= 0)
        scripts->ReleaseUnitGroup(former, assets);
    ChooseForBattle(role.player, charNo);
    if (g_gameMode != kPassingCharacters)
        KeepForBattles(role.player, charNo);
    if (scripts && charNo >= 0)
        scripts->RequestUnitGroup(charNo, assets);
    CBattleCommon::ApplyEquipmentSet(role.player);

    if (record)
        ChangePlayer(*record.Get(), charNo);
    if (wasOnField)
        record->CreateLiveUnit(0, 0, 0, 0);
    // The record that goes by the role's unit id is looked up separately and has to change as
    // well.
    if (CUnit* scriptRecord = CBattleCommon::FindUnit(role.unitId))
        ChangePlayer(*scriptRecord, charNo);
}

} // namespace

void BattleLog(const char* format, ...)
{
    constexpr std::size_t kLongestLine = 1023;
    char text[kLongestLine + 2]; // with the second byte of a character that is cut
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    // The text goes in as an argument, so a percent sign in it is not read as a format.
    TraceDetail("%s", std::string(sjis::Truncate(text, kLongestLine)).c_str());
}

void InitBattleSystem()
{
    g_termRestrictGroup = -1;
    g_battleModeReady = false;
    g_toolPaths = false;
    ChooseForBattle(0, kFirstLeader);
    ChooseForBattle(1, kFirstPartner);
    g_battleTimers = {};
    CBattleCommon::ResetCommandSlots();
    for (int player = 0; player < kPlayerCount; ++player)
        CBattleCommon::RenewWeapon(player, false);

    LoadTable(g_spriteGroupManager);
    LoadModelTables();
    LoadTable(g_motionGroupManager);
    LoadTable(g_motionFaceGroupManager);
    LoadTable(g_mekaGroupManager);
    LoadTable(g_wazaGroupManager);
    // InitBattleMode takes this pointer as the sign that the system is set up.
    m_lpScriptManager = std::make_unique<CScriptManager>();
    LoadProgramAnvelt();
}

void ReleaseBattleSystem()
{
    // Comes first because its steps still use what is deleted below, such as g_programAnvelt and
    // m_lpScriptManager.
    ReleaseBattleMode();
    g_programAnvelt.reset();
    m_lpScriptManager.reset();
    g_wazaGroupManager.reset();
    g_mekaGroupManager.reset();
    g_motionFaceGroupManager.reset();
    g_motionGroupManager.reset();
    g_spriteGroupManager.reset();
    ReleaseDefaultParts();
}

void InitBattleMode()
{
    if (g_battleModeReady || !m_lpScriptManager)
        return;
    LogHeading(kDoubleRule, "InitBattleMode（バトルモード移行時に１度だけ実行する初期化）");
    g_motionGroupManager->LoadAll();
    g_pendingCameraValue = -1;
    LoadTable(m_lpSeGroupManager);
    LoadTable(m_lpVoiceGroupManager);
    LoadTable(g_termManager);
    LoadTable(m_lpMapGroupManager);
    LoadTable(g_pMekaPartnerCpuList);
    m_lpMekaLoader = std::make_unique<CMekaLoader>();
    m_lpMapLoader = std::make_unique<CMapLoader>();
    MakeScreenObjects();
    MakeRules();
    LoadCommonAssets();
    // Set last, so that no battle can begin before all of the above exists.
    g_battleModeReady = true;
    BattleLog("　→END");
}

void ReleaseBattleMode()
{
    if (!g_battleModeReady)
        return;
    LogHeading(kDoubleRule, "ReleaseBattleMode（バトルモード終了時に１度だけ実行する解放）");
    m_lpMekaLoader->Flush(); // what is still due needs the tables that go now
    ReleaseDiraviUnitGroup();
    ForgetFiredModels();
    g_motionGroupManager->ReleaseAll();
    CBattleCommon::GetHitPairRegistry().Clear();
    // Each step runs between two log lines, so a step that does not come back is the last name in
    // the log.
    for (const auto& [name, run] : kReleaseSteps)
    {
        BattleLog("　%s", name);
        run();
        BattleLog("　　→END");
    }
    // Cleared only after the steps, as ReleaseBattle, which the first of them calls, returns at
    // once without it.
    g_battleModeReady = false;
    BattleLog("　→END");
}

void FlushBattleLoaders()
{
    // Either loader may be absent: both are made by InitBattleMode, and EndLoaders deletes this
    // one before the other goes.
    if (m_lpMekaLoader)
        m_lpMekaLoader->Flush();
    if (m_lpMapLoader)
        m_lpMapLoader->Release();
    g_surfaceManager->FlushLoader();
    g_waveManager->GetLoader().Flush();
}

void PollBattleLoaders()
{
    if (m_lpMapLoader)
        m_lpMapLoader->Poll();
    if (m_lpMekaLoader)
        m_lpMekaLoader->Poll();
}

void InitBattle()
{
    LogHeading(kSingleRule, "InitBattle（バトル開始時に実行する初期化）");
    GetBattleHud().OnBattleBegins();
    GetBattleRewards().Prepare();
    if (m_opScreenEffectManager)
        m_opScreenEffectManager->PrepareCutIns();
}

void ReleaseBattle()
{
    if (!g_battleModeReady)
        return;
    LogHeading(kSingleRule, "ReleaseBattle（バトル終了時に実行する解放）");
    GetBattleHud().OnBattleReleased();
    m_lpScriptManager->PurgeScriptObjects();
    ResetBattleSpeed();
    ClearScreenEffects();
    g_mekaGroupManager->FreeDeferredWaza();
}

void BeginBattle(int mode, int argument)
{
    if (!g_battleModeReady)
        return;
    // A fight cleans up when it ends, which must not hit the new one.
    if (m_opBattle && IsHudBattle())
    {
        // CreateBattleManager would release it only after InitBattle, and CFightManager::Release
        // runs ReleaseBattle, which would then undo the fresh setup.
        m_opBattle->Release();
        g_objectManager->FlushDeadObjects();
    }
    g_nControllerState = ControllerState::Play;
    InitBattle();
    if (!CreateBattleManager(mode, argument))
        return; // nobody would end the wait
    // The script stands still from here until CFightManager::EndBattle, or the end of a wait in
    // CBattleScript, sets the word to Run.
    g_nWaitWord = WaitWord::Stopped;
    // -1 names no unit, so the wait lasts until every unit and map object has done its commands.
    if (mode == BattleMode::Script)
        GetScriptBattle()->WaitFor(CBattleScript::Wait::Idle, -1);
}

void CBattleCommon::ReleasePractice()
{
    if (g_battleMode != BattleMode::Practice)
        return;
    // Objects go before their manager, and the mode changes last, so a second call finds nothing
    // to do.
    DeleteObjectsOfType(kAllObjectTypes);
    ReleaseObject(m_opBattle);
    ReleaseBattle();
    ReleaseMapAnvelt();
    g_battleMode = BattleMode::Script;
}

void CBattleCommon::SetLeaderCharacter(int charNo)
{
    ChangeCharacter({0, kLeaderUnitId, MekaAssets::kEquipment}, charNo);
}

void CBattleCommon::SetPartnerCharacter(int charNo)
{
    ChangeCharacter({1, kPartnerUnitId, MekaAssets::kAsPartner}, charNo);
}
