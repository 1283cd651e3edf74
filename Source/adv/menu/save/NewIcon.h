#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"

// A small mark that bobs up and down on another object: the slot that was saved last.
class CNewIcon final : public CObject
{
public:
    // `variant`: which of the definition's two pictures. (x, y) lies on the parent.
    CNewIcon(CObject* parent, int priority, int variant, int x, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { m_bClosing = true; }

private:
    const SystemPicture m_picture;
    CCounter m_bob;
    bool m_bClosing = false;
};
