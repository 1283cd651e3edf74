#pragma once

#include "battle/object/BattleObject.h"
#include "battle/script/AlgorithmCommands.h"

class CFile;

// A script's hold on a battle object: turns the script's numbers into what the object does. While there is no object
// every operation does nothing and answers 0. The script manager owns it.
//
// Places are pixels, angles degrees, a turn speed degrees a frame (-1: at once). -998 keeps a turn speed or an
// animation as it is. The percent forms of hit points are percent of 2000.
class CScriptBattleObject
{
public:
    virtual ~CScriptBattleObject() = default;

    virtual void Save(CFile& file) const;
    // The file has failed when the record is damaged.
    virtual void Load(CFile& file);

    int GetId() const { return m_nId; }
    CBattleObject* GetObject() const { return m_object.Get(); }

    void SetPosition(int x, int y, int z);
    void AimAngle(int degrees, int turn);
    void AimPoint(int x, int y, int turn);
    // Without `full` only to the left or right.
    void AimObject(int id, int turn, bool full);
    void AimMoveDirection(int turn);
    // Speeds and deceleration in tenths of a pixel.
    void Launch(int degrees, int speed, int deceleration, int vertical, int gravityRate);

    virtual void SetBodyScale(int percent);
    virtual void SetSprite(int anime, int frame);
    void SetVisible(bool isVisible);
    // Makes it translucent; below 1 solid again.
    void StartPhase(int percent, int parameter);
    void SetProtection(bool isOn);
    // A map object touches others as an enemy does.
    void SetObjectFlag(bool isOn);
    void SetLockTarget(int teamSlot, int value);

    virtual void SetHp(int hp);
    virtual void SetMaxHp(int hp);
    void AddHp(int delta);
    void AddMaxHp(int delta);
    void SetHpPercent(int percent) { SetHp(PercentToHp(percent)); }
    void SetMaxHpPercent(int percent) { SetMaxHp(PercentToHp(percent)); }
    void AddHpPercent(int percent) { AddHp(PercentToHp(percent)); }
    void AddMaxHpPercent(int percent) { AddMaxHp(PercentToHp(percent)); }
    static int PercentToHp(int percent) { return MulDiv(percent, 2000, 100); }

    // To the end of the object's list.
    void AddCommand(AlgorithmCommand command, std::span<const int> arguments);
    // A move of a unit that it takes up again after a load.
    void AddScriptCommand(int waza);
    void ForgetScriptCommand() { m_nScriptCommand = -1; }

    int GetHpPercent() const;
    virtual int GetKillCount() const;
    int GetX() const;
    int GetY() const;
    int GetZ() const;

protected:
    explicit CScriptBattleObject(int id) : m_nId(id) {}

    int m_nId;
    BattleObjectPointer m_object;
    int m_nScriptCommand = -1;

private:
    void SetTurnSpeed(int turn);
    void LimitHp(int maxHp);
};

// A map object that a script has taken over. The object stays when this goes.
class CScriptMapObject final : public CScriptBattleObject
{
public:
    // To be loaded.
    CScriptMapObject() : CScriptBattleObject(-1) {}
    explicit CScriptMapObject(int id);

    void Save(CFile& file) const override;
    void Load(CFile& file) override;

    // It takes part in hits.
    void SetScriptControlled(bool isOn);
};
