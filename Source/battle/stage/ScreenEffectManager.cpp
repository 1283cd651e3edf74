/*
 * Keeps at most one speed, flame and explosion effect and one cut-in for each slot, all as child
 * objects. The Start methods of the first three go through FindOrStart and their Stop methods
 * through Stop, which share m_nActiveCount: the map objects fade out when it leaves 0 and come
 * back when it returns there. Cut-ins are replaced rather than updated and are not counted, so
 * they leave the map objects as they are.
 */
#include "battle/stage/ScreenEffectManager.h"

#include "battle/stage/CutInEffect.h"
#include "battle/stage/FullScreenEffects.h"
#include "battle/stage/Map.h"
#include "engine/graphics/SurfaceManager.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"

namespace
{

// Indexes into m_pictures, in the order of kPictureFiles. StartFlame takes base + 1 as the
// texture, so each flame texture must follow its base.
enum PictureNumber
{
    SpeedBase,
    SpeedStreaks,
    FlameBase,
    FlameTexture,
    OtherFlameBase,
    OtherFlameTexture,
    ExplosionBase,
    ExplosionTexture,
    ExplosionOverlay,
};

// The constructor reads one name for each element of m_pictures, so this list must be at least as
// long as that array.
constexpr const char* kPictureFiles[] = {
    "SpeedEffect01.png", "SpeedEffect02.png",     "FlameEffect01.png",     "FlameEffect02.png",     "FlameEffect03.png",
    "FlameEffect04.png", "ExplosionEffect01.png", "ExplosionEffect02.png", "ExplosionEffect03.png",
};

constexpr int kObjectFadeFrames = 8;

bool AreEffectsWanted()
{
    return CBattleCommon::g_battleStatus.screenEffects != 0;
}

void FadeMapObjects(int frames, int alpha)
{
    if (m_opMap)
        m_opMap->FadeObjects(frames, alpha);
}

} // namespace

CScreenEffectManager::CScreenEffectManager()
{
    for (std::size_t i = 0; i < m_pictures.size(); ++i)
        m_pictures[i] = LoadSurfaceByName(kPictureFiles[i], SurfaceType::Texture);
}

void CScreenEffectManager::PrepareCutIns()
{
    // Loads once. While effects are off nothing is remembered, so a later call can still load
    // after they are switched on.
    if (m_cutInAssets || !AreEffectsWanted())
        return;
    m_cutInAssets = std::make_unique<CLoadAhead>();
    for (const char* sprite : {"CutInEffect.spm", "CutInEffectChar.spm"})
        m_cutInAssets->AddPictures(sprite);
    for (const char* sound : {"CutInEffect_Start", "CutInEffect_CharStart", "CutInEffect_End"})
        m_cutInAssets->AddSound(sound);
}

// The effect that runs, else a new one; null when the player wants none.
template <class Effect, class Make>
Effect* CScreenEffectManager::FindOrStart(TObjectPointer<Effect>& effect, Make make)
{
    if (!AreEffectsWanted())
        return nullptr;
    // Stop has already taken a closing effect off the count, so it is dropped here without
    // counting, and its successor counts anew.
    if (effect && effect->IsClosing())
        effect->Release();
    if (!effect)
    {
        effect = RegisterChildObject(*this, make());
        // Only the step from 0 to 1 fades the objects. With speed and flame both running the count
        // is 2, and stopping one leaves them hidden.
        if (m_nActiveCount++ == 0)
            FadeMapObjects(kObjectFadeFrames, 0);
    }
    return effect.Get();
}

template <class Effect>
void CScreenEffectManager::Stop(TObjectPointer<Effect>& effect)
{
    // A second stop during the closing must not lower the count again.
    if (!effect || effect->IsClosing())
        return;
    effect->Close();
    if (--m_nActiveCount == 0)
        FadeMapObjects(kObjectFadeFrames, 256);
}

void CScreenEffectManager::StartSpeed(int angle, int speed)
{
    const auto make = [&] {
        return std::make_unique<CSpeedEffect>(m_pictures[SpeedBase], m_pictures[SpeedStreaks], angle, speed);
    };
    if (CSpeedEffect* effect = FindOrStart(m_speed, make))
    {
        effect->SetAngle(angle);
        effect->m_nSpeed = speed;
    }
}

void CScreenEffectManager::StartFlame(int kind, int angle, int speedX, int speedZ)
{
    const auto make = [&] {
        const int base = kind == 0 ? FlameBase : OtherFlameBase;
        return std::make_unique<CFlameEffect>(m_pictures[base], m_pictures[base + 1], angle, speedX, speedZ);
    };
    // The kind only matters when the effect is made: a running flame keeps its pictures and takes
    // the new angle and speeds.
    if (CFlameEffect* effect = FindOrStart(m_flame, make))
    {
        effect->SetAngle(angle);
        effect->m_nSpeedX = speedX;
        effect->m_nSpeedZ = speedZ;
    }
}

void CScreenEffectManager::StartExplosion(int speed)
{
    const auto make = [&] {
        return std::make_unique<CExplosionEffect>(m_pictures[ExplosionBase], m_pictures[ExplosionTexture],
                                                  m_pictures[ExplosionOverlay], speed);
    };
    if (CExplosionEffect* effect = FindOrStart(m_explosion, make))
        effect->m_nSpeed = speed;
}

void CScreenEffectManager::StartCutIn(int slot, int kind)
{
    const bool isKnown =
        slot >= 0 && std::size_t(slot) < m_cutIns.size() && kind >= 0 && kind < CCutInEffect::KindCount;
    if (!isKnown || !AreEffectsWanted() || g_gameMode == GameMode::Diravi)
        return;
    // A cut-in that still runs in this slot is removed at once, not closed, so that the new one
    // has the slot to itself.
    if (m_cutIns[slot])
        m_cutIns[slot]->Release();
    m_cutIns[slot] = MakeChild<CCutInEffect>(*this, kind, slot);
}

void CScreenEffectManager::StopSpeed()
{
    Stop(m_speed);
}

void CScreenEffectManager::StopFlame()
{
    Stop(m_flame);
}

void CScreenEffectManager::StopExplosion()
{
    Stop(m_explosion);
}

void CScreenEffectManager::StopCutIns()
{
    // The first call lets a cut-in close by itself; a call during the closing removes it.
    for (const auto& cutIn : m_cutIns)
        if (cutIn)
            cutIn->IsClosing() ? cutIn->Release() : cutIn->Close();
}

void CScreenEffectManager::StopAll()
{
    for (CObject* effect : std::initializer_list<CObject*>{m_speed.Get(), m_flame.Get(), m_explosion.Get(),
                                                           m_cutIns[0].Get(), m_cutIns[1].Get()})
        if (effect)
            effect->Release();
    // Release goes past Stop, so the count is reset by hand, and the objects return in 0 frames.
    m_nActiveCount = 0;
    FadeMapObjects(0, 256);
}
