/*
 * Runs the life of a button: it enters g_buttonList when constructed, opens or rests, and leaves
 * the list when closed, released or destroyed. A button of the table takes its masks, setting,
 * place and looks from its row; for others the derived class supplies them. Update advances the
 * opening or closing, the animation time and the pulse of the focus. Drawing and hit tests both
 * work from the place that GetX and GetY derive from the carrier's movement. After Close, Update
 * has to go on, because CloseStep is what ends in Release.
 */
#include "ui/widgets/Button.h"

#include "base/FloatRect.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/SystemSprites.h"
#include "ui/Units.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>

namespace
{

constexpr int kFadeFrames = 8;
constexpr std::uint32_t kGlowColor = 0xC08040;

bool IsSwitch(int kind)
{
    return kind == ButtonKind::SettingSwitch || kind == ButtonKind::QuickSwitch;
}

} // namespace

CButton::CButton(CObject* parent, int id, int tableRow) : m_nRow(tableRow < 0 ? id : tableRow)
{
    const ButtonRow& row = GetButtonRow(m_nRow);
    m_nKind = row.kind;
    m_nWaitMask = row.waitMask;
    m_nStateMask = row.stateMask;
    m_lpSetting = g_settings.FindWord(row.setting);
    m_nValue = row.value;
    m_looks = row.patterns;

    m_parent.Set(parent);
    // Needs the parent, and the place below needs its result. With the carrier at 100 and a row x
    // of 20, m_nX is 120; when the carrier has moved to 130, GetX answers 150. Inside this
    // constructor the carrier functions of CButton itself run, not those of a derived class.
    FollowCarrier();
    m_nX = m_carrierAtStart.x + row.x;
    m_nY = m_carrierAtStart.y + row.y;
    m_nWidth = row.width;
    m_bFromTable = true;
    CButton::Refresh();
    m_nPriority = DrawPriority::Button;
    StartOpening();
    g_buttonList.Put(id, *this);
}

CButton::CButton(int kind, int waitMask, int stateMask)
    : m_nKind(kind), m_nWaitMask(waitMask), m_nStateMask(stateMask), m_step(Step::Rest)
{
    // Fully opaque from the start, since Update does not step the counter at rest.
    m_counter.SetValue(256);
    g_buttonList.Append(*this);
}

CButton::~CButton()
{
    g_buttonList.Remove(*this);
}

bool CButton::IsOver(const CButton& other) const
{
    // At equal priority the button created later lies on top.
    return m_nPriority != other.m_nPriority ? m_nPriority > other.m_nPriority : m_nSerial > other.m_nSerial;
}

void CButton::Refresh()
{
    m_anime = m_bFromTable ? g_systemSprites[SystemSprite::Cursor] : m_anime;
    if (!m_bFromTable || !m_anime)
        return;
    // The size comes from the look that is there at all times, or else from the one for a setting
    // that is on; the focus look does not count.
    const int look = m_looks[0] >= 0 ? m_looks[0] : m_looks[2];
    if (look < 0)
        return;
    const Rect bound = m_anime->Pattern(m_anime->GetPatternIndex(look, 0)).m_rcBound;
    m_nHeight = bound.bottom;
    // A width from the table wins. A width taken from the picture is likewise kept at later calls,
    // while the height is read anew.
    if (m_nWidth <= 0)
        m_nWidth = bound.right;
}

void CButton::RemoveFromButtonList()
{
    g_buttonList.Remove(*this);
    // Without state bits AcceptsInput is false, even while the button is still fading out on the
    // screen.
    m_nStateMask = 0;
    m_bFocused = false;
    if (g_focus == this)
        g_focus.Set(nullptr);
}

void CButton::AddToButtonList()
{
    // Taken out first so that a button already in the list does not stand there twice.
    g_buttonList.Remove(*this);
    g_buttonList.Append(*this);
    m_nStateMask = ControllerState::Menu;
}

void CButton::Release()
{
    if (!IsReleased())
        RemoveFromButtonList();
    CObject::Release();
}

void CButton::Close()
{
    // Input ends at once; the picture stays until CloseStep has run the counter back to its start.
    RemoveFromButtonList();
    m_step = Step::Close;
}

void CButton::SetFocus(bool isFocused)
{
    m_bFocused = isFocused;
    if (isFocused)
        m_pulse.Restart();
}

void CButton::Update()
{
    ++m_nLookTime;
    if (m_step == Step::Open)
        OpenStep();
    else if (m_step == Step::Close)
        CloseStep();
    m_pulse.Step(m_bFocused);
}

void CButton::StartOpening()
{
    m_counter.SetRange(MenuFrames(kFadeFrames), 0, 256);
    m_step = Step::Open;
}

void CButton::OpenStep()
{
    m_counter.Increment();
    if (m_counter.IsAtEnd())
        m_step = Step::Rest;
}

void CButton::CloseStep()
{
    m_counter.Decrement();
    if (m_counter.IsAtStart())
        Release();
}

void CButton::FollowCarrier()
{
    if (const CObject* carrier = GetCarrier())
        m_carrierAtStart = GetCarrierPosition(*carrier);
}

Point CButton::GetCarried() const
{
    const CObject* carrier = GetCarrier();
    if (!carrier)
        return {};
    const Point position = GetCarrierPosition(*carrier);
    return {position.x - m_carrierAtStart.x, position.y - m_carrierAtStart.y};
}

int CButton::GetX() const
{
    return m_nX + GetCarried().x;
}

int CButton::GetY() const
{
    return m_nY + GetCarried().y;
}

int CButton::GetShownAlpha() const
{
    const CObject* carrier = GetCarrier();
    // Both factors count to 256 as opaque: 128 on a carrier with alpha 128 gives 64.
    return m_counter.GetValue() * (carrier ? carrier->m_nAlpha : 256) / 256;
}

// The pattern of a look; -1 while it does not show.
int CButton::GetLookPattern(int look) const
{
    // A switch is on with any value but 0, another button only when the setting equals its own
    // value.
    const bool isOn = m_lpSetting && (IsSwitch(m_nKind) ? *m_lpSetting != 0 : *m_lpSetting == m_nValue);
    const bool isShown = look == 0 || (look == 1 ? m_bFocused : isOn);
    if (!isShown || m_looks[look] < 0 || !m_anime)
        return -1;
    // The lower limit of 1 avoids a division by zero for an animation without length.
    int time = m_nLookTime % std::max(m_anime->GetAnimeLength(m_looks[look]), 1);
    return m_anime->GetPattern(time, m_looks[look], 0, 0, true);
}

void CButton::Draw(CSurface& target, int x, int y)
{
    const int alpha = GetShownAlpha();
    if (!m_anime || alpha <= 0)
        return;
    const Point place{x + GetX(), y + GetY() + m_nPictureY};
    // The focus look comes last, so that it covers the look of a setting that is on.
    for (const int look : {0, 2, 1})
    {
        if (const int pattern = GetLookPattern(look); pattern >= 0)
            m_anime->Draw(target, pattern, float(place.x), float(place.y), DrawMode::Normal, alpha);
    }
    if (m_looks[1] < 0)
        DrawGlow(target, {place.x, place.y, place.x + m_nWidth, place.y + m_nHeight}, 32);
}

void CButton::DrawGlow(CSurface& target, const Rect& area, int strength) const
{
    if (m_bFocused)
        target.FillRect(ToFloat(area), kGlowColor, DrawMode::AlphaAdd, strength + m_pulse.GetGlow());
}

Rect CButton::GetClipRect() const
{
    // Relies on the three setting kinds having neighbouring numbers. The empty answer for others
    // is read by IsOnScreen as the whole screen.
    const bool isSetting = m_bFromTable && m_nKind >= ButtonKind::SettingChoice && m_nKind <= ButtonKind::SettingSlider;
    if (!isSetting)
        return {};
    return {0, GetButtonRow(SystemButton::FirstSaveSlot).y, g_nBaseScreenWidth, g_systemData.tabBarLine};
}

bool CButton::IsOnScreen(int x, int y) const
{
    const Rect clip = GetClipRect();
    return (clip.IsEmpty() ? Rect{0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight} : clip).Contains(x, y);
}

bool CButton::HitTestPixel(int x, int y) const
{
    // The same shift as in Draw, so that the area to press lies where the picture is. A part
    // outside the clip area cannot be hit.
    const int top = GetY() + m_nPictureY;
    return IsOnScreen(x, y) && Rect{GetX(), top, GetX() + m_nWidth, top + m_nHeight}.Contains(x, y);
}
