/*
 * Paints and runs the row of buttons that choose the order of an item list. A press goes from the
 * button's Execute to the row, which works out the direction and hands order and direction to the
 * CItemWindow; that answers with SelectOrder, and the buttons whose direction changed repaint
 * themselves. A button copies sprite, priority, top and height from the row, so the row sets these
 * before it makes buttons.
 */
#include "menu/equip/items/ItemSortWindow.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/ItemRecords.h"
#include "menu/equip/items/EquipKit.h"
#include "menu/equip/items/ItemWindow.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <iterator>
#include <memory>
#include <span>
#include <utility>

namespace
{

// Patterns of "AnimeButton.spm": left end, middle, right end.
constexpr int kPlainFace = 0;
constexpr int kChosenFace = 3;
constexpr int kLabelX = 12;
constexpr int kGlow = 32;

// An entry's index in its table is the order number that the list sorts by and the settings store,
// so moving entries changes what a stored number means.
struct Order
{
    const char* label;
    int extraWidth = 0; // in the narrow lists
};

constexpr Order kWeaponOrders[] = {{"入手順"}, {"レベル順"}, {"コスト順"}, {"Ｌブースト順"}, {"種類順"}};
// For 542 pixels a button gets 542 / 6 = 90 plus its extra: 78, 97, 90, 90, 110 and 76, together
// 541. The extras have to sum up to about 0, or the row no longer matches the list's width.
constexpr Order kCommandOrders[] = {{"入手順", -12}, {"コマンド順", 7},    {"攻撃力順"},
                                    {"コスト順"},    {"Ｌブースト順", 20}, {"種類順", -14}};
constexpr Order kCostumeOrders[] = {{"入手順"}, {"レベル順"}, {"頑強度順"}, {"過激度順"}, {"Ｌブースト順"}, {"種類順"}};
// By ItemKind.
constexpr std::span<const Order> kOrders[] = {kWeaponOrders, kCommandOrders, kCostumeOrders};

} // namespace

CItemSortButton::CItemSortButton(CItemSortWindow& row, int width, const std::string& label, int order)
    : CButton(ButtonKind::WindowRight), m_row(row), m_label(label), m_nOrder(order)
{
    m_anime = row.m_anime;
    m_nPriority = row.m_nPriority;
    m_nY = row.m_nY;
    m_nWidth = width;
    m_nHeight = row.m_nHeight;
    // Without a surface Refresh returns early, so a button of no size paints nothing.
    if (m_nWidth > 0 && m_nHeight > 0)
        m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    Refresh();
}

void CItemSortButton::SetDirection(Direction direction)
{
    if (std::exchange(m_direction, direction) != direction)
        Refresh();
}

void CItemSortButton::Refresh()
{
    if (!m_surface)
        return;
    m_surface->Clear(0);
    const int face = m_direction == NotChosen ? kPlainFace : kChosenFace;
    const int middleEnd = m_nWidth - m_anime->Pattern(face + 2).m_nWidth;
    // A middle part of width 0 would keep the loop from ending.
    if (const int step = m_anime->Pattern(face + 1).m_nWidth; step > 0)
        for (int x = m_anime->Pattern(face).m_nWidth; x < middleEnd; x += step)
            m_anime->DrawOpaque(*m_surface, face + 1, float(x), 0);
    // The ends come after the middle parts, the last of which may reach past middleEnd; the right
    // end is painted over it.
    m_anime->DrawOpaque(*m_surface, face, 0, 0);
    m_anime->DrawOpaque(*m_surface, face + 2, float(middleEnd), 0);

    const char* arrow = m_direction == Ascending ? " ▲" : m_direction == Descending ? " ▼" : "";
    DrawAlignedText(*m_surface, kLabelX, 0, m_nWidth - kLabelX, m_nHeight, BoxAlign::Left, m_label + arrow,
                    SystemFont::System12, CAnimeWindow::kTextColor);
}

void CItemSortButton::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
}

void CItemSortButton::Execute()
{
    m_row.OnButtonPress(*this);
}

CItemSortWindow::CItemSortWindow(CItemWindow& owner, int x, int y, int width, ItemType type)
    : m_owner(owner), m_type(type)
{
    m_anime = LoadSpriteOrEmpty("AnimeButton.spm");
    m_nPriority = DrawPriority::Window;
    m_nX = x;
    m_nY = y;
    m_nWidth = width;
    m_nHeight = m_anime->Pattern(kPlainFace).m_nHeight;
    Refresh();
}

void CItemSortWindow::KillButtons()
{
    // The list is emptied before the first Release, so nothing that runs during it finds a dying
    // button there.
    for (const auto& button : std::exchange(m_buttons, {}))
        if (button)
            button->Release();
}

// New buttons start as NotChosen, so SelectOrder has to follow for one to show its arrow.
void CItemSortWindow::Refresh()
{
    KillButtons();
    const std::span<const Order> orders = kOrders[GetItemKind(m_type)];
    const int count = static_cast<int>(orders.size());
    for (int i = 0; i < count; ++i)
    {
        const int width = m_nWidth / count + (m_owner.IsCheckMode() ? 0 : orders[i].extraWidth);
        m_buttons.emplace_back(MakeChild<CItemSortButton>(*this, *this, width, orders[i].label, i));
    }
    SetX(m_nX);
}

void CItemSortWindow::SetX(int x)
{
    m_nX = x;
    for (const auto& button : m_buttons)
    {
        if (!button)
            continue;
        // Each button begins where the last one ended: with widths 78 and 97 from 740 on, the
        // first three stand at 740, 818 and 915.
        button->SetX(x);
        x += button->m_nWidth;
    }
}

void CItemSortWindow::SelectOrder(int order, bool isDescending)
{
    using enum CItemSortButton::Direction;
    for (const auto& button : m_buttons)
        if (button)
            button->SetDirection(button->GetOrder() != order ? NotChosen : isDescending ? Descending : Ascending);
}

void CItemSortWindow::OnButtonPress(const CItemSortButton& button)
{
    // Descending follows if the button shows ascending now; one that shows descending or is not
    // chosen yet gives ascending.
    m_owner.SetSortOrder(button.GetOrder(), button.GetDirection() == CItemSortButton::Ascending);
}
