#pragma once

#include "adv/menu/MenuTable.h"
#include "ui/Object.h"

class CCheckerStageSelectDetailWindow;

// The stages of the checker mode as a column of buttons, beside what is known of the focused one.
//
// The script waits for it. The chosen stage becomes its result and the current stage; without a choice the result is
// -1.
class CCheckerStageSelect final : public CObject
{
public:
    static MenuMaker GetMaker();

    CCheckerStageSelect();

    // From its buttons, with their stages.
    int OnNotify(int code, CObject* sender) override;
    // The list has scrolled.
    void Refresh() override;
    void Close() override { Release(); }
    void Release() override;

private:
    TObjectPointer<CCheckerStageSelectDetailWindow> m_detail;
    int m_nChosen = -1;
};
