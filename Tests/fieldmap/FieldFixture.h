#pragma once

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "sampledata/field/FieldPlan.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ScreenEffects.h"

#include <ostream>
#include <string>
#include <vector>

namespace fieldmap
{

inline void PrintTo(const GridPlace& place, std::ostream* out)
{
    *out << place.column << "," << place.row;
}

// The field without battle play, pictures or sounds, on maps that a test writes as plans (docs/field.md):
//
//     Enter("row 0011\n way 0 1\n door 1 2", {3, 0});
//     Step(InputBit::Right, 2);
//
// The tables are small: enemy rows 0 to 9, whose one behaviour stands still and is hostile. A test loads others with
// LoadRows.
class FieldFixture : public GameFixture
{
protected:
    static constexpr int kMap = 1; // of Enter; there are four
    static constexpr int kLeaderId = 99999;
    static constexpr int kPartnerId = 100000;

    FieldFixture()
    {
        g_nBaseScreenWidth = 1280;
        g_nBaseScreenHeight = 720;
        g_settings = DefaultSettings();
        ResetStateMap();
        GetScreenEffects().LoadFromStateMap(false);
        g_mainScript = std::make_unique<CScript>();
        small::LoadTables();
        CBattleCommon::g_battleStatus.Initialize(true);
        CBattleCommon::g_battleStatus.fieldZoom = CBattleCommon::g_battleStatus.miniMapMode = 256;
        ChooseForParty(0, 1);
        PlayAsParty();

        std::string enemies;
        for (int row = 0; row < 10; ++row)
            enemies += std::to_string(50 + row) + "\t0\t\t0\t0\t100\t10\t-1\t-1\t-1\n";
        LoadRows(g_gameTables.enemies, enemies);
        std::string maps;
        for (int row = 0; row < 4; ++row)
            maps += "0\t" + GetMapFile(row) + "\t3\t9\t5\t400\t2300\t1300\n";
        LoadRows(GetFieldTables().maps, maps);
        LoadRows(GetFieldTables().unitTypes, "0\t1\t1\t1\t20\t1\t20\t1\t0\t0\t0\n");
    }

    ~FieldFixture() override
    {
        if (g_fieldMapManager)
            g_fieldMapManager->Release();
    }

    static std::string GetMapFile(int mapNo) { return "Map" + std::to_string(mapNo) + ".map"; }

    static FieldMapFile ReadPlan(const std::string& plan)
    {
        return sampledata::ReadFieldPlan([&](const std::string&) { return plan; }, "plan").map;
    }

    // A file of the game's content, in place of one of that name.
    void AddFile(const std::string& name, const std::vector<std::uint8_t>& bytes)
    {
        m_content.Write(name, {bytes.begin(), bytes.end()});
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_content / "");
    }

    void AddMap(const FieldMapFile& map, int mapNo = kMap)
    {
        AddFile(GetMapFile(mapNo), sampledata::MakeFieldMapFile(map));
    }

    // As a script begins a walk: map, leader, partner, and the player's turn.
    void Enter(const std::string& plan, GridPlace start = {0, 0})
    {
        AddMap(ReadPlan(plan));
        Start(start);
    }

    static void Start(GridPlace start)
    {
        CreateFieldMapManager().LoadMap(kMap);
        Field().PlaceLeader(kLeaderId, start, false);
        Field().SetPartner(kPartnerId);
        Resume();
    }

    // After the script has had its turn.
    static void Resume()
    {
        Field().ShowInfo();
        Field().RestartUpdate();
        Flush();
    }

    static CUnit& AddUnit(GridPlace place, int enemyNo = 0, int level = 1, UnitKind kind = UnitKind::Enemy)
    {
        const UnitStatusPointer status = Data().AddUnitStatus(Field().GetMapNo(), -1, kind, enemyNo, level, place, 0);
        Field().AddUnit(status);
        return *Field().FindUnit(status->m_nId);
    }

    static void Run(int frames = 1)
    {
        for (; frames > 0; --frames)
        {
            GetScreenEffects().Step();
            RunFrames(1);
            g_inputState.trigger[0] = 0;
        }
    }

    // InputBits, in place of those that were held; 0 lets go.
    static void Hold(std::uint32_t keys, int frames = 1)
    {
        g_inputState.trigger[0] = keys & ~g_inputState.held[0];
        g_inputState.held[0] = keys;
        Run(frames);
    }

    static void Tap(std::uint32_t keys)
    {
        Hold(keys);
        Hold(0);
    }

    // Taps a key and waits for the step that it may begin.
    static void Step(std::uint32_t key, int times = 1)
    {
        for (; times > 0; --times)
        {
            Tap(key);
            Run(10);
        }
    }

    static CFieldMapManager& Field() { return *g_fieldMapManager; }
    static CFieldMapData& Data() { return CFieldMapData::GetInstance(); }
    static CFieldMap& Map() { return *Field().GetMap(); }
    static CArea& Area(int id) { return *Map().FindArea(id); }
    static Column& At(int column, int row = 0) { return *Map().GetColumn({column, row}); }
    static CUnit& Leader() { return *Field().GetLeader(); }
    static GridPlace Place() { return Leader().GetColumn()->GetPlace(); }
    static bool IsScriptsTurn() { return g_nWaitWord == WaitWord::Run; }

private:
    TempFolder m_content;
};

} // namespace fieldmap
