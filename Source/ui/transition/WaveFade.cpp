/*
 * Dissolves images in moving ripples. Update moves the phase of the waves on, and Compose draws
 * through CWaves, which distorts a picture into surfaces taken from the object manager's pool. The
 * fade ripples less the more of the scene is shown; the cross-fade mixes both images first and
 * ripples the mixture. When the pool gives no surface, the target is left as it was.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "ui/ObjectManager.h"
#include "ui/transition/FadeStyle.h"

#include <algorithm>
#include <cmath>

namespace
{

// The ripples that an image dissolves in.
class CWaves
{
public:
    CWaves(int x, int y) : m_nX(std::clamp(x, 0, 9)), m_nY(std::clamp(y, 0, 9)) {}

    // The phase wraps at 65536, so the waves repeat after 64 steps. It moves in Update and not in
    // Draw, so drawing a frame twice does not speed them up.
    void Step() { m_nPhase = (m_nPhase + 1024) & 0xFFFF; }

    // `part` of the full strength.
    std::shared_ptr<CSurface> Draw(CSurface& picture, float part) const
    {
        CPicturePool& pool = g_objectManager->GetPicturePool();
        const RectF screen = GetScreenRect();
        const RasterWave upright = MakeWave(m_nY * part);
        auto across = pool.Take(int(screen.right), int(screen.bottom));
        if (across)
            picture.BltRasterAll(*across, 0, 0, MakeWave(m_nX * part));
        // The second pass needs a surface of its own and is left out when its amplitude rounds to
        // 0. If the first surface is missing, null is returned here.
        if (!across || upright.slideAmplitude == 0)
            return across;
        auto both = pool.Take(int(screen.right), int(screen.bottom));
        if (both)
            across->BltRasterVAll(*both, 0, 0, upright);
        return both;
    }

private:
    RasterWave MakeWave(float strength) const
    {
        // Strength 9 at half part gives 4.5 * 16 = 72; the clamped settings keep the amplitude at
        // 144 or less for parts up to 1.
        const int amplitude = RoundHalfAway(strength * 16);
        return {.slidePhase = m_nPhase, .slideAmplitude = amplitude, .slideFrequency = 45, .widening = amplitude};
    }

    int m_nX;
    int m_nY;
    int m_nPhase = 0;
};

class CWaveFade : public CFadeTransition
{
public:
    CWaveFade(int type, int duration, int waveX, int waveY, bool isSkippable)
        : CFadeTransition(type, duration, isSkippable), m_waves(waveX, waveY)
    {
    }

    void Update() override
    {
        m_waves.Step();
        CTransition::Update();
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        if (const auto picture = m_waves.Draw(scene, 1 - GetShown()))
            DrawFaded(target, *picture);
    }

private:
    CWaves m_waves;
};

class CWaveCrossFade : public CTransition
{
public:
    CWaveCrossFade(int duration, int waveX, int waveY, bool isSkippable)
        : CTransition(Kind::CrossFade, 0, duration, isSkippable), m_waves(waveX, waveY)
    {
    }

    void Update() override
    {
        m_waves.Step();
        CTransition::Update();
    }

    // One image turns into the other while both waver together, most in the middle.
    void Compose(CSurface& target, CSurface& scene) override
    {
        const float shown = GetShown();
        const RectF screen = GetScreenRect();
        const auto both = g_objectManager->GetPicturePool().Take(int(screen.right), int(screen.bottom));
        if (!both)
            return;
        // Mixing before the distortion makes both images waver alike and needs only one run of the
        // waves.
        scene.BltAll(*both, 0, 0);
        GetOldPicture().BltAll(*both, 0, 0, DrawMode::Alpha, ToStrength(1 - shown));
        // The part rises and falls in a straight line: 0 at the start, 0.5 at 0.25 shown, 1 in the
        // middle and 0 again at the end.
        if (const auto picture = m_waves.Draw(*both, 1 - std::abs(2 * shown - 1)))
            picture->BltAll(target, 0, 0);
    }

private:
    CWaves m_waves;
};

} // namespace

void StartWaveFade(int type, int duration, int waveX, int waveY, bool isSkippable)
{
    StartTransition<CWaveFade>(type, duration, waveX, waveY, isSkippable);
}

void StartWaveCrossFade(int duration, int waveX, int waveY, bool isSkippable)
{
    StartTransition<CWaveCrossFade>(duration, waveX, waveY, isSkippable);
}
