#pragma once

#include <cstddef>
#include <cstdint>

// The player's settings: one block of 721 words that "Save\Config.dat" keeps. Word n stands at byte
// 4 * n; scripts, menus and the settings tool name words by number, so nothing here ever moves.
//
// Switches are 0 or 1, speeds and volumes run from 0 to 32. CheckSettings puts everything that came
// from a file into its range.
struct Settings
{
    static constexpr int kWordCount = 721;
    static constexpr int kMascotSlots = 32;

    std::int32_t slotProtected[119]; // by save slot; automatic slots stay protected

    std::int32_t useDirect3D; // draw with the graphics device, not in memory
    std::int32_t controlBarPinned;
    std::int32_t saveBarPinned;
    std::int32_t autoBarPinned;
    std::int32_t skipBarPinned;
    std::int32_t slideshowBarPinned;
    std::int32_t unused125;

    std::int32_t windowSize; // 0 base size, 1 to 8 a size of the game's list, else height << 16 | width
    std::int32_t windowX;
    std::int32_t windowY;
    std::int32_t savePageTop;   // first slot on the save and load page
    std::int32_t saveMenuFocus; // slot that last had the focus there
    std::int32_t settingsMenuScroll;
    std::int32_t unused132[3];
    std::int32_t lastSavedSlot; // -1 none
    std::int32_t unused136[141];

    // From here on another game's settings can be taken over.
    std::int32_t useJoypads;
    std::int32_t refreshRate;  // full screen, in Hz; 0 default
    std::int32_t moviePlayer;  // 0 and 1 play movies, 2 leaves them out
    std::int32_t backlogSize;  // lines kept: 100 to 500
    std::int32_t historySize;  // points to go back to: 1, 2, 3, 5 or 10
    std::int32_t imageCacheMb; // 0 to 128
    std::int32_t autoUpdate;
    std::int32_t noLookahead; // load nothing ahead
    std::int32_t unused285[125];

    std::int32_t revision;
    std::uint8_t joypadMap[12];         // pad button of A, B, C, D, Start, ...
    std::uint8_t keyMap[32];            // key code of each input bit; 8 to 11 are A to D
    std::int32_t fullScreenMode;        // the WindowMode that the window-mode key goes back to
    std::int32_t slideshowSpeed;        // 0 off
    std::int32_t mascots[kMascotSlots]; // row of the mascot table, -1 empty
    std::int32_t mascotX[kMascotSlots];

    std::int32_t windowMode; // a WindowMode
    std::int32_t continueFromLastSlot;
    std::int32_t saveEnabled;
    std::int32_t quickSettingsEnabled;
    std::int32_t newSaveMarker;
    std::int32_t helpChips;
    std::int32_t infoMessages;
    std::int32_t voiceGauge;
    std::int32_t autoTimeGauge;
    std::int32_t showBgmTitle;
    std::int32_t loadingAnimation;
    std::int32_t runInactive; // the game goes on while another window is active
    std::int32_t soundInactive;
    std::int32_t confineCursor;    // in full screen
    std::int32_t minimizeInactive; // full screen
    std::int32_t trayWhenMinimized;
    std::int32_t noScreenSaver;
    std::int32_t unused505;
    std::int32_t cursorShape; // 0 to 3 the game's cursors, 4 the system's
    std::int32_t scrollAmount;
    std::int32_t hideIdleCursor;
    std::int32_t backdropColor[3]; // red, green, blue from 0 to 15
    std::int32_t backdropStrength;
    std::int32_t backdropPattern;
    std::int32_t unused514;
    std::int32_t effectSpeed; // 16 leaves durations as they are
    std::int32_t windowSpeed;
    std::int32_t menuSpeed;

    // Ask before ...
    std::int32_t confirmSaveMenu;
    std::int32_t confirmLoadMenu;
    std::int32_t confirmSaveStory;
    std::int32_t confirmLoadStory;
    std::int32_t confirmMove;
    std::int32_t confirmDelete;
    std::int32_t confirmDefaults;
    std::int32_t confirmBackOneStep;
    std::int32_t confirmNextChoice;
    std::int32_t confirmBacklogJump;
    std::int32_t confirmTitle;
    std::int32_t confirmExit;

    // Scripts read from here on (word 530).
    std::int32_t scriptValues[3];
    std::int32_t messageSpeed;
    std::int32_t skipReadOnly;
    std::int32_t punctuationPause;
    std::int32_t ruledLines;
    std::int32_t holdToFastForward;
    std::int32_t advanceWhileTyping;
    std::int32_t showReadAtOnce;
    std::int32_t skipReadAutomatically;
    std::int32_t messagePreview; // in the settings menu
    std::int32_t autoSpeed;
    std::int32_t autoEndsAtChoice;
    std::int32_t autoIgnoresVoice;
    std::int32_t autoVoiceHidesText;
    std::int32_t skipSpeed; // 0 to 8
    std::int32_t skipEndsAtChoice;
    std::int32_t noVoiceWhileSkipping;
    std::int32_t jumpReadOnly;

    char fontFace[32];         // closed by NUL
    std::int32_t fontGradient; // 0 to 3
    std::int32_t fontBold;     // 0 to 2 extra columns
    std::int32_t fontEdge;     // pixels
    std::int32_t fontShadow;   // pixels
    std::int32_t windowOpacity;
    std::int32_t readMark;
    std::int32_t waitMark;
    std::int32_t alternativeWindow;
    std::int32_t commonTextColor; // one colour for all characters

    std::int32_t masterVolume;
    std::int32_t bgmVolume;
    std::int32_t seVolume;
    std::int32_t voiceVolume;
    std::int32_t loopVoiceVolume;
    std::int32_t systemSeVolume;
    std::int32_t systemVoiceVolume;
    std::int32_t voiceLowersBgm;
    std::int32_t voiceLowersSe;
    std::int32_t voiceSpeed; // 0 to 20
    std::int32_t keepVoiceOnAdvance;
    std::int32_t systemVoiceCharacter;

    // Key codes.
    std::int32_t panicKey;
    std::int32_t fastModeKey;
    std::int32_t screenshotKey;
    std::int32_t windowModeKey;
    std::int32_t saveMenuKey;
    std::int32_t loadMenuKey;
    std::int32_t settingsMenuKey;
    std::int32_t cheerVoiceKey;
    std::int32_t unused587[10];

    std::int32_t alwaysShowFace;
    std::int32_t noStandBlink;
    std::int32_t noStandLipsync;
    std::int32_t fixedFrame; // the window's edge does not resize it
    std::int32_t battleSeVolume;
    std::int32_t battleVoiceVolume;
    std::int32_t unused603[118];

    // Word n of the block; 0 outside it.
    std::int32_t Word(int n) const;
    // The word that a button edits; null outside the block.
    std::int32_t* FindWord(int n);
};

static_assert(sizeof(Settings) == 2884 && sizeof(Settings) == 4 * Settings::kWordCount);
static_assert(offsetof(Settings, useDirect3D) == 476);
static_assert(offsetof(Settings, windowSize) == 504);
static_assert(offsetof(Settings, lastSavedSlot) == 540);
static_assert(offsetof(Settings, useJoypads) == 1108);
static_assert(offsetof(Settings, revision) == 1640);
static_assert(offsetof(Settings, mascots) == 1696);
static_assert(offsetof(Settings, windowMode) == 1952);
static_assert(offsetof(Settings, cursorShape) == 2024);
static_assert(offsetof(Settings, effectSpeed) == 2060);
static_assert(offsetof(Settings, messageSpeed) == 4 * 533);
static_assert(offsetof(Settings, fontFace) == 2200);
static_assert(offsetof(Settings, masterVolume) == 2268);
static_assert(offsetof(Settings, systemVoiceCharacter) == 2312);
static_assert(offsetof(Settings, alwaysShowFace) == 2388);
static_assert(offsetof(Settings, battleSeVolume) == 2404);

extern Settings g_settings;

// The words that hold the keys for single actions, in the order of their buttons in the settings menu. The last, for
// the cheering voice, has no button.
inline constexpr std::int32_t Settings::*kHotkeys[] = {
    &Settings::panicKey,    &Settings::fastModeKey, &Settings::screenshotKey,   &Settings::windowModeKey,
    &Settings::saveMenuKey, &Settings::loadMenuKey, &Settings::settingsMenuKey, &Settings::cheerVoiceKey,
};

// Values of Settings::windowMode.
namespace WindowMode
{
enum : int
{
    FullScreen = 0, // in a display mode of its own
    CoverScreen = 1,
    Window = 2,
};
}

// The volume of a sound, 0 to 256, from one of the settings.
constexpr int GetVolume(std::int32_t setting)
{
    return setting * 8;
}

// What a player finds before changing anything; some values come from g_systemData.
Settings DefaultSettings();

// Puts every word that has a meaning into its range; words without one stay as they are.
void CheckSettings(Settings& settings);

// Blocks of early games lack the battle volumes.
void UpgradeSettingsRevision(Settings& settings);

// The player restores the defaults: protected slots, the window's place and the slot saved last stay.
void RestoreDefaultSettings();

// Takes another game's settings over, except for what belongs to this installation.
void ImportSettings(const Settings& other);
