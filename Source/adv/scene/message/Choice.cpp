#include "adv/scene/message/Choice.h"

#include "state/InputState.h"
#include "ui/widgets/Button.h"

bool CChoice::IsFocusDue() const
{
    return m_bMouseBeside && !g_focus && !g_inputState.anyTrigger; // a press only shows where it leads from
}
