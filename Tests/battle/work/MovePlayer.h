#pragma once

#include "battle/object/BattleObject.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/stage/BattleCommon.h"
#include "battle/work/Works.h"
#include "host/Text.h"
#include "sampledata/master/Moves.h"
#include "sampledata/master/Terms.h"
#include "ui/ObjectManager.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/term/TermManager.h"

// How an object of a MovePlayer begins.
struct ObjectStart
{
    CBattleObject* parent = nullptr;
    CBattleObject* target = nullptr;
    CBattleObject* followed = nullptr;
    Vector3 position = {};
    int direction = 0;
    int hp = 0;
};

// Plays moves that are written as in Sample/Moves on plain objects, without a battle around them. Needs an object
// manager.
class MovePlayer
{
public:
    MovePlayer()
    {
        SignUpWorks();
        sampledata::ReadTermTable(sampledata::Sources("Sample"));
        g_wazaGroupManager = std::make_unique<CWazaGroupManager>();
        g_wazaGroupManager->Append().BeginEmpty();
    }

    ~MovePlayer()
    {
        CBattleCommon::DeleteObjectsOfType(CBattleCommon::kAllObjectTypes);
        g_wazaGroupManager.reset();
        g_termManager.reset();
    }

    // The next move of group 0.
    int AddMove(const std::string& text)
    {
        CWazaGroup& group = *g_wazaGroupManager->Get(0);
        group.SetWaza(group.GetWazaCount(), sampledata::ReadMove(host::ToUtf8(text), m_names));
        return group.GetWazaCount() - 1;
    }

    // It stands at frame 0, and plays frame n after n steps. Null when it is gone at once.
    CBattleObject* Play(int move, const ObjectStart& start = {})
    {
        CBattleObjectParam param;
        param.parent = start.parent;
        param.target = start.target;
        param.followed = start.followed;
        param.position = start.position;
        param.direction = start.direction;
        param.hp = start.hp;
        param.moveGroup = 0;
        param.move = move;
        CBattleObject* object =
            CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
        g_objectManager->FlushNewObjects();
        return object;
    }
    CBattleObject& Play(const std::string& text, const ObjectStart& start = {}) { return *Play(AddMove(text), start); }

    static void Step(int count = 1)
    {
        for (; count > 0; --count)
        {
            g_objectManager->Update(0);
            g_objectManager->FlushNewObjects();
            g_objectManager->FlushDeadObjects();
        }
    }

    sampledata::MasterNames m_names;
};
