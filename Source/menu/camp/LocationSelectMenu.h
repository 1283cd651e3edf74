#pragma once

#include "ui/Object.h"

#include <array>
#include <optional>

class CButton;
class CLocationSelectMenuMap;

// The map of the region with a button for each open location. The player's choice is the script's result; the script
// goes on when the map has faded.
//
// It stays under the menus that are opened from it, and takes no input there.
class CLocationSelectMenu final : public CObject
{
public:
    CLocationSelectMenu();

    void SelectLocation(int location);
    int GetSelected() const { return m_nSelected; } // -1 none
    // Back from another menu, it goes on where the player was.
    void TakeFocusBack();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    static constexpr int kMostLocations = 30;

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
    std::array<TObjectPointer<CButton>, kMostLocations> m_buttons; // null where a location is closed
    int m_nSelected = -1;
    int m_nTold = -1; // the panel goes on telling of it when the focus is gone
};

// Its part as a MenuCompanion.
void ReturnToLocationSelect(int menuType);

// The level that the panel names for a location at the present difficulty; nothing where it names none.
std::optional<int> GetLocationLevelFigure(int location);
