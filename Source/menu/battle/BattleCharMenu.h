#pragma once

#include "menu/common/MenuCharManager.h"
#include "menu/common/StatusWindows.h"

#include <vector>

struct MenuMaker;

// A heroine's hit points as they are now.
class CCharNowHpWindow final : public CHeroineWindow
{
public:
    CCharNowHpWindow(int heroine, int x, int y);
    void Refresh() override;
};

// The player picks the leader and then her partner on the character bar; windows tell of whoever has the focus.
// Leaving before a leader is picked changes nothing, leaving after it leaves her without a partner.
class CBattleCharMenu final : public CObject, public HeroineChooser
{
public:
    static MenuMaker GetMaker();

    CBattleCharMenu();

    void SelectChar(int heroine) override;
    void DecideChar(int heroine) override;
    int GetFirstChar() const override { return m_nFormerLeader; }

    void Update() override;
    void Close() override;
    void Release() override;

private:
    enum class Phase
    {
        Leader,
        Partner,
        Closed,
    };

    void CreateWindows();
    void Prompt(const char* text, int width);
    void DecideLeader(int heroine);
    void SettleRoles();

    std::vector<TObjectPointer<CHeroineWindow>> m_windows;
    CObjectPointer m_prompt;
    Phase m_phase = Phase::Leader;
    const int m_nFormerLeader;
    const int m_nFormerPartner;
};
