/*
 * Fades an image in or out, or one image into another, while they turn and zoom. A Pose describes
 * the far end of the way, and Compose asks it for the place and angle at a part from 0, where the
 * image fills the screen upright, to 1. CFade leaves the drawing to DrawFaded and its style;
 * CCrossFade has no style and draws both images itself.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/Units.h"
#include "ui/transition/FadeStyle.h"

namespace
{

// Where an image stands at the far end of its way, as scripts give it.
struct Pose
{
    int angle; // degrees
    int zoomX; // percent
    int zoomY;
    int centerX;
    int centerY;

    PointF GetCenter() const { return {float(centerX), float(centerY)}; }
    // `part` of the way there.
    RectF GetPlace(float part) const
    {
        // The zoom runs evenly from 100 percent: 200 at half the way gives a factor of 1.5, and
        // 100 leaves the size alone.
        return ScaleAround(GetScreenRect(), GetCenter(), 1 + (zoomX / 100.0f - 1) * part,
                           1 + (zoomY / 100.0f - 1) * part);
    }
    int GetAngle(float part) const { return RoundHalfAway(FromDegrees(angle) * part); }
};

class CFade : public CFadeTransition
{
public:
    CFade(int type, int duration, Pose pose, bool isSkippable)
        : CFadeTransition(type, duration, isSkippable), m_pose(pose)
    {
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        const float away = 1 - GetShown();
        DrawFaded(target, scene, GetShown(), m_pose.GetPlace(away), m_pose.GetCenter(), m_pose.GetAngle(away));
    }

private:
    Pose m_pose;
};

class CCrossFade : public CTransition
{
public:
    CCrossFade(int duration, Pose out, Pose in, bool isSkippable)
        : CTransition(Kind::CrossFade, 0, duration, isSkippable), m_out(out), m_in(in)
    {
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        const RectF screen = GetScreenRect();
        const float shown = GetShown();
        const float away = 1 - shown;
        // A turned or shrunken image leaves parts of the screen bare, so the colour goes down
        // first.
        target.FillRect(screen, GetColor());
        // The new image comes from its pose while the old one leaves for its own on top. At shown
        // 0.25 the new one is still 0.75 of its way out, and the old one covers it with strength
        // 192.
        scene.BltRotate(target, m_in.GetPlace(away), screen, m_in.GetCenter(), {m_in.GetAngle(away)});
        GetOldPicture().BltRotate(target, m_out.GetPlace(shown), screen, m_out.GetCenter(), {m_out.GetAngle(shown)},
                                  DrawMode::Alpha, ToStrength(1 - GetShown()));
    }

private:
    Pose m_out;
    Pose m_in;
};

} // namespace

void StartFade(int type, int duration, int angle, int zoomX, int zoomY, int centerX, int centerY, bool isSkippable)
{
    StartTransition<CFade>(type, duration, Pose{angle, zoomX, zoomY, centerX, centerY}, isSkippable);
}

void StartCrossFade(int duration, int outAngle, int outZoomX, int outZoomY, int outCenterX, int outCenterY, int inAngle,
                    int inZoomX, int inZoomY, int inCenterX, int inCenterY, bool isSkippable)
{
    // Comes first, so that a running transition has ended before the new one is built and
    // FillDrawn is read.
    EndTransition();
    BeginTransition(std::make_unique<CCrossFade>(duration, Pose{outAngle, outZoomX, outZoomY, outCenterX, outCenterY},
                                                 Pose{inAngle, inZoomX, inZoomY, inCenterX, inCenterY}, isSkippable),
                    g_stateMap.GetInt(key::FillDrawn) != 0);
}
