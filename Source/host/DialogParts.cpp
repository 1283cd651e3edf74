/*
 * Builds the Qt widget for each kind of dialog item and prepares the text that two of them work
 * with. MakeControl() chooses by kind and leaves the special settings to the small makers above
 * it. LinkLabel turns its source into HTML with links, and FittingText cuts what is typed to a
 * number of bytes.
 */
#include "host/DialogParts.h"

#include "base/Sjis.h"
#include "host/QtApp.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHeaderView>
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

std::unique_ptr<QLabel> MakeLabel(std::unique_ptr<QLabel> label, Qt::Alignment alignment = Qt::AlignLeft)
{
    // By itself a QLabel guesses whether a text is HTML; one that happens to contain markup must
    // appear as it is written.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setAlignment(alignment | Qt::AlignVCenter);
    return label;
}

std::unique_ptr<QWidget> MakeLink()
{
    auto label = std::make_unique<LinkLabel>();
    label->setWordWrap(true);
    label->setTextInteractionFlags(Qt::TextBrowserInteraction);
    label->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    return label;
}

std::unique_ptr<QWidget> MakeTextLine()
{
    auto line = std::make_unique<QLineEdit>();
    line->setValidator(new FittingText(line.get()));
    return line;
}

std::unique_ptr<QWidget> MakeTextBox()
{
    auto box = std::make_unique<QPlainTextEdit>();
    box->setReadOnly(true);
    // The Tab key goes on to the next control and does not get caught in the box.
    box->setTabChangesFocus(true);
    return box;
}

std::unique_ptr<QWidget> MakeList(bool hasTitles)
{
    auto list = std::make_unique<QTreeView>();
    // setModel() does not take ownership; as the model's parent, the list deletes it.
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
    case Label: return MakeLabel(std::make_unique<QLabel>());
    case CentredLabel: return MakeLabel(std::make_unique<QLabel>(), Qt::AlignHCenter);
    case Link: return MakeLink();
    case Button:
    case DefaultButton: return std::make_unique<QPushButton>();
    case CheckBox: return std::make_unique<QCheckBox>();
    case RadioButton: return std::make_unique<QRadioButton>();
    case DropDown: return std::make_unique<QComboBox>();
    case TextLine: return MakeTextLine();
    case TextBox: return MakeTextBox();
    case List:
    case PlainList: return MakeList(item.kind == List);
    case Tabs: return std::make_unique<QTabWidget>();
    // The caller gets null for a kind that has no widget here.
    default: return nullptr;
    }
}

void LinkLabel::SetSource(const QString& source)
{
    m_source = source;
    // Looks for links in text that is already escaped, hence the escaped brackets and quotes.
    // Other markup in the source stays visible as characters. An attribute in quotes before href
    // prevents a match, because nothing escaped may stand between the two.
    static const QRegularExpression link("&lt;a\\s[^&]*href\\s*=\\s*&quot;(.*?)&quot;.*?&gt;(.*?)&lt;/a&gt;",
                                         QRegularExpression::CaseInsensitiveOption |
                                             QRegularExpression::DotMatchesEverythingOption);
    QString text = source.toHtmlEscaped();
    // A source without a link in it becomes one as a whole, with # as its target.
    if (text.contains(link))
        text.replace(link, "<a href=\"\\1\">\\2</a>");
    else
        text = "<a href=\"#\">" + text + "</a>";
    // Breaks come last, since escaping would have turned them into visible text. Dropping the
    // carriage returns leaves one break for each line end.
    setText(text.remove('\r').replace('\n', "<br>"));
}

// Does not refuse input but changes text and caret in place, so the answer can be Acceptable in
// every case.
QValidator::State FittingText::validate(QString& text, int& caret) const
{
    // What was just typed ends at the caret; that is what has no room.
    const std::string after = FromQt(text.mid(caret), "");
    std::string before = FromQt(text.left(caret), "");
    // The text after the caret keeps its bytes and the text before it gets the rest: of 10 bytes
    // with 4 behind the caret, 6 remain. The min() keeps the unsigned difference from wrapping
    // when the part behind is already too long.
    before = sjis::Truncate(before, m_maxBytes - std::min(m_maxBytes, after.size()));
    // Converted back to count in QString's units, as a character of two bytes is one step of the
    // caret.
    caret = static_cast<int>(ToQt(before).size());
    text = ToQt(before + after);
    return Acceptable;
}

} // namespace host
