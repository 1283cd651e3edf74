#pragma once

#include <string>

// The words by which the game manager, the script and the screens tell one another what goes on.
//
// Plain values: whoever causes a state writes it here, everybody else only reads. Main thread only.

// The state word: what the player is doing. Buttons take input only while their state mask shares a
// bit with it, so the values are single bits.
namespace ControllerState
{
enum : int
{
    Play = 0x1,            // story, battle, field map
    WindowsHidden = 0x2,   // the player put the game windows away
    Confirming = 0x8,      // a confirmation window is open
    MenuOpening = 0x20,    // a menu is open and still moves in
    Menu = 0x40,           // a menu has the input
    MenuClosed = 0x80,     // every menu has closed, play comes back
    PendingAction = 0x100, // g_pendingAction is being carried out; stands build no pictures
    Loading = 0x200,       // a loaded scene is being built; the script stands still
    Auto = 0x400,          // auto mode
    Skip = 0x800,          // skip mode
    GalleryCg = 0x1000,    // the galleries of the extra mode
    GalleryBgm = 0x2000,
    GalleryScene = 0x4000,
    GalleryEvent = 0x8000,
    CharacterViewer = 0x10000,
    GalleryHidden = 0x20000, // extra mode hidden, or in its picture viewer
    HelpPage = 0x40000,      // a first-time help page is shown
};
}

inline int g_nControllerState = ControllerState::Play;

// The wait word: what the main script waits for. It runs while the word is Run; whoever ends a wait
// writes Run again. Objects that hold the script for as long as they live use CWaitHold.
namespace WaitWord
{
enum : int
{
    Stopped = 0x1, // script ended, or a command waits for the field map, a menu or a battle
    Run = 0x2,
    Message = 0x4,        // end of the message, or of a balloon
    MessagePage = 0x8,    // page stop inside a message
    MessageAuto = 0x10,   // a message that goes on by itself
    MessageVoice = 0x20,  // end of text and voice
    VoicePosition = 0x40, // a position of the playing voice
    Effect = 0x80,        // screen effect: g_wait.kind is an EffectWait
    Visual = 0x100,       // visual CG of the current plane: g_wait.kind
    Stand = 0x200,        // stands: g_wait.kind, g_wait.id
    Se = 0x400,           // sound effects: g_wait.seId
    LoopVoice = 0x800,    // loop voices: g_wait.loopVoiceId
    Bgm = 0x1000,         // BGM: g_bgmWaitPosition
    Movie = 0x2000,
    Time = 0x4000,       // g_wait.frames, g_wait.kind is a TimeWait
    ChoiceMenu = 0x8000, // choice menu, balloon choice, quest announcement with buttons
    ChoiceButtons = 0x10000,
    MessageBox = 0x20000,
    Menu = 0x40000,               // a menu that a command opened, a modal window, a battle menu
    ScriptObject = 0x80000,       // script objects: g_wait.kind, g_wait.id
    ScriptObjectGroup = 0x100000, // object groups: g_wait.kind, g_wait.id
    ExtraMode = 0x200000,
    DrawnFrame = 0x400000,
    SystemSe = 0x800000, // g_wait.seId
    SystemVoice = 0x1000000,
    Show = 0x2000000, // chapter card, notice, help page, quest effect: it writes Run itself
};
}

inline int g_nWaitWord = WaitWord::Run;

// What exactly the wait word waits for. Saved with the game, so that a wait goes on after a load.
struct WaitDetails
{
    int kind = 0;   // which movement or effect; how a timed wait may be cut short
    int id = -1;    // stand, object or group; -1 all of the current plane
    int frames = 0; // frames left of a timed wait
    int seId = -1;  // sound effect or system sound; -1 all
    int loopVoiceId = -1;
    int voicePosition = 0;          // milliseconds in the playing voice
    int returnWord = WaitWord::Run; // what the message update puts back after its own wait
};

inline WaitDetails g_wait;

// BGM wait: a play position in milliseconds; -1 until no BGM is fading out.
inline int g_bgmWaitPosition = -1;

// g_wait.kind of WaitWord::Effect.
namespace EffectWait
{
enum : int
{
    Transition = 0,
    Filter = 1,
    Shake = 2,
    RasterX = 3,
    RasterY = 4,
    WaveX = 5,
    WaveY = 6,
    NoiseX = 7,
    NoiseY = 8,
    Pinboke = 9,
    ViewZoom = 10,
    ViewCenter = 11,
    ScreenZoom = 12,
    Rotation = 13,
    Turn = 14,
    Afterimage = 15,
    PlaneScroll = 16,
    Mosaic = 17,
    SpeedLines = 18,
    RadialLines = 19,
    Clip = 20,
    Background = 21,
    PlanePosition = 22,
};
}

// g_wait.kind of WaitWord::Time.
namespace TimeWait
{
enum : int
{
    InputOrSkip = 0, // ends early with any input or while skipping
    SkipOnly = 1,
    Full = 2, // never ends early
};
}

// How fast the game skips, computed anew every frame: 0 not at all, 1 and up while skip mode runs,
// Forced while the player holds a skip key or the text says so. At Forced effects end at once.
namespace SkipLevel
{
enum : int
{
    None = 0,
    Forced = 9,
};
}

inline int g_nSkipLevel = SkipLevel::None;

// The text on screen was read before, and the player wants such texts skipped.
inline bool g_bSkippingRead = false;

// The player keeps the decide key or a mouse button down, and the messages fly past.
inline bool g_bFastForward = false;

// What the game manager does in ControllerState::PendingAction.
namespace PendingAction
{
enum : int
{
    Load = 0,         // the slot, or the crash backup, that g_nCurrentAction names
    ToTitle = 1,      // start the title script
    RestorePoint = 2, // the point that g_nCurrentAction names
    BackOneStep = 3,  // newest entry of the rollback history
    NextChoice = 4,   // replay ahead to the next choice
    BacklogLine = 5,  // back to g_backlogJump
    EnterPractice = 6,
};
}

inline int g_pendingAction = PendingAction::Load;

// The action code: what is being restored. 0 to 98 an ordinary slot, 99 to 118 an automatic one.
// The notice after a load or jump is made from it.
namespace CurrentAction
{
enum : int
{
    CrashBackup = 999,
    IntoField = -92,   // the field map keeps its leader and partner records
    BattleStart = -94, // retry a battle
    SetupScreen = -95,
    StoppedReplay = -98, // a stop command ended a replay; it gives the notice's text
};
}

inline int g_nCurrentAction = 0;

// What an open confirmation window asks for; the game manager carries it out after a yes.
namespace PendingConfirmation
{
enum : int
{
    None = 0,
    SaveFromStory = 1,
    LoadFromStory = 2,
    SaveFromMenu = 4,
    LoadFromMenu = 8,
    ExchangeSlots = 16,
    DeleteSlot = 32,
    RestoreDefaults = 64,
    BackOneStep = 128,
    NextChoice = 256,
    BacklogLine = 512,
    ToTitle = 1024,
    Quit = 2048,
    ScriptQuestion = 0x1000,
};
}

inline int g_pendingConfirmation = PendingConfirmation::None;

// The answer of the last confirmation window.
inline bool g_checkWindowAnswer = false;

// Game modes. Scripts can store other values, so compare with exactly the value that is meant.
namespace GameMode
{
enum : int
{
    Story = 0,
    Diravi = 1,  // the dungeon-floor challenge
    Checker = 2, // the stage challenge
};
}

inline int g_gameMode = GameMode::Story;

// Script commands only write the state map while this is set: no objects, no waits, no sounds.
inline bool g_bStateReplay = false;
// The replay belongs to a load.
inline bool g_bLoadReplay = false;
// Outside values and choices of a replay come from the newest history entry, read at the index.
inline bool g_bReplayValues = false;
inline int g_nReplayValueIndex = 0;
// The place that the script's stop command named when it ended a replay.
inline std::string g_replayStop;

inline bool g_bAutoMode = false;
inline bool g_bSkipMode = false;
inline int g_nAutoCounter = 0; // frames that the message has been waiting for auto mode to turn the page

inline bool g_bAutosaveRequested = false; // saved at the next message wait
inline bool g_bReturningToTitle = false;
inline bool g_bQuitWithoutAsking = false;
inline bool g_bQuitting = false;    // the quit script runs; closing again does not ask again
inline bool g_bConfigStart = false; // started with "-c": configuration script, no preloading
inline bool g_bWindowActive = false;
inline bool g_bMenuOpen = false;         // kept by the menus
inline bool g_bPlayOnly = false;         // a battle is on, which auto and skip mode would miss
inline bool g_bEditingComment = false;   // the player types a comment; the game stands still
inline bool g_scriptLoadPending = false; // from the script's load command to the rebuilt scene
inline int g_addOnBits = 0;              // add-on packs that are present: weapons 0 to 8, accessories 9
inline bool g_bForceFieldDraw = false;   // the field map draws even while it is covered

// Keys that ended a walk do nothing else until they are released.
inline bool g_bHorizontalLocked = false; // left and right
inline bool g_bSkipKeysLocked = false;

// The slot that a menu works on, its place on the page, and the slot that it is exchanged with.
struct SlotChoice
{
    int slot = -1;
    int pagePosition = 0;
    int moveSource = -1;
    int storyFlag = -1; // set by a save, so that the script that opened the menu knows; -1 none
};

inline SlotChoice g_slotChoice;

// A place in the story that the player can go back to: a history point and the commands since it.
struct JumpPoint
{
    int id = 0;
    int counter = 0;
};

inline JumpPoint g_backlogJump;

// The menus, by the numbers of the scripts.
namespace MenuType
{
enum : int
{
    None = -1,
    Backlog = 0,
    Save = 1,
    Load = 2,
    Settings = 3,
    Party = 4,
    BattleCharacter = 5,
    Weapon = 6,
    Costume = 7,
    Anveltize = 8, // items become money
    Status = 9,
    Quest = 10,
    Help = 11,
    Location = 12,
    GameOver = 13,
    Pause = 14,
    CheckerStage = 15,
    Storage = 16,
    Ranking = 17,
    Count = 18,
};
}

// The menu that was opened last; None when all are closed.
inline int g_currentMenuType = MenuType::None;
