/*
 * Shows the party's money in two ways: as a panel of digits that glides to a new amount, and as
 * seven cells that fill piece by piece. Both read it through GetMoney, so a negative amount counts
 * as 0. The panel has a counter of its own, while the cells work on the shared g_countedMoney,
 * which Update brings closer to the real amount and Draw turns into pieces and numbers. Closing
 * slides a gauge out, and Update releases it when the slide has ended.
 */
#include "battle/hud/gauge/MoneyGauges.h"

#include "adv/scene/action/ActionObject.h"
#include "base/Format.h"
#include "battle/hud/HudKit.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <algorithm>
#include <span>
#include <utility>

using namespace hud;

namespace
{

// Scripts can take more than there is.
int GetMoney()
{
    return std::max(CBattleCommon::g_battleStatus.money, 0);
}

// Animations of "StockExp.spm".
enum PanelAnime
{
    Panel,
    PanelDigits,
    Caption,
};
constexpr int kPanelDigits = 8;
constexpr int kMostShown = 99999999;
constexpr int kCountFrames = 32;

// Animations of "AnveltGauge.spm".
enum CellAnime
{
    Frames,
    Pieces,
    CellDigits,
};

constexpr Point kOuterPieces[] = {{12, 11}, {22, 11}, {32, 11}, {7, 20},  {17, 20},
                                  {27, 20}, {37, 20}, {12, 29}, {22, 29}, {32, 29}};
constexpr Point kMiddlePieces[] = {{21, 6},  {29, 6},  {37, 6},  {17, 12}, {25, 12}, {33, 12}, {41, 12}, {13, 18},
                                   {21, 18}, {29, 18}, {37, 18}, {45, 18}, {9, 24},  {17, 24}, {25, 24}, {33, 24},
                                   {41, 24}, {49, 24}, {13, 30}, {21, 30}, {29, 30}, {37, 30}, {45, 30}, {17, 36},
                                   {25, 36}, {33, 36}, {41, 36}, {21, 42}, {29, 42}, {37, 42}};

struct Cell
{
    Point place;
    Point textPlace;
    std::uint32_t textColor;
    std::span<const Point> pieces;

    // The remainder is 0 for a full cell, so a cell empties as its last piece arrives: with ten
    // places, 9 shows nine pieces and 10 shows none.
    int CountPieces(int amount) const { return amount % static_cast<int>(pieces.size()); }
    // Compares the address of the table, not its points: a copy of the outer table would not count
    // as one.
    bool HasNumber() const { return pieces.data() == kOuterPieces; }
};

constexpr Cell kCells[CAnveltGauge::kCellCount] = {
    {{0, 28}, {5, 58}, 0xFFFF00, kOuterPieces},    {{46, 0}, {51, 30}, 0xA0A0FF, kOuterPieces},
    {{92, 28}, {97, 58}, 0xFFA0A0, kOuterPieces},  {{46, 114}, {51, 144}, 0xFFFFFF, kOuterPieces},
    {{0, 86}, {5, 116}, 0x00FF00, kOuterPieces},   {{92, 86}, {97, 116}, 0xD0A0FF, kOuterPieces},
    {{40, 51}, {50, 81}, 0x00FFFF, kMiddlePieces},
};
constexpr int kTextFrames = 90;

// All cells count the same number.
int g_countedMoney = 0;
const GlobalState kState(g_countedMoney);

std::shared_ptr<CWave> LoadSound(const char* name, int volume)
{
    const std::shared_ptr<CWave> sound = LoadSoundForLater(name);
    if (sound)
        sound->SetVolume(volume);
    return sound;
}

} // namespace

CStockExpGauge::CStockExpGauge(bool slidesIn, bool isInBattle, int x, int y) : m_amount(GetMoney())
{
    m_nPriority = isInBattle ? DrawPriority::Gauges : DrawPriority::MenuMoney;
    m_anime = LoadSpriteWithPictures("StockExp.spm");
    SetPos(x, y);
    if (slidesIn)
        Show();
    Refresh();
}

void CStockExpGauge::Refresh()
{
    m_bEnabled = IsHudOn(HudSwitch::Money);
}

void CStockExpGauge::Show()
{
    // A slide back in while closing would end at the shown place, and Update would release the
    // panel there.
    if (!m_bClosing)
        m_slide.Start(CounterMode::Decelerate, kSlideFrames, kSlideWay, 0);
}

void CStockExpGauge::Hide()
{
    m_slide.StartTo(CounterMode::Decelerate, kSlideFrames, kSlideWay);
}

void CStockExpGauge::Close()
{
    if (!std::exchange(m_bClosing, true))
        Hide();
}

void CStockExpGauge::Update()
{
    // Compares with the target, not with the value on display, so a running count is not started
    // again in each frame.
    if (GetMoney() != m_amount.GetTo())
        m_amount.StartTo(CounterMode::Decelerate, kCountFrames, GetMoney());
    m_amount.Increment();
    m_slide.Increment();
    if (m_bClosing && m_slide.IsAtEnd())
        Release();
}

int CStockExpGauge::GetShownAmount() const
{
    // Without the limit the highest digit would be cut off: 100000005 would read 00000005.
    return std::min(m_amount.GetValue(), kMostShown);
}

void CStockExpGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bEnabled)
        return;
    const Point at{x + m_nX - m_slide.GetValue(), y + m_nY - m_slide.GetValue()};
    const int panel = m_anime->GetPatternIndex(Panel, 0);
    const int zero = m_anime->GetPatternIndex(PanelDigits, 0);
    m_anime->Draw(target, panel, at.x, at.y);
    m_anime->Draw(target, m_anime->GetPatternIndex(Caption, 0), at.x + 10, at.y + 3);

    int left = at.x + m_anime->Pattern(panel).m_nWidth - 5;
    // Goes from the right, lowest digit first, and does not stop when the rest is 0, so 1234 is
    // drawn as 00001234. A negative pattern index draws no digits.
    for (int i = 0, rest = GetShownAmount(); i < kPanelDigits && zero >= 0; ++i, rest /= 10)
    {
        left -= m_anime->Pattern(zero + rest % 10).m_nWidth;
        m_anime->Draw(target, zero + rest % 10, left, at.y + 5);
    }
}

CAnveltGauge::CAnveltGauge(int y, bool isRight, bool isAnimated, int margin)
    : m_getSound(LoadSound("Anvelt_Get.ogg", GetVolume(g_settings.seVolume) / 2)),
      m_unionSound(LoadSound("Anvelt_Union.ogg", GetVolume(g_settings.seVolume))),
      m_nOutside(isRight ? g_nBaseScreenWidth : -kSlideWay)
{
    m_nPriority = DrawPriority::AnveltGauge;
    m_anime = LoadSpriteWithPictures("AnveltGauge.spm");
    // With a margin of 10 the left gauge comes to rest at x = 26, the right one 160 pixels before
    // the edge of the screen. The slide has to be started before SetPos reads its value.
    m_slide.Start(CounterMode::Decelerate, isAnimated ? kSlideFrames : 0, m_nOutside,
                  isRight ? g_nBaseScreenWidth - margin - 150 : margin + 16);
    SetPos(m_slide.GetValue(), y);
}

int CAnveltGauge::GetShownAmount()
{
    return g_countedMoney;
}

void CAnveltGauge::SkipCounting()
{
    g_countedMoney = GetMoney();
}

void CAnveltGauge::Close()
{
    if (std::exchange(m_bClosing, true))
        return;
    // Closing also ends the counting, so what is still uncounted is settled here at once.
    // Otherwise the next gauge would go on with these old pieces.
    m_slide.StartTo(CounterMode::Decelerate, kSlideFrames, m_nOutside);
    g_countedMoney = GetMoney();
}

void CAnveltGauge::Update()
{
    m_slide.Increment();
    m_nX = m_slide.GetValue();
    // The increment stands first, so frames are counted during the slide too. Pieces come in every
    // second frame and only at rest: a gain of 30 takes about 60 frames.
    if (++m_nFrames % 2 == 0 && m_slide.IsAtEnd() && !m_bClosing)
        Count();
    for (FloatingText& text : m_texts)
        ++text.age;
    // Draw takes the alpha from the frames that are left. Texts beyond the limit have to go here,
    // or that alpha would turn negative; at an age of 90 it is just 0.
    std::erase_if(m_texts, [](const FloatingText& text) { return text.age > kTextFrames; });
    if (m_bClosing && m_slide.IsAtEnd())
        Release();
}

// A gain is counted one by one, a loss is taken over in one step. The sum is told only after the
// count has caught up, so gains that follow closely end in a single text.
void CAnveltGauge::Count()
{
    if (g_countedMoney < GetMoney())
        AddPiece();
    else if (g_countedMoney > GetMoney())
        g_countedMoney = GetMoney();
    else if (m_nGain > 0)
        ShowGain();
}

void CAnveltGauge::AddPiece()
{
    constexpr int kSparkleFrames = 8;
    ++g_countedMoney;
    ++m_nGain;
    if (m_getSound)
        m_getSound->Play();
    // The first cell speaks for all the outer ones, as they share a table and fill together: the
    // sound comes with every tenth piece.
    if (m_unionSound && kCells[0].CountPieces(g_countedMoney) == 0)
        m_unionSound->Play();

    for (int i = 0; i < kCellCount; ++i)
    {
        const Cell& cell = kCells[i];
        const int count = cell.CountPieces(g_countedMoney);
        // A cell that has just become full has no newest piece, and the index below would be -1.
        // At 20 the outer cells are skipped, while the middle one sparkles at its piece 19,
        // counted from 0.
        if (count == 0)
            continue;
        const Point piece = cell.pieces[count - 1];
        if (auto* sparkle =
                MakeChild<CActionObject>(*this, this, m_nPriority, SpriteAnime(m_anime, Pieces, i),
                                         cell.place.x + piece.x, cell.place.y + piece.y, ActionAttribute::Ui))
        {
            sparkle->Fade(0, 0, DrawMode::Alpha, kFullAlpha);
            sparkle->Fade(kSparkleFrames, 0, DrawMode::Alpha, 0);
            sparkle->Zoom(kSparkleFrames, 0, 320, 320);
            sparkle->Delete();
        }
    }
}

void CAnveltGauge::ShowGain()
{
    // Reading and clearing the sum in one step keeps Count from telling it again. A gain of 5
    // reads "+ 5".
    const std::string text = Format("+%2d", std::exchange(m_nGain, 0));
    for (const Cell& cell : kCells)
        m_texts.push_back({cell.textPlace, 0, MakeTightLabel(text, SystemFont::System24B, cell.textColor)});
}

void CAnveltGauge::Draw(CSurface& target, int x, int y)
{
    const auto draw = [&](int anime, int frame, Point cell, Point offset) {
        m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), x + m_nX + cell.x + offset.x,
                      y + m_nY + cell.y + offset.y);
    };
    // How often an outer cell has been filled: 234 gives the number 23 beside four pieces. It
    // stays at 99 because there are two digits, though the pieces go on changing.
    const int number = std::min(g_countedMoney / 10, 99);
    for (int i = 0; i < kCellCount; ++i)
    {
        const Cell& cell = kCells[i];
        draw(Frames, i, cell.place, {});
        for (const Point piece : cell.pieces.first(cell.CountPieces(g_countedMoney)))
            draw(Pieces, i, cell.place, piece);
        if (!cell.HasNumber())
            continue;
        draw(CellDigits, number / 10, cell.place, {19, 48});
        draw(CellDigits, number % 10, cell.place, {34, 48});
    }
    for (const FloatingText& text : m_texts)
    {
        if (text.picture)
        {
            // A text rises half a pixel per frame and fades evenly: at an age of 45 it is 22.5
            // pixels higher and has half its alpha.
            text.picture->DrawAll(target, x + m_nX + text.place.x, y + m_nY + text.place.y - text.age / 2.0f,
                                  DrawMode::Alpha, (kTextFrames - text.age) * kFullAlpha / kTextFrames);
        }
    }
}
