/*
 * Fills a help chip with what a save slot holds. The constructor fixes size and place and calls
 * Render, which takes the contents from the menu row at the same page position; Refresh runs
 * Render again when that row has changed. The texts are child objects with screen coordinates,
 * while the picture, its frame and the rule below the title are drawn by Draw. g_saveInfoChip is
 * how other code reaches the chip that is up.
 */
#include "adv/menu/save/SaveInfo.h"

#include "adv/menu/save/SaveMenu.h"
#include "adv/menu/save/SlotContents.h"
#include "engine/graphics/Surface.h"
#include "game/save/SaveSlots.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/text/String.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

namespace
{

constexpr int kMargin = 8;
constexpr int kTitleMargin = 5; // above and below its text
constexpr int kFadeFrames = 8;

// By mouse or buttons, then by whether the slot is protected.
constexpr const char* kStoryHints[2][2] = {
    {"@c※Ａボタンでセーブ　@n　Ｂボタンでロード　@n　　Ｃボタンでデータ保護",
     "@c※Ａボタンでセーブ　@n　Ｂボタンでロード　@n　　　　Ｃボタンでデータ保護解除"},
    {"@c※左クリックでセーブ　@n　右クリックでロード　@n　ホイールクリックでデータ保護",
     "@c※左クリックでセーブ　@n　右クリックでロード　@nホイールクリックでデータ保護解除"},
};

std::string GetHint(bool isProtected)
{
    // A middle click counts as use of the mouse even if the mouse is not marked active, so the
    // hint then names the wheel.
    const bool isMouse = g_inputState.mouseActive || g_inputState.MiddleClick();
    if (!g_bMenuOpen)
        return kStoryHints[isMouse][isProtected];
    const std::string hint = isMouse ? "@c※ホイールクリックでデータ保護" : "@c※Ｃボタンでデータ保護";
    // The added word turns "protect" into "remove the protection".
    return isProtected ? hint + "解除" : hint;
}

std::string GetEventName(const CMapData& header)
{
    // A name stored in the save goes before the table. A save without an event number gives -1,
    // and where the table has no such row a dash is shown.
    if (std::string name = header.GetString(key::EventName); !name.empty())
        return name;
    const EventRow* const event = g_gameTables.events.Find(header.GetInt(key::EventNumber, -1));
    return event ? event->title : "－";
}

} // namespace

// With a font 24 high the title takes 24 + 2 * 5 = 34; the other heights build on this.
CSaveInfo::CSaveInfo(int pagePosition, CObject* anchor, int place)
    : m_nTitleHeight(g_systemData.saveInfo.hasTitle ? GetFontSize(TextKind::SaveEvent).height + 2 * kTitleMargin : 0)
{
    m_nId = pagePosition;
    m_counter.Start(CounterMode::Decelerate, MenuFrames(kFadeFrames), 0, 256);
    m_counter.Increment(); // there in the frame of the press
    m_nWidth = g_systemData.saveInfo.width;
    m_nHeight = m_nTitleHeight + g_systemData.saveInfo.thumbnailHeight + 2 * kMargin;
    // The place must be set before Render, because Print adds it to the positions of the texts.
    Follow(anchor, place);
    Render();
}

int CSaveInfo::GetTextX() const
{
    return g_systemData.saveInfo.thumbnailWidth + 2 * kMargin;
}

// Bytes of as many whole characters as its lines hold.
int CSaveInfo::GetMessageLimit() const
{
    const SystemData::FontSize& size = GetFontSize(TextKind::SaveMessage);
    const int room = m_nWidth - GetTextX() - kMargin;
    // A full character takes width + letterSpacing / 2. With width 20, no spacing and room 200
    // this is 4 * 200 / 40 / 2 = 10 characters; at two bytes each, three lines hold 60 bytes. The
    // lower bound of 1 prevents a division by zero.
    const int characters = 4 * room / std::max(size.letterSpacing + 2 * size.width, 1) / 2;
    return characters * g_systemData.saveInfo.messageLines * 2;
}

CString* CSaveInfo::Print(std::uint32_t kind, const std::string& text, Point position, std::uint32_t color)
{
    const TextFormat format{.width = m_nWidth - position.x - kMargin, .color = color};
    return MakeChild<CString>(*this, kind, text, GetX() + position.x, GetY() + position.y, format);
}

void CSaveInfo::Render()
{
    // Without a row, or while the chip fades out, it keeps what it shows.
    const CSaveMenu* const row = FindSaveMenu(m_nId);
    if (!row || IsClosing())
        return;
    // Rendering again would otherwise lay the new texts over the old ones.
    for (const CObjectPointer& text : GetChildren())
        if (text)
            text->Release();
    // RenderEmptySlot sets no picture, and Draw takes a missing one as the sign to show the "no
    // data" picture.
    m_surface.reset();
    if (row->GetContents().HasData())
        RenderSave(row->GetContents());
    else
        RenderEmptySlot(row->GetContents(), IsSlotProtected(row->GetSlot()));
}

void CSaveInfo::RenderSave(const SlotContents& contents)
{
    const auto& layout = g_systemData.saveInfo;
    const int top = m_nTitleHeight + kMargin;
    m_surface = MakeThumbnail(contents.header.thumbnails.large, layout.thumbnailWidth, layout.thumbnailHeight);
    if (layout.hasTitle)
        Print(TextKind::SaveEvent, GetEventName(contents.header.texts), {kMargin, kTitleMargin},
              GetSystemColor(SystemColor::SlotEvent));
    // The comment is cut to whole characters that fit the lines beside the picture.
    Print(TextKind::SaveMessage, contents.GetComment(GetMessageLimit()), {GetTextX(), top + layout.messageY},
          contents.GetTextColor(SystemColor::SlotComment));
    Print(TextKind::SaveDate, "@c" + contents.GetDate(), {GetTextX(), top + layout.dateY},
          GetSystemColor(SystemColor::SlotDate));
}

// Both texts together stand in the middle of the room beside the picture.
void CSaveInfo::RenderEmptySlot(const SlotContents& contents, bool isProtected)
{
    // Printed at height 0 at first: its height is known only once it is laid out, and then it is
    // moved.
    CString* const hint =
        Print(TextKind::SaveHint, GetHint(isProtected), {GetTextX(), 0}, GetSystemColor(SystemColor::SlotHint));
    if (!hint)
        return;
    // From the top of the upper text to the top of the hint. Without a title, with height 100,
    // font height 10 and a hint 30 high, the gap is 20 and hintY (20 + 100 - 30) / 2 = 45; the
    // upper text starts at 25 and both fill 25 to 75, around the middle.
    const int gap = 2 * GetFontSize(TextKind::SaveHint).height;
    const int hintY = m_nTitleHeight + (gap + m_nHeight - m_nTitleHeight - hint->m_nHeight) / 2;
    hint->SetY(GetY() + hintY);
    Print(TextKind::SaveHint, std::string("@c") + contents.GetEmptyText(), {GetTextX(), hintY - gap},
          GetSystemColor(SystemColor::SlotNoData));
}

void CSaveInfo::Draw(CSurface& target, int x, int y)
{
    CHelpChip::Draw(target, x, y);
    const auto& layout = g_systemData.saveInfo;
    const int alpha = m_counter.GetValue();
    const int left = x + GetX() + kMargin;
    const int right = x + GetX() + m_nWidth - kMargin;
    const int rule = y + GetY() + m_nTitleHeight;
    if (layout.hasTitle)
    {
        // A black edge of one pixel around the rule, so it must be drawn first.
        target.FillRect(RectF(left - 1, rule - 1, right + 2, rule + 2), 0, DrawMode::Alpha, alpha);
        target.DrawHLine(float(left), float(right), float(rule), GetSystemColor(SystemColor::SlotRule), DrawMode::Alpha,
                         alpha);
    }
    const int top = rule + kMargin;
    SystemPicture(layout.thumbnailFrame).Draw(target, left, top, alpha);
    if (m_surface)
        m_surface->BltAll(target, float(left), float(top), DrawMode::Alpha, alpha);
    else
        SystemPicture(layout.noData).Draw(target, left, top, alpha);
}

void ShowSaveSlotInfo(int pagePosition, CObject* anchor, int place)
{
    g_saveInfoChip = RegisterObject(std::make_unique<CSaveInfo>(pagePosition, anchor, place));
    SetHelpChip(g_saveInfoChip.Get());
}

// Does nothing while no such chip is up, so callers need not ask.
void RefreshFocusedSaveInfo()
{
    if (g_saveInfoChip)
        g_saveInfoChip->Refresh();
}
