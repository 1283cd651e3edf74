#include "adv/menu/backlog/BackLog.h"

#include "adv/scene/sound/Voice.h"
#include "engine/graphics/Bitmap.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "state/Backlog.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/SystemColors.h"
#include "ui/text/String.h"

#include <algorithm>

namespace
{

const GlobalState kState(g_backlogPictureHeight);

bool NamesVoice(const CString* text)
{
    return text && !text->GetLayout().GetVoice().name.empty();
}

// From the top of a button; a negative offset centres.
int PlaceUpright(int offset, int height, int room)
{
    return offset >= 0 ? offset : (room - height) / 2;
}

} // namespace

void MeasureBacklogPictures()
{
    for (const CharacterRow& row : g_gameTables.characters)
    {
        int width = 0;
        int height = 0;
        if (!row.face.empty() && CBitmap().Load(g_contentPack.get(), row.face, width, height))
        {
            g_backlogPictureHeight = height;
            return;
        }
    }
}

CBackLogButton::CBackLogButton(int kind, const SystemData::Frame& frame, const SystemData::Frame& highlight)
    : CButton(kind), m_frame(frame), m_highlight(highlight)
{
    m_nPriority = DrawPriority::Backlog;
    m_nWidth = m_frame.middle.GetWidth();
    StartOpening();
    m_light = m_counter; // as fast as it fades in
}

void CBackLogButton::Update()
{
    CButton::Update();
    IsFocused() ? m_light.Increment() : m_light.Decrement();
}

bool CBackLogButton::IsInView() const
{
    return m_nY < g_nBaseScreenHeight && m_nY + m_nHeight >= 0;
}

void CBackLogButton::Draw(CSurface& target, int x, int y)
{
    if (!IsInView())
        return;
    const Point place{x + m_nX, y + m_nY};
    m_frame.DrawDown(target, place, m_nHeight, DrawMode::Alpha, m_counter.GetValue());
    if (const int light = m_light.GetValue(); light > 0)
        m_highlight.DrawDown(target, place, m_nHeight, DrawMode::Alpha, light);
}

CBackLogVoice::CBackLogVoice(int x, int bottom, int height, int row, CString* text)
    : CBackLogButton(ButtonKind::BacklogVoice, g_systemData.backlog.voice, g_systemData.backlog.voiceHighlight),
      m_text(text), m_nRow(row), m_mark(g_systemData.backlog.voiceMarkAnimation)
{
    m_nX = x;
    m_nY = bottom - height;
    m_nHeight = height;
    m_bEnabled = m_frame.first.GetPattern() >= 0;
}

bool CBackLogVoice::HasVoice() const
{
    return NamesVoice(m_text.Get());
}

bool CBackLogVoice::PlayVoice()
{
    if (!HasVoice())
        return false;
    StopCurrentVoice();
    return m_text->PlayVoice();
}

void CBackLogVoice::Update()
{
    CBackLogButton::Update();
    m_mark.Step();
}

void CBackLogVoice::Draw(CSurface& target, int x, int y)
{
    if (!IsInView())
    {
        m_surface.reset();
        m_bFaceLoaded = false;
        return;
    }
    CBackLogButton::Draw(target, x, y);
    if (m_nRow >= 0)
        DrawFace(target, x + m_nX, y + m_nY);
    const Point mark = g_systemData.backlog.voiceMark;
    if (HasVoice() && mark.x >= 0)
        m_mark.Draw(target, x + m_nX + mark.x, y + m_nY + PlaceUpright(mark.y, m_mark.GetHeight(), m_nHeight),
                    m_counter.GetValue());
}

void CBackLogVoice::DrawFace(CSurface& target, int left, int top)
{
    if (!std::exchange(m_bFaceLoaded, true))
        if (const CharacterRow* const row = g_gameTables.characters.Find(m_nRow))
            m_surface = LoadSurfaceByName(row->face, SurfaceType::Texture);

    const Point offset = g_systemData.backlog.face;
    const auto place = [&](int width, int height) {
        return Point{left + offset.x - width / 2, top + PlaceUpright(offset.y, height, m_nHeight)};
    };
    const int alpha = m_counter.GetValue();
    const SystemPicture frame(g_systemData.backlog.faceFrame);
    const Point framePlace = place(frame.GetWidth(), frame.GetHeight());
    frame.Draw(target, framePlace.x, framePlace.y, alpha);
    if (!m_surface)
        return;
    const Point facePlace = place(m_surface->GetWidth(), m_surface->GetHeight());
    m_surface->DrawAll(target, float(facePlace.x), float(facePlace.y), DrawMode::Alpha, alpha);
}

CBackLog::CBackLog(int x, int bottom, const BACKLOGRECORD& record)
    : CBackLogButton(ButtonKind::BacklogLine, g_systemData.backlog.line, g_systemData.backlog.lineHighlight),
      m_jumpPoint{record.jumpId, record.jumpCounter},
      m_nRow(record.expression >= 0 && g_systemData.backlog.face.x >= 0 ? record.expression : -1)
{
    const auto& layout = g_systemData.backlog;
    const TextFormat format{.width = layout.textWidth,
                            .color = record.character >= 0 ? GetCharTextColorNo(record.character)
                                                           : GetSystemColor(SystemColor::Backlog),
                            .character = record.character};
    // Below the screen a text draws no characters yet.
    m_text.Set(
        MakeChild<CString>(*this, TextKind::Backlog, record.text, x + layout.textX, g_nBaseScreenHeight, format));
    m_nHeight = std::max(m_text ? m_text->m_nHeight : 0, m_nRow >= 0 ? g_backlogPictureHeight : 0) + 2 * layout.padding;
    SetPos(x, bottom - m_nHeight);
}

std::unique_ptr<CBackLogVoice> CBackLog::MakeVoiceButton(int x)
{
    if (m_nRow < 0 && !NamesVoice(m_text.Get()))
        return nullptr;
    auto button = std::make_unique<CBackLogVoice>(x, m_nY + m_nHeight, m_nHeight, m_nRow, m_text.Get());
    m_voiceButton.Set(button.get());
    return button;
}

void CBackLog::SetPos(int x, int y)
{
    CObject::SetPos(x, y);
    if (m_text)
        m_text->SetY(y + (m_nHeight - m_text->m_nHeight) / 2);
}

void CBackLog::Close()
{
    CButton::Close();
    if (m_text)
        m_text->Close();
}
