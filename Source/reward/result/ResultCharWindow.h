#pragma once

#include "ui/widgets/AnimeWindow.h"

class CStatusWindow;

// A label and a gauge that shows what is being gained.
class CResultGaugeWindow : public CAnimeWindow
{
public:
    static constexpr int kWidth = 349;
    static constexpr int kHeight = 53;

    void SetGain(int amount);

protected:
    CResultGaugeWindow(int x, int y) : CAnimeWindow(x, y, kWidth, kHeight) {}

    // `spare` pixels at the right end get a cell of their own.
    void DrawCells(const std::string& label, int spare);
    void ReplaceGauge(int spare, int minimum, int maximum, int value, int style);

private:
    TObjectPointer<CMenuGauge> m_gauge;
};

class CBattleResultCharExperience final : public CResultGaugeWindow
{
public:
    CBattleResultCharExperience(int x, int y) : CResultGaugeWindow(x, y) {}

    // The level begins at `previous` and ends at `next`.
    void SetLevel(int level, int previous, int next, int experience);
};

// Behind its gauge stands a mark for each libido boost; those of this battle glow.
class CBattleResultCharLibido final : public CResultGaugeWindow
{
public:
    CBattleResultCharLibido(int x, int y, int maximumPips);

    void SetGauge(int minimum, int maximum, int value);
    // The boosts from before the battle.
    void SetLevel(int boosts);
    // All that were gained since; they appear in a flash.
    void SetLevelUps(int boosts);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    enum class Flash
    {
        None,
        In,
        Out,
    };

    int GetPipsWidth() const;

    std::shared_ptr<CAnime> m_pipSprite;
    const int m_nMaximumPips;
    int m_nShownPips = 0;
    int m_nNewPips = 0;
    int m_nPendingPips = 0;
    CCounter m_pulse;
    CCounter m_light;
    Flash m_flash = Flash::None;
};

// A heroine on the result screen: her face, and beside it experience, values and libido. It only shows what it is told
// and what the party has.
class CBattleResultCharWindow final : public CObject
{
public:
    static constexpr int kHeight = 285;

    CBattleResultCharWindow(int heroine, int x, int y, bool isLeader);

    void RefreshLevel();
    void RefreshLibidoGauge();
    // What has been counted since the last refresh.
    void SetExperience(int gain);
    void SetLibidoGauge(int gain);
    void SetLibidoLevelUps(int boosts);
    void ShowGrowth(int stat, int increase);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    TObjectPointer<CBattleResultCharExperience> m_experience;
    TObjectPointer<CStatusWindow> m_status;
    TObjectPointer<CBattleResultCharLibido> m_libido;
    const int m_nHeroine;
    const bool m_bLeader;
    bool m_bClosing = false;
};
