#pragma once

#include "ui/MouseCursor.h"
#include "ui/Object.h"

// The small animation in the corner while the game loads, with a pointer that stands where the mouse was.
//
// It is made on the main thread and then belongs to the loading thread, while the main thread goes on changing the
// game: so it keeps a copy of all that it draws. Never registered.
class CLoading final : public CObject
{
public:
    // `sprite` has the animations of SystemSprite::Cursor, and nobody else draws it. Null draws nothing.
    explicit CLoading(std::shared_ptr<CAnime> sprite);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    CMouseCursor::Look m_pointer;
    int m_pointerPattern = -1;
};
