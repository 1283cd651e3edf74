/*
 * Works on one widget of a dialog by finding out its Qt class anew at each call. Text goes through
 * named Qt properties, items and cells through the model that drop-downs and lists both have, and
 * selection through the class itself. A cast that fails, also on a null widget, leads to an empty
 * answer or to no action. What is set is kept by the widget or its model, so copies of a Control
 * see the same state.
 */
#include "host/dialog/DialogControl.h"

#include "host/dialog/DialogParts.h"
#include "host/dialog/QtApp.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QFontMetricsF>
#include <QHeaderView>
#include <QLayout>
#include <QLineEdit>
#include <QRadioButton>
#include <QTreeView>

#include <memory>

namespace host
{
namespace
{

// In pixels, added to the height of a line: a font with lines of 16 gets rows of 24.
constexpr int kRowMargin = 8;

// Under which name a kind of control holds its text.
constexpr const char* kTexts[] = {"text", "plainText", "currentText", "title"};

// The first name in kTexts that the widget's class has or inherits wins, such as text for a
// QLineEdit, currentText for a QComboBox and title for a QGroupBox. Null when it has none of them
// or there is no widget.
const char* FindTextProperty(const QWidget* widget)
{
    for (const char* name : kTexts)
        if (widget && widget->metaObject()->indexOfProperty(name) >= 0)
            return name;
    return nullptr;
}

// The cast takes null and gives null, so callers need a single check for "no widget" and "not a
// list".
QTreeView* AsList(QWidget* widget)
{
    return qobject_cast<QTreeView*>(widget);
}

// Items of a drop-down and rows of a list.
QAbstractItemModel* GetItems(QWidget* widget)
{
    if (const auto* dropDown = qobject_cast<QComboBox*>(widget))
        return dropDown->model();
    const QTreeView* list = AsList(widget);
    return list ? list->model() : nullptr;
}

// Qt sizes a font by its letters, the game by its lines.
QFont MakeFont(const DialogFont& wanted)
{
    // The first size is a trial to measure by. If lines of 16 are wanted and the font set to 16
    // pixels has lines of 20, the second size is 16 * 16 / 20 = 12.8, rounded to 13. Qt refuses
    // sizes of 0 or less, so lineHeight must be positive.
    QFont font(ToQt(wanted.family));
    font.setPixelSize(wanted.lineHeight);
    font.setPixelSize(qRound(wanted.lineHeight * wanted.lineHeight / QFontMetricsF(font).height()));
    // A percentage, measured only once the final size is set: a wanted width of 8 where the digit
    // takes 10 gives a stretch of 80.
    if (wanted.halfWidth > 0)
        font.setStretch(qRound(100 * wanted.halfWidth / QFontMetricsF(font).horizontalAdvance('0')));
    return font;
}

// The Tab key goes to the checked one of a group, and the arrow keys choose from there.
void CheckRadioButton(QRadioButton& button)
{
    // The other buttons can still be clicked but are skipped by Tab. Only buttons directly under
    // the same parent are touched, so each parent makes up one group.
    button.setChecked(true);
    for (QRadioButton* other : button.parentWidget()->findChildren<QRadioButton*>(Qt::FindDirectChildrenOnly))
        other->setFocusPolicy(other == &button ? Qt::StrongFocus : Qt::ClickFocus);
}

} // namespace

std::string Control::GetText() const
{
    // A link label is asked for its source, the counterpart of what SetText gives it, before the
    // general property is tried.
    if (const auto* link = dynamic_cast<LinkLabel*>(m_widget))
        return FromQt(link->GetSource());
    const char* name = FindTextProperty(m_widget);
    return name ? FromQt(m_widget->property(name).toString()) : "";
}

bool Control::HasForeignText() const
{
    const char* name = FindTextProperty(m_widget);
    // Both sides start from the same property but convert it differently, and differ only where a
    // character has no place in the game's encoding.
    return name && FromQt(m_widget->property(name).toString(), "") != GetText();
}

// On a drop-down that cannot be edited, Qt takes a new currentText as a choice: it selects the
// item with that text, and does nothing if there is none.
void Control::SetText(const std::string& text)
{
    if (auto* link = dynamic_cast<LinkLabel*>(m_widget))
        link->SetSource(ToQt(text));
    else if (const char* name = FindTextProperty(m_widget))
        m_widget->setProperty(name, ToQt(text));
}

void Control::SetTextLimit(int bytes)
{
    // The line's own maxLength would count characters, but the limit is in bytes, and a character
    // can take two of them.
    if (auto* line = qobject_cast<QLineEdit*>(m_widget))
        line->setValidator(new FittingText(line, bytes));
}

std::string Control::GetLinkAddress() const
{
    const auto* link = dynamic_cast<LinkLabel*>(m_widget);
    return link ? FromQt(link->GetAddress()) : "";
}

void Control::Enable(bool isEnabled)
{
    if (m_widget)
        m_widget->setEnabled(isEnabled);
}

bool Control::IsEnabled() const
{
    // Qt also counts a widget as disabled while its parent is, so this can be false right after
    // Enable(true).
    return m_widget && m_widget->isEnabled();
}

void Control::Show(bool isShown)
{
    if (m_widget)
        m_widget->setVisible(isShown);
}

void Control::SetFocus()
{
    if (m_widget)
        m_widget->setFocus();
}

void Control::SetFont(const DialogFont& font)
{
    if (m_widget)
        m_widget->setFont(MakeFont(font));
}

Rect Control::GetRect() const
{
    if (!m_widget)
        return {};
    const QRect place = m_widget->geometry();
    // Right and bottom lie just past the control: at x 10 and 50 wide it ends at 60, where
    // QRect::right() would say 59.
    return {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()};
}

// Takes the control out of its parent's layout, which would otherwise move it back the next time
// it arranges its widgets. The parent must have a layout.
void Control::SetRect(const Rect& place)
{
    if (!m_widget)
        return;
    // The others stay where they are, too.
    auto* gap = new QWidget(m_widget->parentWidget());
    gap->setFixedSize(m_widget->size());
    // replaceWidget hands over the control's old layout item, which has to be deleted here. Null
    // means that the layout no longer holds the control, as on a second SetRect; the first gap
    // still keeps the place then, and the new one goes.
    if (const std::unique_ptr<QLayoutItem> item{m_widget->parentWidget()->layout()->replaceWidget(m_widget, gap)};
        !item)
        delete gap;
    m_widget->setGeometry(place.left, place.top, place.Width(), place.Height());
    // The control may now overlap its neighbours, so it is put on top of them.
    m_widget->raise();
}

CheckState Control::GetCheckState() const
{
    const auto* box = qobject_cast<QCheckBox*>(m_widget);
    if (box && box->checkState() == Qt::PartiallyChecked)
        return CheckState::Undecided;
    const auto* button = qobject_cast<QAbstractButton*>(m_widget);
    return button && button->isChecked() ? CheckState::On : CheckState::Off;
}

// Turning a radio button on needs its own branch to move the Tab focus within the group. Undecided
// for anything but a check box ends in the last branch and counts as off.
void Control::SetCheckState(CheckState state)
{
    if (auto* box = qobject_cast<QCheckBox*>(m_widget); box && state == CheckState::Undecided)
        box->setCheckState(Qt::PartiallyChecked);
    else if (auto* radio = qobject_cast<QRadioButton*>(m_widget); radio && state == CheckState::On)
        CheckRadioButton(*radio);
    else if (auto* button = qobject_cast<QAbstractButton*>(m_widget))
        button->setChecked(state == CheckState::On);
}

int Control::GetItemCount() const
{
    const QAbstractItemModel* items = GetItems(m_widget);
    return items ? items->rowCount() : 0;
}

void Control::InsertItem(int index, const std::string& text)
{
    QAbstractItemModel* items = GetItems(m_widget);
    // If the model refuses the index, no text is written, so the row already at that place keeps
    // its own.
    if (!items || !items->insertRow(index))
        return;
    SetCellText(index, 0, text);
    // Only the height matters in this hint. It follows the widget's font at this moment; a font
    // set later does not change it.
    items->setData(items->index(index, 0), QSize(0, m_widget->fontMetrics().height() + kRowMargin), Qt::SizeHintRole);
}

void Control::RemoveItem(int index)
{
    if (QAbstractItemModel* items = GetItems(m_widget))
        items->removeRow(index);
}

int Control::GetSelectedItem() const
{
    if (const auto* dropDown = qobject_cast<QComboBox*>(m_widget))
        return dropDown->currentIndex();
    const QTreeView* list = AsList(m_widget);
    // A list can have a current row while nothing is selected, so the selection is asked first.
    return list && list->selectionModel()->hasSelection() ? list->currentIndex().row() : -1;
}

// For -1 a list's model gives an invalid index, which Qt takes as no current row.
void Control::SelectItem(int index)
{
    if (auto* dropDown = qobject_cast<QComboBox*>(m_widget))
        dropDown->setCurrentIndex(index);
    else if (QTreeView* list = AsList(m_widget))
        list->setCurrentIndex(list->model()->index(index, 0));
}

int Control::GetColumnCount() const
{
    const QTreeView* list = AsList(m_widget);
    return list ? list->model()->columnCount() : 0;
}

void Control::InsertColumn(int index, const std::string& title)
{
    if (const QTreeView* list = AsList(m_widget); list && list->model()->insertColumn(index))
        SetColumnTitle(index, title);
}

void Control::SetColumnTitle(int column, const std::string& title)
{
    if (const QTreeView* list = AsList(m_widget))
        list->model()->setHeaderData(column, Qt::Horizontal, ToQt(title));
}

void Control::SetColumnWidth(int column, int width)
{
    const QTreeView* list = AsList(m_widget);
    // The header can only set the mode of a column that exists, so one not inserted yet is passed
    // over.
    if (!list || column >= GetColumnCount())
        return;
    // The mode comes before the width, because the header sizes a stretched column itself and lets
    // no one else do it.
    list->header()->setSectionResizeMode(column, width > 0 ? QHeaderView::Interactive : QHeaderView::Stretch);
    if (width > 0)
        list->header()->resizeSection(column, width);
}

std::string Control::GetCellText(int row, int column) const
{
    const QAbstractItemModel* items = GetItems(m_widget);
    // A cell outside the model has an invalid index, whose data is empty, so the answer is an
    // empty text.
    return items ? FromQt(items->index(row, column).data().toString()) : "";
}

void Control::SetCellText(int row, int column, const std::string& text)
{
    if (QAbstractItemModel* items = GetItems(m_widget))
        items->setData(items->index(row, column), ToQt(text), Qt::DisplayRole);
}

void Control::SetCellFont(int row, int column, const DialogFont& font)
{
    QAbstractItemModel* items = GetItems(m_widget);
    if (!items)
        return;
    items->setData(items->index(row, column), MakeFont(font), Qt::FontRole);
    // In the first column this replaces the hint from InsertItem, which knew only the widget's
    // font; a taller font would be cut off without it.
    items->setData(items->index(row, column), QSize(0, font.lineHeight + kRowMargin), Qt::SizeHintRole);
}

void Control::ScrollToItem(int row)
{
    if (QTreeView* list = AsList(m_widget))
        list->scrollTo(list->model()->index(row, 0), QAbstractItemView::PositionAtCenter);
}

void Control::EditCell(int row, int column)
{
    // Only opens the editor and returns; the player's text comes into the cell later.
    if (QTreeView* list = AsList(m_widget))
        list->edit(list->model()->index(row, column));
}

} // namespace host
