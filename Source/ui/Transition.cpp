/*
 * Runs one change of the whole image at a time. StartTransition ends the old one, builds the new
 * one and hands it to BeginTransition; Update then counts until IsOver and releases it. The fill
 * outlives them: a cover switches it on when it ends, and the next transition of another kind
 * clears it unless told to keep it.
 */
#include "ui/Transition.h"

#include "engine/graphics/Surface.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"

FillDraw g_fillDraw;
TObjectPointer<CTransition> g_activeTransition;
const GlobalState kState(g_fillDraw);

namespace
{

// The progress is finer than any screen is wide, so that slow movements do not stumble.
constexpr int kWhole = 65536;

std::shared_ptr<CSurface> TakePresentPicture()
{
    if (!g_objectManager)
        return nullptr;
    // While the fill is on, the screen shows its colour and not the scene, so the cross-fade has
    // to start from that colour.
    if (!g_fillDraw.isOn)
        return g_objectManager->GetLastPicture();
    auto picture = g_objectManager->GetPicturePool().Take(g_nBaseScreenWidth, g_nBaseScreenHeight);
    if (picture)
        picture->Clear(0xFF000000 | g_fillDraw.color);
    return picture;
}

} // namespace

CTransition::CTransition(Kind kind, std::uint32_t color, int duration, bool isSkippable)
    : m_kind(kind), m_nColor(color), m_bSkippable(isSkippable)
{
    m_nLayer = Layer::Sound; // drawn by the frame itself, and never frozen
    m_counter.Start(GetEaseMode(duration), ScaleEffectDuration(HundredthsToFrames(duration)), 0, kWhole);
    if (kind == Kind::CrossFade)
        m_surface = TakePresentPicture();
}

void CTransition::Update()
{
    m_counter.Increment();
    if (IsOver())
        Release();
}

void CTransition::Release()
{
    // A second call must not switch the fill on again, as a later transition may have cleared it.
    if (IsReleased())
        return;
    if (m_kind == Kind::Cover)
        g_fillDraw = {true, m_nColor};
    CObject::Release();
}

bool CTransition::IsOver() const
{
    const bool isSkipped = m_bSkippable && g_nSkipLevel == SkipLevel::Forced;
    return m_counter.IsAtEnd() || isSkipped || (m_kind == Kind::CrossFade && !m_surface);
}

float CTransition::GetShown() const
{
    const float done = float(m_counter.GetValue()) / kWhole;
    // A cover runs backwards: a quarter of the way, at 16384 of 65536, it still shows 0.75 of the
    // scene.
    return m_kind == Kind::Cover ? 1 - done : done;
}

void EndTransition()
{
    if (g_activeTransition)
        g_activeTransition->Release();
    g_completeSceneFades();
}

void BeginTransition(std::unique_ptr<CTransition> transition, bool keepsFill)
{
    // Cleared only here, because the constructor of a cross-fade has already read the fill.
    if (transition->GetKind() != CTransition::Kind::Cover && !keepsFill)
        g_fillDraw.isOn = false;
    g_activeTransition.Set(RegisterObject(std::move(transition)));
    // One that is over from the start, such as a cross-fade without an old picture, ends before
    // its first Update.
    if (g_activeTransition && g_activeTransition->IsOver())
        g_activeTransition->Release();
}
