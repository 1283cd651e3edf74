/*
 * Builds Qt widgets from a DialogTemplate, reports what the player does to a handler, and runs the
 * dialog modally or beside the program. Create and CreatePage both go through Fill, which sets up
 * the outer layout; Arrange walks the nested items, AddControl makes and registers each control,
 * and Listen connects its signals. One of the two must have succeeded before a title is set or the
 * dialog is shown or run, since those calls use m_impl unchecked. RunModal also plays the actions
 * queued by ActInNextDialog, from one queue that all dialogs share.
 */
#include "host/dialog/DialogWindow.h"

#include "host/dialog/DialogParts.h"
#include "host/dialog/QtApp.h"
#include "host/window/EventQueue.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QDialog>
#include <QGroupBox>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QTabBar>
#include <QTabWidget>
#include <QTreeView>

#include <cstdio>
#include <deque>
#include <map>
#include <optional>

namespace host
{
namespace
{

constexpr int kMargin = 12;
constexpr int kSpacing = 10;
constexpr int kLabelSpacing = 4; // to what it names
constexpr int kColumnSpacing = 24;

std::deque<std::string> g_nextActions;

// Its reject() does not call QDialog's, so Escape or the close button leaves the dialog open until
// the handler ends or hides it.
class Frame : public QDialog
{
public:
    using QDialog::QDialog;

    // The player closes it or presses Escape; what that leads to is the dialog's own affair.
    void reject() override { m_close(); }

    std::function<void()> m_close;
};

// Its controls know their places from then on.
void GrowToFit(QWidget& dialog)
{
    QLayout& layout = *dialog.layout();
    // Drops size hints remembered from before the last page was added.
    layout.invalidate();
    // The dialog only ever grows here: 300 becomes 360 when the items need 360, while 500 stays
    // 500. The width is settled first because wrapped labels need a height that depends on it.
    const int width = std::max(dialog.width(), layout.totalSizeHint().width());
    const int height = layout.hasHeightForWidth() ? layout.totalHeightForWidth(width) : layout.totalSizeHint().height();
    dialog.resize(width, std::max(dialog.height(), height));
    layout.activate();
}

// The Tab key walks through the pages after their tabs, and only then through what follows in the dialog.
void OrderFocus(const QTabWidget& tabs)
{
    // Each focusable control is chained behind the one before it, starting at the tab bar. The
    // whole chain is laid anew for every added page.
    QWidget* previous = tabs.tabBar();
    for (int i = 0; i < tabs.count(); ++i)
        for (QWidget* control : tabs.widget(i)->findChildren<QWidget*>())
            if (control->focusPolicy() & Qt::TabFocus)
            {
                QWidget::setTabOrder(previous, control);
                previous = control;
            }
}

} // namespace

struct DialogWindow::Impl
{
    void Fill(QWidget& widget, const DialogTemplate& look);
    void Arrange(QBoxLayout& layout, const std::vector<DialogItem>& items);
    QWidget* AddControl(const DialogItem& item);
    void Listen(QWidget& control, int id);

    // On the desktop. What lies over another window is put there by itself.
    void Center() { widget->move(widget->screen()->availableGeometry().center() - widget->rect().center()); }

    // Only for what Create built; a page is a plain QWidget and must not be cast so.
    Frame* GetFrame() const { return static_cast<Frame*>(widget.data()); }

    // The connections made in Listen look this up through the Impl when a signal comes, so the
    // Impl has to outlive the controls.
    Handler handler;
    QPointer<QWidget> widget; // a page goes with its tabs
    // Owned by their Qt parents, not by this map. Of two items with the same id the later one is
    // found.
    std::map<int, QWidget*> controls;
    // Held from Show() to Hide(), so that Qt's events are handled while the dialog stands beside
    // the program.
    std::optional<ModelessScope> scope;
};

void DialogWindow::Impl::Fill(QWidget& target, const DialogTemplate& look)
{
    widget = &target;
    target.setWindowTitle(ToQt(look.title));
    auto* layout = new QVBoxLayout(&target);
    layout->setContentsMargins(kMargin, kMargin, kMargin, kMargin);
    Arrange(*layout, look.items);
}

void DialogWindow::Impl::Arrange(QBoxLayout& layout, const std::vector<DialogItem>& items)
{
    // The gap depends on which two items meet, so it is added by hand below and the layout's own
    // is switched off.
    layout.setSpacing(0);
    const DialogItem* previous = nullptr;
    for (const DialogItem& item : items)
    {
        // Relies on the order of DialogItemKind: everything from DropDown on can be named by a
        // label. A new kind that a label does not name belongs before DropDown.
        const bool isNamed =
            previous && previous->kind == DialogItemKind::Label && item.kind >= DialogItemKind::DropDown;
        const bool isColumn = previous && previous->kind == DialogItemKind::Column && item.kind == previous->kind;
        // A Label before a TextLine gets 4, two Columns side by side 24, other neighbours 10, and
        // the first item nothing.
        if (previous)
            layout.addSpacing(isNamed ? kLabelSpacing : isColumn ? kColumnSpacing : kSpacing);
        previous = &item;
        // Fills the inner layout while it belongs to no widget yet; Qt gives the controls their
        // parent when the layout is attached below.
        const auto arrange = [&](QBoxLayout* inner) {
            Arrange(*inner, item.items);
            return inner;
        };
        switch (item.kind)
        {
        case DialogItemKind::Space:
            layout.addStretch();
            break;
        case DialogItemKind::Row:
            layout.addLayout(arrange(new QHBoxLayout));
            break;
        case DialogItemKind::Column:
            layout.addLayout(arrange(new QVBoxLayout));
            break;
        case DialogItemKind::Group:
        {
            auto* group = new QGroupBox(ToQt(item.text));
            group->setLayout(arrange(new QVBoxLayout));
            layout.addWidget(group);
            break;
        }
        // Tabs come here too: they start as an empty QTabWidget, and items nested in them are not
        // looked at.
        default:
            layout.addWidget(AddControl(item));
        }
    }
}

QWidget* DialogWindow::Impl::AddControl(const DialogItem& item)
{
    QWidget* const control = MakeControl(item).release(); // the arrangement takes it
    Control(control).SetText(item.text);
    if (item.kind == DialogItemKind::DefaultButton)
        static_cast<QPushButton*>(control)->setDefault(true);
    // Without an id a control cannot be found by GetControl, and nothing it does reaches the
    // handler.
    if (item.id != 0)
    {
        controls[item.id] = control;
        Listen(*control, item.id);
    }
    return control;
}

void DialogWindow::Impl::Listen(QWidget& control, int id)
{
    // The inner function takes no arguments, which lets it serve signals with different
    // parameters.
    const auto tell = [this, id](Notice notice) { return [this, id, notice] { handler(id, notice); }; };
    // Check boxes and radio buttons are QAbstractButtons as well. clicked and activated stay
    // silent when the program itself checks a box or chooses an entry, so the handler is not
    // called for its own changes. Text lines, text boxes and tabs match no branch and report
    // nothing.
    if (auto* button = qobject_cast<QAbstractButton*>(&control))
        QObject::connect(button, &QAbstractButton::clicked, tell(Notice::Command));
    else if (auto* dropDown = qobject_cast<QComboBox*>(&control))
        QObject::connect(dropDown, &QComboBox::activated, tell(Notice::Command));
    else if (auto* label = qobject_cast<QLabel*>(&control))
        QObject::connect(label, &QLabel::linkActivated, tell(Notice::Link));
    else if (auto* list = qobject_cast<QTreeView*>(&control))
    {
        QObject::connect(list, &QTreeView::doubleClicked, tell(Notice::DoubleClick));
        // The view connected itself to its delegate earlier, so the model already holds the new
        // value when the handler runs.
        QObject::connect(list->itemDelegate(), &QAbstractItemDelegate::commitData, tell(Notice::CellEdited));
    }
}

DialogWindow::DialogWindow() = default;

DialogWindow::~DialogWindow()
{
    // The widget goes first, while the Impl that its connections use still exists. For a page that
    // Qt has already deleted with its tabs the pointer is null, and nothing happens.
    if (m_impl)
        delete m_impl->widget;
}

bool DialogWindow::Create(const DialogTemplate& look, Handler handler)
{
    // Comes before any widget, because Qt aborts the program when one is made without a
    // QApplication.
    if (!StartQt())
        return false;
    auto* frame = new Frame(GetOpenDialog());
    m_impl = std::make_unique<Impl>();
    m_impl->handler = std::move(handler);
    m_impl->Fill(*frame, look);
    frame->m_close = [this] { m_impl->handler(kCancel, Notice::Command); };
    // The template's size is only a start. With 300 x 0 the width stays 300 if the items fit, and
    // the height comes from them.
    frame->resize(look.width, look.height);
    GrowToFit(*frame);
    return true;
}

bool DialogWindow::CreatePage(Control tabs, const DialogTemplate& look, Handler handler)
{
    auto* pages = qobject_cast<QTabWidget*>(tabs.GetWidget());
    if (!pages)
        return false;
    auto* page = new QWidget;
    m_impl = std::make_unique<Impl>();
    m_impl->handler = std::move(handler);
    m_impl->Fill(*page, look);
    pages->addTab(page, ToQt(look.title));
    OrderFocus(*pages);
    // The new page may need more room than the earlier ones, so the whole dialog around the tabs
    // grows.
    GrowToFit(*pages->window());
    return true;
}

QWidget* DialogWindow::GetWidget() const
{
    return m_impl ? m_impl->widget.data() : nullptr;
}

Control DialogWindow::GetControl(int id) const
{
    if (!m_impl)
        return {};
    const auto found = m_impl->controls.find(id);
    return found == m_impl->controls.end() ? Control() : Control(found->second);
}

void DialogWindow::SetTitle(const std::string& title)
{
    m_impl->widget->setWindowTitle(ToQt(title));
}

void DialogWindow::Show()
{
    // A second Show() without Hide() ends the old scope before making the new one, so the dialog
    // still counts once.
    m_impl->scope.emplace();
    m_impl->Center();
    m_impl->widget->show();
}

void DialogWindow::Hide()
{
    m_impl->widget->hide();
    m_impl->scope.reset();
}

void DialogWindow::Repaint()
{
    m_impl->widget->repaint();
    // Lets the painting reach the display; clicks and keys stay queued for later, so no handler
    // runs in the middle of the caller's work.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

int DialogWindow::RunModal()
{
    const ModalScope scope(*m_impl->widget);
    if (!m_impl->widget->parentWidget() && GetX11Window() == 0)
        m_impl->Center();
    // With no interval set it fires whenever the event loop has nothing else to do. One action is
    // played per turn, so its consequences are handled before the next.
    QTimer player;
    QObject::connect(&player, &QTimer::timeout, [this] {
        if (QApplication::activeModalWidget() != m_impl->widget)
            return; // a question lies over it
        if (!m_impl->widget->isActiveWindow())
            return m_impl->widget->activateWindow();
        if (g_nextActions.empty())
        {
            // Nobody could close a dialog that is not on a screen, and exec() would never return.
            if (!HasScreen())
                End(kCancel);
            return;
        }
        // Taken off the queue before it is played: the action may open another dialog, whose own
        // player goes on with the same queue.
        const std::string action = std::move(g_nextActions.front());
        g_nextActions.pop_front();
        if (!Act(action))
            std::fprintf(stderr, "This dialog knows no such action: %s\n", action.c_str());
    });
    if (!g_nextActions.empty() || !HasScreen())
        player.start();
    return m_impl->GetFrame()->exec();
}

void DialogWindow::End(int result)
{
    m_impl->GetFrame()->done(result);
}

void ActInNextDialog(std::string action)
{
    g_nextActions.push_back(std::move(action));
}

} // namespace host
