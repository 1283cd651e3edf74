/*
 * Connects a host window to the virtual handlers of a class derived from it. Create() opens the
 * window and installs two callbacks: one passes events to Dispatch(), which picks the handler by
 * the event's type, the other asks OnSizing() for a rectangle while a border is dragged.
 */
#include "engine/platform/window/WindowBase.h"

namespace
{

// Joins several lambdas into one object with an overloaded call operator, as std::visit needs it.
template <class... Handlers>
struct Overloaded : Handlers...
{
    using Handlers::operator()...;
};

} // namespace

bool CWindowBase::Create(const std::string& title, int width, int height, host::WindowStyle style)
{
    if (!m_window.Create(title, width, height, style))
        return false;
    // Both callbacks hold `this`, so the object must stay at its address while the window can
    // still call them.
    m_window.SetHandler([this](const host::WindowEvent& event) { Dispatch(event); });
    m_window.SetSizingRule([this](host::DraggedEdges edges, Rect window) { return OnSizing(edges, window); });
    return true;
}

void CWindowBase::Dispatch(const host::WindowEvent& event)
{
    using namespace host::event;
    // An exact event type wins over the generic lambda at the end, which swallows events without a
    // handler here.
    std::visit(Overloaded{
                   [this](const Paint&) { OnPaint(); },
                   [this](const Activated& e) { OnActivate(e.active, e.isOwnDialog); },
                   [this](const CloseRequested&) { OnClose(); },
                   [this](const DisplayChanged&) { OnDisplayChange(); },
                   [this](const TrayClicked&) { OnTrayClick(); },
                   [this](const Resized& e) { OnSize(e.width, e.height); },
                   [this](const Maximized&) { OnMaximize(); },
                   [this](const Minimized&) { OnMinimize(); },
                   [this](const Restored&) { OnRestore(); },
                   [this](const SizeMoveBegan&) { OnEnterSizeMove(); },
                   [this](const SizeMoveEnded&) { OnExitSizeMove(); },
                   [this](const MousePressed& e) { OnMouseButton(e.button, true, e.position); },
                   [this](const MouseReleased& e) { OnMouseButton(e.button, false, e.position); },
                   [this](const MouseWheel& e) { OnMouseWheel(e.delta); },
                   [this](const KeyPressed& e) { OnKeyDown(e.code); },
                   [this](const TextTyped& e) { OnText(e.text); },
                   [this](const TextComposing& e) { OnComposition(e.text, e.caret); },
                   [](const auto&) {},
               },
               event);
}
