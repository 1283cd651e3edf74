/*
 * Makes the single Qt widget for each kind of dialog item and adds behaviour that Qt's own classes
 * lack. MakeControl picks the factory; what it returns has no parent and no text yet, so the
 * caller must put it into a layout and set the text afterwards. LinkLabel turns a source text into
 * escaped rich text and remembers the address clicked last. FittingText corrects typed text in
 * place instead of refusing it.
 */
#include "host/dialog/DialogParts.h"

#include "base/Sjis.h"
#include "host/dialog/QtApp.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpression>
#include <QStandardItemModel>
#include <QTabWidget>
#include <QTreeView>

#include <algorithm>

namespace host
{
namespace
{

constexpr QSize kSmallestButton(88, 28);
constexpr QSize kButtonMargin(12, 0);
constexpr const char* kNowhere = "#"; // the address of a text that is a link as a whole

std::unique_ptr<QWidget> MakeLabel(Qt::Alignment alignment)
{
    auto label = std::make_unique<QLabel>();
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setAlignment(alignment | Qt::AlignVCenter);
    return label;
}

// Long words get air on both sides.
class RoomyButton : public QPushButton
{
    // The margin is added first, then the floor applies: a hint of 60 x 24 becomes 72 x 24 and
    // then 88 x 28, one of 100 x 30 becomes 112 x 30.
    QSize sizeHint() const override { return (QPushButton::sizeHint() + kButtonMargin).expandedTo(kSmallestButton); }
    QSize minimumSizeHint() const override { return sizeHint(); }
};

std::unique_ptr<QWidget> MakeTextLine()
{
    auto line = std::make_unique<QLineEdit>();
    // A line edit does not own its validator, so the parent given here is what deletes it.
    line->setValidator(new FittingText(line.get()));
    return line;
}

std::unique_ptr<QWidget> MakeTextBox()
{
    auto box = std::make_unique<QPlainTextEdit>();
    box->setReadOnly(true);
    box->setTabChangesFocus(true);
    return box;
}

// The first arrow key selects the first row.
class ListView : public QTreeView
{
    void keyPressEvent(QKeyEvent* event) override
    {
        // In an empty list index(0, 0) is invalid, so the key selects nothing.
        const bool isFirst =
            !selectionModel()->hasSelection() && (event->key() == Qt::Key_Down || event->key() == Qt::Key_Up);
        if (isFirst)
            setCurrentIndex(model()->index(0, 0));
        else
            QTreeView::keyPressEvent(event);
    }
};

std::unique_ptr<QWidget> MakeList(bool hasTitles)
{
    auto list = std::make_unique<ListView>();
    // A view does not own its model either; as a child of the list it goes with the list.
    list->setModel(new QStandardItemModel(list.get()));
    list->setRootIsDecorated(false);
    list->setAllColumnsShowFocus(true);
    list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    list->setHeaderHidden(!hasTitles);
    list->header()->setStretchLastSection(false);
    list->header()->setSectionsMovable(false);
    return list;
}

} // namespace

std::unique_ptr<QWidget> MakeControl(const DialogItem& item)
{
    using enum DialogItemKind;
    switch (item.kind)
    {
    case Label:
        return MakeLabel(Qt::AlignLeft);
    case CenteredLabel:
        return MakeLabel(Qt::AlignHCenter);
    case Link:
        return std::make_unique<LinkLabel>();
    case Button:
    case DefaultButton:
        return std::make_unique<RoomyButton>();
    case CheckBox:
        return std::make_unique<QCheckBox>();
    case RadioButton:
        return std::make_unique<QRadioButton>();
    case DropDown:
        return std::make_unique<QComboBox>();
    case TextLine:
        return MakeTextLine();
    case TextBox:
        return MakeTextBox();
    case List:
    case PlainList:
        return MakeList(item.kind == List);
    case Tabs:
        return std::make_unique<QTabWidget>();
    // Row, Column, Group and Space end here. Arrange handles these four itself and never asks for
    // them.
    default:
        return nullptr;
    }
}

LinkLabel::LinkLabel()
{
    setWordWrap(true);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setTextInteractionFlags(Qt::TextBrowserInteraction);
    // Connected in the constructor, thus before Listen connects the handler to the same signal. Qt
    // calls slots in the order of their connection, so the handler already finds the new address
    // in GetAddress().
    connect(this, &QLabel::linkActivated,
            [this](const QString& address) { m_address = address == kNowhere ? "" : address; });
}

void LinkLabel::SetSource(const QString& source)
{
    // Capture 1 is the address between the quotes, capture 2 the words. The words match lazily, up
    // to the nearest closing tag, so that two links in one text stay apart; they may run over
    // several lines.
    static const QRegularExpression link("<\\s*a\\b[^>]*?href\\s*=\\s*\"([^\"]*)\"[^>]*>(.*?)<\\s*/a\\s*>",
                                         QRegularExpression::CaseInsensitiveOption |
                                             QRegularExpression::DotMatchesEverythingOption);
    const auto makeLink = [](const QString& address, const QString& words) {
        return "<a href=\"" + address.toHtmlEscaped() + "\">" + words.toHtmlEscaped() + "</a>";
    };
    QString text;
    // Where the part not yet copied begins. With one link at 5 to 15 in a text of 20 characters,
    // the loop copies 0 to 4, adds the link and sets this to 15; the last five follow after the
    // loop.
    qsizetype end = 0;
    for (const QRegularExpressionMatch& match : link.globalMatch(source))
    {
        text += source.mid(end, match.capturedStart() - end).toHtmlEscaped() +
                makeLink(match.captured(1), match.captured(2));
        end = match.capturedEnd();
    }
    // Still 0 only when nothing matched, because a match is never empty. Then the whole source
    // becomes one link.
    text += end > 0 ? source.mid(end).toHtmlEscaped() : makeLink(kNowhere, source);
    // Only after the escaping, which would otherwise turn the line breaks into visible text.
    setText(text.remove('\r').replace('\n', "<br>"));
    m_source = source;
}

// Room is counted in bytes of the game's encoding, not in characters. With 255 bytes allowed and
// 100 after the caret, the text before it is cut to 155. The inner min keeps the unsigned
// subtraction from wrapping around when the part after the caret alone is too long.
QValidator::State FittingText::validate(QString& text, int& caret) const
{
    // What was just typed ends at the caret; that is what has no room.
    const std::string after = FromQt(text.mid(caret), "");
    std::string before = FromQt(text.left(caret), "");
    before = sjis::Truncate(before, m_maxBytes - std::min(m_maxBytes, after.size()));
    // The caret counts QString units, so the shortened bytes are converted back before they are
    // measured; a two-byte character must move it by one.
    caret = static_cast<int>(ToQt(before).size());
    text = ToQt(before + after);
    return Acceptable;
}

} // namespace host
