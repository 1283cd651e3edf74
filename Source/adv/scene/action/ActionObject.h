#pragma once

#include "adv/scene/PictureFilter.h"
#include "adv/scene/action/ActionGroup.h"
#include "adv/scene/action/ActionSource.h"
#include "adv/scene/action/ActionTracks.h"
#include "engine/graphics/ProjectQuad.h"
#include "ui/Object.h"
#include "ui/Shake.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <type_traits>

class CSplitSurface;
struct RasterWave;
enum class DrawFamily;

// Given to an action object when it is made; the bits can be joined.
namespace ActionAttribute
{
enum : int
{
    // Which layer it belongs to, the first that is set; without one it is part of the scene.
    Ui = 0x80, // also: stays where it is, and goes on at its own pace while the player skips
    Message = 0x2,
    SceneFront = 0x40,
    Afterimage = 0x20,
    Battle = 0x2000,
    BattleBack = 0x4000,

    // Script objects that are part of the scene lie behind the stands, or:
    BeforeStands = 0x1,
    AmongStands = 0x1000, // beside those that stand at their natural size

    Opaque = 0x4,        // replaces what lies below, its alpha included
    NoScroll = 0x8,      // stays when its plane scrolls
    NoShake = 0x10,      // takes no part in the shaking of the screen
    RandomStart = 0x100, // the animation begins anywhere
    WithVisual = 0x200,  // scrolls like the visual of its plane
    PlayOnce = 0x400,    // busy until the animation has reached its end, where it stays
    NoPlane = 0x800,     // does not follow the place of its plane
};
}

// A picture that scripts move: nearly everything in the story's scenes, and many a mark in menus and battles.
//
//     CActionObject* moon = RegisterObject(
//         std::make_unique<CActionObject>(nullptr, priority, PictureFile{"Moon.png"}, 100, 40, 0));
//     moon->Fade(0, 0, DrawMode::Alpha, 0);
//     moon->Fade(60, 0x20000, DrawMode::Alpha, 256);  // starts now
//     moon->RequestMove(120, 0, 300, 40);             // starts when nothing else moves it
//     moon->QueueWait();                              // nothing behind this begins before all has ended
//     moon->Delete();                                 // goes after all that
//
// Actions run a group of values from where they are. `frames` 0 means at once; `mode` is the high half of an ease
// word: 0x10000 is slow first, 0x20000 fast first. Requests keep their order: what cannot start yet waits in the
// object's queue, with all that follows. While the player skips, every change but the cycles ends at once.
//
// It shows one source (ActionSource.h), or none: classes built on it then draw for themselves. When its source
// cannot be opened it releases itself. A picture zooms and turns about its middle, an animation about its origin.
// Until a Fade names a draw mode the picture is drawn as it is.
//
// Main thread only.
class CActionObject : public CObject
{
public:
    CActionObject(CObject* parent, int priority, const ActionSource& source, int x, int y, int attributes,
                  const PictureFilter& filter = {});
    CActionObject(CObject* parent, int priority, int attributes);
    ~CActionObject() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // A hidden object goes on with what it does.
    void Show() override { m_bVisible = true; }
    void Hide() override { m_bVisible = false; }

    // Around the parent, in pixels. Setting a place ends the way there.
    void SetX(int x) override;
    void SetY(int y) override;
    int GetX() const override;
    int GetY() const override;

    Rect GetClipRect() const override;
    bool HitTestPixel(int x, int y) const override;
    bool HitTestRect(int x, int y) const override;

    // Something runs that has an end. Cycles and blinking have none.
    virtual bool IsBusy() const;
    // A PlayOnce animation or movie that has not reached its end.
    bool IsPlayingOnce() const;
    bool HasQueuedActions() const { return !m_queue.empty(); }

    // Place. Each of these lets go of the other ways to move.
    void Move(int frames, int mode, int x, int y);
    void MoveX(int frames, int mode, int x);
    void MoveY(int frames, int mode, int y);
    void MoveSpeed(int frames, int mode, int speedX, int speedY);
    void MoveSpeedX(int frames, int mode, int speed);
    void MoveSpeedY(int frames, int mode, int speed);
    void MoveVector(int frames, int mode, int speed, int angle);
    void PolarOffset(int frames, int mode, int radius, int angle);

    // Size.
    void ViewZoom(int frames, int mode, int zoom);
    void Zoom(int frames, int mode, int zoomX, int zoomY);
    void ZoomX(int frames, int mode, int zoom);
    void ZoomY(int frames, int mode, int zoom);
    // There and back in `period` frames, for ever; 0 ends it.
    void ZoomCycle(int period, int fromX, int toX, int fromY, int toY);
    void ZoomCycleX(int period, int from, int to);
    void ZoomCycleY(int period, int from, int to);

    // In the plane of the screen. A cycle sets in where the picture is; a period of 0 puts it in the middle.
    void Rotate(int frames, int mode, int angle);
    void RotateSpeed(int frames, int mode, int speed);
    void RotateCycle(int period, int from, int to);
    // About the upright and the level axis.
    void Turn(int frames, int mode, int angleX, int angleY);
    void TurnSpeed(int frames, int mode, int speedX, int speedY);
    void TurnCycle(int period, int fromX, int fromY, int toX, int toY);

    // `frames` 0 shakes until the next call. `type` is a ShakeType, `strength` pixels.
    void Shake(int frames, int type, int strength, int period, int angle);
    // `axis` 0 moves rows sideways, 1 columns up and down; the last one given holds for all four.
    void Raster(int frames, int mode, int axis, int amplitude, int length, int period);
    void Wave(int frames, int mode, int axis, int amplitude, int length, int period);
    void Noise(int frames, int mode, int axis, int value, int rate);
    void Stretch(int frames, int mode, int axis, int value);
    // Defocus, see ui/Pinboke.h.
    void Pinboke(int frames, int mode, int type, int value, int distance, int count);
    // Leaves a copy behind every `interval` frames, which fades and grows to the zooms over `fadeTime` (an ease
    // word). `priority` is added to the object's own.
    void Afterimage(int frames, int mode, int interval, int priority, int fadeTime, int drawMode, int drawParam,
                    int zoomX, int zoomY);

    void Fade(int frames, int mode, int drawMode, int drawParam);
    // Between two strengths in `period` frames; 0 ends it. `advance` frames of it are over at the start.
    void Blink(int period, int from, int to, int advance);
    // Shows only a part; an empty rectangle shows all. With `isOwn` the rectangle lies around an animation's
    // origin and moves with it.
    void Clip(int frames, int mode, int left, int top, int right, int bottom, bool isOwn);

    // The same by group.
    void Start(ActionGroup group, const ActionArguments& arguments);
    // Starts it now if nothing is queued and the group is at rest, else in its turn.
    void Request(ActionGroup group, const ActionArguments& arguments);
    void QueueWait(ActionGroup group = ActionGroup::Whole);
    // To its end at once; stops a cycle.
    void Complete(ActionGroup group);
    bool IsActive(ActionGroup group) const;

    // And by name, for every action: RequestMove(frames, mode, x, y), QueueWaitMove(), CompleteMove(),
    // IsMoveActive(). Cycles have no end to wait for.
#define DECLARE_ACTION_CYCLE(Action)                                                                                   \
    template <class... T>                                                                                              \
    void Request##Action(T... arguments)                                                                               \
    {                                                                                                                  \
        static_assert(std::is_invocable_v<decltype(&CActionObject::Action), CActionObject&, T...>);                    \
        Request(ActionGroup::Action, {static_cast<int>(arguments)...});                                                \
    }                                                                                                                  \
    void Complete##Action()                                                                                            \
    {                                                                                                                  \
        Complete(ActionGroup::Action);                                                                                 \
    }                                                                                                                  \
    bool Is##Action##Active() const                                                                                    \
    {                                                                                                                  \
        return IsActive(ActionGroup::Action);                                                                          \
    }
#define DECLARE_ACTION(Action)                                                                                         \
    DECLARE_ACTION_CYCLE(Action)                                                                                       \
    void QueueWait##Action()                                                                                           \
    {                                                                                                                  \
        QueueWait(ActionGroup::Action);                                                                                \
    }

    DECLARE_ACTION(Move)
    DECLARE_ACTION(MoveX)
    DECLARE_ACTION(MoveY)
    DECLARE_ACTION(MoveSpeed)
    DECLARE_ACTION(MoveSpeedX)
    DECLARE_ACTION(MoveSpeedY)
    DECLARE_ACTION(MoveVector)
    DECLARE_ACTION(PolarOffset)
    DECLARE_ACTION(ViewZoom)
    DECLARE_ACTION(Zoom)
    DECLARE_ACTION(ZoomX)
    DECLARE_ACTION(ZoomY)
    DECLARE_ACTION(Rotate)
    DECLARE_ACTION(RotateSpeed)
    DECLARE_ACTION(Turn)
    DECLARE_ACTION(TurnSpeed)
    DECLARE_ACTION(Shake)
    DECLARE_ACTION(Raster)
    DECLARE_ACTION(Wave)
    DECLARE_ACTION(Noise)
    DECLARE_ACTION(Stretch)
    DECLARE_ACTION(Pinboke)
    DECLARE_ACTION(Afterimage)
    DECLARE_ACTION(Fade)
    DECLARE_ACTION(Clip)
    DECLARE_ACTION_CYCLE(ZoomCycle)
    DECLARE_ACTION_CYCLE(ZoomCycleX)
    DECLARE_ACTION_CYCLE(ZoomCycleY)
    DECLARE_ACTION_CYCLE(RotateCycle)
    DECLARE_ACTION_CYCLE(TurnCycle)
    DECLARE_ACTION_CYCLE(Blink)
#undef DECLARE_ACTION
#undef DECLARE_ACTION_CYCLE
    void StopShake()
    {
        CompleteShake();
    }

    // Goes when the queue is empty and the object is no longer busy.
    void Delete();
    // Settles the queue: of each group only the last queued action still runs, without waits in between.
    void FlushActionQueue();
    // The same, and everything is at its end. What has a speed keeps it.
    void FinishAll();

    int GetValue(ActionTrack track) const
    {
        return m_tracks[track].GetValue();
    }
    // From now on; ends the way there.
    void SetValue(ActionTrack track, int value)
    {
        m_tracks[track].SetValue(value);
    }
    void SetZoomX(int zoom)
    {
        SetValue(ActionTrack::ZoomX, zoom);
    }
    void SetZoomY(int zoom)
    {
        SetValue(ActionTrack::ZoomY, zoom);
    }
    void SetRotation(int angle)
    {
        SetValue(ActionTrack::Angle, angle);
    }
    void SetTurnX(int angle)
    {
        SetValue(ActionTrack::TurnX, angle);
    }
    void SetTurnY(int angle)
    {
        SetValue(ActionTrack::TurnY, angle);
    }

    // The share of its plane's scroll that moves it; a whole of 0 means all of it.
    void SetScrollRate(int x, int y, int maxX, int maxY);
    // Moves it by (x, y) while the music goes from one place to another, both in thousandths of its length.
    void SetBgmSyncMove(int start, int end, int x, int y);

    // Pixels of the picture; Middle is half its width or height.
    static constexpr int kMiddle = -999999;
    void SetCenterX(int x)
    {
        m_zoomCenter.x = x == kMiddle ? m_nWidth / 2 : x;
    }
    void SetCenterY(int y)
    {
        m_zoomCenter.y = y == kMiddle ? m_nHeight / 2 : y;
    }
    void SetRotationCenterX(int x)
    {
        m_rotationCenter.x = x == kMiddle ? m_nWidth / 2 : x;
    }
    void SetRotationCenterY(int y)
    {
        m_rotationCenter.y = y == kMiddle ? m_nHeight / 2 : y;
    }

    // What it covers when it is drawn with its origin at (x, y). Of an animation: its pattern as it is.
    Rect GetDestRect(int x, int y, bool withPinboke) const;

    // Not empty, and no larger than a device can show.
    static bool IsPictureSize(int width, int height);
    // The Layer that these attributes ask for.
    static std::uint32_t ChooseLayer(int attributes);

    int m_nAttributes = 0;       // ActionAttribute; layer and scrolling are set when the object is made
    std::uint32_t m_nMirror = 0; // DrawMode::MirrorX, MirrorY
    bool m_bFaded = false;       // a Fade has named its strength, which may be 0
    Point m_drawOffset;          // the picture's corner, seen from the object's place
    Point m_zoomCenter;          // pixels of the picture
    Point m_rotationCenter;
    int m_nPinbokeType = 0;
    bool m_bVisible = true;
    bool m_bStopped = false; // nothing about it goes on
    bool m_bTileX = false;   // the picture is repeated over the whole screen
    bool m_bTileY = false;
    bool m_bAngleLinked = false;     // it looks where its MoveVector goes
    bool m_bButton = false;          // one of the scene's buttons
    bool m_bHitsDrawnPixels = false; // hit tests leave out transparent pixels

protected:
    // The size of its picture; the middle becomes both centres.
    void SetPictureSize(int width, int height);
    // Colours the picture that it has.
    void ApplyEffect(const PictureFilter& filter);
    // Draws a file into the object's own picture, coloured and mirrored by m_filter. The first one makes the picture as
    // large as itself.
    bool LoadPicture(const std::string& name, int x, int y, DrawFamily family);

    std::shared_ptr<CSplitSurface> m_splitSurface; // for pictures too large for one surface
    PictureFilter m_filter;                        // that its picture went through

private:
    struct QueuedAction
    {
        enum Kind
        {
            Action,
            Wait,
            Delete,
        };

        Kind kind;
        ActionGroup group;
        ActionArguments arguments;
    };

    struct Ripple
    {
        int length = 0;
        int phase = 0; // 65536 a turn
    };

    struct BgmLink
    {
        int start = 0;
        int end = 0;
        Point move;
    };

    struct AfterimageValues
    {
        int interval = 0; // frames
        int frames = 0;   // since the last copy
        int priority = 0;
        int fadeTime = 0;
        int drawMode = 0;
    };

    bool Open(const PictureFile& source);
    bool Open(const SpriteAnime& source);
    bool Open(const FontText& source);
    bool Open(const ColorField& source);
    bool Open(const PicturePixels& source);
    bool Open(const SharedPicture& source);
    bool Open(const SharedMovie& source);
    bool CreatePicture(int width, int height, std::uint32_t type);
    void ScrollWithVisual();

    void RunActionQueue();
    bool IsSkipping() const;
    void Advance(ActionTracks::List tracks)
    {
        m_tracks.Advance(tracks, IsSkipping());
    }
    void UpdatePlace();
    void UpdateAngles();
    void UpdateEffects();
    void UpdateAfterimage();
    void LeaveCopy();

    bool IsAnime() const; // and not a picture made from one
    int GetZoomX() const; // with the cycle
    int GetZoomY() const;
    Rotation GetRotation() const;
    int GetViewFactor() const;
    int GetDrawParam() const;
    bool IsDistorted() const;
    RasterWave GetDistortion() const;
    Rect GetClip() const;
    Rect GetUnclippedRect() const;
    Point GetOrigin() const;
    PointF GetPivot(int x, int y) const;
    Point GetBgmOffset() const;
    Rect GetDrawOffset(int x, int y) const;
    template <class Number>
    TRect<Number> GetPictureRect(Number x, Number y) const;
    void DrawPicture(CSurface& target, int x, int y, std::uint32_t mode, int param);
    void DrawSurface(CSurface& target, int x, int y, std::uint32_t mode, int param);
    void DrawAnime(CSurface& target, int x, int y, std::uint32_t mode, int param);

    std::shared_ptr<CVostrelMovie> m_movie; // whose surface it shows
    ActionTracks m_tracks;
    CShake m_shake;
    std::deque<QueuedAction> m_queue;
    int m_nFixedFrame = -1;
    int m_nAxis = 0; // 0 distorts rows, 1 columns
    Ripple m_raster;
    Ripple m_wave;
    AfterimageValues m_afterimage;
    BgmLink m_bgmLink;
    Point m_margin; // of a blurred picture, around the plain one
    bool m_bOwnClip = false;
};
