/*
 * Draws the plate behind the speaker's name in the same kind as the message window. The kind is
 * looked up again in each update, so the plate follows a message window that is replaced.
 */
#include "adv/scene/message/NameWindow.h"

#include "adv/scene/message/Message.h"
#include "state/Settings.h"
#include "ui/DrawPriority.h"

namespace
{

int GetMessageKind()
{
    return g_messageWindow ? g_messageWindow->GetKind() : 0;
}

} // namespace

CNameWindow::CNameWindow(bool hasFace)
    : CMessageWindow(GetMessageKind(), g_systemData.nameLooks, GetPlace(hasFace),
                     g_systemData.nameInFront ? DrawPriority::NameWindowInFront : DrawPriority::NameWindow),
      m_bHasFace(hasFace)
{
}

Point CNameWindow::GetPlace(bool hasFace)
{
    return hasFace ? g_systemData.nameWithFace : g_systemData.nameWithoutFace;
}

bool CNameWindow::IsNameHidden()
{
    // Without a message window the kind is 0, so the name is not hidden then.
    return GetMessageKind() == 1 && g_settings.alternativeWindow && !g_systemData.showAlternativeName;
}

void CNameWindow::Update()
{
    m_nKind = GetMessageKind();
    CMessageWindow::Update();
}

void CNameWindow::Draw(CSurface& target, int x, int y)
{
    if (!IsNameHidden())
        CMessageWindow::Draw(target, x, y);
}
