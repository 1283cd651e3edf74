#pragma once

#include <vector>

class CButton;
struct ButtonRow;

// Rows of the button table that the engine knows by name.
namespace SystemButton
{
enum : int
{
    ScrollBar = 0,
    ScrollUp = 1,
    ScrollDown = 2,
    ControlBarPin = 3,
    HideWindows = 4,
    ReplayVoice = 5,
    StepBack = 6,
    Backlog = 7,
    Auto = 8,
    Skip = 9,
    NextChoice = 10,
    SaveMenu = 11,
    LoadMenu = 12,
    SettingsMenu = 13,
    SaveBarUp = 14,
    FirstSaveSlot = 15, // its Y is the upper edge of lists below a title
    LastSaveSlot = 34,
    SaveBarDown = 35,
    SaveBarPin = 36,
    ToTitle = 37,
    Quit = 38,
    Back = 39,
    AutoBarPin = 40,
    EndAuto = 41,
    AutoSpeed = 42,
    SkipBarPin = 43,
    EndSkip = 44,
    SkipSpeed = 45,
    FirstQuickWindowMode = 46,
    LastQuickWindowMode = 48,
    QuickVoiceSpeed = 53,
    QuickMasterVolume = 54,
    QuickBarSwitch = 55,
    FirstSaveTab = 56,
    LastSavePage = 60,
    MoveSaves = 61,
    DeleteSaves = 62,
    CommentSaves = 63,
    LastSaveTab = 63,
    FirstSettingsTab = 64,
    LastSettingsPage = 67,
    RestoreDefaults = 68,
    LastSettingsTab = 68,
    HideGallery = 69,
    PreviousBgm = 70,
    PlayBgm = 71,
    NextBgm = 72,
    StopBgm = 73,
    LeaveGallery = 74,
    SlideshowPin = 75,
    BackToGallery = 76,
    PreviousPicture = 77,
    NextPicture = 78,
    SlideshowSpeed = 79,
    FirstGalleryTab = 80,
    LastGalleryTab = 84,
    Yes = 85, // of questions
    No = 86,
    DoNotAsk = 87,
    FirstWindowMode = 88,
    LastWindowMode = 90,
    FirstWindowSize = 91,
    LastWindowSize = 98,
    ConfineCursor = 121,
    WindowFrame = 126,
    FirstCursor = 127,
    LastCursor = 131,
    BackdropColor = 139,
    Preview = 197,
    Font = 207,
    PreviousFont = 208,
    NextFont = 209,
    FirstFontLook = 210,
    LastFontLook = 222,
    AlternativeWindow = 229,
    CommonColor = 230,
    MasterVolume = 231,
    VoiceSpeed = 242,
    FirstKeyAssignment = 244, // keys of A to D
    FirstPadAssignment = 248, // pad buttons of A to D and Start
    FirstHotkeyAssignment = 253,
    LastKeyAssignment = 259,
};
} // namespace SystemButton

// All buttons by their ids; entries can be empty.
//
// First come the system's buttons (rows of the button table), then the settings menu's entries for mascots,
// voices and colours, then everything else in the order in which it was made. Whoever presses or notifies
// buttons while walking through the list holds object pointers of its own: buttons come and go then.
class ButtonList
{
public:
    static constexpr int kSystemButtons = 260;
    static constexpr int kButtonsOfColor = 4;

    // Where the settings menu's entries begin.
    struct Ranges
    {
        int mascots;         // two for each mascot
        int voiceCharacters; // two for each character that may speak for the system
        int voiceSwitches;   // two for each character
        int colors;          // four for each character colour
        int end;
    };
    static Ranges GetRanges();

    int GetCount() const { return static_cast<int>(m_buttons.size()); }
    // Null for an empty entry and outside the list.
    CButton* Find(int id) const { return id >= 0 && id < GetCount() ? m_buttons[id] : nullptr; }

    auto begin() const { return m_buttons.begin(); }
    auto end() const { return m_buttons.end(); }

private:
    friend class CButton;

    void ReserveFixed();
    void Put(int id, CButton& button);
    void Append(CButton& button);
    void Remove(CButton& button);

    std::vector<CButton*> m_buttons;
    int m_nFixed = 0; // entries that never move
};

extern ButtonList g_buttonList;

// The definition of a system button; an empty one outside the table.
const ButtonRow& GetButtonRow(int id);
// Whether the present state and wait word let that button take input.
bool AcceptsButtonInput(int id);
