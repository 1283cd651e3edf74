/*
 * Fades the screen by a rule, a file that becomes the alpha channel of a veil as large as the
 * screen. The veil is made once, in the constructor, from the fade's colour or from the old image.
 * Compose then draws the scene and lays the veil over it, weaker the more of the scene is shown.
 * Without a veil or its rule, both transitions fall back to an even fade.
 */
#include "ui/Transitions.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/file/Pack.h"
#include "ui/ObjectManager.h"
#include "ui/transition/FadeStyle.h"

#include <boost/format.hpp>

namespace
{

namespace RuleOption
{
enum : int
{
    MirrorX = 0x10000,
    MirrorY = 0x20000,
    Invert = 0x40000,
};
}

// Gives an image the rule as its alpha: where it is high, the image comes first and goes last; `isTurned`
// the other way round. False without the file.
bool ApplyRule(CSurface& picture, int rule, bool isTurned)
{
    // The low 16 bits count from 0 and the files from 1: rule 0x10004 reads Rule05.fil, mirrored
    // by MirrorX.
    const std::string name = boost::str(boost::format("Rule%02d.fil") % ((rule & 0xFFFF) + 1));
    // Two reversals cancel each other out. The cast is needed: as a plain int, 0x40000 would
    // differ from true as well as from false.
    return picture.CreateAlphaChannel(g_contentPack.get(), name, rule & RuleOption::MirrorX, rule & RuleOption::MirrorY,
                                      isTurned != bool(rule & RuleOption::Invert));
}

// Of an image, or a surface of one colour.
std::shared_ptr<CSurface> TakeCopy(CSurface* picture, std::uint32_t color)
{
    if (!g_objectManager)
        return nullptr;
    const RectF screen = GetScreenRect();
    auto copy = g_objectManager->GetPicturePool().Take(int(screen.right), int(screen.bottom));
    if (copy && picture)
        picture->BltAll(*copy, 0, 0);
    else if (copy)
        copy->Clear(color);
    return copy;
}

class CRuleFade : public CFadeTransition
{
public:
    CRuleFade(int type, int duration, int rule, bool isSkippable)
        : CFadeTransition(type, duration, isSkippable), m_veil(TakeCopy(nullptr, GetColor()))
    {
        m_bHasRule = m_veil && ApplyRule(*m_veil, rule, GetKind() == Kind::Reveal);
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        if (!m_bHasRule)
            return DrawFaded(target, scene);
        // The veil is blended with what is already there, so the scene must come first. At 0.25
        // shown the veil has 0.75 of its strength.
        scene.BltAll(target, 0, 0);
        m_veil->FadeAll(target, 0, 0, DrawMode::Alpha, ToStrength(1 - GetShown()));
    }

private:
    std::shared_ptr<CSurface> m_veil;
    bool m_bHasRule = false;
};

class CRuleCrossFade : public CTransition
{
public:
    CRuleCrossFade(int duration, int rule, bool isSkippable)
        : CTransition(Kind::CrossFade, 0, duration, isSkippable), m_veil(TakeCopy(m_surface.get(), 0))
    {
        // The rule goes into a copy, so the old image keeps its own alpha for the even fade in
        // Compose.
        m_bHasRule = m_veil && ApplyRule(*m_veil, rule, true);
    }

    void Compose(CSurface& target, CSurface& scene) override
    {
        const float old = 1 - GetShown();
        scene.BltAll(target, 0, 0);
        if (m_bHasRule)
            m_veil->FadeAll(target, 0, 0, DrawMode::Alpha, ToStrength(old));
        else
            GetOldPicture().BltAll(target, 0, 0, DrawMode::Alpha, ToStrength(old));
    }

private:
    std::shared_ptr<CSurface> m_veil;
    bool m_bHasRule = false;
};

} // namespace

void StartRuleFade(int type, int duration, int rule, bool isSkippable)
{
    StartTransition<CRuleFade>(type, duration, rule, isSkippable);
}

void StartRuleCrossFade(int duration, int rule, bool isSkippable)
{
    StartTransition<CRuleCrossFade>(duration, rule, isSkippable);
}
