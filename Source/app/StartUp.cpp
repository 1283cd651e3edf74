// From the game's definition, which is there already, to the first script, and back.

#include "adv/command/PreloadCommands.h"
#include "adv/menu/backlog/BackLog.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/scene/Mascot.h"
#include "app/SettingsImport.h"
#include "app/UpdateCheck.h"
#include "app/play/RecordedPlay.h"
#include "battle/mode/BattleSetup.h"
#include "battle/stage/BattleCommon.h"
#include "challenge/floors/FloorRecords.h"
#include "dressup/costume/CostumeManager.h"
#include "engine/graphics/DIBDraw.h"
#include "engine/graphics/GFontManager.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/gpu/D3DDraw.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "engine/platform/window/Input.h"
#include "engine/script/Script.h"
#include "fieldmap/manager/FieldScene.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "game/SceneSteps.h"
#include "game/save/ConfigFile.h"
#include "game/save/ProgressFiles.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveSlots.h"
#include "game/save/SaveWriter.h"
#include "host/dialog/Dialogs.h"
#include "host/window/SystemEnd.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"
#include "ui/MouseCursor.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/SystemSounds.h"
#include "ui/SystemSprites.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

namespace
{

using namespace host::key;

// The split surface manager gets this for both width and height, so its tiles are square.
constexpr int kTileSize = 256;
constexpr std::size_t kMegabyte = 1 << 20;
constexpr std::size_t kSoundCache = 32 * kMegabyte;
constexpr int kDirections = 8;       // input bits
constexpr int kDirectionRepeat = 16; // frames

// Bits 0 to 7 are the directions, clockwise from up, the next ones the buttons.
constexpr CInput::KeyTable kSecondPlayer = {W, None, D, None, S, None, A, None, F, G, H, J};

// Returns false in every case, so that a step that failed can tell the player and give up in one
// expression, as in "Create() || ShowError(...)".
bool ShowError(const std::string& text)
{
    host::MessageBox(text, {}, host::Buttons::Ok, host::Icon::Error);
    return false;
}

// A new player can bring the settings of another game along; "-i" is for those who want it later.
void ReadSettings(const std::string& commandLine)
{
    // Asked before the save further down, after which a missing file could no longer be told from
    // an old one.
    const bool isNewPlayer = !LoadConfigFile();
    if (isNewPlayer)
    {
        if (g_systemData.offerImport)
            ImportSettings();
        if (AskUpdateCheck())
            g_settings.autoUpdate = 1;
    }
    // The order of the conditions counts. The file is written in any case, then "-i" runs the
    // import, but only for a player who already had settings. The message appears only when that
    // import finds nothing; a new player has had his offer above.
    if (SaveConfigFile() && !isNewPlayer && commandLine == "-i" && !ImportSettings())
        host::MessageBox("インポート可能な設定ファイルが見つかりませんでした", g_systemData.title);
}

bool CreateMainWindow()
{
    // The reason is read from the window only after Create has failed, since the right side of the
    // || is not evaluated otherwise.
    return GetMainWindow().Create() || ShowError("ウィンドウの作成に失敗しました\n" + GetMainWindow().GetError());
}

bool OpenContentPack(const PackRow& pack)
{
    // The packed file goes first. A folder of the same name is tried only for the one kind that
    // allows it.
    return g_contentPack->Open(pack.name + ".pac") ||
           (pack.kind == PackKind::StoryOrFolder && g_contentPack->OpenFolder(pack.name));
}

// The player may put the missing data into place and go on.
bool OpenContentPacks()
{
    g_contentPack = std::make_unique<CPack>();
    for (const PackRow& pack : g_gameTables.packs)
    {
        // Relies on the order of PackKind: what the settings menu can do without must stand at
        // Story or behind it. Rows without a name are empty places in the table.
        if (pack.name.empty() || (g_bConfigStart && pack.kind >= PackKind::Story))
            continue;
        // An optional pack gets a single try and may be missing. Any other is tried again after
        // each Ok, and Cancel ends the start, because Initialize then returns false.
        while (!OpenContentPack(pack) && pack.kind != PackKind::Optional)
        {
            if (host::MessageBox(g_systemData.insertDisc, g_systemData.title, host::Buttons::OkCancel,
                                 host::Icon::Warning) != host::Answer::Ok)
                return false;
        }
    }
    return true;
}

void CreateInput()
{
    g_input = std::make_unique<CInput>();
    // Held directions repeat after 16 frames, which moves a menu cursor along; the buttons from
    // bit 8 on get 0.
    for (int bit = 0; bit < CInput::kBits; ++bit)
        g_input->SetRepeatDelay(bit, bit < kDirections ? kDirectionRepeat : 0);

    CBattleCommon::SetDefaultKeyMap(BattleMode::Script);
    g_input->SetKeyAssign(1, 0, kSecondPlayer);
    // The setting is part of the loop's condition, so no joypad is created at all when it is off.
    for (int player = 0; g_settings.useJoypads && player < CInput::kPlayers; ++player)
        g_input->CreateJoypad(player, {});
    // Comes last, when the default keys are set and the joypads that are wanted exist.
    GetGameManager().ApplyKeySettings();
}

bool CreateSoundDevice()
{
    g_soundDevice = std::make_unique<CSoundDevice>();
    // Recorded play does not check for a device here and so cannot fail at this point; a normal
    // start without sound ends with the message.
    if (RecordedPlay::IsOn())
        g_soundDevice->InitializeOnDemand();
    else if (!g_soundDevice->Initialize())
        return ShowError("DirectSoundの初期化に失敗しました");
    SetMasterVolume(GetVolume(g_settings.masterVolume));
    return true;
}

// Recorded play has no GPU, unless it is there to try one; then any will do.
std::unique_ptr<CDraw> CreateHardwareDevice()
{
    if (RecordedPlay::IsOn() && !RecordedPlay::IsOnGpu())
        return nullptr;
    auto draw = std::make_unique<CD3DDraw>(GetMainWindow().GetHostWindow());
    // Init has to succeed in any case. The check of the abilities is waived only for a recorded
    // play that is there to try a GPU.
    const bool isUsable =
        draw->Init(g_nBaseScreenWidth, g_nBaseScreenHeight) && (draw->CheckCaps() || RecordedPlay::IsOnGpu());
    return isUsable ? std::move(draw) : nullptr;
}

// A GPU that cannot do what the game needs is passed over, and the player starts in a window.
bool CreateDrawDevice()
{
    if (g_settings.useDirect3D)
        g_draw = CreateHardwareDevice();
    // The settings themselves are changed, not a copy. ShowMainWindow reads the window mode later
    // and so follows the decision made here.
    if (g_settings.useDirect3D && !g_draw)
    {
        g_settings.useDirect3D = 0;
        g_settings.windowMode = WindowMode::Window;
    }
    // Reached when Direct3D is off or has just failed. There is no third way of drawing, so a
    // failure here ends the start.
    if (!g_draw)
    {
        g_draw = std::make_unique<CDIBDraw>(GetMainWindow().GetHostWindow());
        if (!g_draw->Init(g_nBaseScreenWidth, g_nBaseScreenHeight))
            return ShowError("描画エンジンの初期化に失敗しました");
    }
    // Borrowed from g_draw, which keeps owning it; Finalize clears this pointer before it deletes
    // the device.
    g_screenSurface = g_draw->GetScreen();
    return true;
}

void CreateResourceManagers()
{
    // Has to come first, since the next three managers are built on a reference to it. The setting
    // counts in megabytes: 64 becomes 64 * 1048576 = 67108864 bytes.
    g_surfaceManager = g_draw->CreateSurfaceManager(g_settings.imageCacheMb * kMegabyte);
    g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, kTileSize, kTileSize);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
    g_movieManager = std::make_unique<CVostrelMovieManager>(*g_surfaceManager);
    g_waveManager = std::make_unique<CWaveManager>(kSoundCache);
    g_gfontManager = std::make_unique<CGFontManager>();
    g_objectManager = std::make_unique<CObjectManager>();
}

void ShowMainWindow()
{
    if (RecordedPlay::IsOn() && !RecordedPlay::IsWatched())
        return; // and spare the time for presenting its frames
    if (g_settings.windowMode == WindowMode::Window)
        GetMainWindow().GetHostWindow().Show();
    else
        GetGameManager().SetWindowMode();
}

void CreateMouseCursor()
{
    g_mouseCursor = RegisterObject(std::make_unique<CMouseCursor>(GetMainWindow().GetHostWindow()));
    g_mouseCursor->SetShape(g_settings.cursorShape);
}

bool LoadSounds()
{
    // The answer is the name of what could not be loaded, so an empty string means success.
    const std::string missing = LoadSystemSounds();
    return missing.empty() || ShowError("システムSE(" + missing + ")の初期化に失敗しました");
}

void LoadFirstScript()
{
    g_mainScript = std::make_unique<CScript>();
    g_lookahead = std::make_unique<CLookaheadThread>(GetLookaheadScene());
    // A start with "-c" differs from a normal one in its script and entry, and in the packs that
    // OpenContentPacks leaves out.
    const SystemData::Script& script = g_bConfigStart ? g_systemData.configScript : g_systemData.startScript;
    GetGameManager().LoadScript(script.name, script.entry);
    g_nWaitWord = WaitWord::Run;
}

void SaveProgress()
{
    SaveConfigFile();
    GetGameManager().SaveReadFlags();
    CFloorRecords::SaveRefused();
}

// Whoever leaves has no frames left to read a notice in. The system waits for no answer when it ends the game.
bool TellLastLoss()
{
    // Without an object manager, Initialize stopped before CreateResourceManagers.
    if (!g_objectManager || host::IsEndAsked()) // it has not even begun, which was told
        return false;
    TellRefusedFiles();
    const std::string loss = GetShownLoss();
    if (!loss.empty())
        host::MessageBox(loss, g_systemData.title);
    return !loss.empty();
}

} // namespace

// Takes the steps in the order of their needs and stops at the first that fails. It undoes nothing
// itself: main calls Finalize after a false as well. False also means that an update program has
// been started, which main tells apart by HasStartedUpdate. With settingsOnly it ends after the
// settings, and main then leaves without Finalize.
bool CGameManager::Initialize(const std::string& commandLine, bool settingsOnly)
{
    // Has to be known before the settings are read; WriteSettings keeps the same order.
    g_userDataFolder = FindUserDataFolder();
    ReadSettings(commandLine);
    if (settingsOnly)
        return true;
    // Stands ahead of window and packs, so a game that gives way to the update program has opened
    // neither. "-u" starts the game without looking.
    if (commandLine != "-u" && g_settings.autoUpdate && RunUpdateCheck())
        return false;

    g_readFlags.Load();
    ApplySettings();
    if (!CreateMainWindow() || !OpenContentPacks())
        return false;
    FindCrashBackup();
    GetCostumeManager().CheckBonusPacks();
    CreateInput();
    // The drawing device needs the window from CreateMainWindow, for Direct3D as well as for the
    // fallback.
    if (!CreateSoundDevice() || !CreateDrawDevice())
        return false;
    CreateResourceManagers();
    // Not earlier: CreateDrawDevice may still have changed the window mode from full screen to a
    // window.
    ShowMainWindow();
    LoadSystemSprites();
    CreateMouseCursor();
    m_bReady = true;
    g_saveWriter.m_isInBackground = true;
    // Decided before the loading thread is created. Recorded play loads beside the game only when
    // it is there to be measured.
    g_loadsBesideGame = !RecordedPlay::IsOn() || RecordedPlay::IsMeasured();
    CreateLoadingThread();
    LoadSystemGlyphFonts();
    InitBattleSystem();
    if (!LoadSounds())
        return false;
    CreateMascots();
    MeasureBacklogPictures();
    CreateStoryControls();
    LoadFirstScript();
    return true;
}

// Also runs after an Initialize that stopped halfway, so every step has to cope with things that
// were never created. Resetting an empty pointer does nothing; the object manager is checked
// before it is used.
void CGameManager::Finalize()
{
    // Loading thread and lookahead end first, before anything is released that they might still be
    // working with.
    DeleteLoadingThread();
    g_lookahead.reset();
    m_bReady = false;
    // Saves under way are finished before settings and read flags are written, as KeepProgress in
    // main.cpp does it too.
    g_saveWriter.Finish();
    // Must come before SaveProgress, which writes the settings, and while the window still exists.
    GetMainWindow().RememberWindowPosition();
    GetMainWindow().DeleteTrayIcon();
    SaveProgress();
    if (TellLastLoss())
        SaveProgress(); // he may have made room on the disk
    ClearBacklog();
    ClearHistory();
    m_spPanicCover.reset();
    fieldmap::ReleaseFieldScene({.releaseField = true});
    ReleaseBattleSystem();
    if (g_objectManager)
        g_objectManager->ReleaseAll();

    ReleaseSystemGlyphFonts();
    ReleaseSystemSounds();
    ReleaseSystemSprites();
    // Goes backwards through what CreateResourceManagers built: movies, animations and split
    // surfaces refer to the surface manager, so they go before it.
    g_objectManager.reset();
    g_movieManager.reset();
    g_animeManager.reset();
    g_splitSurfaceManager.reset(); // its tiles go back to the next one
    g_surfaceManager.reset();
    g_waveManager.reset();
    g_gfontManager.reset();
    g_mainScript.reset();
    g_contentPack.reset();
    g_input.reset();
    g_soundDevice.reset();
    // The screen belongs to the device deleted on the next line, so the pointer must not outlive
    // it.
    g_screenSurface = nullptr;
    g_draw.reset();
    GetMainWindow().GetHostWindow().Destroy(); // whoever exits with a window has lost its display
}
