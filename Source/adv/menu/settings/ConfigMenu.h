#pragma once

#include "ui/Object.h"
#include "ui/widgets/WindowParts.h"

#include <map>
#include <string>

class CButton;
class CConfigString;
struct MenuMaker;
struct SettingsTextRow;

// The settings menu: one long list of sections, to whose parts the tabs lead.
//
// The game's settings text table lists what is in it. Its entries flow into lines of four quarters; each has a label
// and some buttons of the button table, whose places there count from the end of the label. Mascots, voices and colours
// get an entry for each row of their tables. Buttons and changing texts are the menu's children; what the buttons do
// stands in SettingsActions.h.
class CConfigMenu final : public CObject
{
public:
    CConfigMenu();

    static MenuMaker GetMaker();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    // The list follows its position, g_settings.settingsMenuScroll.
    void Refresh() override;
    Rect GetClipRect() const override;

    // The texts read their settings anew. `entry`: ConfigEntry.
    void RefreshEntry(int entry);
    void RefreshAll();
    // Null when the menu has no such text.
    CConfigString* FindEntry(int entry) const;

    // Of a tab that is not there: the list's start, and no button.
    int GetTabScroll(int tab) const;
    int GetTabFirstButton(int tab) const;
    int GetTotalHeight() const { return m_nHeight; }
    int GetPageHeight() const { return GetClipRect().Height(); }
    bool IsShown() const { return !m_bClosing && m_nX == 0; }
    bool IsAnimating() const { return !IsShown(); }

private:
    struct Tab
    {
        int scroll = 0;
        int firstButton = -1;
    };

    // All places count from the list's left top corner.
    struct Plate
    {
        WindowPart part;
        Rect area;
    };

    struct Label
    {
        std::shared_ptr<CSurface> picture;
        Point place;
    };

    struct Control
    {
        TObjectPointer<CButton> button;
        int top; // of what must be seen with it
        int bottom;
        bool showsNumber;
    };

    void AddRow(const SettingsTextRow& row);
    void AddSection(const SettingsTextRow& row);
    void EndSection();
    void AddEntry(const SettingsTextRow& row);
    void AddPreview(const SettingsTextRow& row);
    void AddMascots(const SettingsTextRow& row);
    void AddVoices(const SettingsTextRow& row);
    void AddColors(const SettingsTextRow& row);

    // The next free place in the lines.
    Rect TakeCell(int quarters, int height);
    void AddLabel(const std::string& text, int x, const Rect& cell, int font, std::uint32_t color);
    Rect AddLabelledCell(const std::string& text, int quarters);
    void AddText(int entry, int x, int width, const Rect& cell);
    // `look`: its row of the button table.
    CButton* AddButton(int id, int look, const Rect& cell, bool showsNumber = true);

    void KeepFocusInView();
    void ReadShownSettings();
    void DrawTrack(CSurface& target, const Control& control, Point offset);

    std::vector<Tab> m_tabs;
    std::vector<Plate> m_plates;
    std::vector<Label> m_labels;
    std::vector<Control> m_controls;
    std::vector<TObjectPointer<CConfigString>> m_texts;
    std::vector<std::int32_t> m_mascotsShown; // what their switches show
    std::int32_t m_windowSize = 0;            // and the sizes
    std::map<int, std::shared_ptr<CSurface>> m_numbers;
    CObjectPointer m_lastFocus;
    bool m_bClosing = false;

    // While it is laid out; m_nHeight is the bottom of the last line.
    int m_nSection = -1; // its plate
    int m_nLineTop = 0;
    int m_nUsedQuarters = 0;
};

// Null while it is not open.
CConfigMenu* FindConfigMenu();
