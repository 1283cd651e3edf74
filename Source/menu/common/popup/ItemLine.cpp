/*
 * Turns found items into ready pictures and draws them as lines on a paper that is put together
 * from sprite pieces. A FoundItem reduces a weapon, command or costume to kind, row, rarity and a
 * detail text, from which CItemLine makes its labels and icon once. Draw then only places them by
 * line index. LayOutPaper decides where the pieces go, for measuring as well as for drawing, so
 * that both agree.
 */
#include "menu/common/popup/ItemLine.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "menu/common/ItemText.h"
#include "ui/ItemIcon.h"
#include "ui/LoadSprite.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <algorithm>
#include <cstdio>

namespace
{

constexpr int kHeadPattern = 2;
constexpr int kFirstStripPattern = 7;
constexpr int kStripPatterns = 4;
constexpr int kFootPattern = 11;

constexpr int kFirstLineY = 35;
constexpr int kLineHeight = 30;
constexpr int kIconX = 25;
constexpr int kNameX = 65;
constexpr int kNameWidth = 170;
constexpr int kDetailX = 245;

// Icons as they are drawn, in pixels.
constexpr int kCommandIconSize = 36;
constexpr int kOtherIconSize = 56;

// A format with a single number ignores `second`. Text beyond 63 bytes is cut off.
std::string Print(const char* format, int first, int second = 0)
{
    char text[64];
    std::snprintf(text, sizeof text, format, first, second);
    return text;
}

std::shared_ptr<CSurface> MakeIcon(const FoundItem& item)
{
    const std::shared_ptr<CAnime> sheet = LoadSpriteWithPictures(GetItemIconSheetName(item.kind));
    const ANIMEPATTERN& pattern = sheet->Pattern(item.row);
    // An empty pattern gives no icon at all, not even the backing for the rarity.
    if (pattern.m_nWidth == 0 && pattern.m_nHeight == 0)
        return nullptr;
    const std::shared_ptr<CSurface> icon =
        CreateSurfaceShared(kLineHeight, kLineHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!icon)
        return nullptr;
    constexpr int kMiddle = kLineHeight / 2;
    // Fits the icon to the line, with 256 as full size: 30 * 256 / 36 = 213 for a command, 30 *
    // 256 / 56 = 137 for the others.
    const int scale = kLineHeight * 256 / (item.kind == ItemKind::Command ? kCommandIconSize : kOtherIconSize);
    // Drawn first, so that the item's own picture lies on top.
    DrawItemIcon(*icon, item.rarity, kMiddle, kMiddle, 128);
    sheet->DrawScaled(*icon, item.row, kMiddle, kMiddle, scale, scale);
    return icon;
}

// Calls `place(pattern, top)` for each piece of the paper, and answers its height.
int LayOutPaper(const CAnime& sprite, int lineCount, auto place)
{
    int top = 0;
    const auto add = [&](int pattern) {
        place(pattern, top);
        top += sprite.Pattern(pattern).m_nHeight;
    };
    add(kHeadPattern);
    int flatInRow = 0;
    // Strips 7 to 10 repeat until they reach the end of the last line. For one line that is 35 +
    // 30 = 65: a head of 40 and strips of 10 need three strips, and the foot begins at 70. Four
    // strips in a row without height end the loop, which would otherwise run forever.
    for (int i = 0; top < kFirstLineY + kLineHeight * lineCount && flatInRow < kStripPatterns; ++i)
    {
        const int before = top;
        add(kFirstStripPattern + i % kStripPatterns);
        flatInRow = top > before ? 0 : flatInRow + 1;
    }
    add(kFootPattern);
    return top;
}

} // namespace

FoundItem::FoundItem(const WeaponItem& item)
    : kind(ItemKind::Weapon), row(item.row), rarity(item.rarity), detail(Print("Lv.%d", item.level))
{
}

FoundItem::FoundItem(const CommandItem& item)
    : kind(ItemKind::Command), row(item.row), rarity(item.rarity), detail(Print("攻撃力 %3d", item.attack))
{
}

FoundItem::FoundItem(const CostumeItem& item)
    : kind(ItemKind::Costume), row(item.row), rarity(item.rarity),
      detail(Print("頑 %3d / 過 %3d", item.toughness, item.extremeness))
{
}

std::string FoundItem::GetName() const
{
    return GetItemRecord(kind, row);
}

CItemLine::CItemLine(const FoundItem& item) : CItemLine(item.GetName(), item.detail)
{
    // The other constructor leaves the icon null, and Draw skips it.
    m_icon = MakeIcon(item);
}

CItemLine::CItemLine(const std::string& name, const std::string& detail)
    : m_name(MakeTightLabel(name, SystemFont::System24B, 0xFFFFFF)),
      m_detail(MakeTightLabel(detail, SystemFont::System16B, 0x000000))
{
}

void CItemLine::Draw(CSurface& target, int x, int y, int index) const
{
    const int top = y + kFirstLineY + kLineHeight * index;
    // Centres a text in the height of its line; a taller one sticks out equally above and below.
    const auto centered = [&](const CSurface& text) { return top + (kLineHeight - text.GetHeight()) / 2; };
    // A long name is cut at 65 + 170 = 235, ten pixels before the detail begins.
    if (m_name)
        m_name->Draw(target, x + kNameX, centered(*m_name),
                     RectF(0, 0, std::min(m_name->GetWidth(), kNameWidth), m_name->GetHeight()), DrawMode::AlphaAdd,
                     256);
    if (m_detail)
        m_detail->DrawAll(target, x + kDetailX, centered(*m_detail), DrawMode::AlphaAdd, 256);
    if (m_icon)
        m_icon->DrawAll(target, x + kIconX, top);
}

int GetItemPaperWidth(const CAnime& sprite)
{
    return sprite.Pattern(kHeadPattern).m_nWidth;
}

int GetItemPaperHeight(const CAnime& sprite, int lineCount)
{
    // Runs the same layout without drawing anything.
    return LayOutPaper(sprite, lineCount, [](int, int) {});
}

void DrawItemPaper(CAnime& sprite, CSurface& target, int x, int y, int lineCount)
{
    LayOutPaper(sprite, lineCount, [&](int pattern, int top) { sprite.Draw(target, pattern, x, y + top); });
}
