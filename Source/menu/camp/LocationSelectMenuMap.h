#pragma once

#include "ui/Object.h"

#include <array>

// The map behind the location select, with clouds that drift over it and now and then something that flies.
class CLocationSelectMenuMap final : public CObject
{
public:
    explicit CLocationSelectMenuMap(std::shared_ptr<CAnime> sprite);

    // Before it closes: the view dives towards that place of the map.
    void AimAt(Point place);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Zooms in and fades. It stays until its menu goes.
    void Close() override;

private:
    struct Drift
    {
        CCounter x;
        CCounter y;

        bool IsUnderWay() const { return !x.IsAtEnd() || !y.IsAtEnd(); }
        void Start(Point from, int leastFrames);
        void Step();
    };

    void Paint(CSurface& target, int x, int y);
    RectF GetView() const;

    CCounter m_centerX;
    CCounter m_centerY;
    CCounter m_zoom; // percent
    std::array<Drift, 10> m_clouds;
    Drift m_flyer;
    int m_nCloudPause;
};
