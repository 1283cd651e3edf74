#pragma once

#include "GameFixture.h"
#include "battle/object/BattleObject.h"
#include "battle/object/ContactPairRegistry.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/Map.h"
#include "state/BattleScene.h"

// An object that counts what it is told.
struct Probe : CBattleObject
{
    using CBattleObject::CBattleObject;

    void OnLanded() override { ++landings; }
    void OnLeftFloor() override { ++takeOffs; }
    bool IsDown() const override { return isDown; }

    int landings = 0;
    int takeOffs = 0;
    bool isDown = false;
};

// A fight on a bare map, with objects that play no move.
class ObjectFixture : public GameFixture
{
protected:
    static constexpr int kMapWidth = 1600;
    static constexpr int kFloor = -320;

    ObjectFixture()
    {
        g_battleMode = BattleMode::Adventure;
        m_lpScreenSpeed = std::make_unique<CScreenSpeed>();
        MapFile map;
        MapLayerData& layer = map.layers.emplace_back();
        layer.columns = kMapWidth / kMapCellSize;
        layer.rows = 30;
        layer.cells.resize(layer.columns * layer.rows);
        map.groundLine = -kFloor;
        RegisterObject(std::make_unique<CMap>(std::move(map), 0));
    }

    // It is past its first frame, in which nothing moves.
    static Probe& Add(const CBattleObjectParam& param, ObjectType type = ObjectType::Effect, int team = 0)
    {
        Probe& object = *RegisterObject(std::make_unique<Probe>(param, type, team));
        object.m_move.gameFrames = 100;
        Flush();
        return object;
    }

    static Probe& Add(int x, int y, ObjectType type = ObjectType::Effect, int team = 0)
    {
        CBattleObjectParam param;
        param.position = {x, y, 0};
        return Add(param, type, team);
    }

    // 40 pixels wide and 100 high; it stops at others and at the ends of the map.
    static Probe& AddBody(int x, int y, int team, ObjectType type = ObjectType::Unit)
    {
        Probe& object = Add(x, y, type, team);
        object.m_contact.bodyShapes.SetRotatableRect(0, 50, 40, 100, 0);
        object.OnShapesChanged();
        for (const int rule : {Touch::EnemyUnit, Touch::EnemyShot, Touch::MapObject, Touch::MapEdge})
            object.m_contact.rules[rule] = 1;
        return object;
    }

    // Pixels a frame, and degrees.
    static void Fly(CBattleObject& object, int speed, int degrees)
    {
        object.m_vectors.speed = ToFixed(speed);
        object.m_vectors.direction.base = ToFixed(degrees);
    }

    static void Run(int frames)
    {
        for (; frames > 0; --frames)
        {
            m_lpScreenSpeed->Update();
            g_objectManager->Update(0);
            CBattleCommon::GetHitPairRegistry().Resolve();
            Flush();
        }
    }
};
