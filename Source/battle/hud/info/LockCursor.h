#pragma once

#include "ui/Object.h"

#include <array>

class CActionObject;
class CBattleObject;

// Three brackets around what the player has locked on to, which close in when it comes within reach; with more
// switches on, also a label and the distance. It goes with its target or with the player's unit.
class CLockCursor : public CObject
{
public:
    // In `font`, the pattern of a character is its code.
    CLockCursor(CBattleObject& target, std::shared_ptr<CAnime> font);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Refresh() override;

private:
    static constexpr int kTickCount = 4;

    struct Arm
    {
        TObjectPointer<CActionObject> bracket;
        std::array<TObjectPointer<CActionObject>, kTickCount> ticks;
    };

    void MakeArm(int number);
    // At their places around the target, or where they come from and go to.
    void Arrange(int frames, bool isInPlace);
    void DrawText(CSurface& target, std::string_view text, Point center) const;

    TObjectPointer<CBattleObject> m_target;
    std::shared_ptr<CAnime> m_font;
    std::array<Arm, 3> m_arms;
    int m_nFrames = 0; // since the flicker of the texts began
    bool m_bNear = false;
    bool m_bClosing = false;
};
