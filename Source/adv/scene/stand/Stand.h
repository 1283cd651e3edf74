#pragma once

#include "adv/scene/action/ActionObject.h"
#include "adv/scene/stand/StepCycle.h"

struct CharacterRow;

// How a stand comes onto the stage.
struct StandEntry
{
    int row = 0; // of the character table
    Point offset = {};
    int viewZoom = 256;
    int slide = 0; // see CalcSlidePosition
    int frames = 0;
    PictureFilter filter = {};
};

// A character on the stage of a story scene, at one of the positions of the stand position table.
//
// Its sprite holds a pattern for every pair of eyes (the frames of an animation) and mouth (their layers). The stand
// copies the pattern of the moment into a picture of its own, coloured by its filter or by the tone of the plane's
// visual, and does so again only when eyes or mouth change. It blinks, moves its lips while its character's voice is
// heard, and dissolves from one expression into the next. All other movements are those of an action object.
//
// PlaceStand (StandRecord.h) makes one. Without its row or its sprite it releases itself. Main thread only.
class CStand final : public CActionObject
{
public:
    static constexpr int kNoOverride = -1;

    CStand(int plane, int position, const StandEntry& entry);
    CStand(const CStand&) = delete;
    ~CStand() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // A change of expression counts too.
    bool IsBusy() const override;

    int GetRow() const { return m_nId; }
    int GetCharacter() const;

    // Another row of the character table, into which it dissolves. Eyes and mouth are free again.
    void Setup(int row, int frames);

    // Takes on the tone or filter of a new visual.
    void FollowVisual() { ApplyFilter({}); }

    // Where it stands at rest: the point of its position plus its offset.
    Point GetPosition() const;
    void MoveToPosition(int frames, int mode, Point offset, bool isQueued);
    // At an exit it is deleted when it arrives. Nothing happens from or to a position that the table lacks.
    void ChangePosition(int position, int frames);
    // Fades out, slides away and is deleted.
    void Leave(int slide, int frames);

    // A change of expression while the player skips leaves the picture to whoever needs it first. False without one.
    bool PreparePicture();
    // Brings eyes and mouth of the picture up to date.
    void ComposeFace();

    int m_nEyeOverride = kNoOverride;   // frame in which the eyes stay
    int m_nMouthOverride = kNoOverride; // layer in which the mouth stays

private:
    struct GraphicState
    {
        std::shared_ptr<CSurface> picture;
        Point size;
        Point drawOffset;
        Point zoomCenter;
        Point rotationCenter;
    };

    struct CrossFade
    {
        int length = 1;
        int progress = 1;
        GraphicState from;
        std::shared_ptr<CSurface> work; // the old picture with what lies behind it

        bool IsRunning() const { return progress != length; }
    };

    const CharacterRow& GetRowData() const;
    void UpdatePriority();

    bool CanBlink() const;
    bool CanLipsynch() const;
    bool IsVoiceCharacter() const;
    void StartBlinking();
    void UpdateBlink();
    void UpdateLips();
    int ChooseEyes() const;
    int ChooseMouth();

    bool ApplyFilter(const PictureFilter& filter);
    void SetFilter(const PictureFilter& filter);
    PictureFilter GetFilterDraw() const;
    bool LoadSprite();
    bool LoadGraphic();
    void PlacePicture();
    void ShowPattern(int pattern);
    void ComposePattern(CSurface& picture, int pattern);

    GraphicState SaveGraphicState() const;
    void RestoreGraphicState(const GraphicState& state);
    void UpdateCrossFade();
    void DrawCrossFade(CSurface& target, int x, int y);

    int m_nPosition;
    Point m_offset;

    std::shared_ptr<CAnime> m_sprite; // only while the picture can still change
    Rect m_bounds;                    // of its first pattern, around the feet
    int m_nMouth = 0;
    int m_nLipCounter = 0; // frames of speech since the mouth has changed; -1 once the voice has ended
    CStepCycle m_blink;    // a step for each frame of the eyes
    CrossFade m_crossFade;
};

// Where a stand comes from or leaves to: 1 left, 2 right, 3 above, 4 below, 5 and 6 above left and right, 7 and 8 below
// left and right. Others: the point itself.
Point CalcSlidePosition(int slide, Point point);

// Of the stand position table. A position that it lacks is the point (0, 0), and no exit.
bool IsStandPosition(int position);
Point GetStandPoint(int position);
bool IsExitPosition(int position);

// Releases the stands of all planes, those on their way out included.
void DeleteAllStands();
