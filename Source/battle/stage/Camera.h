#pragma once

#include "ui/Object.h"

class CBattleObject;
class CFile;

// Decides which part of the battle map the screen shows: follows one object, leans towards that one's target,
// zooms out when opponents are far apart and stays inside the map. It writes the screen's scroll and zoom.
//
// Made and released with the map (ChangeMap). Its position is the centre of the screen in map pixels.
class CCamera : public CObject
{
public:
    CCamera();

    // Puts the screen back to no scroll and no zoom.
    void Release() override;
    int GetX() const override;
    int GetY() const override;

    // The view does not jump. Null frees the camera.
    void LockObject(CBattleObject* object);
    CBattleObject* GetLockedObject() const;
    // A unit or a map object, by its ObjectType and id.
    void SetTargetById(int type, int id);

    void UpdateZoom(bool immediate);
    void UpdatePosition(bool immediate);
    void UpdateNow();
    // Once a frame, before the objects are updated.
    void UpdateViewRect();

    // What is seen, in map pixels; all four edges count as inside.
    const Rect& GetViewRect() const { return m_view; }
    // `y` is the height of an object.
    bool IsInView(int x, int y, int height, int margin) const;
    // `y` is a row of the map.
    bool IsInsideFirstRange(int x, int y, int height, int margin) const;

    // Zoom request, shake and jolt are over.
    void ResetTracking();

    // A saved target is for SetTargetById, when all objects are there again.
    struct SavedTarget
    {
        int type = -1;
        int id = -1;
    };
    void SaveTarget(CFile& file) const;
    static SavedTarget ReadTarget(CFile& file);

    int m_nZoomRequest = 0;    // multiplies the next zoom (256 = 1.0); 0 none
    int m_nAutoZoom = -1;      // 0 or more: zooms out with the distance of the opponents
    int m_nShakeAngle = 0;     // degrees × 1024
    int m_nShakeAmplitude = 0; // pixels × 1024; dies down by itself, like the jolt
    int m_nJolt = 0;           // pixels upwards
    bool m_bFraming = true;    // leans towards the target; switched on anew in every frame

private:
    int GetWantedZoom(const CBattleObject& locked) const;
    Point GetFramingOffset(const CBattleObject& locked) const;
    Point TakeShake();
    void MoveOffset(Point wanted);

    CObjectPointer m_locked;
    Rect m_view;
    Point m_offset; // of the centre from the locked object, in pixels × 1024
};

inline TObjectPointer<CCamera> m_opCamera;

// Becomes the camera's m_nAutoZoom at the end of the frame. A unit of the player or the script writes the distance
// of its target here in every frame; -1 when none has.
inline int g_pendingCameraValue = -1;
