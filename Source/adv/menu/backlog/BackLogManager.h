#pragma once

#include "ui/Object.h"

class CBackLog;
struct MenuMaker;

// The backlog screen: all lines of g_backlog in one column that scrolls, the newest at the lower edge.
//
// Lines and their voice buttons are its children. The menu manager opens and closes it, the system command scrolls it.
class CBackLogManager final : public CObject
{
public:
    CBackLogManager();

    static MenuMaker GetMaker();

    void Update() override;
    void Close() override;
    // The column follows the scroll bar.
    void Refresh() override;

private:
    bool IsAnimating() const;

    TObjectPointer<CBackLog> m_newest;
    const CObjectPointer m_keptVoice; // the story's own, which goes on when the screen closes
    int m_nPosition = 0;              // of the scroll bar, as the lines stand
    bool m_bClosing = false;
};

// Rows of the system actions, for the two kinds of its buttons.
bool PressBacklogLine(int button);
bool PressBacklogVoice(int button);
