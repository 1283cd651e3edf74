#pragma once

#include "scenes/Page.h"

#include <memory>

class CMeka;
class CSurface;

namespace scenes
{

// Battle play with the sample game's content, written anew from its sources: a script battle on the quay.
class BattleField
{
public:
    BattleField();
    ~BattleField();

    // On the floor; `facing` in degrees.
    static CMeka* AddUnit(int group, int side, int x, int facing);

    // One frame of the game.
    void Update();
    void Draw(Canvas& canvas, std::string_view caption);

private:
    std::shared_ptr<CSurface> m_screen;
};

} // namespace scenes
