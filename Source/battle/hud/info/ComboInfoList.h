#pragma once

#include "battle/hud/HudKit.h"
#include "ui/Object.h"

#include <memory>
#include <vector>

class CMeka;
struct AttackMemory;

// One row of the combo list: a name, hits, damage and a bar for it.
class CComboInfoParts : public CObject
{
public:
    static constexpr int kTotal = -1;

    // `index` is a command slot, or kTotal; with a log it is the attack's place in its combo. It slides from `y`.
    CComboInfoParts(int index, int y, int targetY, CMeka* unit, std::shared_ptr<AttackMemory> log = nullptr);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Its log leaves the registry.
    void Release() override;

    // From now on it shows what its log adds.
    void RebaseLog();
    bool HasLog() const { return m_log != nullptr; }
    // Nothing carries its attack any more.
    bool HasExpired() const;
    int GetHits() const { return m_nHits; }
    int GetDamage() const { return m_nDamage; }
    // Faint until its command runs or has hit.
    int GetAlpha() const;

    int m_nTargetY;

private:
    void ReadValues();
    void DrawGlyph(CSurface& target, int anime, int frame, Point at, hud::Paint paint) const;
    void DrawNumber(CSurface& target, int anime, int value, int places, Point at, hud::Paint paint) const;
    void DrawBar(CSurface& target, Point at) const;

    int m_nIndex;
    TObjectPointer<CMeka> m_unit;
    std::shared_ptr<AttackMemory> m_log;
    bool m_bHasValues;
    int m_nHits = 0;
    int m_nDamage = 0;
    int m_nBaseHits = 0;
    int m_nBaseDamage = 0;
};

// What the player's attacks have done, at the left edge: a table of all her commands, or a list that grows with
// each attack of a combo; below both, the total. BATTLESTATUS::comboDisplayMode chooses. It lives for one battle.
class CComboInfoList
{
public:
    enum Mode : int
    {
        Off = 0,
        Table = 1,
        Rolling = 2,
    };

    CComboInfoList() = default;
    ~CComboInfoList() { Clear(); }
    CComboInfoList(const CComboInfoList&) = delete;
    CComboInfoList& operator=(const CComboInfoList&) = delete;

    // The rows that the mode begins with, in place of those that it had.
    void Setup();
    void Clear();
    // The mode that its rows were made for.
    int GetMode() const { return m_nMode; }

    // For the rolling list: a new row at the bottom; and, as a new combo begins, away with the finished ones.
    void AddEntry(CMeka& unit, std::shared_ptr<AttackMemory> log);
    void Update();

    bool IsOnScreen() const { return m_bVisible && !m_lines.empty(); }
    // Oldest first.
    const std::vector<TObjectPointer<CComboInfoParts>>& GetLines() const { return m_lines; }

    bool m_bVisible = true;

private:
    void AddLine(int index, int y, int targetY, CMeka* unit, std::shared_ptr<AttackMemory> log = nullptr);

    std::vector<TObjectPointer<CComboInfoParts>> m_lines;
    int m_nMode = Off;
};

extern std::unique_ptr<CComboInfoList> g_comboInfoList;
