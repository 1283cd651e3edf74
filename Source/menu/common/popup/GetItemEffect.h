#pragma once

#include "menu/common/popup/ItemLine.h"
#include "menu/common/popup/PopupKit.h"
#include "ui/Object.h"

#include <vector>

// A list of found items that slides in at the lower left and shows its lines one by one. It stays until it is closed.
// Made by CPopupEffectManager.
class CGetItemEffect final : public CObject
{
public:
    // `y` holds until the first line is added.
    explicit CGetItemEffect(int y);

    void AddLine(const FoundItem& item);
    // It is there at once, with all its lines.
    void Finish();

    int GetShownLineCount() const { return m_nShownLines; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    void SeqSlideIn();
    void SeqReveal();
    void SeqSlideOut();

    void (CGetItemEffect::*m_pfnStep)() = &CGetItemEffect::SeqSlideIn;
    CCounter m_slide;
    int m_nWait = 0;
    std::vector<CItemLine> m_lines;
    int m_nShownLines = 0;
    popup::Sound m_paperSound{"Paper01.ogg"};
    popup::Sound m_treasureSound{"FieldMapTreasure.ogg"};
};
