#pragma once

#include "game/party/Heroines.h"
#include "ui/Object.h"

#include <array>

class CMenuChar;

// A menu that shows one heroine at a time derives from this too; while it is the open one, the bar tells it whom.
class HeroineMenu
{
public:
    virtual void SetCharNo(int heroine) = 0;

protected:
    ~HeroineMenu() = default;
};

// The same for the menu in which leader and partner are chosen. Nobody is selected meanwhile.
class HeroineChooser
{
public:
    // Her figure has got the focus, or was pressed.
    virtual void SelectChar(int heroine) = 0;
    virtual void DecideChar(int heroine) = 0;
    // Who has the focus first; -1 whoever stands first.
    virtual int GetFirstChar() const = 0;

protected:
    ~HeroineChooser() = default;
};

// The open menu when it is one; else null.
HeroineChooser* FindHeroineChooser();

// The character bar: a figure for each heroine of the party, along the lower edge of the camp's menus. The menu table
// says for each menu whether it is shown, where the figures stand and whether they can be chosen.
//
// Heroines without a figure are ignored. Main thread only.
class CMenuCharManager final : public CObject
{
public:
    static constexpr int kEverybody = -1;

    CMenuCharManager();

    // A new figure for each member.
    void CreateButtons();
    // Null for somebody who is not in the party.
    CMenuChar* GetFigure(int heroine) const;

    // FigureMode.
    void SetDisplayMode(int mode);
    // Switching it on selects the leader.
    void SetActive(bool isActive);

    // She takes the role in the party, in battles and on the field map. Without a figure nobody has it.
    void SetLeader(int heroine);
    void SetPartner(int heroine);

    // Whom the open menu shows; -1 nobody.
    void Select(int heroine);
    int GetSelected() const { return m_nSelected; }
    // Her figure gets the focus.
    void SelectChar(int heroine);

    // These take kEverybody, too.
    void Enable(int heroine);
    void Disable(int heroine);
    void UpdateCharSprite(int heroine);

    void Update() override;
    // The marks of the figures, which draw themselves.
    void Draw(CSurface& target, int x, int y) override;
    // Figures come and go as the party has changed.
    void Show() override;
    void Hide() override;

private:
    template <class Function>
    void ForFigures(int heroine, Function function);
    void FollowParty();
    void SetRoles(int leader, int partner);
    void ShowRoles();
    void SelectNext(int step);

    std::array<TObjectPointer<CMenuChar>, kHeroineCount> m_slots; // in the order of the menus
    bool m_bActive = false;
    int m_nSelected = -1;
};

// Null until a menu has needed it.
inline TObjectPointer<CMenuCharManager> g_characterBar;

// Makes it, hidden, when it is not there. Only while the game runs.
CMenuCharManager& GetCharacterBar();

// Its part as a MenuCompanion.
void ArrangeCharacterBar(int menuType);
void PutCharacterBarAway(bool keepsBase);
