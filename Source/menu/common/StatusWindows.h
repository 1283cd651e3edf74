#pragma once

#include "game/party/BattleStatus.h"
#include "ui/widgets/AnimeWindow.h"

#include <array>
#include <string>
#include <vector>

// A window that tells something of one heroine; the menus stack them. It keeps no copy of what it shows: Refresh
// reads the party anew. For a number that names no heroine its cells are empty.
class CHeroineWindow : public CAnimeWindow
{
public:
    static constexpr int kWidth = 632;

    int GetCharNo() const { return m_nCharNo; }
    void SetCharNo(int heroine);

protected:
    CHeroineWindow(int heroine, int x, int y, int width, int height);

    // All zeros for nobody.
    const HeroineStatus& GetStatus() const;
    // Takes away contents and gauges, and draws the inner frame.
    void StartAnew();
    // A label cell and a value cell, 25 pixels high.
    void AddRow(int y, const std::string& label, const std::string& value = "");

private:
    int m_nCharNo;
};

// Name, level and experience.
class CCharInfoWindow final : public CHeroineWindow
{
public:
    CCharInfoWindow(int heroine, int x, int y);
    void Refresh() override;
};

// Who she is.
class CCharDetailWindow final : public CHeroineWindow
{
public:
    CCharDetailWindow(int heroine, int x, int y);
    void Refresh() override;

private:
    std::vector<std::string> m_texts;
};

// Her weapon and costumes.
class CEquipStatusWindow final : public CHeroineWindow
{
public:
    CEquipStatusWindow(int heroine, int x, int y);
    void Refresh() override;
};

// Their effects; it grows with them.
class CSkillStatusWindow final : public CHeroineWindow
{
public:
    CSkillStatusWindow(int heroine, int x, int y);
    void Refresh() override;
};

// Her libido gauge and her stock of boosts.
class CHeroineStatusWindow final : public CHeroineWindow
{
public:
    CHeroineStatusWindow(int heroine, int x, int y);
    void Refresh() override;
};

// Her seven values, each as its base, what is added to it and what remains. Its gauges stay and run to new values.
class CStatusWindow : public CHeroineWindow
{
public:
    // A compact one is narrower and lies over the other windows.
    CStatusWindow(int heroine, int x, int y, bool isCompact = false);

    // What a choice would add to a Stat, or take from it.
    void SetGaugeValue(int stat, int change);
    void ClearGauges();
    const CMenuGauge* GetGauge(int stat) const;

    void Refresh() override;

private:
    const bool m_bCompact;
    std::array<TObjectPointer<CMenuGauge>, Stat::Count> m_gauges;
};

// How far she trusts each of the others.
class CTrustStatusWindow final : public CHeroineWindow
{
public:
    // In modes other than 0 and 1 it has only its title.
    CTrustStatusWindow(int mode, int heroine, int x, int y);
    void Refresh() override;

private:
    void AddTrustRow(int y, int other);

    const int m_nMode;
};

// Gauges for any window, which they belong to. `area` is their place in it.

// Her hit points when she is well, with her reserve, and now.
void AddHpGauges(CAnimeWindow& window, const HeroineStatus& status, const Rect& area);
// The way through her level; full at the last one.
CMenuGauge* AddExperienceGauge(CAnimeWindow& window, const HeroineStatus& status, const Rect& area);
