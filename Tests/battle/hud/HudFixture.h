/*
 * Registers the game's HUD on top of a battle fixture and gives tests ways to look into it and
 * draw it. The constructor needs the battle that the base classes have set up, and it signs the
 * HUD up before telling it that play begins. A test then calls Begin, turns displays on, lets
 * frames pass and searches the object trees of the managers.
 */
#pragma once

#include "battle/hud/GameHud.h"
#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/BattleInfoManager.h"
#include "battle/mode/HitFixture.h"
#include "battle/stage/BattleHud.h"

// The duel of HitFixture, under the game's HUD.
class HudFixture : public HitFixture
{
protected:
    HudFixture()
    {
        SetBattleConfigDefaults();
        SignUpBattleHud();
        GetBattleHud().OnPlayBegins();
        Flush();
    }

    ~HudFixture() override
    {
        // The battle goes first, while the HUD is still registered; the pointer is cleared only
        // afterwards.
        ReleaseBattleSystem();
        SetBattleHud(nullptr);
    }

    // The enemy keeps still.
    void Begin()
    {
        HitFixture::Begin();
        m_foe->SelectCpuAlgorithm(-1);
    }

    static void TurnOn(std::initializer_list<int> switches)
    {
        // Adds one bit and leaves the others of the switch alone; the HUD is told once, after the
        // last change.
        for (const int number : switches)
            g_hudSwitch[number] |= 4;
        GetBattleHud().OnSwitchesChanged();
    }

    // Everything below an object, and below that.
    template <class T = CObject>
    static std::vector<T*> Below(const CObject& parent)
    {
        std::vector<T*> found;
        for (const CObjectPointer& child : parent.GetChildren())
        {
            if (!child)
                continue;
            if (T* wanted = dynamic_cast<T*>(child.Get()))
                found.push_back(wanted);
            // The search also goes on below children of another type, so a T under a non-T is
            // found.
            for (T* further : Below<T>(*child))
                found.push_back(further);
        }
        return found;
    }

    template <class T>
    static std::vector<T*> Overlays()
    {
        return Below<T>(*m_opBattleInfoManager);
    }

    // The objects of both managers alone.
    static void DrawHud(CSurface& screen)
    {
        for (const CObject* manager :
             std::initializer_list<const CObject*>{m_opGaugeManager.Get(), m_opBattleInfoManager.Get()})
        {
            for (CObject* object : Below(*manager))
            {
                const Point origin = g_objectManager->GetDrawOrigin(*object);
                object->Draw(screen, origin.x, origin.y);
            }
        }
    }
};
