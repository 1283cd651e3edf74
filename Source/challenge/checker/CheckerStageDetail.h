#pragma once

#include "ui/Object.h"

#include <memory>
#include <vector>

struct CheckerStageRow;

// Animations of "CheckerParts.spm". Its patterns 1 to 7 are the large grades.
namespace CheckerPart
{
enum : int
{
    Window = 0,
    TypePicture = 2,
    PointDigits = 3,
    CountDigits = 4,
    ButtonFrame = 5, // at rest, in focus
    GradeIcon = 6,
    TypeIcon = 7,
};
}

// Of "CheckerStageTitle.spm": the stage's name, or what stands for it while it is closed.
int GetStageTitlePattern(const CAnime& titles, int stage);

// What the stage select tells of one stage: name, description, enemies, the best run and how often it was played.
class CCheckerStageSelectDetailWindow final : public CObject
{
public:
    explicit CCheckerStageSelectDetailWindow(std::shared_ptr<CAnime> parts);

    void ShowStage(int stage);
    void Draw(CSurface& target, int x, int y) override;

private:
    struct Enemy
    {
        std::shared_ptr<CAnime> icon;
        int pattern;
        std::shared_ptr<CSurface> count; // null for a single one
    };

    void ListDescription(const CheckerStageRow& row);
    void ListEnemies(const CheckerStageRow& row);
    void DrawType(CSurface& target, Point origin, int type);
    void DrawEnemies(CSurface& target, Point origin);
    void DrawBestRun(CSurface& target, Point origin);
    void DrawCounts(CSurface& target, Point origin);

    const std::shared_ptr<CAnime> m_titles;
    int m_nStage = -1;
    std::vector<std::shared_ptr<CSurface>> m_lines;
    std::vector<Enemy> m_enemies;
};
