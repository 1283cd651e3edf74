/*
 * Writes the battle that a script has set up into a block of a save and builds it again from such
 * a block. The block carries no tags, so the reading side must take the same values in the same
 * order as the writing side: a short head with version, players and switches, then the battle
 * itself if there is one. Things that point at one another are joined only after all lists have
 * been read. The other functions carry battle state over the end of a scene, the return to it and
 * the start of a new game.
 */
#include "battle/script/BattleSave.h"

#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleScript.h"
#include "battle/mode/BattleSetup.h"
#include "battle/mode/Practice.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/EncountManager.h"
#include "battle/rule/MapChange.h"
#include "battle/rule/MapObject.h"
#include "battle/script/EffectMaker.h"
#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Camera.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/Team.h"
#include "dressup/costume/CostumeManager.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "game/SceneSteps.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "game/party/PreviousGame.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/FieldRows.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "waza/map/MapGroupManager.h"

#include <array>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

// With the assets of moves, then with who plays after the battle.
constexpr int kFirstVersion = 1;
constexpr int kSecondVersion = 2;
// A value added to the end of the block needs a higher number here and a test in ReadBattle,
// because ReadBattleScriptState refuses a block whose version is above this one.
constexpr int kVersion = 3;
// Stands in the place of the map number; neither the map flag nor the camera's target then follows
// in the block.
constexpr int kNoMap = -1;

// Numbers of g_hudSwitch.
enum OptionSwitch
{
    ComboDisplay = 85,
    ComboTable = 86,
    ComboList = 87,
    ChainExtension = 88,
    ComboPanels = 89,
    DamageNumbers = 90,
    NoPracticeAttacks = 120,
};

// Looks at one bit alone: a switch of 5 is on, one of 3 or 8 is off.
bool IsOn(OptionSwitch number)
{
    return g_hudSwitch[number] & 4;
}

template <class T>
void WriteList(CFile& file, const ScriptObjectList<T>& list)
{
    file.WriteInt(list.GetCount());
    for (const auto& entry : list)
        entry->Save(file);
}

template <class T>
void ReadList(CFile& file, ScriptObjectList<T>& list)
{
    // The failure test ends the loop at the first bad read, so a damaged count does not go on
    // filling the list with empty entries.
    for (std::uint32_t count = file.ReadCount(8); count > 0 && !file.HasFailed(); --count)
        list.Add(std::make_unique<T>()).Load(file);
}

// Practice loads its map by itself.
void WriteMap(CFile& file)
{
    const int map = g_battleMode == BattleMode::Practice || !m_opCamera ? kNoMap : m_lpMapGroupManager->m_nCurrentMap;
    file.WriteInt(map);
    if (map != kNoMap)
    {
        file.WriteInt(m_lpMapGroupManager->m_bMapFlag);
        m_opCamera->SaveTarget(file);
    }
    // The objects are written with or without a map, so their count stands in the block in both
    // cases.
    const CBattleObjectList& objects = GetObjectsOfType(ObjectType::MapObject);
    file.WriteInt(objects.GetCount());
    for (const CBattleObject& object : objects)
        object.Save(file);
}

// Answers whom the camera follows.
CCamera::SavedTarget ReadMap(CFile& file)
{
    CCamera::SavedTarget target;
    if (const int map = file.ReadInt(); map != kNoMap)
    {
        const bool hasFlag = file.ReadInt() != 0;
        target = CCamera::ReadTarget(file);
        // The flag and the target are read before this test, so no map is loaded from a broken
        // block. The map comes without its own objects because the saved ones follow.
        if (file.HasFailed() ||
            !ChangeMap(map, {.withMapObjects = false, .showsLoading = true, .setsMapFlag = hasFlag}))
            file.SetFailed();
    }
    for (std::uint32_t count = file.ReadCount(4); count > 0 && !file.HasFailed(); --count)
        LoadMapObject(file);
    return target;
}

// Needs g_gameMode from the block already in place. On failure it may leave a half-built battle,
// which ReadBattleScriptState then releases.
void ReadBattle(CFile& file, int version)
{
    if (g_gameMode == GameMode::Diravi)
        LoadDiraviWazaGroups();
    InitBattleMode();
    // The managers used below are reached through pointers, so this has to succeed before the
    // first of them is touched.
    if (!CreateBattleManager(BattleMode::Script, -1))
    {
        file.SetFailed();
        return;
    }
    CScriptManager& scripts = *m_lpScriptManager;
    // The map and its objects come first: the script's map objects, read next, look theirs up by
    // id. The camera's target is only kept for now, since units do not exist yet.
    const CCamera::SavedTarget target = ReadMap(file);
    ReadList(file, scripts.m_mapObjects);
    scripts.ReadGroups(file);
    ReadList(file, scripts.m_units);
    ReadList(file, scripts.m_effects);
    m_lpEncountManager->Load(file);
    m_lpBattleEventManager->Load(file);
    m_lpTeam->Load(file);
    // A block of version 1 ends before this, and one of version 2 has the assets but no players to
    // come.
    if (version > kFirstVersion)
        scripts.ReadMoveAssets(file);
    if (version > kSecondVersion)
        SetPlayersToCome(file.ReadInt());

    // Waits for the whole list, so that a unit can find one that was read after it.
    for (const auto& unit : scripts.m_units)
        unit->Relink();
    // A script's hold can outlive its emitter, hence the test. The emitters saved only the id of
    // their unit and look it up here.
    for (const auto& effect : scripts.m_effects)
        if (CEffectMaker* maker = effect->GetMaker())
            maker->FindTarget();
    if (m_opCamera)
        m_opCamera->SetTargetById(target.type, target.id);
}

void StartAnew()
{
    g_scriptSwitches = {};
    PlayAsParty();
    ApplyBattleSettings(false);
}

// What lies behind practice, and not what it shows.
void CollectScene()
{
    if (const CPractice* practice = GetPractice())
        practice->RecordScene();
}

} // namespace

const SavePart g_battlePart = {"battle", CollectScene, WriteBattleScriptState, ReadBattleScriptState, StartAnew};

void WriteBattleScriptState(CFile& file)
{
    // Practice is not saved: a loaded game goes on in the camp or on the field.
    CPractice* practice = GetPractice();
    // A battle that practice set up for itself counts as none; a script's battle with practice on
    // top of it is still saved.
    const bool hasBattle = g_battleModeReady && !(practice && practice->m_ownsBattlePlay);
    if (practice && hasBattle)
        practice->ReleasePracticeAssets();

    const auto [contact, armour, event] = g_scriptSwitches;
    for (const int value : {kVersion, int{hasBattle}, g_leaderCharNo, g_partnerCharNo, contact, armour, event})
        file.WriteInt(value);
    // Without a battle the block ends here, after seven numbers.
    if (!hasBattle)
        return;
    const CScriptManager& scripts = *m_lpScriptManager;
    file.WriteInt(g_gameMode);
    WriteMap(file);
    WriteList(file, scripts.m_mapObjects);
    scripts.WriteGroups(file);
    WriteList(file, scripts.m_units);
    WriteList(file, scripts.m_effects);
    m_lpEncountManager->Save(file);
    m_lpBattleEventManager->Save(file);
    m_lpTeam->Save(file);
    scripts.WriteMoveAssets(file);
    file.WriteInt(GetPlayersToCome());
}

bool ReadBattleScriptState(CFile& file)
{
    // Comes before the version is even looked at, so a refused block leaves no battle either.
    ReleaseBattleMode();
    const int version = file.ReadInt();
    if (version < kFirstVersion || version > kVersion)
        return false;
    const bool hasBattle = file.ReadInt() != 0;
    // Values in braces are read from left to right, so the leader comes before the partner. As
    // arguments of a function call their order would be open.
    const std::array players = {file.ReadInt(), file.ReadInt()};
    g_scriptSwitches = {file.ReadInt(), file.ReadInt(), file.ReadInt()};
    // Kept so that a failed load can put the mode back.
    const int formerGameMode = g_gameMode;
    if (hasBattle)
        g_gameMode = file.ReadInt(); // on which it depends who is a heroine
    for (int player = 0; player < kPlayerCount; ++player)
        ChooseForBattle(player, players[player]);

    g_battleStatus.RecalcAllHeroines();
    CBattleCommon::ApplyUnlockState();
    for (int player = 0; player < kPlayerCount; ++player)
        CBattleCommon::RenewWeapon(player, false);
    // When the head itself was cut short, nothing is built from it.
    if (hasBattle && !file.HasFailed())
        ReadBattle(file, version);
    if (!file.HasFailed())
        return true;
    // Takes down whatever ReadBattle had made before the failure. The players and switches stay as
    // they were read.
    ReleaseBattleMode();
    g_gameMode = formerGameMode;
    return false;
}

void ReleaseBattleScene(const SceneReset& reset)
{
    if (!reset.releaseField)
        return;
    ReleaseBattleMode();
    GetBattleHud().ReleaseGauges(); // a story shows some without a battle
    // A challenge ends with its scene; a saved one names its mode again.
    ReleaseDiraviWazaGroups();
    g_gameMode = GameMode::Story;
}

void RebuildBattle()
{
    auto& values = g_stateMap.m_mapInt;
    const int fieldMap = CBattleCommon::g_battleStatus.fieldMap;
    const bool isOnFieldMap = fieldMap >= 0 && fieldMap < FieldMapNo::Count; // that is what the script waits for
    if (m_opCamera)
        m_opCamera->UpdateNow();
    // The script's order for a battle lies in the state map. It is copied and erased before the
    // battle begins, so that it is carried out once.
    if (values.contains(key::BattleMode))
    {
        const int mode = g_stateMap.GetInt(key::BattleMode);
        const int argument = g_stateMap.GetInt(key::BattleArgument);
        values.erase(key::BattleMode);
        values.erase(key::BattleArgument);
        BeginBattle(mode, argument);
    }
    else if (CBattleScript* battle = GetScriptBattle(); battle && g_nWaitWord == WaitWord::Stopped && !isOnFieldMap)
        battle->WaitFor(CBattleScript::Wait::Idle, -1); // it has lost the unit that it waited for
}

void ApplyBattleSettings(bool isFurtherRound)
{
    // The search is made for a new game only, and not again once a previous game has been found.
    if (!isFurtherRound && !g_battleStatus.previousGameFound)
        DetectPreviousGameSave();
    if (g_contentPack)
        GetCostumeManager().CheckBonusPacks();
    g_battleStatus.RecalcAllHeroines();
    CBattleCommon::ApplyUnlockState();
}

void CBattleCommon::ApplyUnlockState()
{
    constexpr int kHidden = 8;
    constexpr int kAttackingTarget = 3;
    if (g_hudSwitch[NoPracticeAttacks] & kHidden && g_battleStatus.practiceCpuMode == kAttackingTarget)
        g_battleStatus.practiceCpuMode = 0;

    g_battleStatus.comboDisplayUnlocked = IsOn(ComboPanels);
    g_battleStatus.chainExtension = IsOn(ChainExtension);
    g_battleStatus.damageNumbers = IsOn(DamageNumbers);
    // The table wins over the list when both are on, and without the main switch neither counts:
    // display and list give 2, display with both gives 1, list alone gives 0.
    const int comboMode = !IsOn(ComboDisplay) ? 0 : IsOn(ComboTable) ? 1 : IsOn(ComboList) ? 2 : 0;
    // Stores the new mode and compares the old one in a single step, so the display is told only
    // of a real change.
    if (std::exchange(g_battleStatus.comboDisplayMode, comboMode) != comboMode)
        GetBattleHud().OnSwitchesChanged();
}
