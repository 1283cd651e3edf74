#pragma once

#include "base/Geometry.h"

#include <string>

class QWidget;

namespace host
{

// A font by the height of its lines and the width of a half-width character, as the game's texts name theirs.
struct DialogFont
{
    std::string family;
    int halfWidth = 0; // 0 keeps the font's own proportions
    int lineHeight = 0;
};

// What happens to the control of a dialog by the player's hand.
enum class Notice
{
    Command,     // a button pressed, a box checked, another item of a drop-down chosen
    DoubleClick, // on a row of a list
    Link,        // in a text
    CellEdited,  // in a list; the new text is in its place
};

enum class CheckState
{
    Off = 0,
    On = 1,
    Undecided = 2,
};

// A control of a dialog. Refers to it, and is good as long as the dialog is there; without one, and for what its
// kind does not have, questions are answered with nothing and orders do nothing. Main thread.
class Control
{
public:
    Control() = default;
    explicit Control(QWidget* widget) : m_widget(widget) {}

    bool IsThere() const { return m_widget != nullptr; }
    QWidget* GetWidget() const { return m_widget; } // for this folder

    // What stands on it or in it; a drop-down's chosen item.
    std::string GetText() const;
    // The player has typed a character that the game's texts cannot hold; GetText answers '?' for it.
    bool HasForeignText() const;
    void SetText(const std::string& text);
    // The most bytes that the player can type into a line.
    void SetTextLimit(int bytes);

    // Where the link leads that was clicked last; empty for a text that is a link as a whole.
    std::string GetLinkAddress() const;

    void Enable(bool isEnabled);
    bool IsEnabled() const;
    void Show(bool isShown);
    void SetFocus();
    void SetFont(const DialogFont& font);

    // Its place in the dialog. Once it is set, the control stays there whatever size the dialog gets.
    Rect GetRect() const;
    void SetRect(const Rect& place);

    // Check boxes and radio buttons.
    CheckState GetCheckState() const;
    void SetCheckState(CheckState state); // only a check box can be undecided
    bool IsChecked() const { return GetCheckState() == CheckState::On; }
    void SetChecked(bool isChecked) { SetCheckState(isChecked ? CheckState::On : CheckState::Off); }

    // Items of drop-downs, rows of lists.
    int GetItemCount() const;
    void InsertItem(int index, const std::string& text);
    void RemoveItem(int index);
    int GetSelectedItem() const; // -1 none
    void SelectItem(int index);  // -1 none

    // Lists: the first column holds the text that a row was inserted with.
    int GetColumnCount() const;
    void InsertColumn(int index, const std::string& title = {});
    void SetColumnTitle(int column, const std::string& title);
    // In pixels; 0 gives it what the others leave over.
    void SetColumnWidth(int column, int width);
    std::string GetCellText(int row, int column) const;
    void SetCellText(int row, int column, const std::string& text);
    void SetCellFont(int row, int column, const DialogFont& font);
    // Brings a row into the middle of what is seen.
    void ScrollToItem(int row);
    // Lets the player write into a cell; Enter keeps it, Escape does not.
    void EditCell(int row, int column);

private:
    QWidget* m_widget = nullptr;
};

} // namespace host
