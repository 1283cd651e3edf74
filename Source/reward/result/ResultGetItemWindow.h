#pragma once

#include "menu/common/popup/ItemLine.h"
#include "menu/common/popup/PopupKit.h"
#include "ui/Object.h"

#include <vector>

// The items of a battle, on a paper that slides in from the right.
class CBattleResultGetItemWindow final : public CObject
{
public:
    explicit CBattleResultGetItemWindow(int y);

    // It lists 15 and says that there are more. An item without a name is left out.
    void AddLine(const FoundItem& item);
    int GetLineCount() const { return static_cast<int>(m_lines.size()); }
    // It has arrived.
    bool IsShown() const { return m_step == Step::Shown; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    enum class Step
    {
        SlideIn,
        Shown,
        SlideOut,
    };

    Step m_step = Step::SlideIn;
    CCounter m_slide;
    std::vector<CItemLine> m_lines;
    popup::Sound m_paperSound{"Paper01.ogg"};
};
