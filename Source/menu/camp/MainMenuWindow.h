#pragma once

#include "ui/widgets/AnimeWindow.h"

#include <array>

// The list of commands at the left of the party menu. Each opens another menu or ends the camp.
class CMainMenuWindow final : public CAnimeWindow
{
public:
    // Which commands it has, by where the party is.
    enum class Layout
    {
        Story,
        SavePointWithExit, // on a field map that can be given up
        FieldWithExit,
        SavePoint,
        Field,
        CampAtLocation, // the script has started the camp
        Camp,
        Checker,
        Floor, // the dungeon-floor challenge
        FloorSavePoint,
        FloorCamp,
    };

    enum Command : int
    {
        BattleCharacters,
        Weapons,
        Costumes,
        Anveltize,
        Status,
        Quests,
        Help,
        Save,
        Load,
        Backlog,
        Settings,
        Leave, // back from the camp, or out of the exploration
        GoOn,
        Storage,
        Ranking,
        CommandCount,
    };

    CMainMenuWindow(int x, int y, Layout layout);

    static Layout ChooseLayout();
    // A narrow one leaves room for the difficulties.
    static bool IsNarrow(Layout layout) { return layout == Layout::CampAtLocation || layout == Layout::FloorCamp; }

    // Null for a command that its layout lacks.
    CAnimeButton* GetButton(Command command) const;

    void Update() override;
    int OnNotify(int code, CObject* sender) override;

private:
    void GiveUpExploration();

    std::array<TObjectPointer<CAnimeButton>, CommandCount> m_commands;
    CObjectPointer m_question;
    bool m_bAsks = false;
};
