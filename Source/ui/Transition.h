#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <cstdint>
#include <memory>

class CSurface;

// The screen is covered by one colour: nothing of the scene is drawn, only the user interface. The loading
// animation reads it under the device lock.
struct FillDraw
{
    bool isOn = false;
    std::uint32_t color = 0; // 0xRRGGBB
};

extern FillDraw g_fillDraw;

// A change of the whole picture: away to a colour (cover), back from one (reveal), or from one picture to the
// next (cross-fade). One runs at a time; Release ends it at once, with the screen as its end leaves it.
//
// Start them by the names below. `duration` is an ease word, scaled by the player's effect speed; angles are
// degrees, zooms percent. `isSkippable`: it ends at once while the player skips.
class CTransition : public CObject
{
public:
    enum class Kind
    {
        Reveal,
        CoverBlack,
        CoverWhite,
        CrossFade,
    };

    void Update() override;
    void Release() override;

    // Draws the present state onto the target. `scene` is the finished picture of what comes, or of what goes.
    virtual void Compose(CSurface& target, CSurface& scene) = 0;

protected:
    CTransition(Kind kind, int duration, bool isSkippable);
};

// The running transition, null without one.
extern TObjectPointer<CTransition> g_activeTransition;

// Brings fading pictures of the scene to their end before a transition starts. The scene signs up here.
inline void (*g_completeSceneFades)() = [] {};
