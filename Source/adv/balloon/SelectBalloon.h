#pragma once

#include "adv/balloon/Balloon.h"

// The balloon of one answer. It grows and brightens while it has the focus.
class CSelectBalloon final : public CSystemBalloon
{
public:
    CSelectBalloon(int x, int y, const std::string& text, std::uint32_t color, int type);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void SetFocus(bool isFocused) override { m_bFocused = isFocused; }
    bool HitTestRect(int x, int y) const override;

    int GetScale() const; // 256 = as it is

private:
    int GetTailHeight() const;
    void MakeCache();

    std::shared_ptr<CSurface> m_spCache; // body and tails in one picture
    int m_nGrowPos = 0;                  // it slows down on the way up, and speeds up on the way back
    int m_nGrowVel;
    bool m_bFocused = false;
};
