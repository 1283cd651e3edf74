#pragma once

#include "adv/scene/action/ActionObject.h"
#include "engine/graphics/DrawMode.h"

#include <string>

struct VisualRow;

// The file with a visual's small picture.
std::string GetThumbnailName(const VisualRow& row);

// The picture behind everything else on a plane: the background of a scene, or an event's picture. A row of the
// visual table names one picture and maybe a second one to lay over it.
//
// It belongs to the plane that was the current one when it was made. Without its files it releases itself.
class CVisual final : public CActionObject
{
public:
    // `visual` below 0 keeps the screen as it is now, and uncovers it.
    CVisual(int visual, const PictureFilter& filter);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    bool CoversScreen(Point origin) const override;

    int GetNumber() const { return m_nId; }
    const PictureFilter& GetFilter() const { return m_filter; }
    // Before its first update nobody has seen it, and what stands in front may change at once.
    bool WasShown() const { return m_bShown; }

    // Draws the small picture that save slots show instead.
    void SetThumbnailMode(bool isOn) { m_bThumbnail = isOn; }

private:
    void CaptureScreen();
    void OpenRow(const VisualRow& row);
    void BlurPicture();
    std::shared_ptr<CSurface> MakeThumbnail() const;

    bool m_bOpaque = false;
    bool m_bShown = false;
    bool m_bThumbnail = false;
};
