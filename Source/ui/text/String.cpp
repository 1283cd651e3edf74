/*
 * Shows a text through one bitmap that is sized for all its laid-out characters. The layout gives
 * each character a place and a delay, and the character is painted into the bitmap when its delay
 * has run out. While the text is typed, Draw copies the part of each character with its own alpha;
 * afterwards it copies the inked area as a whole, which Update fades in or out. ShowAll leads from
 * the first state to the second, and a fade passes through it too. Further text gets a new bitmap
 * and puts a visible text back to typing.
 */
#include "ui/text/String.h"

#include "base/FloatRect.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/Units.h"
#include "ui/text/Glyph.h"

#include <algorithm>

namespace
{

constexpr int kOverhang = 4; // pixels by which strokes may leave their cell

} // namespace

CString::CString(std::uint32_t kind, const std::string& text, int x, int y, const TextFormat& format)
    : m_kind(kind), m_clip(format.clip), m_layout(kind, text, format)
{
    const TextLook look = GetTextLook(kind);
    m_nLayer = look.layer;
    m_nPriority = look.priority;
    m_nFadeFrames = look.fadeFrames;
    m_nX = x;
    m_nY = y;
    Layout();
    m_layout.KeepLine();

    m_step = Step::Type;
    const bool isSkipped = g_nSkipLevel > SkipLevel::None && kind & TextKind::Story;
    if (isSkipped && g_nWaitWord == WaitWord::MessageVoice)
        g_nWaitWord = WaitWord::Run;
    // Without typing time the text is there whole, and its characters do not fade in one by one
    // either.
    if (isSkipped || m_layout.GetTypingTime() == 0)
        ShowAll();
}

void CString::Layout()
{
    m_layout.Run();
    // Once the layout has hidden the text, later runs do not bring it back; only SetHidden does.
    m_bHidden = m_bHidden || m_layout.IsHidden();
    m_nWidth = m_layout.GetWidth();
    m_nHeight = m_layout.GetHeight();
    if (m_kind == TextKind::Backlog)
        KeepPictureWhileSeen();
    else if (m_kind != TextKind::Measure)
        MakePicture();
}

void CString::AppendText(const std::string& text)
{
    m_layout.Append(text);
    Continue();
}

bool CString::Continue()
{
    if (m_layout.IsFinished())
        return false;
    Layout();
    // An invisible text is laid out but stays invisible, since typing would draw it. Show paints
    // the new characters later, by way of ShowAll.
    if (!IsInvisible())
        m_step = Step::Type;
    return true;
}

void CString::ShowAll()
{
    RenderAllChars();
    for (CChar& character : m_layout.GetChars())
    {
        // The next run of the layout starts from the largest delay left, so one that stayed here
        // would hold up appended text.
        character.delay = 0;
        character.fadeStep = character.fadeFrames;
    }
    m_nFadeStep = m_nFadeFrames;
    m_step = Step::None;
}

void CString::Vanish()
{
    ShowAll();
    // Step::None without a fade step is what IsInvisible looks for, so this has to follow ShowAll,
    // which sets the full step.
    m_nFadeStep = 0;
}

void CString::Update()
{
    if (m_kind == TextKind::Backlog)
        KeepPictureWhileSeen();
    switch (m_step)
    {
    case Step::None:
        break;
    case Step::Type:
        UpdateTyping();
        break;
    case Step::FadeIn:
        if (++m_nFadeStep >= m_nFadeFrames)
            m_step = Step::None;
        break;
    case Step::FadeOut:
    case Step::FadeOutAndRelease:
        if (--m_nFadeStep > 0)
            break;
        if (m_step == Step::FadeOutAndRelease)
            Release();
        m_step = Step::None;
        break;
    }
}

// Each character first waits, then is painted, then fades in, one stage per update. A delay of 20
// falls to 12, 4 and -4 in three updates; the fourth paints the character and the fifth takes the
// first fade step. Skipping cuts the fade short but not the delay.
void CString::UpdateTyping()
{
    const bool isSkipped = g_nSkipLevel > SkipLevel::None && m_kind & TextKind::Story;
    std::vector<CChar>& chars = m_layout.GetChars();
    for (std::size_t i = 0; i < chars.size(); ++i)
    {
        CChar& character = chars[i];
        if (character.delay > 0)
            character.delay -= 8;
        else if (!character.isRendered)
            RenderChar(i);
        else if (!character.IsShown())
            character.fadeStep = isSkipped ? character.fadeFrames : character.fadeStep + 1;
    }
    // This also holds for a text without characters, which is therefore complete after its first
    // update.
    if (std::ranges::all_of(chars, &CChar::IsShown))
        ShowAll();
}

void CString::Close()
{
    const bool isSkipped = g_nSkipLevel > SkipLevel::None && m_kind & TextKind::Story;
    // A second Close during the closing fade changes nothing, so the fade does not start over.
    if (IsInvisible() || (isSkipped && g_nWaitWord != WaitWord::MessageVoice))
        Release();
    else if (m_step != Step::FadeOutAndRelease)
        StartFade(Step::FadeOutAndRelease);
}

void CString::Show()
{
    // A text that is closing is not called back: only a plain FadeOut can be reversed.
    if (IsInvisible() || m_step == Step::FadeOut)
        StartFade(Step::FadeIn);
}

void CString::Hide()
{
    // The closing fade is left alone, as a plain FadeOut in its place would end without the
    // release.
    if (!IsInvisible() && m_step != Step::FadeOut && m_step != Step::FadeOutAndRelease)
        StartFade(Step::FadeOut);
}

// From what can be seen of it now.
void CString::StartFade(Step step)
{
    // To be read before ShowAll, which sets the full step. A text still being typed counts as
    // fully seen.
    const int seen = m_step == Step::Type ? m_nFadeFrames : m_nFadeStep;
    ShowAll();
    const bool followsWindow = m_kind & (TextKind::Message | TextKind::Complete);
    const int frames = followsWindow ? ScaleWindowFrames(6) : m_nFadeFrames;
    // Carries the visible share over to the new length, so the brightness does not jump: step 3 of
    // 6 becomes step 6 of 12.
    m_nFadeStep = seen * frames / m_nFadeFrames;
    m_nFadeFrames = frames;
    m_step = step;
}

void CString::Refresh()
{
    // Without a bitmap there is nothing to renew; a backlog text makes one with the current
    // settings when it is seen again.
    if (m_surface)
        MakePicture();
}

void CString::SetColor(std::uint32_t color)
{
    for (CChar& character : m_layout.GetChars())
        character.color = color;
}

Point CString::GetEndPosition() const
{
    const CChar* const last = m_layout.GetLastChar();
    const Point end = last ? last->position : Point{};
    return {m_nX + end.x, m_nY + end.y};
}

int CString::GetTypingLine() const
{
    const std::vector<CChar>& chars = m_layout.GetChars();
    const auto typed = std::ranges::find(chars, false, &CChar::isRendered);
    return typed != chars.end() ? typed->line : chars.empty() ? 0 : chars.back().line;
}

int CString::GetLineBottom(int line) const
{
    // Stays true only if no character has this line number, which sets a line not yet begun apart
    // from one of spaces.
    bool isEmpty = true;
    for (const CChar& character : m_layout.GetChars())
    {
        if (character.line != line)
            continue;
        if (!character.IsSpace())
            return m_nY + character.GetCell().bottom;
        isEmpty = false;
    }
    return isEmpty ? m_nY + m_layout.GetLineY() + m_layout.GetCharSize().height : -1;
}

void CString::Draw(CSurface& target, int x, int y)
{
    if (m_bHidden || !m_surface)
        return;
    ClipScope clip(target);
    // The clip is in the target's coordinates and does not move with x and y. An empty one sets no
    // limit.
    if (!m_clip.IsEmpty())
        clip.Limit(ToFloat(m_clip));
    x += m_nX + m_pictureOrigin.x;
    y += m_nY + m_pictureOrigin.y;
    const auto draw = [&](const Rect& part, int alpha) {
        m_surface->Draw(target, x + part.left, y + part.top, ToFloat(part), DrawMode::Alpha, alpha);
    };
    if (m_step == Step::Type)
    {
        // Parts do not overlap here, see RenderChar, so no pixel is blended twice.
        for (const CChar& character : m_layout.GetChars())
            if (character.fadeStep > 0 && !character.picture.IsEmpty())
                draw(character.picture, character.GetAlpha());
    }
    else if (m_nFadeStep > 0)
    {
        // The alpha runs up to 256: step 3 of 6 gives 128.
        draw(m_inkedPart, m_nFadeStep * 256 / m_nFadeFrames);
    }
}

void CString::DrawChars(CSurface& target, int x, int y)
{
    if (m_bHidden)
        return;
    // Paints characters ahead of their turn but leaves delays and fade steps alone, so Draw still
    // brings them in one by one.
    RenderAllChars();
    if (m_surface)
        m_surface->DrawAll(target, x + m_nX + m_pictureOrigin.x, y + m_nY + m_pictureOrigin.y);
}

bool CString::PlayVoice()
{
    const TextVoice& voice = m_layout.GetVoice();
    if (voice.name.empty())
        return false;
    g_textEvents->ReplayVoice(voice, m_layout.GetVoiceTempo() != g_settings.voiceSpeed);
    return true;
}

// A new bitmap for all that is laid out. What was in the old one is in the new one too.
void CString::MakePicture()
{
    std::vector<CChar>& chars = m_layout.GetChars();
    Rect bounds;
    for (const CChar& character : chars)
    {
        const Rect cell = character.GetCell();
        bounds = {std::min(bounds.left, cell.left), std::min(bounds.top, cell.top), std::max(bounds.right, cell.right),
                  std::max(bounds.bottom, cell.bottom)};
    }
    // Edge and overhang reach out on all sides, shadow and bold only to the right and down. With
    // an edge of 2, a shadow of 1 and bold of 1, cells from 0 to 100 need a bitmap 6 + 100 + 8 =
    // 114 wide, whose origin is -6.
    const int margin = g_settings.fontEdge + kOverhang;
    const int farMargin = margin + g_settings.fontShadow + g_settings.fontBold;
    m_pictureOrigin = {bounds.left - margin, bounds.top - margin};
    m_inkedPart = {};
    m_surface = chars.empty() ? nullptr
                              : CreateSurfaceShared(bounds.Width() + margin + farMargin,
                                                    bounds.Height() + margin + farMargin, SurfaceType::Texture);
    // In order, because RenderChar fits each part to that of the character before it. Those not
    // yet typed stay unpainted.
    for (std::size_t i = 0; i < chars.size(); ++i)
        if (chars[i].isRendered)
            RenderChar(i);
}

void CString::RenderAllChars()
{
    for (std::size_t i = 0; i < m_layout.GetChars().size(); ++i)
        if (!m_layout.GetChars()[i].isRendered)
            RenderChar(i);
}

// Characters that are typed fade in by themselves, so their parts of the bitmap must not overlap.
void CString::RenderChar(std::size_t index)
{
    std::vector<CChar>& chars = m_layout.GetChars();
    CChar& character = chars[index];
    // Set even where nothing can be painted, or typing would never get past a space or a missing
    // glyph.
    character.isRendered = true;
    character.picture = {};
    if (!m_surface || character.IsSpace())
        return;
    const Glyph& glyph = GetGlyph(character.code, character.isExternal, character.width, character.height);
    if (glyph.opacity.empty())
        return;
    const int x = character.position.x + glyph.origin.x - m_pictureOrigin.x;
    const int y = character.position.y + glyph.origin.y - m_pictureOrigin.y;
    PaintGlyph(*m_surface, x, y, glyph, character.color);

    Rect& part = character.picture;
    part = Rect{x, y, x + glyph.width, y + glyph.height}.Intersected(
        {0, 0, m_surface->GetWidth(), m_surface->GetHeight()});
    // An empty rectangle must not enter the union below, which would stretch the area to its
    // corner.
    if (m_inkedPart.IsEmpty())
        m_inkedPart = part;
    m_inkedPart = {std::min(m_inkedPart.left, part.left), std::min(m_inkedPart.top, part.top),
                   std::max(m_inkedPart.right, part.right), std::max(m_inkedPart.bottom, part.bottom)};
    if (character.previous < 0)
        return;
    Rect& before = chars[character.previous].picture;
    if (part.Intersected(before).IsEmpty())
        return;
    // The shared columns go to the earlier character, which grows in height to cover the
    // newcomer's strokes there. With parts from 10 to 32 and from 30 to 52, the second becomes 32
    // to 52.
    part.left = before.right;
    before.top = std::min(before.top, part.top);
    before.bottom = std::max(before.bottom, part.bottom);
}

// The backlog holds hundreds of texts, of which few are on the screen.
void CString::KeepPictureWhileSeen()
{
    // Counts the text's own position only, not the offset given to Draw. A text 30 high at y = -30
    // is just out of sight. Characters remember that they were painted, so MakePicture restores
    // them.
    const bool isSeen = m_nY + m_nHeight > 0 && m_nY < g_nBaseScreenHeight;
    if (!isSeen)
        m_surface.reset();
    else if (!m_surface)
        MakePicture();
}
