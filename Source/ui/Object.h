#pragma once

#include "base/Geometry.h"
#include "ui/Counter.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectPointer.h"

#include <cstdint>
#include <memory>
#include <vector>

class CAnime;
class CObjectManager;
class CSurface;

// What a button adds to its value when it tells its listener of a press.
inline constexpr int kButtonPressed = 0x10000;

// What an object belongs to: which updates reach it, and in which part of the frame it is drawn.
namespace Layer
{
enum : std::uint32_t
{
    Snapshot = 0x1,   // stands in for the whole scene while it exists
    Scene = 0x2,      // pictures and field map
    Afterimage = 0x4, // copies that moving pictures leave behind
    SceneFront = 0x8, // part of the scene that goes on during a battle
    Message = 0x10,   // texts, balloons and what stays with them
    Ui = 0x20,        // menus, windows, gauges
    Sound = 0x40,     // never drawn, always updated
    Battle = 0x80,    // part of the scene; stands still as a whole

    AnyScene = Scene | Afterimage | SceneFront | Battle,
    AnyUi = Message | Ui,
};
}

// Everything on screen, and every playing sound.
//
//     CBalloon* balloon = RegisterObject(std::make_unique<CBalloon>(text));
//
// From then on the object manager owns it, updates it once a frame and draws it by priority, until it is
// released. Others keep object pointers to it. A constructor leaves the object ready to be drawn: the first
// draw comes before the first update. It may release the object again when a file is missing; then
// RegisterObject answers null.
//
// Main thread only.
class CObject
{
public:
    CObject() = default;
    // Shares the pictures and children; nobody refers to the copy yet, and it is registered like a new object.
    CObject(const CObject&) = default;
    CObject& operator=(const CObject&) = delete;
    virtual ~CObject();

    // One frame of its behaviour.
    virtual void Update() {}
    // Draws it onto `target`, moved by (x, y). A class that can be hidden tests that itself.
    virtual void Draw([[maybe_unused]] CSurface& target, [[maybe_unused]] int x, [[maybe_unused]] int y) {}

    // Asks it to go: it fades out and releases itself at the end. Asking again changes nothing.
    virtual void Close() {}
    virtual void Show() {}
    virtual void Hide() {}
    virtual void SetFocus([[maybe_unused]] bool isFocused) {}
    // The player chose it as a button.
    virtual void Execute() {}
    // Reads anew what it shows; containers pass it on.
    virtual void Refresh() {}

    // Ends it now. Every pointer to it turns null and its children are released too; the memory goes at the end
    // of the frame. What it owes to the rest of the game (a wait word, a reward, a saved key) is settled in an
    // override: `if (IsReleased()) return;`, the debts, then CObject::Release().
    virtual void Release();

    // Buttons tell their listener of a press with their value + kButtonPressed, of a new focus with the plain value.
    virtual int OnNotify([[maybe_unused]] int code, [[maybe_unused]] CObject* sender) { return 0; }

    // Shows an animation of the sprite from its start; false when there is none of that number.
    virtual bool SetPattern(int anime);

    virtual void SetPos(int x, int y);
    virtual void SetX(int x) { m_nX = x; }
    virtual void SetY(int y) { m_nY = y; }
    virtual void SetZ(int z) { m_nZ = z; }
    virtual int GetX() const { return m_nX; }
    virtual int GetY() const { return m_nY; }
    virtual int GetZ() const { return m_nZ; }

    // Its drawing is limited to this rectangle; an empty one limits nothing.
    virtual Rect GetClipRect() const { return {}; }
    // The point lies on its picture, or inside its X, Y, width and height.
    virtual bool HitTestPixel(int x, int y) const;
    virtual bool HitTestRect(int x, int y) const;

    // True when, drawn with its origin at that point, it fills the whole screen with opaque pixels: the draw
    // pass then leaves out what lies behind it.
    virtual bool CoversScreen([[maybe_unused]] Point origin) const { return false; }

    bool IsReleased() const { return m_keeping.isReleased; }

    // The child is released with this object. It is neither moved with it nor told who its parent is.
    void AddChild(CObject* child);
    bool HasChildren() const;
    // Those that are gone read as null.
    const std::vector<CObjectPointer>& GetChildren() const { return m_children; }

    // Drawn in ascending order, so the highest lies on top; of equal ones the older first.
    int m_nPriority = DrawPriority::Default;
    std::uint32_t m_nLayer = Layer::Ui;
    int m_nPlane = 0;

    int m_nX = 0;
    int m_nY = 0;
    int m_nZ = 0;
    int m_nWidth = 0;
    int m_nHeight = 0;
    int m_nPictureY = 0; // where the picture begins below Y; scrolled contents put minus their scroll position here
    int m_nId = 0;       // whatever number its kind is known by

    std::uint32_t m_nDrawMode = 0; // DrawMode bits
    int m_nAlpha = 256;            // its parameter

    // Buttons: takes clicks and focus. Others: is shown; their own Draw tests it.
    bool m_bEnabled = true;

    // How the plane moves it: the picture point at the plane's origin, the share of the plane's scroll, and
    // whether it takes part in the plane's position and in the shaking of the screen.
    bool m_bFollowsPlane = true;
    bool m_bShakes = true;
    Point m_planeOffset;
    Point m_scrollRate{100, 100};
    Point m_scrollRateMax{100, 100}; // the whole; 0 counts as 100

    int m_nPattern = -1; // shown now
    int m_nAnime = 0;
    int m_nAnimeTime = 0;

    CCounter m_counter;      // most classes fade with it
    CObjectPointer m_parent; // what it is placed by, for classes that read it

    std::shared_ptr<CSurface> m_surface;
    std::shared_ptr<CAnime> m_anime;

protected:
    // For an Update that builds on another object's: `if (RunsAfter(*m_owner)) return;`. While the other one
    // has not been updated in this pass, this one is put off to the end of it. Two objects that wait for each
    // other go on all the same.
    bool RunsAfter(const CObject& other);
    // For an Update that wants to be called once more, at the end of this pass. False when it has had its turns.
    bool RunAgain();

private:
    friend class CObjectPointer;
    friend class CObjectManager;

    // What the pointers and the manager keep here. A copy of an object begins anew.
    struct Keeping
    {
        Keeping();
        Keeping(const Keeping&) : Keeping() {}

        CObjectPointer* observers = nullptr; // first of the linked pointers to this object
        CObjectManager* manager = nullptr;   // null until it is registered
        std::uint32_t serial;                // order of creation
        std::uint32_t updatePass = 0;        // last one that updated it
        std::uint8_t reruns = 0;
        bool isReleased = false;
        bool movesToEnd = false;
    };

    Keeping m_keeping;
    std::vector<CObjectPointer> m_children;
};
