#pragma once

#include "ui/Object.h"

#include <optional>

class CLocationSelectMenuMap;

// The map of the region with a button for each open location. The player's choice is the script's result; the script
// goes on when the map has faded.
//
// It stays under the menus that are opened from it, and takes no input there.
class CLocationSelectMenu final : public CObject
{
public:
    CLocationSelectMenu();

    // The one that the panel tells of; -1 none.
    void SelectLocation(int location) { m_nSelected = location; }
    int GetSelected() const { return m_nSelected; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    enum class Step
    {
        FadeIn,
        Ready,
        FadeOut,
    };

    void AddButtons();
    void SetPriorities();

    Step m_step = Step::FadeIn;
    TObjectPointer<CLocationSelectMenuMap> m_map;
    int m_nSelected = -1;
};

// The level that the panel names for a location at the present difficulty; nothing where it names none.
std::optional<int> GetLocationLevelFigure(int location);
