/*
 * Fades in a panel with a heroine and texts over a dimmed screen, and fades it out again on the
 * player's input. The constructor loads the pictures and the figure, draws the texts once into
 * m_surface, pauses the experience plates and begins the hold. Update then moves one of two
 * counters, and Draw gets the opacity from both. Close only starts the fade-out; Release ends the
 * hold and may let the experience run on, whether the fade leads to it or it is called directly.
 */
#include "menu/common/popup/GetItemRareEffect.h"

#include "base/FloatRect.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/GFont.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"
#include "game/party/BattleStatus.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "ui/LoadSprite.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <algorithm>

namespace
{

constexpr int kPanelPattern = 1;
constexpr Point kPlace{500, 200};
constexpr int kFadeFrames = 30;
constexpr int kDeafFrames = 30;

constexpr std::uint32_t kDimColor = 0x000040;
constexpr int kDimAlpha = 160;

constexpr char kMotionFile[] = "0000_0900_00000209.mot";
constexpr int kFeetY = 280;
constexpr int kOutlineColor = 0x666666;

constexpr int kEchoes = 8;
constexpr int kEchoGrowth = 5;

constexpr int kFont = SystemFont::System24B;
constexpr std::uint32_t kTitleColor = 0xFF0000;
constexpr std::uint32_t kTextColor = 0x60CCCC;
constexpr float kTitleScale = 0.8f;
constexpr float kBracketScale = 0.6f;
constexpr float kTextScale = 0.7f;
constexpr int kTitleY = 30;
constexpr int kSecondLineY = 56;
constexpr int kDescriptionY = 300;
constexpr int kBracketRoom = 20;
constexpr int kMargin = 16;

// Size of the text at this scale, from the font's own text rectangle. Zero when the font is not
// there.
PointF Measure(const std::string& text, float scale)
{
    const Rect box = g_glyphFonts[kFont] ? g_glyphFonts[kFont]->GetTextRect(text) : Rect{};
    return {box.Width() * scale, box.Height() * scale};
}

// Each pixel of the small letters is the mean of what it covers, so that no thin stroke gets lost.
std::shared_ptr<CSurface> MakeSmallLabel(const std::string& text, float scale, std::uint32_t color)
{
    const std::shared_ptr<CSurface> label = MakeTightLabel(text, kFont, color);
    std::vector<std::uint32_t> pixels;
    if (!label || !label->CopyFromPixels(pixels))
        return nullptr;
    // Clear pixels take the colour of the letters but stay clear, because the colours used here
    // have a zero top byte.
    for (std::uint32_t& pixel : pixels)
        if (pixel >> 24 == 0)
            pixel = color; // else the edges of the letters would become darker
    label->CopyToPixels(pixels);

    const Point size{RoundHalfAway(label->GetWidth() * scale), RoundHalfAway(label->GetHeight() * scale)};
    const auto small = CreateSurfaceShared(size.x, size.y, SurfaceType::Texture);
    if (small)
        label->BltSmooth(*small, small->GetRect(), label->GetRect());
    return small;
}

// The first line feed begins a second line. What would be too long is written smaller.
void DrawTextLines(CSurface& target, const std::string& text, float centerX, float top, float scale,
                   std::uint32_t color)
{
    // Without a line feed, `find` gives npos and the first `substr` takes the whole text. Any
    // further line feeds stay in the second line.
    const std::size_t feed = text.find('\n');
    const std::string lines[] = {text.substr(0, feed), feed == std::string::npos ? "" : text.substr(feed + 1)};
    for (int i = 0; i < 2; ++i)
    {
        // The scale at which the line just fills the target between its margins. On a target 432
        // wide, a line of 800 pixels gets 400 / 800 = 0.5, which wins over a wished 0.7. The lower
        // bound of 1 avoids a division by zero for an empty line.
        const float room = (target.GetWidth() - 2 * kMargin) / std::max(Measure(lines[i], 1).x, 1.0f);
        const std::shared_ptr<CSurface> line = MakeSmallLabel(lines[i], std::min(scale, room), color);
        if (line)
            line->BltAll(target, centerX - line->GetWidth() / 2.0f, top + float(line->GetHeight() * i));
    }
}

// The leader in battle comes first, the party's leader second. The latter is not checked here, so
// LoadModel must do it.
int FindLeader()
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    return IsHeroine(party.battleLeader) ? party.battleLeader : party.leader;
}

} // namespace

CGetItemRareEffect::CGetItemRareEffect(const std::string& title, const std::string& secondLine,
                                       const std::string& description, int heroine)
{
    m_anime = LoadSpriteWithPictures("Result.spm");
    m_nX = kPlace.x;
    m_nY = kPlace.y;
    m_nWidth = m_anime->Pattern(kPanelPattern).m_nWidth;
    m_nHeight = m_anime->Pattern(kPanelPattern).m_nHeight;
    // The copy has to follow the Start, so that m_disappear has the same range and waits at 256
    // until the notice closes.
    m_appear.Start(CounterMode::Decelerate, kFadeFrames, 256, 0);
    m_disappear = m_appear;
    LoadModel(heroine == -1 ? FindLeader() : heroine);
    RenderTexts(title, secondLine, description);
    m_sound.Play();
    // Undone in Release, as is the hold below.
    CPopupEffectManager::GetInstance().PauseExperience();
    m_hold.Begin(WaitWord::Show);
}

CGetItemRareEffect::~CGetItemRareEffect() = default;

void CGetItemRareEffect::LoadModel(int heroine)
{
    // Without a heroine m_model stays null, which Update and Draw allow for.
    if (!IsHeroine(heroine))
        return;
    m_model = std::make_unique<CDressUpUnit>();
    m_model->Load(g_contentPack.get(), CCostumeManager::GetHeroineUnitFile(heroine));
    m_model->SetVisible(false);
    GetCostumeManager().ApplyHeroineCostume(*m_model);
    // A motion that fails to load is not set; the figure is shown all the same.
    if (const auto motion = std::make_shared<CDressUpMotion>(); motion->Load(g_contentPack.get(), kMotionFile))
        m_model->SetMotion(motion, true);
}

void CGetItemRareEffect::RenderTexts(const std::string& title, const std::string& secondLine,
                                     const std::string& description)
{
    // A panel without a size gets no text surface, and Draw then leaves the texts out.
    if (m_nWidth < 1 || m_nHeight < 1)
        return;
    m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    const float middle = m_nWidth / 2.0f;
    const PointF titleSize = Measure(title, kTitleScale);
    const PointF bracketSize = Measure("』", kBracketScale);
    // Half the title's width plus 10 pixels: a title 200 wide puts the opening bracket's centre
    // 110 left of the middle.
    const float reach = (titleSize.x + kBracketRoom) / 2;
    DrawTextLines(*m_surface, title, middle, kTitleY, kTitleScale, kTitleColor);
    DrawTextLines(*m_surface, "『", middle - reach, kTitleY, kBracketScale, kTextColor);
    // The closing bracket is lowered by the difference in height, so that it ends level with the
    // title's measured bottom, while the opening one starts at its top.
    DrawTextLines(*m_surface, "』", middle + reach - bracketSize.x / 2, kTitleY + titleSize.y - bracketSize.y,
                  kBracketScale, kTextColor);
    DrawTextLines(*m_surface, secondLine, middle, kSecondLineY, kTextScale, kTextColor);
    DrawTextLines(*m_surface, description, middle, kDescriptionY, kTextScale, kTextColor);
}

void CGetItemRareEffect::Update()
{
    if (m_nFramesShown < kDeafFrames)
        ++m_nFramesShown;
    // The counter stops at kDeafFrames, so input counts from the 30th update on. A press left over
    // from the scene before cannot close the notice unread. A direct call of Close does not wait
    // for this.
    if (m_nFramesShown == kDeafFrames && IsDismissInput())
        Close();
    if (m_model)
        m_model->Update(1);
    (m_bClosing ? m_disappear : m_appear).Increment();
    // m_disappear moves only after Close, so an open notice never gets here by itself.
    if (m_disappear.IsAtEnd())
        Release();
}

void CGetItemRareEffect::Close()
{
    // What is left of m_appear would be subtracted from the opacity during the whole fade-out. A
    // notice closed early therefore jumps to full opacity and fades from there.
    m_appear.Finish();
    m_bClosing = true;
}

// A notice that has taken this one's place keeps the experience waiting.
void CGetItemRareEffect::Release()
{
    // A second call must not end the hold or resume the experience again.
    if (IsReleased())
        return;
    m_hold.End();
    // Comes before the question to the manager, which is about what remains once this notice has
    // gone.
    CObject::Release();
    if (CPopupEffectManager& popups = CPopupEffectManager::GetInstance(); !popups.HasGetItemRare())
        popups.ResumeExperience();
}

void CGetItemRareEffect::Draw(CSurface& target, int x, int y)
{
    x += m_nX;
    y += m_nY;
    // Starts at 256 - 256 = 0, reaches 256 - 0 when m_appear has run down, and falls with
    // m_disappear after Close.
    const int alpha = m_disappear.GetValue() - m_appear.GetValue();
    // Depends on m_disappear alone: the screen is dimmed by the full 160 from the first frame and
    // brightens only while the notice closes.
    target.FillAll(kDimColor, DrawMode::Alpha, m_disappear.GetValue() * kDimAlpha / 256);
    m_anime->Draw(target, kPanelPattern, x, y, DrawMode::Alpha, alpha);
    if (m_model)
        m_model->Draw(target, x + m_nWidth / 2, y + kFeetY, 256, 256, 0, DrawMode::Alpha, alpha, 1, DrawMode::ColorHalf,
                      kOutlineColor);
    if (m_surface)
        m_surface->DrawAll(target, x, y, DrawMode::Alpha, alpha);
    DrawEchoes(target, x, y);
}

// Larger and larger copies while it appears.
void CGetItemRareEffect::DrawEchoes(CSurface& target, int x, int y)
{
    const int left = m_appear.GetValue();
    // Echo n joins when the counter has fallen to 270 - 30n: the first at 240, the eighth at 30.
    // At 100 there are five, 5 to 25 pixels larger on each side, with a strength of 50. At 0 all
    // are gone.
    for (int echo = 1; left > 0 && echo <= kEchoes && 270 - 30 * echo >= left; ++echo)
    {
        const int growth = kEchoGrowth * echo;
        const Rect area{x - growth, y - growth, x + m_nWidth + growth, y + m_nHeight + growth};
        m_anime->DrawToRect(target, kPanelPattern, area, DrawMode::AlphaAdd, left / 2);
        if (m_surface)
            m_surface->DrawStretch(target, ToFloat(area), m_surface->GetRect(), DrawMode::AlphaAdd, left / 2);
    }
}
