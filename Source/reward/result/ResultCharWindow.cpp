/*
 * Builds one heroine's panel of the result screen from child windows: an experience gauge on top,
 * the status values in the middle and a libido gauge with boost marks at the bottom. The panel
 * reads g_battleStatus when it is made and again on a refresh, and hands counted gains on to the
 * children. Both gauge windows share the code that draws the cells and replaces the gauge. Closing
 * starts with the children, and the panel releases itself once they are gone.
 */
#include "reward/result/ResultCharWindow.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/StatusWindows.h"
#include "state/ControllerState.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/MenuGauge.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

// Indexed by heroine number, so the order must match those numbers, and a number outside 0 to
// kHeroineCount - 1 would read beyond the array.
constexpr const char* kFaceFiles[kHeroineCount] = {
    "ResultFaceSoriha.png", "ResultFaceMiruse.png", "ResultFaceTavina.png", "ResultFaceYomeli.png",
    "ResultFaceKaseri.png", "ResultFaceRinoha.png", "ResultFaceUro.png"};
constexpr int kFaceWidth = 240;
constexpr int kLeaderFaceY = 46;
constexpr int kPartnerFaceY = 4;
constexpr int kFaceEchoX = 5;

constexpr int kExperienceStyle = 4;
constexpr int kLibidoStyle = 6;

constexpr int kMostBoosts = 10;
// The cell grows by 11 pixels a pip while the centres stand 10 apart: for 10 pips it is 110 wide
// and the centres span 90, which leaves a margin at the ends.
constexpr int kPipRoom = 11;
constexpr int kPipPitch = 10;
constexpr int kFilledPip = 4;
constexpr int kEmptyPip = 5;
constexpr int kPulseFrames = 30;
constexpr int kFlashFrames = 15;

bool HasFaces()
{
    return g_gameMode != GameMode::Diravi;
}

} // namespace

void CResultGaugeWindow::DrawCells(const std::string& label, int spare)
{
    ClearContents();
    DrawInnerFrame(8, 8, 333, 37);
    DrawFrame(FrameStyle::Label, 15, 15, 82, 21);
    // The value cell and the spare cell share the 239 pixels from 95 to 334: with a spare of 110
    // the first ends at 224, where the second begins.
    DrawFrame(FrameStyle::Value, 95, 15, 239 - spare, 21);
    if (spare > 0)
        DrawFrame(FrameStyle::Value, 334 - spare, 15, spare, 21);
    AddText(SystemFont::System14, label, 92, 35, TextAlign::Right, TextAlign::Bottom);
}

void CResultGaugeWindow::ReplaceGauge(int spare, int minimum, int maximum, int value, int style)
{
    // A gain shown by the old gauge goes with it, so SetGain has to come after a refresh, not
    // before.
    Tell(&CObject::Release, m_gauge);
    // The gauge keeps 3 pixels inside the value cell: it starts at 98 against 95, and 98 + 233 =
    // 331 against 334.
    m_gauge.Set(DrawLine(1, 98, 18, 233 - spare, 10, maximum, minimum, minimum));
    if (m_gauge)
        m_gauge->SetValue(value, style);
}

// The count is the movement: a gauge that ran in anew in every frame would never arrive.
void CResultGaugeWindow::SetGain(int amount)
{
    if (!m_gauge)
        return;
    m_gauge->SetAnimated(false);
    m_gauge->SetGain(amount);
}

void CBattleResultCharExperience::SetLevel(int level, int previous, int next, int experience)
{
    DrawCells("Lv." + std::to_string(level), 0);
    ReplaceGauge(0, previous, next, experience, kExperienceStyle);
}

CBattleResultCharLibido::CBattleResultCharLibido(int x, int y, int maximumPips)
    : CResultGaugeWindow(x, y), m_pipSprite(LoadSpriteWithPictures("PointGauge.spm")), m_nMaximumPips(maximumPips),
      m_pulse(MakePulse(kPulseFrames, 0, 256))
{
    DrawCells("リビドー", GetPipsWidth());
}

int CBattleResultCharLibido::GetPipsWidth() const
{
    return kPipRoom * m_nMaximumPips;
}

void CBattleResultCharLibido::SetGauge(int minimum, int maximum, int value)
{
    ReplaceGauge(GetPipsWidth(), minimum, maximum, value, kLibidoStyle);
}

void CBattleResultCharLibido::SetLevel(int boosts)
{
    m_nShownPips = std::min(boosts, m_nMaximumPips);
}

void CBattleResultCharLibido::SetLevelUps(int boosts)
{
    // Capped by the room that is left: with 8 of 10 pips shown, 4 boosts give 2. SetLevel must
    // therefore have run before. The pips stay pending until the flash is at its brightest.
    m_nPendingPips = std::min(boosts, m_nMaximumPips - m_nShownPips);
    m_light.SetRange(kFlashFrames, 0, 255);
    m_flash = Flash::In;
}

void CBattleResultCharLibido::Update()
{
    CAnimeWindow::Update();
    m_pulse.Increment();
    m_light.Increment();
    // At full light the new pips are switched on under the white, and the light falls again.
    // Because of the else, the fresh range is not tested for its end in the same frame.
    if (m_flash == Flash::In && m_light.IsAtEnd())
    {
        m_nNewPips = m_nPendingPips;
        m_light.SetRange(kFlashFrames, 255, 0);
        m_flash = Flash::Out;
    }
    else if (m_light.IsAtEnd())
        m_flash = Flash::None;
}

void CBattleResultCharLibido::Draw(CSurface& target, int x, int y)
{
    CAnimeWindow::Draw(target, x, y);
    const ClipScope clip = SetClipToWindow(target, x, y);
    // The base class was given the plain offset; the pips and the flash need the window's own
    // position on top of it.
    x += m_nX;
    y += m_nY;
    for (int pip = 0; pip < m_nMaximumPips; ++pip)
    {
        const Point middle{x + 343 - GetPipsWidth() + kPipPitch * pip, y + 27};
        const bool isFilled = pip < m_nShownPips + m_nNewPips;
        const int pattern = isFilled ? kFilledPip : kEmptyPip;
        const Rect& bound = m_pipSprite->Pattern(pattern).m_rcBound;
        // Puts the middle of the pattern's bound on the wanted point, so that filled and empty
        // pips line up even if their bounds differ.
        const Point origin{middle.x - (bound.left + bound.right) / 2, middle.y - (bound.top + bound.bottom) / 2};
        m_pipSprite->Draw(target, pattern, origin.x, origin.y);
        if (isFilled && pip >= m_nShownPips)
            m_pipSprite->Draw(target, pattern, origin.x, origin.y, DrawMode::Add, m_pulse.GetValue());
    }
    if (m_flash != Flash::None)
        target.FillRect(RectF(x, y, x + m_nWidth, y + m_nHeight), 0xFFFFFF, DrawMode::Add, m_light.GetValue());
}

CBattleResultCharWindow::CBattleResultCharWindow(int heroine, int x, int y, bool isLeader)
    : m_nHeroine(heroine), m_bLeader(isLeader)
{
    m_nX = x;
    m_nY = y;
    m_surface = LoadSurfaceByName(kFaceFiles[heroine], SurfaceType::Texture);
    // Without a face the children move left into its place. They stack from y: experience at 0,
    // status at 53, libido at 285 - 53 = 232.
    const int left = HasFaces() ? x + kFaceWidth : x;
    m_experience.Set(MakeChild<CBattleResultCharExperience>(*this, left, y));
    m_status.Set(MakeChild<CStatusWindow>(*this, heroine, left, y + CResultGaugeWindow::kHeight, true));
    m_libido.Set(
        MakeChild<CBattleResultCharLibido>(*this, left, y + kHeight - CResultGaugeWindow::kHeight, kMostBoosts));
    RefreshLevel();
    RefreshLibidoGauge();
    if (m_libido)
        m_libido->SetLevel(g_battleStatus.heroines[heroine].libidoBoosts);
}

void CBattleResultCharWindow::RefreshLevel()
{
    const HeroineStatus& status = g_battleStatus.heroines[m_nHeroine];
    // The first level has no threshold below it and starts from 0; level 5 runs from
    // GetExpThreshold(4) to GetExpThreshold(5).
    if (m_experience)
        m_experience->SetLevel(status.level, status.level < 2 ? 0 : GetExpThreshold(status.level - 1),
                               GetExpThreshold(status.level), status.experience);
}

void CBattleResultCharWindow::RefreshLibidoGauge()
{
    if (m_libido)
        m_libido->SetGauge(0, BATTLESTATUS::GetHeroineGaugeMax(), g_battleStatus.heroines[m_nHeroine].libido);
}

void CBattleResultCharWindow::SetExperience(int gain)
{
    if (m_experience)
        m_experience->SetGain(gain);
}

void CBattleResultCharWindow::SetLibidoGauge(int gain)
{
    if (m_libido)
        m_libido->SetGain(gain);
}

void CBattleResultCharWindow::SetLibidoLevelUps(int boosts)
{
    if (m_libido)
        m_libido->SetLevelUps(boosts);
}

void CBattleResultCharWindow::ShowGrowth(int stat, int increase)
{
    if (m_status)
        m_status->SetGaugeValue(stat, increase);
}

void CBattleResultCharWindow::Close()
{
    Tell(&CObject::Close, m_experience, m_status, m_libido);
    m_bClosing = true;
}

void CBattleResultCharWindow::Update()
{
    // The panel outlives its children, which may take some frames to close.
    if (m_bClosing && !HasChildren())
        Release();
}

void CBattleResultCharWindow::Draw(CSurface& target, int x, int y)
{
    if (!m_surface || !HasFaces())
        return;
    const int top = m_nY + y + (m_bLeader ? kLeaderFaceY : kPartnerFaceY);
    // The lighter echo, 5 pixels to the right, goes first so that the face covers most of it.
    m_surface->DrawAll(target, m_nX + x + kFaceEchoX, top, DrawMode::Light, 128);
    m_surface->DrawAll(target, m_nX + x, top);
}
