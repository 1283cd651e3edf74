#pragma once

#include "engine/collision/ShapeList.h"
#include "ui/Object.h"

#include <deque>
#include <string>

// The trail of a swinging blade. The band that the blade swept in the last frames can hit.
class CSlashEffect : public CObject
{
public:
    CSlashEffect();

    // Where the blade is now, in map pixels; the band begins `startPercent` of the way from its root to its tip.
    virtual void AddBlade(int rootX, int rootY, int tipX, int tipY, int startPercent) = 0;
    // The next blade begins a new band.
    virtual void Restart() = 0;

    // Replaces the list's shapes by those of the whole band.
    void GetShapes(collision::CShapeList& shapes) const;

    double m_timeRate = 1.0; // how fast it fades

protected:
    std::deque<collision::CShapeList> m_shapes; // one list for each frame, the oldest first
};

// A trail in the colours of a ramp, from the root of the blade to its tip. Each frame's piece of the band is painted
// once into a small picture of its own, which then fades. Drawn while m_bEnabled is set.
class CSpmSlashEffect : public CSlashEffect
{
public:
    // The ramp is the top row of a picture, or of the first image of a sprite. A piece fades within `frames`.
    CSpmSlashEffect(const std::string& file, int frames);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override { m_bEnabled = true; }
    void Hide() override { m_bEnabled = false; }
    void AddBlade(int rootX, int rootY, int tipX, int tipY, int startPercent) override;
    void Restart() override { m_restarts = true; }

    struct Blade
    {
        Point root;
        int angle = 0; // degrees × 1024
        int length = 0;
        int startPercent = 0;
    };

private:
    struct Picture
    {
        std::shared_ptr<CSurface> surface;
        Point position;
        double life = 256;
    };

    void AddBand(const Blade& from, const Blade& to);

    std::vector<std::uint32_t> m_ramp;
    std::deque<Picture> m_pictures; // beside m_shapes
    Blade m_previous;
    const double m_fade; // life lost in a frame
    bool m_restarts = true;
};
