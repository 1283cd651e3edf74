#pragma once

#include "ui/widgets/Button.h"

#include <array>
#include <memory>
#include <span>

class CDressUpMotion;
class CDressUpUnit;

// Where the figures of the character bar stand; the numbers are those of MenuRow::CharacterBar.
namespace FigureMode
{
enum : int
{
    Wandering = 0,
    LinedUpLeft = 1,
    LinedUpRight = 2,
};
}

// A heroine as a small figure at the lower edge of the menus. She strolls about or lines up with the others, and is a
// button while she is active. She is not seen before Show.
//
// One that is made for the online ranking stands still and wears what LoadCostumeUnit gives her.
class CMenuChar final : public CButton
{
public:
    static constexpr int kFloor = 690;

    // Animations of "MenuChar.spm": a picture and its glow.
    enum class Mark
    {
        None = -1,
        Leader,
        Partner,
        Selection,
    };

    enum class Gait
    {
        Idle,
        Walk,
        Run,
        Jump,
    };

    // An `x` below 1 is anywhere.
    CMenuChar(int heroine, int x);
    ~CMenuChar() override;

    int GetHeroine() const { return m_nHeroine; }
    Gait GetGait() const { return m_gait; }
    Mark GetRole() const { return m_role.isOn ? m_role.mark : Mark::None; }

    // FigureMode.
    void SetDisplayMode(int mode);
    void SetActive(bool isActive);
    // A figure that is not enabled turns dark and takes neither focus nor press.
    void SetEnabled(bool isEnabled);
    void SetRole(Mark role);
    void SetSelected(bool isSelected);

    // She puts on what her heroine has equipped.
    void UpdateCharSprite();
    // Rows of the weapons and costumes; those that name nothing are left out.
    void LoadCostumeUnit(int weaponRow, std::span<const int> costumeRows);

    // The bar draws them in front of all figures.
    void DrawMarks(CSurface& target, int x, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override;
    void Hide() override;
    void SetFocus(bool isFocused) override;
    void Execute() override;
    void Release() override;
    bool HitTestPixel(int x, int y) const override;

private:
    struct Marker
    {
        Mark mark = Mark::None;
        bool isOn = false;
        CCounter alpha;

        void Set(Mark next);
    };

    void LoadModel();
    int GetHeadTop();
    int GetPlaceInLine() const;
    void StartIdling();
    void GoTo(int x, Gait gait);
    void Wander();
    void DrawMarker(CSurface& target, const Marker& marker, int x, int y);

    const int m_nHeroine;
    const bool m_bOfRanking;
    std::unique_ptr<CDressUpUnit> m_model;
    std::array<std::shared_ptr<CDressUpMotion>, 4> m_motions; // by Gait

    int m_nMode = FigureMode::Wandering;
    Gait m_gait = Gait::Idle;
    CCounter m_way; // her x
    int m_nFallSpeed = 0;
    int m_nIdleFrames = 0;
    bool m_bLinesUp = false; // as soon as she has landed

    CCounter m_light;
    CCounter m_blink;
    Marker m_role;
    Marker m_selection;
    int m_nHeadTop = 0; // from her feet
    bool m_bVisible = false;
    bool m_bActive = false;
    bool m_bHasNewItems = false;
};
