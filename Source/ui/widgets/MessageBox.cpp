/*
 * Sets up two windows with a text. CMessageBox measures its text, sizes itself around it and
 * centres itself on the screen, showing the text only while the window is open. CAnimeMessageBox
 * gets its place and size from the caller.
 */
#include "ui/widgets/MessageBox.h"

#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"

namespace
{

constexpr int kMargin = 24;

} // namespace

CMessageBox::CMessageBox(const std::string& text) : CAnimeWindow(0, 0, 0, 0)
{
    SetTopMost(1); // or it would scroll with the list below it
    m_nPriority = DrawPriority::Box;
    m_look = WindowPart::Panel;
    // Made at 0, 0 because the place depends on the window's size, which in turn depends on this
    // line's.
    CString* line = MakeChild<CString>(*this, TextKind::Box, text, 0, 0);
    if (!line)
        return;
    m_text.Set(line);
    m_nWidth = line->m_nWidth + 2 * kMargin;
    m_nHeight = line->m_nHeight + 2 * kMargin;
    m_nX = (g_nBaseScreenWidth - m_nWidth) / 2;
    m_nY = (g_nBaseScreenHeight - m_nHeight) / 2;
    line->SetPos(m_nX + kMargin, m_nY + kMargin);
    line->SetHidden(true);
}

// The text comes when there is room for it.
void CMessageBox::Update()
{
    // The base runs first, so that IsOpen below answers for this update.
    CAnimeWindow::Update();
    if (m_text)
        static_cast<CString*>(m_text.Get())->SetHidden(!IsOpen());
}

void CMessageBox::Close()
{
    CAnimeWindow::Close();
    // Hides the text at once instead of at the next Update.
    if (m_text)
        static_cast<CString*>(m_text.Get())->SetHidden(true);
}

CAnimeMessageBox::CAnimeMessageBox(const std::string& text, int x, int y, int width, int height)
    : CAnimeWindow(x, y, width, height)
{
    SetTopMost(1);
    AddText(SystemFont::System18, text, width / 2, height / 2, TextAlign::Center, TextAlign::Center);
}
