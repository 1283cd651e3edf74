#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/Geometry.h"

// The definition of the game: its names, scripts, tables, and where the story screens put what.
//
// Read once at the start from "System.dat" (LoadGameData), read-only afterwards. The members stand in
// the order of the file, and SystemFields lists them by name: the game, the settings tool and the
// writer of the sample game all go through that one list.
//
// "Animation" means a number of an animation of the cursor sprite, -1 none.
struct SystemData
{
    struct Color // 0 to 255
    {
        std::int32_t red;
        std::int32_t green;
        std::int32_t blue;

        std::uint32_t Rgb() const { return (red & 255) << 16 | (green & 255) << 8 | (blue & 255); }
    };

    struct FontSize
    {
        std::int32_t width;
        std::int32_t height;
        std::int32_t letterSpacing;
        std::int32_t lineSpacing;
    };

    struct Script
    {
        std::string name;
        std::int32_t entry; // marker at which it starts
    };

    // Backgrounds of one window kind.
    struct WindowLook
    {
        std::int32_t base;       // follows the window-opacity setting
        std::int32_t decoration; // always opaque
    };

    // Left or top, middle, right or bottom.
    struct Frame
    {
        std::int32_t first;
        std::int32_t middle;
        std::int32_t last;
    };

    struct Grid
    {
        std::int32_t columns;
        std::int32_t rows; // visible ones
        Point first;
        Point pitch;
    };

    struct ViewerLabel
    {
        Point label;
        Point back; // arrows beside it
        Point forward;
    };

    // Names.
    std::string programFile; // started by the settings tool
    std::string titleId;     // tells running copies of different games apart
    std::string title;
    std::string scriptTexts[4]; // scripts can ask for them
    std::string version;        // numbers with dots
    std::string saveFolder;     // in the player's documents folder

    // Update and disc.
    std::string updateQuestion;
    std::string updateUrls[8]; // the first is empty in a game without updates
    std::string updateFailure;
    std::string discLabel;
    std::string insertDisc;

    // Switches.
    std::int32_t offerImport; // of another game's settings when there are none
    std::int32_t offerUpdates;
    std::int32_t restart; // a script that ends starts the game anew

    // Scripts. The quit script may be missing.
    Script startScript;
    Script configScript;
    Script quitScript;
    Script titleScript;
    Script menuOpenScript;
    Script menuCloseScript;
    Script sceneReplayScript;
    Script eventReplayScript;

    // Screen.
    std::int32_t baseWidth;
    std::int32_t baseHeight;
    Point windowSizes[8];
    std::string cursorSprite; // also holds every animation that is named here
    std::int32_t cursorShape; // the player's first one
    std::int32_t cursorAnimations[4];
    std::int32_t loadingAnimation;

    // Text.
    FontSize fontSizes[23]; // 3 messages, 7 ruby, 8 names, 9 choices, 10 help, 11 notices, 12 settings,
                            // 13 to 20 save slots, 21 events, 22 boxes
    std::int32_t rubyHeight;
    std::int32_t kinsoku; // no punctuation at the start of a line
    std::int32_t bracketIndent;
    std::int32_t timingLocked;    // texts ignore their own timing; voices play while skipping
    std::int32_t backlogTextSize; // hundreds of bytes
    std::string backlogNamePrefix;
    std::string backlogNameSuffix;
    std::string namePlatePrefix;
    std::string namePlateSuffix;
    std::string fontFace;
    std::int32_t messageWidth; // when the script gives none

    // Message screen.
    Point messageWindow;
    Point messageText; // from the window
    std::int32_t messageTextWidth;
    WindowLook messageLooks[2]; // by window kind
    Point nameWithFace;
    Point nameWithoutFace;
    WindowLook nameLooks[2];
    std::int32_t nameInFront;         // of the message
    std::int32_t showAlternativeName; // in a window of kind 1
    Point nameText[2];                // from the name window; with a face, without one
    std::int32_t nameCentered[2];
    Point face; // from the window; x below 0: no faces
    std::string faceFolder;
    std::int32_t faceFrame;
    std::int32_t faceMode; // -1 a stand always hides the face, 2 never, else as the player wants
    std::int32_t messageLine;
    Point clickMark; // marks stand relative to the window
    Point readMark;
    std::int32_t clickMarkAnimations[2]; // unread, read
    std::int32_t pageMarkAnimation;
    std::int32_t readMarkAnimation;
    struct
    {
        Point position;
        std::int32_t frame;
        std::int32_t bar;
    } timeGauges[2]; // voice, auto mode

    // Mascots on the message window.
    std::int32_t mascotSlots;
    std::int32_t mascotRowOffset;
    std::int32_t mascotBaseY;
    Point mascotWindow;
    std::int32_t mascotLeft; // how far they can be dragged
    std::int32_t mascotRight;

    // Stands. Times in hundredths of a second unless said otherwise.
    std::int32_t blinkIntervalMin;
    std::int32_t blinkIntervalMax;
    std::int32_t blinkTimeA;        // half closed
    std::int32_t blinkTimeB;        // closed
    std::int32_t doubleBlinkChance; // per mille
    std::int32_t lipsyncLevel;      // hundredths of a percent of full scale
    std::int32_t lipsyncInterval;
    std::int32_t lipsyncEndMargin; // milliseconds before the voice ends
    std::int32_t standZoomCenter;  // pixels down from the top of the screen
    std::int32_t standRotateCenter;

    // Menus.
    std::int32_t menuMargin; // choices, save slots
    std::int32_t bgmTitleMargin;
    std::int32_t controlBar;
    std::int32_t controlBarX;
    std::int32_t autoBar;
    std::int32_t autoBarX;
    std::int32_t skipBar;
    std::int32_t skipBarX;
    std::int32_t quickBar;
    std::int32_t saveBar;
    std::int32_t tabBarLine; // lists end above it
    std::int32_t tabBars[2]; // most menus, menus 6 to 9
    std::int32_t newIcons[2];
    std::int32_t backdropColor[3]; // 0 to 15

    // Save slots.
    struct
    {
        std::int32_t slots; // on a page, at most 20
        std::int32_t background;
        std::int32_t protectedBackground;
        std::int32_t digits[10];
        std::int32_t smallDigits[10]; // automatic and battle slots
        std::int32_t autoLabel;
        std::int32_t thumbnailFrame;
        std::int32_t noData;
        std::int32_t thumbnailX; // below 0: none
        std::int32_t thumbnailWidth;
        std::int32_t thumbnailHeight;
        std::int32_t tagX; // below 0: not shown, like the next ones
        std::int32_t indentTag;
        std::int32_t tagIndent; // quarter characters
        std::int32_t commentX;
        std::int32_t commentLimit; // bytes
        std::int32_t dateX;
    } saveMenu;

    // What the chip beside a focused slot shows.
    struct
    {
        std::int32_t width;
        std::int32_t thumbnailWidth;
        std::int32_t thumbnailHeight;
        std::int32_t hasTitle;
        std::int32_t messageY;
        std::int32_t messageLines;
        std::int32_t dateY;
        std::int32_t noData;
        std::int32_t thumbnailFrame;
    } saveInfo;

    struct
    {
        std::int32_t lineX;
        std::int32_t textX; // from the line
        std::int32_t padding;
        std::int32_t textWidth;
        std::int32_t voiceX;
        Point voiceMark; // x below 0: none; y below 0: centred
        Point face;      // likewise
        Frame line;
        Frame lineHighlight;
        Frame voice;
        Frame voiceHighlight;
        std::int32_t faceFrame;
        std::int32_t voiceMarkAnimation;
        std::int32_t jump; // below 0: a press on a line replays its voice instead of going back
    } backlog;

    struct
    {
        std::int32_t pitch;
        std::int32_t minWidth;
        Frame background;
        Frame highlight;
        std::int32_t allowQuickBar; // beside a choice menu
    } choice;

    // Colours. 0 highlight, 1 and 2 choices taken before and not, 3 backlog, 6 to 9 save slots,
    // 7 to 12 save chip, 16 to 18 notices.
    Color textColor;
    Color colors[21];

    // What the settings start with.
    std::string sampleTexts[5]; // shown while the player changes the text settings
    std::int32_t defaultCharacter;
    std::int32_t systemVoiceCharacter;

    // How a visual starts out; 99999 not given. Percent and degrees.
    struct
    {
        Point scroll;
        Point zoom;
        Point zoomCenter;
        std::int32_t viewZoom;
        Point viewCenter;
        std::int32_t rotation;
        std::int32_t turnX;
        std::int32_t turnY;
    } visual;

    // Galleries.
    std::string cgGalleryTable;
    std::string bgmGalleryTable;
    std::string sceneGalleryTable;
    std::string eventGalleryTable;
    std::string characterViewerTable;
    std::string viewerBackgroundTable;
    std::string eventTable;
    std::string scenePictureTable;
    std::string bgmThumbnailSprite;
    std::string bgmPlayingSprite;
    std::string eventThumbnailSprite;
    std::string eventPictureSprite;
    std::string labelSprites[6];
    std::int32_t extraBar;
    std::int32_t extraBarX;
    std::int32_t soundBar;
    std::int32_t soundBarX;
    std::int32_t slideshowBar;
    std::int32_t slideshowBarX;
    std::int32_t galleryBackgrounds[4]; // visuals: CG, BGM, scenes, events
    std::int32_t cgLocked;
    std::int32_t cgBackdrop;
    std::int32_t sceneLocked;
    std::int32_t sceneBackdrop;
    std::int32_t bgmFrame;
    std::int32_t eventFrame;
    std::int32_t backArrow;
    std::int32_t forwardArrow;
    Grid galleryGrids[4]; // CG, BGM, scenes, events
    Point playListMarkers[4];
    std::int32_t playListMarker;
    std::int32_t digits[10];
    ViewerLabel viewerLabels[7];
    Color highlightColor;

    // Tables. The first lists the archives with the game's content.
    std::string packTable;
    std::string characterTable;
    std::string standPositionTable;
    std::string visualTable;
    std::string voiceCharacterTable;
    std::string characterColorTable;
    std::string bgmTable;
    std::string mascotTable;
    std::string buttonTable;
    std::string keyNameTable;
    std::string settingsTextTable;

    void Fields(auto& columns);
};

// One member: its name, and its texts or its numbers.
struct SystemField
{
    const char* name;
    std::span<std::string> texts;
    std::span<std::int32_t> numbers;
};

// Every member of `data`, in the order of the file.
std::vector<SystemField> SystemFields(SystemData& data);

void SystemData::Fields(auto& columns)
{
    for (const SystemField& field : SystemFields(*this))
    {
        for (std::string& text : field.texts)
            columns(text);
        for (std::int32_t& number : field.numbers)
            columns(number);
    }
}

extern SystemData g_systemData;

// The size of the game's picture: everything is placed in these pixels, whatever the window shows.
inline std::int32_t& g_nBaseScreenWidth = g_systemData.baseWidth;
inline std::int32_t& g_nBaseScreenHeight = g_systemData.baseHeight;
