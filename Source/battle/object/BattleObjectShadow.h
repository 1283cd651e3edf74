#pragma once

#include "ui/Object.h"

class CBattleObject;

// Gives the shadow of a battle object a place of its own in the draw order, below all objects. The object's child.
class CBattleObjectShadow : public CObject
{
public:
    explicit CBattleObjectShadow(CBattleObject& owner);

    void Draw(CSurface& target, int x, int y) override;
};

// The shadow that all models share; null when its file is missing. Loaded on first use.
CAnime* GetModelShadowSprite();
// For the end of battle play.
void ReleaseModelShadowSprite();
