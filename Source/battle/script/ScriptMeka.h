#pragma once

#include "battle/script/ScriptBattleObject.h"
#include "battle/unit/Unit.h"

struct CostumeUnit;

// A unit that a script has made. It owns the unit's record, which has the script's id, and deletes it with the live
// unit. What concerns the record works before the unit is on the field, too. While it is, scripts and balloons find
// its model under the same id.
class CScriptMeka final : public CScriptBattleObject
{
public:
    // To be loaded.
    CScriptMeka() : CScriptBattleObject(-1) {}
    CScriptMeka(int unitId, int teamSlot, int commandSet, int mechaGroup, int tensionMode);
    ~CScriptMeka() override;

    void Save(CFile& file) const override;
    void Load(CFile& file) override;
    // When all objects of a saved battle are there again.
    void Relink();

    // Null when somebody else has deleted it.
    CUnit* GetRecord() const { return m_record.Get(); }
    CMeka* GetUnit() const;
    // `facing` in degrees.
    void Spawn(int x, int y, int z, int facing);
    // Takes up the record's present unit, and tells the costume manager where it stands. Once a frame.
    void FollowUnit();

    void SetBodyScale(int percent) override;
    void SetSprite(int anime, int frame) override;
    void SetHp(int hp) override;
    // The most hit points of a unit come from its status: this sets the present ones.
    void SetMaxHp(int hp) override { SetHp(hp); }
    int GetKillCount() const override;

    // How it takes hits in a scene (CMeka::m_nScriptReaction).
    void SetSpareValue(int value);
    void SetDownTime(int frames);
    // With `refresh` a unit that stands, walks or runs does so anew.
    void SetWeaponless(bool isOn, bool refresh);
    int GetForceStocks() const;

    // In hundredths; a negative one stays as it is.
    void SetModelMotionRange(int bodyScale, int scale);
    // The middle of its head.
    int GetModelMarkerX() const;
    int GetModelMarkerY() const;

private:
    void AttachUnit(CMeka* unit);
    Point GetMarkerCenter() const;

    UnitHandle m_record;
    int m_nMechaGroup = -1;
    int m_nTeamSlot = -1;
    int m_nCommandSet = -1;
    int m_nTensionMode = -1;
    int m_nSpareValue = 0;
    int m_nSpareRate = 0; // only saved, like the next one
    int m_nIsHpUntouched = 1;

    // Both stay for as long as the model is registered.
    std::shared_ptr<CDressUpUnit> m_model;
    std::shared_ptr<CostumeUnit> m_costume;
};

// The unit of that id is gone, and with it what it had to say. The talks sign up at start-up.
inline void (*g_forgetMob)(int id) = [](int) {};
