#pragma once

#include "ui/Object.h"

#include <vector>

class CMessageWindow;

// A small figure that sits on the message window. There is one for each of the definition's slots, from start to end;
// the settings say which row of the mascot table it shows, if any, and where. The player drags it along the window; a
// click makes it hop and brings it into the highest slot, in front of the others.
class CMascot final : public CObject
{
public:
    explicit CMascot(int slot);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    bool HitTestPixel(int x, int y) const override { return HitTest(x, y); }

    // Row of the mascot table; -1 empties the slot.
    void SetMascot(int row);
    int GetMascot() const { return m_nMascot; }
    void ReloadAnime();

    bool HitTest(int x, int y) const;
    bool IsDragged() const { return m_bDragged; }
    // The two change slots, with their settings.
    void CopySettings(CMascot& other);
    void PlaceOn(const CMessageWindow& window);

private:
    // Also the animations of its sprite.
    enum Step : int
    {
        Idle,
        Action,
        Clicked,
    };

    void Start(Step step);
    void RunStep();
    void Drag();
    void OnClick();

    int m_nMascot = -1;
    int m_nCount = 0; // frames until the next action, or since the click
    bool m_bDragged = false;
    int m_nDragX = 0; // of the mouse when the drag began
};

// By slot, which is also from the back to the front.
inline std::vector<TObjectPointer<CMascot>> g_mascots;

// Anew, as the settings have them.
void CreateMascots();

bool IsMascotShown(int row);
// Into the first empty slot; when there is none, another mascot has to go.
void ShowMascot(int row);
void HideMascot(int row);

// A new message window takes them along, unless it is one without mascots.
void PlaceMascots(const CMessageWindow& window);
// The left mouse button belongs to a mascot now.
bool IsMouseOnMascot();
