/*
 * Fills, limits, upgrades and exchanges the block of player settings held in g_settings. Two
 * tables of member pointers drive most of it: the same rows supply the starting values and the
 * limits, so a default and its range cannot drift apart. Words whose meaning depends on the loaded
 * game or on the machine are set afterwards from g_systemData, and the range check comes last so
 * that it covers those too. Restoring and importing both work on g_settings directly and differ in
 * which words of the old block survive.
 */
#include "state/Settings.h"

#include "base/Sjis.h"
#include "host/window/Input.h"
#include "state/DataTables.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <span>
#include <string_view>
#include <thread>

// All words are zero at first, which is not the default state: volumes would be silent and hotkeys
// unset until a block is assigned.
Settings g_settings{};

namespace
{

// Where a setting starts and how far it goes.
struct Rule
{
    std::int32_t Settings::*word;
    std::int32_t initial;
    // A row that gives only an initial value is therefore a switch from 0 to 1.
    std::int32_t lowest = 0;
    std::int32_t highest = 1;
};

// A word without a row here or in kListRules starts at 0 unless DefaultSettings sets it by hand,
// and passes CheckSettings unchanged unless that handles it by hand. fullScreenMode ends at 1, so
// the mode to go back to can never be WindowMode::Window.
constexpr Rule kRules[] = {
    {&Settings::useDirect3D, 1},
    {&Settings::controlBarPinned, 0},
    {&Settings::saveBarPinned, 0},
    {&Settings::autoBarPinned, 0},
    {&Settings::skipBarPinned, 0},
    {&Settings::slideshowBarPinned, 0},
    {&Settings::savePageTop, 0, 0, 118},
    {&Settings::saveMenuFocus, 0, 0, 118},
    {&Settings::settingsMenuScroll, 0, 0, 0xFFFF},
    {&Settings::lastSavedSlot, -1, -1, 9999},

    {&Settings::useJoypads, 1},
    {&Settings::refreshRate, 0, 0, 1000},
    {&Settings::moviePlayer, 0, 0, 2},
    {&Settings::autoUpdate, 0},
    {&Settings::noLookahead, 0},
    {&Settings::fullScreenMode, 1},
    {&Settings::slideshowSpeed, 16, 0, 32},

    {&Settings::windowMode, 2, 0, 2},
    {&Settings::continueFromLastSlot, 0},
    {&Settings::saveEnabled, 1},
    {&Settings::quickSettingsEnabled, 1},
    {&Settings::newSaveMarker, 0},
    {&Settings::helpChips, 1},
    {&Settings::infoMessages, 1},
    {&Settings::voiceGauge, 0},
    {&Settings::autoTimeGauge, 0},
    {&Settings::showBgmTitle, 0},
    {&Settings::loadingAnimation, 1},
    {&Settings::runInactive, 0},
    {&Settings::soundInactive, 0},
    {&Settings::confineCursor, 0},
    {&Settings::minimizeInactive, 0},
    {&Settings::trayWhenMinimized, 0},
    {&Settings::noScreenSaver, 0},
    {&Settings::cursorShape, 0, 0, 4},
    {&Settings::scrollAmount, 1, 1, 32},
    {&Settings::hideIdleCursor, 0},
    {&Settings::backdropStrength, 16, 0, 32},
    {&Settings::backdropPattern, 0, 0, 32},
    {&Settings::effectSpeed, 16, 0, 32},
    {&Settings::windowSpeed, 16, 0, 32},
    {&Settings::menuSpeed, 16, 0, 32},

    {&Settings::confirmSaveMenu, 1},
    {&Settings::confirmLoadMenu, 1},
    {&Settings::confirmSaveStory, 1},
    {&Settings::confirmLoadStory, 1},
    {&Settings::confirmMove, 1},
    {&Settings::confirmDelete, 1},
    {&Settings::confirmDefaults, 1},
    {&Settings::confirmBackOneStep, 1},
    {&Settings::confirmNextChoice, 1},
    {&Settings::confirmBacklogJump, 1},
    {&Settings::confirmTitle, 1},
    {&Settings::confirmExit, 1},

    {&Settings::messageSpeed, 16, 0, 32},
    {&Settings::skipReadOnly, 0},
    {&Settings::punctuationPause, 0},
    {&Settings::ruledLines, 0},
    {&Settings::holdToFastForward, 0},
    {&Settings::advanceWhileTyping, 0},
    {&Settings::showReadAtOnce, 0},
    {&Settings::skipReadAutomatically, 0},
    {&Settings::messagePreview, 0},
    {&Settings::autoSpeed, 16, 0, 32},
    {&Settings::autoEndsAtChoice, 0},
    {&Settings::autoIgnoresVoice, 0},
    {&Settings::autoVoiceHidesText, 0},
    {&Settings::skipSpeed, 8, 0, 8},
    {&Settings::skipEndsAtChoice, 0},
    {&Settings::noVoiceWhileSkipping, 0},
    {&Settings::jumpReadOnly, 0},

    {&Settings::fontGradient, 0, 0, 3},
    {&Settings::fontBold, 0, 0, 2},
    {&Settings::fontEdge, 1, 0, 8},
    {&Settings::fontShadow, 1, 0, 8},
    {&Settings::windowOpacity, 24, 0, 32},
    {&Settings::readMark, 0},
    {&Settings::waitMark, 1},
    {&Settings::alternativeWindow, 0},
    {&Settings::commonTextColor, 0},

    {&Settings::masterVolume, 24, 0, 32},
    {&Settings::bgmVolume, 24, 0, 32},
    {&Settings::seVolume, 24, 0, 32},
    {&Settings::voiceVolume, 24, 0, 32},
    {&Settings::loopVoiceVolume, 24, 0, 32},
    {&Settings::systemSeVolume, 24, 0, 32},
    {&Settings::systemVoiceVolume, 24, 0, 32},
    {&Settings::voiceLowersBgm, 0},
    {&Settings::voiceLowersSe, 0},
    {&Settings::voiceSpeed, 0, 0, 20},
    {&Settings::keepVoiceOnAdvance, 0},
    {&Settings::systemVoiceCharacter, 0, -1, 99},

    {&Settings::panicKey, host::key::F8, 0, 255},
    {&Settings::fastModeKey, host::key::F9, 0, 255},
    {&Settings::screenshotKey, host::key::F12, 0, 255},
    {&Settings::windowModeKey, host::key::F11, 0, 255},
    {&Settings::saveMenuKey, host::key::F5, 0, 255},
    {&Settings::loadMenuKey, host::key::F6, 0, 255},
    {&Settings::settingsMenuKey, host::key::F7, 0, 255},
    {&Settings::cheerVoiceKey, host::key::F10, 0, 255},

    {&Settings::alwaysShowFace, 0},
    {&Settings::noStandBlink, 0},
    {&Settings::noStandLipsync, 0},
    {&Settings::fixedFrame, 0},
    {&Settings::battleSeVolume, 24, 0, 32},
    {&Settings::battleVoiceVolume, 24, 0, 32},
};

// Settings that know only a few values; any other becomes the nearest.
struct ListRule
{
    std::int32_t Settings::*word;
    std::int32_t initial;
    std::span<const std::int32_t> values;
};

// Keep these lists ascending: on a tie the first entry wins, which is then the smaller one.
constexpr std::int32_t kBacklogSizes[] = {100, 200, 300, 400, 500};
constexpr std::int32_t kHistorySizes[] = {1, 2, 3, 5, 10};
constexpr std::int32_t kCacheSizes[] = {0, 8, 16, 32, 64, 128};

constexpr ListRule kListRules[] = {
    {&Settings::backlogSize, 200, kBacklogSizes},
    {&Settings::historySize, 3, kHistorySizes},
    {&Settings::imageCacheMb, 32, kCacheSizes},
};

// Slots 99 to 118, the last 20 of the 119, start protected.
constexpr int kFirstAutomaticSlot = 99;
constexpr int kCurrentRevision = 3;
constexpr int kDefaultWindowPlace = -32768; // left of and above every desktop, so the window is placed freely

// Keys of the input bits: the directions, then A to D.
using namespace host::key;
// Each direction takes an even bit from 0 to 6 and the odd bits between them have no key. The 20
// entries of keyMap behind these twelve stay 0.
constexpr std::uint8_t kDefaultKeys[] = {Up, None, Right, None, Down, None, Left, None, Z, X, C, V};

void ClampAll(std::span<std::int32_t> words, std::int32_t lowest, std::int32_t highest)
{
    for (std::int32_t& word : words)
        word = std::clamp(word, lowest, highest);
}

// A size of the player's own is kept as height << 16 | width.
bool IsWindowSize(std::int32_t size)
{
    // 720 << 16 | 1280 is 47187200 and passes, as both halves are above 0. A plain 9 has height 0
    // and fails, and a negative number fails because the shift keeps its sign.
    return (size >= 0 && size <= 8) || (size >> 16 > 0 && (size & 0xFFFF) > 0);
}

// What belongs to this game and this machine, whatever another game's player liked.
void SetGameDefaults(Settings& settings)
{
    // These rows and shapes refer to the running game's own data, so a number from another game
    // would mean something else here.
    settings.systemVoiceCharacter = g_systemData.systemVoiceCharacter;
    settings.cursorShape = g_systemData.cursorShape;
    for (int slot = 0; slot < Settings::kMascotSlots; ++slot)
    {
        settings.mascots[slot] = -1;
        // Places run leftwards from the right edge in steps of 100: with a width of 1280, slot 0
        // gets 1180 and slot 1 gets 1080.
        settings.mascotX[slot] = g_nBaseScreenWidth - 100 * (slot + 1);
    }
    // Only -1 and 2 force the switch. With any other mode the value already in the block stays,
    // which on an import is the other player's choice.
    if (g_systemData.faceMode == -1)
        settings.alwaysShowFace = 0;
    else if (g_systemData.faceMode == 2)
        settings.alwaysShowFace = 1;
    // The library returns 0 when the number is unknown, and that leaves the setting alone.
    if (std::thread::hardware_concurrency() == 1)
        settings.noLookahead = 1;
}

} // namespace

std::int32_t Settings::Word(int n) const
{
    // The cast relies on the block being exactly kWordCount words without padding, which the
    // header asserts. Byte arrays come out four to a word: word 411 holds the first four entries
    // of joypadMap.
    return n >= 0 && n < kWordCount ? reinterpret_cast<const std::int32_t*>(this)[n] : 0;
}

std::int32_t* Settings::FindWord(int n)
{
    // Writing through this pointer skips all limits until CheckSettings runs again.
    return n >= 0 && n < kWordCount ? reinterpret_cast<std::int32_t*>(this) + n : nullptr;
}

Settings DefaultSettings()
{
    Settings settings{};
    for (const Rule& rule : kRules)
        settings.*rule.word = rule.initial;
    for (const ListRule& rule : kListRules)
        settings.*rule.word = rule.initial;

    std::fill(settings.slotProtected + kFirstAutomaticSlot, std::end(settings.slotProtected), 1);
    settings.windowX = kDefaultWindowPlace;
    settings.windowY = kDefaultWindowPlace;
    settings.revision = kCurrentRevision;
    for (int button = 0; button < 12; ++button)
        settings.joypadMap[button] = static_cast<std::uint8_t>(button);
    std::copy(std::begin(kDefaultKeys), std::end(kDefaultKeys), settings.keyMap);
    std::copy(std::begin(g_systemData.backdropColor), std::end(g_systemData.backdropColor), settings.backdropColor);
    // The copy adds no NUL. One byte is held back, and the zeroed block supplies the terminator.
    sjis::Truncate(g_systemData.fontFace, sizeof settings.fontFace - 1)
        .copy(settings.fontFace, sizeof settings.fontFace);
    // Has to follow the rules, whose initial cursorShape and systemVoiceCharacter it replaces, and
    // precede the check, which limits what the game's data supplied.
    SetGameDefaults(settings);
    CheckSettings(settings);
    return settings;
}

void CheckSettings(Settings& settings)
{
    // A value out of range goes to the nearer limit, not back to its default: a volume of 40
    // becomes 32, not 24.
    for (const Rule& rule : kRules)
        settings.*rule.word = std::clamp(settings.*rule.word, rule.lowest, rule.highest);
    for (const ListRule& rule : kListRules)
    {
        // 64 bits keep the difference from overflowing for extreme words. A backlogSize of 250 is
        // 50 away from both 200 and 300 and becomes 200; a historySize of 7 becomes 5.
        const std::int64_t value = settings.*rule.word;
        settings.*rule.word = *std::ranges::min_element(
            rule.values, {}, [value](std::int64_t listed) { return std::abs(listed - value); });
    }

    ClampAll(settings.slotProtected, 0, 1);
    ClampAll(settings.backdropColor, 0, 15);
    // With an empty mascot table the upper limit is -1 too, so every slot becomes empty.
    ClampAll(settings.mascots, -1, g_gameTables.mascots.GetCount() - 1);
    for (std::uint8_t& button : settings.joypadMap)
        button = std::min<std::uint8_t>(button, 31);
    if (!IsWindowSize(settings.windowSize))
        settings.windowSize = 0;

    // Bytes from a file may lack a NUL, so the search stops at the field's end. Clearing
    // everything behind the shortened name then guarantees a terminator.
    const std::string_view face(settings.fontFace, strnlen(settings.fontFace, sizeof settings.fontFace));
    const std::size_t length = sjis::Truncate(face, sizeof settings.fontFace - 1).size();
    std::fill(settings.fontFace + length, std::end(settings.fontFace), '\0');
}

// Revision 0 takes its battle volumes from the general ones; 1 and 2 only get the new number.
// Without that stamp, a later call would overwrite battle volumes that the player has since
// changed.
void UpgradeSettingsRevision(Settings& settings)
{
    if (settings.revision > 2)
        return;
    if (settings.revision < 1)
    {
        settings.battleSeVolume = settings.seVolume;
        settings.battleVoiceVolume = settings.voiceVolume;
    }
    settings.revision = kCurrentRevision;
}

void RestoreDefaultSettings()
{
    // A full copy is needed because the next line replaces the whole block.
    const Settings old = g_settings;
    g_settings = DefaultSettings();
    std::copy(std::begin(old.slotProtected), std::end(old.slotProtected), g_settings.slotProtected);
    g_settings.windowSize = old.windowSize;
    g_settings.windowX = old.windowX;
    g_settings.windowY = old.windowY;
    g_settings.lastSavedSlot = old.lastSavedSlot;
}

// The other block must not be g_settings itself, since memcpy does not allow overlapping memory.
void ImportSettings(const Settings& other)
{
    // Byte 1108, so words 0 to 276 stay as they are here: slots, pinned bars, window place and
    // menu positions. The remaining 444 words are overwritten.
    constexpr std::size_t first = offsetof(Settings, useJoypads);
    std::memcpy(reinterpret_cast<char*>(&g_settings) + first, reinterpret_cast<const char*>(&other) + first,
                sizeof(Settings) - first);
    // The revision was copied along, so this judges the age of the other block. It runs before the
    // check so that volumes it copies are limited as well.
    UpgradeSettingsRevision(g_settings);
    SetGameDefaults(g_settings);
    CheckSettings(g_settings);
}
