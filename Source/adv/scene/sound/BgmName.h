#pragma once

#include "ui/Object.h"

class CString;

// The title of the music in the right top corner of the screen, behind a note that hops twice. It goes after some
// seconds; in menus it stays as long as they do.
class CBgmName final : public CObject
{
public:
    CBgmName(int bgm, bool isAnimated);

    void Update() override;
    void Close() override;
    void Release() override;

    // From now on it stays until it is closed.
    void Stay() { m_bAnimated = false; }

private:
    bool m_bAnimated;
    int m_nFrame;
    TObjectPointer<CString> m_title;
    TObjectPointer<CString> m_note;
};

// When the player wants to see titles. The one before goes.
void ShowBgmTitle(int bgm);
void CloseBgmTitle();

// The title of the music that plays, for as long as menus are open.
void ShowBgmTitleInMenu();
