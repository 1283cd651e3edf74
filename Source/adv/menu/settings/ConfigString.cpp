/*
 * Keeps the changing texts of the settings menu. An entry number selects the setting that Refresh
 * turns into words and draws into a picture of its own; Draw centres that picture on the anchor
 * and blends it with the menu's alpha. The preview entry has no such picture: Update runs a child
 * text through the sample sentences, one after another. Positions count from the parent menu, so
 * nothing is drawn or advanced without it.
 */
#include "adv/menu/settings/ConfigString.h"

#include "adv/scene/message/Message.h"
#include "base/Format.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "host/window/Input.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"

#include <iterator>

namespace
{

constexpr int kFirstButtonKey = 8; // in the key map
constexpr int kMargin = 8;         // for edge and shadow

// Keys without a name cannot be chosen, but settings of an earlier version may hold Enter.
std::string GetKeyName(int code)
{
    const KeyNameRow* const row = g_gameTables.keyNames.Find(code);
    if (row && row->name.empty() && code == host::key::Enter)
        return "Enter";
    return row ? row->name : std::string();
}

std::string GetColorName(int color)
{
    const CharacterColorRow* const row = g_gameTables.characterColors.Find(color);
    return !row ? std::string() : IsColorNameKnown(color) ? row->name : row->unknownName;
}

// The ranges are tested from the highest start down, as each test has only a lower bound. Entry 12
// is below 18 but not below 11, so it reads kHotkeys[1]; entry 3 reaches keyMap[9].
std::string GetEntryText(int entry)
{
    if (entry >= ConfigEntry::FirstColor)
        return GetColorName(entry - ConfigEntry::FirstColor);
    if (entry >= ConfigEntry::FirstHotkey)
        return GetKeyName(g_settings.*kHotkeys[entry - ConfigEntry::FirstHotkey]);
    if (entry >= ConfigEntry::FirstPadButton)
        return Format("BUTTON%d", g_settings.joypadMap[entry - ConfigEntry::FirstPadButton] + 1);
    if (entry >= ConfigEntry::FirstKey)
        return GetKeyName(g_settings.keyMap[kFirstButtonKey + entry - ConfigEntry::FirstKey]);
    return g_settings.fontFace;
}

} // namespace

CConfigString::CConfigString(CObject& menu, int entry, Point anchor)
{
    m_nId = entry;
    m_nPriority = DrawPriority::MenuText;
    m_parent.Set(&menu);
    SetPos(anchor.x, anchor.y);
    Refresh();
}

void CConfigString::Refresh()
{
    if (m_nId == ConfigEntry::Preview)
        return EndPreview();
    m_text = GetEntryText(m_nId);
    const std::uint32_t color =
        m_nId >= ConfigEntry::FirstColor ? GetChosenColor(m_nId - ConfigEntry::FirstColor) : 0xFFFFFF;
    // Only the drawn copy of a lone "@" is doubled; GetText still gives the single one.
    CString text(TextKind::Setting, m_text == "@" ? "@@" : m_text, kMargin, kMargin, {.color = color});
    m_surface = CreateSurfaceShared(text.m_nWidth + 2 * kMargin, GetFontSize(TextKind::Setting).height + 2 * kMargin,
                                    SurfaceType::Texture);
    if (m_surface)
        text.DrawChars(*m_surface, 0, 0);
}

// With the next sentence that is not empty, if there is one.
void CConfigString::StartPreview()
{
    // Goes round the samples at most once, so a table of empty sentences ends with no preview.
    // m_nSample outlives the call and carries on from there.
    const auto& samples = g_systemData.sampleTexts;
    for (std::size_t tried = 0; tried < std::size(samples) && m_text.empty(); ++tried)
    {
        m_text = samples[m_nSample];
        m_nSample = (m_nSample + 1) % std::ssize(samples);
    }
    if (m_text.empty())
        return;
    const TextFormat format{.color = GetCharTextColorNo(g_systemData.defaultCharacter), .clip = GetClipRect()};
    m_preview.Set(MakeChild<CString>(*this, TextKind::Sample, m_text, 0, 0, format));
    m_nReadFrames = 0;
}

void CConfigString::EndPreview()
{
    if (m_preview)
        m_preview->Release();
    // StartPreview looks for a sentence only while the text is empty.
    m_text.clear();
}

void CConfigString::Update()
{
    if (m_nId != ConfigEntry::Preview || m_bClosing || !m_parent)
        return;
    if (!g_settings.messagePreview)
        return EndPreview();
    // The count rises only once the sentence is complete, because && stops before it otherwise.
    if (m_preview && m_preview->IsComplete() &&
        ++m_nReadFrames >= GetAutoDelay(m_preview->GetLayout().GetReadingTime()))
        EndPreview();
    if (!m_preview)
        StartPreview();
    if (m_preview)
        m_preview->SetPos(m_parent->GetX() + m_nX, m_parent->GetY() + m_nY);
}

// The picture stays until the menu has faded away and takes its children along.
void CConfigString::Close()
{
    // Keeps Update from starting another sentence while the menu fades.
    m_bClosing = true;
    if (m_nId == ConfigEntry::Preview)
        EndPreview();
}

void CConfigString::Draw(CSurface& target, int x, int y)
{
    // The anchor is the middle: a picture 116 wide at m_nX 200 starts at 142.
    if (m_surface && m_parent)
        m_surface->DrawAll(target, float(x + m_parent->GetX() + m_nX - m_surface->GetWidth() / 2),
                           float(y + m_parent->GetY() + m_nY - m_surface->GetHeight() / 2), DrawMode::Alpha,
                           m_parent->m_nAlpha);
}
