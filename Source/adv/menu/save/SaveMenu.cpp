/*
 * Rows of the save list, which lie folded on the save bar and slide out into the menu. A row
 * stands for a place on the page, and its slot follows from g_settings.savePageTop; after
 * scrolling, UpdateSlot fills it again, from a neighbour where possible. Move runs the states:
 * Attached on the bar, Delay and Opening on the way out, Out in the menu, and Closing on the way
 * back. An edited comment comes from the edit box to ApplyCommentEdit, which writes the save's
 * header and then reloads the row and the chip.
 */
#include "adv/menu/save/SaveMenu.h"

#include "adv/menu/bar/StoryBars.h"
#include "adv/menu/save/SaveInfo.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "adv/menu/save/SlotContents.h"
#include "base/Sjis.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/save/SaveEditBox.h"
#include "game/save/SaveSlots.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/SystemSprites.h"
#include "ui/Units.h"
#include "ui/text/String.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

constexpr int kSlideFrames = 16;
constexpr int kBattleLabel = 393; // a pattern of the system's sprite
constexpr int kEditMargin = 4;

// Where the number stands in a row.
constexpr int kMiddleX = 15;
constexpr int kTensX = 10;
constexpr int kOnesX = 19;
constexpr int kNumberY = 25;
constexpr int kLabelY = 19;
constexpr int kNumberBelowLabelY = 33;

int GetBarX()
{
    // Without a bar the rows slide to and from the right edge of the screen.
    return g_saveBar ? g_saveBar->GetX() : g_nBaseScreenWidth;
}

// In markup "@@" is the sign itself.
std::string ToMarkup(std::string text)
{
    // The search must know Shift-JIS, where the byte of '@' can also be the second half of a
    // character. Going on at + 2 steps over both signs, so "a@b" becomes "a@@b" and the loop ends.
    for (std::size_t at = sjis::Find(text, '@'); at != std::string::npos; at = sjis::Find(text, '@', at + 2))
        text.insert(at, 1, '@');
    return text;
}

std::string FromMarkup(std::string text)
{
    // After the erasure one sign is left at `at`, and the search goes on behind it: "@@@@" becomes
    // "@@". A single sign stays.
    for (std::size_t at = sjis::Find(text, '@'); at != std::string::npos; at = sjis::Find(text, '@', at + 1))
        if (text.compare(at, 2, "@@") == 0)
            text.erase(at, 1);
    return text;
}

} // namespace

CSaveMenu* FindSaveMenu(int pagePosition)
{
    // Positions beyond the page give null, which UpdateSlot relies on at the ends of the list.
    const int id = SystemButton::FirstSaveSlot + pagePosition;
    const bool isSlot = id >= SystemButton::FirstSaveSlot && id <= SystemButton::LastSaveSlot;
    return isSlot ? dynamic_cast<CSaveMenu*>(g_buttonList.Find(id)) : nullptr;
}

CSaveMenu::CSaveMenu(int pagePosition)
    : CButton(nullptr, SystemButton::FirstSaveSlot + pagePosition), m_nPagePosition(pagePosition)
{
    const SystemPicture background(g_systemData.saveMenu.background);
    m_nWidth = background.GetWidth();
    m_nHeight = background.GetHeight();
    m_nY += g_saveBar ? g_saveBar->GetY() : 0;
    Move();
    UpdateSlot();
}

int CSaveMenu::GetSlot() const
{
    return g_settings.savePageTop + m_nPagePosition;
}

// `shift` is how far the page has scrolled. When its top goes from 10 to 11, row 3 changes to slot
// 14, which row 4 has loaded already. Rows must therefore be updated from the first on for a
// positive shift and from the last on for a negative one, or the neighbour is overwritten before
// it is copied.
void CSaveMenu::UpdateSlot(int shift)
{
    if (const CSaveMenu* const other = shift != 0 ? FindSaveMenu(m_nPagePosition + shift) : nullptr)
    {
        m_contents = other->m_contents;
        m_texts = other->m_texts;
        m_surface = other->m_surface;
        return;
    }
    const auto& layout = g_systemData.saveMenu;
    // A new object instead of a change to the old one, because a neighbour may share that.
    m_contents = std::make_shared<SlotContents>(GetSlot());
    m_surface = m_contents->HasData() && layout.thumbnailX >= 0
                    ? MakeThumbnail(m_contents->header.thumbnails.small, layout.thumbnailWidth, layout.thumbnailHeight)
                    : nullptr;
    LayoutTexts();
}

// `x` counts from the row's left edge; DrawTexts adds the row's place, so the texts need no update
// when it moves.
void CSaveMenu::AddText(std::uint32_t kind, const std::string& text, int x, std::uint32_t color, bool isCentered)
{
    // Text that is not centred gets the whole screen's width, so that it does not wrap at the
    // row's edge; DrawTexts cuts off what sticks out.
    const TextFormat format{
        .width = isCentered ? m_nWidth - x : g_nBaseScreenWidth, .color = color, .isCentered = isCentered};
    m_texts.push_back(std::make_shared<CString>(kind, text, x, (m_nHeight - GetFontSize(kind).height) / 2, format));
}

void CSaveMenu::LayoutTexts()
{
    const auto& layout = g_systemData.saveMenu;
    const SlotContents& contents = *m_contents;
    m_texts.clear();
    // An empty slot has this one text and none of the columns.
    if (!contents.HasData())
    {
        AddText(TextKind::SlotNoData, contents.GetEmptyText(), g_systemData.menuMargin,
                GetSystemColor(SystemColor::SlotNoData), true);
        return;
    }
    // A negative x means that the layout leaves out this column; the same goes for the comment,
    // the date and the picture.
    if (layout.tagX >= 0)
    {
        const SystemData::FontSize& size = GetFontSize(TextKind::SlotTag);
        // tagIndent counts quarters of a character: width 12 without spacing and an indent of 2
        // give 12 * 2 / 4 = 6.
        const int indent = layout.indentTag ? (size.width + size.letterSpacing) * layout.tagIndent / 4 : 0;
        AddText(TextKind::SlotTag, contents.header.texts.GetString(key::SaveTag), layout.tagX + indent,
                contents.GetTextColor(SystemColor::SlotTag));
    }
    if (layout.commentX >= 0)
        AddText(TextKind::SlotComment, contents.GetComment(layout.commentLimit), layout.commentX,
                contents.GetTextColor(SystemColor::SlotComment));
    if (layout.dateX >= 0)
        AddText(TextKind::SlotDate, contents.GetDate(), layout.dateX, GetSystemColor(SystemColor::SlotDate));
}

void CSaveMenu::StartOpen()
{
    m_state = State::Delay;
    // The wait grows with the position, so the rows start one after another from the top.
    m_slide.SetRange(MenuFrames(m_nPagePosition), 0, 1);
}

void CSaveMenu::StartSlide(State state)
{
    m_state = state;
    m_slide.SetRange(MenuFrames(kSlideFrames), 0, 1);
}

void CSaveMenu::Close()
{
    // A row that is on the bar or on its way there must not start the slide again.
    if (m_state != State::Attached && m_state != State::Closing)
        StartSlide(State::Closing);
}

void CSaveMenu::Move()
{
    if (m_state == State::Delay)
    {
        m_slide.Increment();
        // The next test sees the new state in the same call, so the slide begins without a lost
        // frame.
        if (m_slide.IsAtEnd())
            StartSlide(State::Opening);
    }
    if (m_state == State::Opening || m_state == State::Closing)
    {
        const bool isOpening = m_state == State::Opening;
        m_slide.Increment();
        // The bar's place is read anew at each step, so the slide still meets a bar that is moving
        // itself.
        m_nX = isOpening ? m_slide.Interpolate(GetBarX(), 0) : m_slide.Interpolate(0, GetBarX());
        if (m_slide.IsAtEnd())
            m_state = isOpening ? State::Out : State::Attached;
    }
    else if (m_state == State::Attached)
    {
        // On the bar the row takes over its movement and opacity. Without a bar, or while there is
        // a scroll bar, its background is invisible.
        m_nX = GetBarX() + GetButtonRow(m_nId).x;
        m_nAlpha = g_saveBar && !g_scrollBar ? g_saveBar->m_nAlpha : 0;
    }
}

CSaveMenu::Placement CSaveMenu::GetPlacement() const
{
    if (m_state == State::Out)
        return Placement::InMenu;
    // True only when the bar is all the way out; while it slides the row counts as elsewhere.
    const bool isOnBar = m_state == State::Attached && m_nX == g_nBaseScreenWidth - g_systemData.menuMargin;
    return isOnBar ? Placement::OnBar : Placement::Elsewhere;
}

void CSaveMenu::Update()
{
    Move();
    // Compared by slot and not by row, so the mark stays with the save when the list scrolls.
    const bool isMoveSource = g_saveMenuMode == SaveMenuMode::Move && g_slotChoice.moveSource == GetSlot();
    m_pulse.Step(isMoveSource || IsFocused());
    m_light = isMoveSource ? m_pulse.GetSteadyColor() : m_pulse.GetColor();
}

void CSaveMenu::Draw(CSurface& target, int x, int y)
{
    x += m_nX;
    y += m_nY;
    // Folded away beyond the right edge, so there is nothing to draw.
    if (x >= g_nBaseScreenWidth)
        return;
    const auto& layout = g_systemData.saveMenu;
    const SystemPicture background(IsSlotProtected(GetSlot()) ? layout.protectedBackground : layout.background);
    const bool isAttached = m_state == State::Attached;
    isAttached ? background.Draw(target, x, y, m_nAlpha) : background.DrawAs(target, x, y, DrawMode::Normal, 256);
    DrawLight(background, target, x, y);
    // On the bar only the left part of a row can be seen, so the texts are left out.
    if (!isAttached)
        DrawTexts(target, x, y);
    DrawThumbnail(target, x, y);
    DrawNumber(target, x, y);
}

void CSaveMenu::DrawLight(const SystemPicture& picture, CSurface& target, int x, int y) const
{
    if (m_light != 0)
        picture.DrawAs(target, x, y, DrawMode::AddTint, static_cast<int>(m_light));
}

void CSaveMenu::DrawTexts(CSurface& target, int x, int y) const
{
    const ClipScope row(target, RectF(x, y, x + m_nWidth, y + m_nHeight));
    for (const std::shared_ptr<CString>& text : m_texts)
        text->Draw(target, x, y);
}

void CSaveMenu::DrawThumbnail(CSurface& target, int x, int y) const
{
    const auto& layout = g_systemData.saveMenu;
    const SystemPicture noData(layout.noData);
    // Nothing, not even the frame, without a place in the layout or when there is neither a
    // picture nor one for "no data".
    if (layout.thumbnailX < 0 || (!m_surface && noData.GetPattern() < 0))
        return;
    x += layout.thumbnailX;
    y += (m_nHeight - layout.thumbnailHeight) / 2;
    SystemPicture(layout.thumbnailFrame).Draw(target, x, y);
    m_surface ? m_surface->BltAll(target, float(x), float(y)) : noData.Draw(target, x, y);
}

// Automatic and battle slots count from 1 again, in small digits below their label.
void CSaveMenu::DrawNumber(CSurface& target, int x, int y) const
{
    const auto& layout = g_systemData.saveMenu;
    const auto draw = [&](int animation, int offsetX, int offsetY) {
        const SystemPicture picture(animation);
        picture.DrawAs(target, x + offsetX, y + offsetY, DrawMode::Normal, 256);
        DrawLight(picture, target, x + offsetX, y + offsetY);
    };
    // 27 is drawn as 2 at x 10 and 7 at x 19; a single digit such as 5 stands in the middle at 15.
    const auto drawDigits = [&](std::span<const std::int32_t, 10> digits, int number, int offsetY) {
        if (number >= 10)
            draw(digits[number / 10 % 10], kTensX, offsetY);
        draw(digits[number % 10], number >= 10 ? kOnesX : kMiddleX, offsetY);
    };

    const int slot = GetSlot();
    // Slots count from 0, so slot 0 shows 1. The tests go upwards: ordinary slots come first, then
    // the automatic ones, then those of battles.
    if (slot < SaveSlot::FirstAuto)
    {
        drawDigits(layout.digits, slot + 1, kNumberY);
    }
    else if (slot < SaveSlot::FirstBattle)
    {
        draw(layout.autoLabel, kMiddleX, kLabelY);
        drawDigits(layout.smallDigits, slot - SaveSlot::FirstAuto + 1, kNumberBelowLabelY);
    }
    else if (CAnime* const sprite = g_systemSprites[SystemSprite::Cursor].get())
    {
        sprite->Draw(target, kBattleLabel, float(x + kMiddleX), float(y + kLabelY));
        // The same pattern again with the glow added; at light 0 this changes nothing.
        sprite->Draw(target, kBattleLabel, float(x + kMiddleX), float(y + kLabelY), DrawMode::AddTint, int(m_light));
        drawDigits(layout.smallDigits, slot - SaveSlot::FirstBattle + 1, kNumberBelowLabelY);
    }
}

void CSaveMenu::OpenCommentEdit()
{
    const int limit = g_systemData.saveMenu.commentLimit;
    const SystemData::FontSize& size = GetFontSize(TextKind::SlotComment);
    const int left = m_nX + g_systemData.saveMenu.commentX;
    const int top = m_nY + (m_nHeight - size.height) / 2;
    // The limit counts bytes, two to a full character: 40 bytes at a width of 20 without spacing
    // need 20 * 40 / 2 = 400, plus 4 at either side.
    const Rect place{left - kEditMargin, top - kEditMargin,
                     left + (size.width + size.letterSpacing) * limit / 2 + kEditMargin,
                     top + size.height + kEditMargin};
    // The box can outlast the row or the menu. The pointer notices a row that is gone, and text
    // that arrives outside the save and load menus is dropped.
    const auto take = [row = TObjectPointer<CSaveMenu>(this)](const std::string& typed) {
        if (row && (g_currentMenuType == MenuType::Save || g_currentMenuType == MenuType::Load))
            row->ApplyCommentEdit(typed);
    };
    // Only one box may be open; the one for another row gives way.
    if (g_saveEditBox)
        g_saveEditBox->Release();
    g_saveEditBox = RegisterObject(
        std::make_unique<CSaveEditBox>(place, size, FromMarkup(m_contents->GetComment(limit, true)), limit, take));
}

void CSaveMenu::ApplyCommentEdit(const std::string& typed)
{
    // Compared in the form in which the box was filled, so unchanged text causes neither a write
    // nor a sound.
    if (typed == FromMarkup(m_contents->GetComment(g_systemData.saveMenu.commentLimit, true)))
        return;
    // On failure the row keeps showing the old comment, since it is not loaded again.
    if (!RewriteSaveSlotHeader(GetSlot(), ToMarkup(typed)))
    {
        Refuse(GetSlotName(GetSlot()) + "のコメントを書き込めませんでした");
        return;
    }
    // Needs the header already written, because it reads the slot anew. The chip comes after it,
    // as it takes its texts from this row.
    UpdateSlot();
    RefreshFocusedSaveInfo();
    PlaySystemSe(SystemSe::Select);
}
