/*
 * Leads one answer through its life: a staggered wait, fading in, idling, and fading out either to
 * stay hidden or to be released. A single counter times both the wait and the fades, and its value
 * is the plate's alpha during them. The label is shown, hidden and closed along with the plate,
 * and the pulsing highlight is drawn only while idle.
 */
#include "adv/menu/choice/SelectMenu.h"

#include "engine/graphics/DrawMode.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/SystemColors.h"
#include "ui/Units.h"
#include "ui/text/String.h"

namespace
{

constexpr int kFadeFrames = 16;
constexpr int kTextInset = 10;

// Frames after the entry of index 0.
int GetDelay(int index)
{
    // At a menu speed of 16 the entry of index 3 waits (32 - 16) * 3 * 2 / 16 = 6 frames. A speed
    // of 32 lets all entries start together.
    return (32 - g_settings.menuSpeed) * index * 2 / 16;
}

} // namespace

std::uint32_t GetChoiceTextColor(bool wasChosen)
{
    return GetSystemColor(wasChosen ? SystemColor::ChoiceTaken : SystemColor::Choice);
}

CSelectMenu::CSelectMenu(int index, const std::string& text, int x, int y, int width, bool wasChosen)
    : m_bChosen(wasChosen), m_strText(text), m_background(g_systemData.choice.background),
      m_highlight(g_systemData.choice.highlight)
{
    m_nPriority = DrawPriority::Choice;
    m_nId = index;
    m_nX = x;
    m_nY = y;
    m_nWidth = width;
    m_nHeight = m_highlight.first.GetHeight();
    const int delay = GetDelay(index);
    m_counter.Start(CounterMode::Linear, delay, 0, delay);
    // This replaces the wait just started. The class is named because a virtual call from a
    // constructor would not reach a derived class anyway.
    if (IsChoiceDisabled(index))
        CSelectMenu::Hide();
}

// Lets an entry whose wait is already over begin at once instead of at its next Update.
void CSelectMenu::ShowWhenDue()
{
    if (m_state == State::Delay && m_counter.IsAtEnd())
        Show();
}

void CSelectMenu::Update()
{
    // Idling has no end to wait for, so the counter rests and only the pulse runs on.
    if (m_state == State::Idle)
    {
        m_pulse.Step(m_bFocused);
        return;
    }
    m_counter.Increment();
    if (!m_counter.IsAtEnd())
        return;
    if (m_state == State::Delay)
        Show();
    else if (m_state == State::Opening)
        m_state = State::Idle;
    else if (m_state == State::Disabling)
        m_state = State::Hidden;
    else if (m_state == State::Closing)
        Release();
}

void CSelectMenu::StartFade(State state, int alpha)
{
    m_state = state;
    m_counter.StartTo(CounterMode::Linear, MenuFrames(kFadeFrames), alpha);
}

void CSelectMenu::Show()
{
    StartFade(State::Opening, 256);
    if (m_label)
        m_label->Show();
    else
        CreateLabel();
}

void CSelectMenu::Hide()
{
    StartFade(State::Disabling, 0);
    if (m_label)
        m_label->Hide();
}

void CSelectMenu::Close()
{
    // A hidden entry has nothing left to fade and goes at once. One that is already closing is
    // left alone, or its fade would start over.
    if (m_state == State::Hidden)
        Release();
    else if (m_state != State::Closing)
    {
        StartFade(State::Closing, 0);
        if (m_label)
            m_label->Close();
    }
}

void CSelectMenu::CreateLabel()
{
    // Centres the text in the plate: with a plate 40 high and a font of 24, it starts (40 - 24) /
    // 2 = 8 below the top.
    const int y = m_nY + (m_nHeight - GetFontSize(TextKind::Choice).height) / 2;
    const TextFormat format{.width = g_nBaseScreenWidth, .color = GetChoiceTextColor(m_bChosen)};
    m_label.Set(MakeChild<CString>(*this, TextKind::Choice, m_strText, m_nX + kTextInset, y, format));
}

void CSelectMenu::SetFocus(bool isFocused)
{
    m_bFocused = isFocused;
    if (isFocused)
        m_pulse.Restart();
}

void CSelectMenu::MarkChosen()
{
    m_bChosen = true;
    // A derived class may have put another kind of object here; that one gets no colour, only the
    // Refresh.
    if (auto* const text = dynamic_cast<CString*>(m_label.Get()))
        text->SetColor(GetChoiceTextColor(true));
    Refresh();
}

void CSelectMenu::Refresh()
{
    if (m_label)
        m_label->Refresh();
}

void CSelectMenu::Draw(CSurface& target, int x, int y)
{
    if (!m_bHasPlate)
        return;
    const Point place{x + m_nX, y + m_nY};
    if (m_state == State::Idle)
    {
        // The lit frame is wider by as much as its end piece is: 400 with end pieces of 30 and 20
        // becomes 400 + 30 - 20 = 410.
        const int litWidth = m_nWidth + m_highlight.last.GetWidth() - m_background.last.GetWidth();
        m_background.DrawAcross(target, place, m_nWidth, DrawMode::Normal, 256);
        // A colour of 0 means no highlight in this frame. AddTint takes the colour where the other
        // modes take an alpha.
        if (const std::uint32_t color = m_pulse.GetColor())
            m_highlight.DrawAcross(target, place, litWidth, DrawMode::AddTint, static_cast<int>(color));
    }
    else if (m_state != State::Hidden)
    {
        m_background.DrawAcross(target, place, m_nWidth, DrawMode::Alpha, m_counter.GetValue());
    }
}
