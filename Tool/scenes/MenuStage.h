#pragma once

#include "scenes/Stage.h"

namespace scenes
{

// The stage with what menus need: definition, tables, fonts, and the player's keys and mouse. Left and right are A
// and D, cancel is Backspace, Space leads to the tabs.
class MenuStage
{
public:
    MenuStage();
    ~MenuStage();

    void Update(const Input& input);
    void Draw(Canvas& canvas) { m_stage.Draw(canvas); }

private:
    Stage m_stage;
};

} // namespace scenes
