#pragma once

#include "battle/object/ObjectState.h"
#include "ui/Object.h"

class CFile;
struct CBattleObjectParam;

// An emitter that a script places on the field: every few battle steps it makes an effect, a bullet or a laser, at a
// place of its own or around a unit. It releases itself when it has made its count, and goes when the field is cleared
// of effects.
//
// Places are pixels, angles degrees, speeds pixels a frame. In the setters -998 keeps a value as it is.
class CEffectMaker final : public CObject
{
public:
    // To be loaded.
    CEffectMaker();
    // Count -1 is without end. With `intervalMode` 1 each pause is drawn by chance, up to the interval.
    CEffectMaker(int id, int moveGroup, int move, int count, int interval, int intervalMode);

    void Update() override;

    void Save(CFile& file);
    void Load(CFile& file);
    // After a load, when all units are there.
    void FindTarget();

    void SetPosition(int x, int y, int z);
    // From a unit; with a `point` of 0 or more, from the left edge of its shapes of that channel.
    void SetTarget(int id, int point, int dx, int dy, int dz);
    void SetSpread(int along, int up);

    // 256 = as drawn; the relative one is added to the unit's.
    void SetScale(int x, int y);
    void SetRelativeScale(int x, int y);
    // One amount by chance for both axes, or one for each.
    void SetScaleRandom(int range);
    void SetScaleRandomXY(int x, int y);
    void SetBodyRate(int x, int y);

    // Each with the range of chance around it.
    void SetDirection(int degrees, int range);
    void SetRelativeDirection(int degrees, int range);
    void SetVectorDirection(int degrees, int range);
    void SetRelativeVectorDirection(int degrees, int range);
    void SetVectorDirectionFromDirection(int degrees, int range);

    // Each with the range of chance on top of it.
    void SetSpeed(int value, int range) { m_speed.Set(value, range); }
    void SetJumpPower(int value, int range) { m_jumpPower.Set(value, range); }
    void SetMass(int value, int range) { m_mass.Set(value, range); }
    void SetMinimumHeight(int value, int range) { m_minimumHeight.Set(value, range); }
    void SetDraw(int mode, int parameter, int range);

    void SetQuake(int amplitude, int frames, int mode);
    void SetShadowDensity(int density) { m_nShadowDensity = density; }
    void SetSlowRate(int percent) { m_nSlowRate = percent; }

private:
    // What a value counts from.
    enum Base : int
    {
        Absolute = 0,
        OfTarget = 1,
        OfDirection = 2, // the vector only
    };

    struct Ranged
    {
        int value = 0;
        int range = 0;

        void Set(int newValue, int newRange);
        int Draw() const;
    };

    struct Angle
    {
        int last = 0; // stays when the unit is gone
        int base = Absolute;
        Ranged degrees;

        // Times 1024.
        int Draw() const;
    };

    template <class Visit>
    void ForEachField(Visit visit);
    bool IsDue();
    void DrawPosition(CBattleObjectParam& param);
    void DrawDirections(CBattleObjectParam& param);
    void DrawFlight(CBattleObjectParam& param) const;
    Point DrawScale();

    BattleObjectPointer m_target;
    int m_nCountdown = 0;
    int m_nMoveGroup = -1;
    int m_nMove = -1;
    int m_nCountLeft = -1;
    int m_nInterval = -1; // below 0 it rests
    int m_nIntervalMode = 0;

    int m_nTargetId = -1;
    int m_nPositionBase = Absolute;
    Vector3 m_lastPosition;
    int m_nTargetPoint = -1;
    Point m_spread;

    Point m_lastScale;
    Point m_bodyRate{100, 100};
    int m_nScaleBase = Absolute;
    int m_nScalesApart = 0;
    Point m_scale{kFullScale, kFullScale};
    Point m_scaleRange;

    Angle m_direction;
    Angle m_vectorDirection;
    Ranged m_speed;
    Ranged m_jumpPower;
    Ranged m_mass;
    Ranged m_minimumHeight;

    int m_nMadeDrawMode = 0;
    Ranged m_drawParameter{256};
    int m_nQuakeMode = Quake::Random;
    int m_nQuakeFrames = -1;
    int m_nQuakeAmplitude = 0;
    int m_nShadowDensity = 256;
    int m_nSlowRate = 100;
};

// A script's hold on an emitter, which goes with it. The script manager owns it.
class CScriptEffect
{
public:
    // To be loaded.
    CScriptEffect() = default;
    CScriptEffect(int id, int moveGroup, int move, int count, int interval, int intervalMode);
    CScriptEffect(const CScriptEffect&) = delete;
    ~CScriptEffect();

    void Save(CFile& file) const;
    void Load(CFile& file);

    int GetId() const { return m_nId; }
    // Null when it has gone.
    CEffectMaker* GetMaker() const { return m_maker.Get(); }

private:
    int m_nId = -1;
    TObjectPointer<CEffectMaker> m_maker;
};

// What the moves of a common group are played by: an effect for 0, a laser for 6, a bullet for the others up to 7.
// Null for any other group.
CBattleObject* CreateBattleObject(const CBattleObjectParam& param);
