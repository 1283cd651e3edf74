/*
 * A window that draws one objective's text beside its label and counts its own frames down until
 * it closes.
 */
#include "adv/balloon/ScriptSequenceWindow.h"

#include "state/ControllerState.h"
#include "ui/Transition.h"

#include <utility>

namespace
{

constexpr int kShownFrames = 180;

} // namespace

CScriptSequenceWindow::CScriptSequenceWindow(std::string text)
    : CAnimeWindow(647, 1, 632, 84), m_strText(std::move(text)), m_nTimer(kShownFrames)
{
    Refresh();
}

void CScriptSequenceWindow::Update()
{
    CAnimeWindow::Update();
    const bool isCovered = g_bMenuOpen && g_currentMenuType != MenuType::Location;
    // The timer goes from 180 to 0, so the 180th update closes it. IsClosing is asked first, so
    // that a window already closing neither counts on nor calls Close again.
    if (!IsClosing() && (--m_nTimer < 1 || g_activeTransition || isCovered))
        Close();
}

void CScriptSequenceWindow::Refresh()
{
    ClearContents();
    DrawInnerFrame(8, 8, 616, 68);
    DrawFrame(FrameStyle::Label, 15, 15, 132, 52);
    AddText(SystemFont::System14, "目的", 142, 41, TextAlign::Right, TextAlign::Center);
    DrawFrame(FrameStyle::Value, 145, 15, 472, 52);
    AddText(SystemFont::System16, m_strText, 150, 41, TextAlign::Left, TextAlign::Center);
}
