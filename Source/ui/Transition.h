#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <cstdint>
#include <memory>
#include <utility>

class CSurface;

// The screen is covered by one colour: nothing of the scene is drawn, only the user interface. The loading
// animation reads it under the device lock.
struct FillDraw
{
    bool isOn = false;
    std::uint32_t color = 0; // 0xRRGGBB
};

extern FillDraw g_fillDraw;

// A change of the whole image: in from a colour (reveal), away to one (cover), or from one image to the
// next (cross-fade). One runs at a time; Release ends it at once, and leaves the screen as its end would.
//
// Transitions.h starts them. A new one is a class that draws itself in Compose, and its starter there.
class CTransition : public CObject
{
public:
    enum class Kind
    {
        Reveal,
        Cover,
        CrossFade,
    };

    void Update() override;
    void Release() override;

    // Draws the present state onto the target. `scene` is the finished image of what comes, or of what goes.
    virtual void Compose(CSurface& target, CSurface& scene) = 0;

    Kind GetKind() const { return m_kind; }

protected:
    // `duration` is an ease word, scaled by the player's effect speed; `color` is what it comes from or goes to.
    CTransition(Kind kind, std::uint32_t color, int duration, bool isSkippable);

    // From 0, where nothing of the scene is to be seen, to 1, its plain image.
    float GetShown() const;

    std::uint32_t GetColor() const { return 0xFF000000 | m_nColor; }
    // Cross-fades: the image that goes.
    CSurface& GetOldPicture() const { return *m_surface; }

private:
    friend void EndTransition();
    friend void BeginTransition(std::unique_ptr<CTransition> transition, bool keepsFill);

    bool IsOver() const;

    Kind m_kind;
    std::uint32_t m_nColor;
    bool m_bSkippable;
};

// The running transition, null without one.
extern TObjectPointer<CTransition> g_activeTransition;

// Brings fading images of the scene to their end before a transition starts. The scene signs up here.
inline void (*g_completeSceneFades)() = [] {};

void EndTransition();
// Makes it the running one, and uncovers the screen for it. `keepsFill`: not when the story keeps it covered.
void BeginTransition(std::unique_ptr<CTransition> transition, bool keepsFill = false);

// The old one ends before the new one is made: that takes the present image along.
template <class T, class... Arguments>
void StartTransition(Arguments... arguments)
{
    EndTransition();
    BeginTransition(std::make_unique<T>(arguments...));
}
