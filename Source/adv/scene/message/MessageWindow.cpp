/*
 * Draws the window behind the messages and the rules under their lines, both with the alpha of the
 * fading base class. The window chooses its look again in each update, so a changed setting shows
 * while it stands.
 */
#include "adv/scene/message/MessageWindow.h"

#include "adv/scene/Mascot.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/DrawPriority.h"
#include "ui/Units.h"

CMessageWindow::CMessageWindow(int kind)
    : CMessageWindow(kind, g_systemData.messageLooks, g_systemData.messageWindow, DrawPriority::MessageWindow)
{
    PlaceMascots(*this);
}

CMessageWindow::CMessageWindow(int kind, Looks looks, Point position, int priority) : m_nKind(kind), m_looks(looks)
{
    m_nLayer = Layer::Message;
    m_nPriority = priority;
    SetPos(position.x, position.y);
    // The look comes first, because the size is taken from its picture.
    ChooseLook();
    const Rect bounds = m_base.GetBounds();
    m_nWidth = bounds.Width();
    m_nHeight = bounds.Height();
    CFadingObject::Show();
}

int CMessageWindow::GetFadeFrames() const
{
    return ScaleWindowFrames(16);
}

bool CMessageWindow::HasAlternativeLook() const
{
    return m_nKind != 0 && g_settings.alternativeWindow;
}

void CMessageWindow::ChooseLook()
{
    // The answer serves as index: false is the first look, true the second.
    const SystemData::WindowLook& look = m_looks[HasAlternativeLook()];
    m_base.SetAnime(look.base);
    m_decoration.SetAnime(look.decoration);
}

void CMessageWindow::Update()
{
    ChooseLook();
    m_base.Step();
    m_decoration.Step();
    CFadingObject::Update();
}

void CMessageWindow::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_counter.GetValue();
    // Opacity 32 is full: at alpha 256 an opacity of 16 draws the base with 128, while the
    // decoration keeps 256.
    m_base.Draw(target, m_nX + x, m_nY + y, alpha * g_settings.windowOpacity / 32);
    m_decoration.Draw(target, m_nX + x, m_nY + y, alpha);
}

// The click that puts the window away does not turn the page.
void CMessageWindow::Hide()
{
    if (IsAppearing())
        g_bInputReset = true;
    CFadingObject::Hide();
}

CMessageLine::CMessageLine(const CMessageWindow& window, int y) : m_picture(g_systemData.messageLine)
{
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::MessageLine;
    // Only x is measured from the window; y is already a place on the screen.
    SetPos(window.GetX() + g_systemData.messageText.x, y);
    Show();
}

int CMessageLine::GetFadeFrames() const
{
    return ScaleWindowFrames(8);
}

void CMessageLine::Draw(CSurface& target, int x, int y)
{
    // Asked at drawing, so rules that already exist appear or go as soon as the setting changes.
    if (g_settings.ruledLines)
        m_picture.Draw(target, m_nX + x, m_nY + y, m_counter.GetValue());
}
