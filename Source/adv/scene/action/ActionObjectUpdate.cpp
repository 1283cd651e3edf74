/*
 * Moves an action object on by one frame. Update steps the place, zooms, angles, effects, fade and
 * clip in turn, then runs the action queue and picks the sprite pattern last. Speeds are tracks of
 * their own, whose values are added to the place or the angles in each frame. While an afterimage
 * interval is set, copies are left behind that fade and zoom by themselves.
 */
#include "adv/scene/action/ActionObject.h"

#include "base/FixedMath.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"
#include "ui/Transition.h"
#include "ui/Units.h"

#include <memory>

// One frame of an action object.

using enum ActionTrack;

bool CActionObject::IsSkipping() const
{
    // Objects with the Ui attribute keep their pace even when skipping is forced.
    return g_nSkipLevel == SkipLevel::Forced && !(m_nAttributes & ActionAttribute::Ui);
}

void CActionObject::Update()
{
    // A stopped object stands still as a whole: neither its tracks nor its queued actions go on.
    if (m_bStopped)
        return;
    // Only a movie that plays once is cut short; a repeating one has no end to jump to.
    if (m_movie && IsSkipping() && m_nAttributes & ActionAttribute::PlayOnce)
        m_movie->Stop();
    UpdatePlace();
    Advance({ActionTrack::ZoomX});
    Advance({ActionTrack::ZoomY});
    m_tracks.StepCycle(CycleZoomX);
    m_tracks.StepCycle(CycleZoomY);
    Advance({ActionTrack::ViewZoom});
    UpdateAngles();
    UpdateEffects();
    if (m_afterimage.interval > 0)
        UpdateAfterimage();
    Advance({ActionTrack::Fade});
    m_tracks.StepCycle(ActionTrack::Blink);
    Advance({ClipLeft, ClipTop, ClipRight, ClipBottom});
    RunActionQueue();
    // A fixed frame of 0 or more keeps the pattern it has; only a playing animation is looked up
    // by its time.
    if (IsAnime() && m_nFixedFrame < 0)
        m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, !(m_nAttributes & ActionAttribute::PlayOnce));
}

void CActionObject::UpdatePlace()
{
    // X and Y go in separate calls because the first track of a list decides for the whole list,
    // and each may end at a different time.
    Advance({X});
    Advance({Y});
    Advance({SpeedX});
    Advance({SpeedY});
    // The speeds have already made their step, so the new speed counts in this frame. At 256 to
    // the pixel, a SpeedX of 128 moves the object one pixel in two frames.
    m_tracks.Add(X, GetValue(SpeedX));
    m_tracks.Add(Y, GetValue(SpeedY));

    Advance({VectorSpeed, VectorAngle});
    const Point way = MoveAlong(GetValue(VectorSpeed), GetValue(VectorAngle));
    m_tracks.Add(X, way.x);
    m_tracks.Add(Y, way.y);
    Advance({PolarRadius, PolarAngle});
}

void CActionObject::UpdateAngles()
{
    // A linked angle follows the direction of travel, which UpdatePlace has already advanced in
    // this frame. Angle, AngleSpeed and CycleAngle are not stepped meanwhile.
    if (m_bAngleLinked)
    {
        SetRotation(GetValue(VectorAngle));
    }
    else
    {
        Advance({Angle});
        Advance({AngleSpeed});
        m_tracks.Add(Angle, GetValue(AngleSpeed));
        // Set last, so a running cycle has the final word over the ease and the speed.
        if (m_tracks.StepCycle(CycleAngle))
            SetRotation(GetValue(CycleAngle));
    }

    Advance({TurnX, TurnY});
    Advance({TurnSpeedX, TurnSpeedY});
    m_tracks.Add(TurnX, GetValue(TurnSpeedX));
    m_tracks.Add(TurnY, GetValue(TurnSpeedY));
    // CycleTurnX decides for both axes: CycleTurnY is stepped and applied only while CycleTurnX
    // runs.
    if (m_tracks.StepCycle(CycleTurnX))
    {
        m_tracks.StepCycle(CycleTurnY);
        SetTurnX(GetValue(CycleTurnX));
        SetTurnY(GetValue(CycleTurnY));
    }
}

void CActionObject::UpdateEffects()
{
    if (IsSkipping() && !m_shake.IsAtEnd())
        m_shake.Stop();
    m_shake.Step();

    // The phase uses the period from before this frame's step and wraps at 65536: phase 65500 with
    // period 2 becomes 65628, which is kept as 92.
    m_raster.phase = (m_raster.phase + GetValue(RasterPeriod) * 64) & 0xFFFF;
    Advance({RasterAmplitude, RasterPeriod});
    m_wave.phase = (m_wave.phase + GetValue(WavePeriod) * 64) & 0xFFFF;
    Advance({WaveAmplitude, WavePeriod});
    Advance({ActionTrack::Noise, NoiseRate});
    // At double speed.
    Advance({ActionTrack::Stretch});
    Advance({ActionTrack::Stretch});
    Advance({PinbokeValue, PinbokeDistance, PinbokeCount});
}

void CActionObject::UpdateAfterimage()
{
    Advance({AfterimageParam, AfterimageZoomX, AfterimageZoomY});
    // With an interval of 3 the count goes 1, 2, 3, so every third frame is due. It starts again
    // even when the conditions below allow no copy.
    if (++m_afterimage.frames < m_afterimage.interval)
        return;
    m_afterimage.frames = 0;
    if (GetValue(AfterimageParam) > 0 && !g_fillDraw.isOn && (m_surface || m_anime))
        LeaveCopy();
}

void CActionObject::LeaveCopy()
{
    // The movie comes first, then the animation, held at the frame now shown; the plain surface is
    // what remains.
    ActionSource source = SharedPicture{m_surface};
    if (m_movie)
        source = SharedMovie{m_movie};
    else if (IsAnime())
        source = SpriteAnime(m_anime, m_nAnime,
                             m_nFixedFrame >= 0 ? m_nFixedFrame : m_anime->GetFrameIndex(m_nAnime, m_nAnimeTime));
    // The copy's priority is one below this object's, shifted by the afterimage's own. Without
    // PlayOnce, IsPlayingOnce is false for it.
    CActionObject* const copy =
        MakeChild<CActionObject>(*this, m_parent.Get(), m_nPriority + m_afterimage.priority - 1, source, 0, 0,
                                 (m_nAttributes & ~ActionAttribute::PlayOnce) | ActionAttribute::Afterimage);
    if (!copy)
        return;

    // It stands as this object does, but nothing of it moves.
    for (const ActionTrack track : {X, Y, PolarRadius, PolarAngle, ActionTrack::ViewZoom, Angle, TurnX, TurnY, ClipLeft,
                                    ClipTop, ClipRight, ClipBottom})
        copy->SetValue(track, GetValue(track));
    copy->SetZoomX(GetZoomX());
    copy->SetZoomY(GetZoomY());
    copy->m_nPlane = m_nPlane;
    copy->m_planeOffset = m_planeOffset;
    copy->m_scrollRate = m_scrollRate;
    copy->m_scrollRateMax = m_scrollRateMax;
    copy->m_bFollowsPlane = m_bFollowsPlane;
    copy->m_nWidth = m_nWidth;
    copy->m_nHeight = m_nHeight;
    copy->m_margin = m_margin;
    copy->m_drawOffset = m_drawOffset;
    copy->m_zoomCenter = m_zoomCenter;
    copy->m_rotationCenter = m_rotationCenter;
    copy->m_nMirror = m_nMirror;
    copy->m_bTileX = m_bTileX;
    copy->m_bTileY = m_bTileY;
    copy->m_bOwnClip = m_bOwnClip;
    // The copy draws in the afterimage's mode, not this object's, and fades from AfterimageParam
    // down to 0.
    copy->m_nDrawMode = m_afterimage.drawMode;
    copy->SetValue(ActionTrack::Fade, GetValue(AfterimageParam));

    const int frames = HundredthsToFrames(m_afterimage.fadeTime);
    copy->RequestFade(frames, m_afterimage.fadeTime, m_afterimage.drawMode, 0);
    copy->RequestZoom(frames, m_afterimage.fadeTime, GetShare(GetZoomX(), GetValue(AfterimageZoomX)),
                      GetShare(GetZoomY(), GetValue(AfterimageZoomY)));
    copy->Delete();
}

bool CActionObject::IsPlayingOnce() const
{
    if (!(m_nAttributes & ActionAttribute::PlayOnce))
        return false;
    // An animation of 10 counts as playing at times 0 to 8 and as done at 9, its last. With a
    // fixed frame only a movie can make this true.
    if (IsAnime() && m_nFixedFrame < 0)
        return m_nAnimeTime < m_anime->GetAnimeLength(m_nAnime) - 1;
    return m_movie && m_movie->IsPlaying();
}
