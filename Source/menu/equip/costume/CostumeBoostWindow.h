#pragma once

#include "ui/widgets/Button.h"

class CostumeScreen;

// One kind of power-up for costumes, with what is left of its stock. With an empty stock it takes no focus.
class CCostumeLibidoBoostButton final : public CButton
{
public:
    // `kind`: BoostKind. `picture`: which of the three faces.
    CCostumeLibidoBoostButton(CostumeScreen& menu, int kind, int picture, int x, int y, bool isDimmed);

    void Draw(CSurface& target, int x, int y) override;
    // Reads the stock anew.
    void Refresh() override;
    void Close() override { RemoveFromButtonList(); }
    void Execute() override;

private:
    CostumeScreen& m_menu;
    const int m_nBoostKind;
    const int m_nPicture;
};

// The board of the three.
class CCostumeLibidoBoostWindow final : public CObject
{
public:
    static constexpr int kNoKind = -1;

    // `currentKind`: the one whose list is open.
    CCostumeLibidoBoostWindow(CostumeScreen& menu, int currentKind);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
};
