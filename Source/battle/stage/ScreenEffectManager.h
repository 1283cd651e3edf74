#pragma once

#include "ui/LoadAhead.h"
#include "ui/Object.h"

#include <array>
#include <memory>

class CCutInEffect;
class CExplosionEffect;
class CFlameEffect;
class CSpeedEffect;

// Starts and stops the full-screen effects of battles and the cut-ins, which are its children, and keeps their
// pictures loaded. While a speed, flame or explosion effect runs, the objects of the map are faded out.
//
// Starting an effect that runs only changes its values. Nothing starts when the player has switched screen effects
// off. Angles count 65536 a turn.
class CScreenEffectManager : public CObject
{
public:
    CScreenEffectManager();

    // Whoever strikes soon finds the pictures and sounds of her cut-in there.
    void PrepareCutIns();

    void StartSpeed(int angle, int speed);
    void StartFlame(int kind, int angle, int speedX, int speedZ);
    void StartExplosion(int speed);
    // Slot 0 or 1; `kind` is the heroine.
    void StartCutIn(int slot, int kind);

    void StopSpeed();
    void StopFlame();
    void StopExplosion();
    void StopCutIns();
    // At once, without fading.
    void StopAll();

    int GetActiveCount() const { return m_nActiveCount; }

private:
    template <class Effect, class Make>
    Effect* FindOrStart(TObjectPointer<Effect>& effect, Make make);
    template <class Effect>
    void Stop(TObjectPointer<Effect>& effect);

    TObjectPointer<CSpeedEffect> m_speed;
    TObjectPointer<CFlameEffect> m_flame;
    TObjectPointer<CExplosionEffect> m_explosion;
    std::array<TObjectPointer<CCutInEffect>, 2> m_cutIns;
    std::array<std::shared_ptr<CSurface>, 9> m_pictures;
    std::unique_ptr<CLoadAhead> m_cutInAssets;
    int m_nActiveCount = 0;
};

// There while battles are played (InitBattleMode).
inline TObjectPointer<CScreenEffectManager> m_opScreenEffectManager;
