#pragma once

#include "ui/Object.h"

#include <array>

class CActionObject;

// The small balloon beside the head of a mob that can be talked to. It follows the mob, on the side that it faces, and
// closes when the mob is gone.
class CMobTalkableIcon final : public CObject
{
public:
    // What the balloon holds.
    enum Kind : int
    {
        Talk = 0,
        Pulsing = 1,
        Swaying = 2,
        Popping = 3,
        Drifting = 4,
        KindCount = 5,
    };

    // The others are faint, show only during a free walk, and give way to the talk icon.
    explicit CMobTalkableIcon(bool isTalkIcon);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

    // A negative id closes it.
    void SetState(int mobId, int kind);
    int GetMobId() const { return m_nMobId; }

private:
    CActionObject* AddDecoration(int anime, int frame, int x, int y);
    void CreateDecorations();
    // False without the mob.
    bool FollowMob();

    bool m_isTalkIcon;
    int m_nMobId = -1;
    int m_nKind = 0;
    CCounter m_bounce;
    std::array<TObjectPointer<CActionObject>, 2> m_decorations;
};
