/*
 * Sells the selected heroine the experience that she lacks for her next level, one unit of money
 * for each point. Who is selected is read from the character bar at each draw and press, so
 * nothing here goes stale when the selection changes. Execute asks for a deliberate choice, by
 * mouse or through Choose, then checks the level and the money, and only then calls Buy. m_bChosen
 * carries that choice from Choose to Execute, and any other change of focus clears it.
 */
#include "menu/camp/LevelUpButton.h"

#include "adv/menu/SystemCommand.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "menu/common/EffectBurst.h"
#include "menu/common/HeroineVoices.h"
#include "menu/common/MenuCharManager.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/LevelNotice.h"
#include "state/InputState.h"
#include "ui/LoadSprite.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

// Frames of the sprite's first animation.
constexpr int kPanel = 0;
constexpr int kFace = 1;

// Only the face can be pressed, not the whole panel. With the button at (5, 35) it begins at (121,
// 50).
constexpr Rect kFaceArea{116, 15, 188, 87};
constexpr int kFocusColor = 0xC08040;

int GetHeroine()
{
    // -1 without a bar, so callers ask IsHeroine before they use it as an index.
    return g_characterBar ? g_characterBar->GetSelected() : -1;
}

bool IsAtLastLevel(int heroine)
{
    return g_battleStatus.heroines[heroine].level >= BATTLESTATUS::kMaxLevel;
}

int GetCost(int heroine)
{
    const HeroineStatus& status = g_battleStatus.heroines[heroine];
    // 130 of 200 points cost 70. At least 1, so that a level is never free, even if the experience
    // is already there.
    return std::max(status.nextExperience - status.experience, 1);
}

} // namespace

CLevelUpButton::CLevelUpButton(CObject* listener) : CButton(ButtonKind::Equipment), m_listener(listener)
{
    m_anime = LoadSpriteOrEmpty("LevelUpButton.spm");
    m_nPriority = DrawPriority::Window;
    m_nX = 5;
    m_nY = 35;
    const ANIMEPATTERN& panel = m_anime->Pattern(m_anime->GetPatternIndex(0, kPanel));
    m_nWidth = panel.m_nWidth;
    m_nHeight = panel.m_nHeight;
}

bool CLevelUpButton::HitTestPixel(int x, int y) const
{
    return kFaceArea.Shifted(m_nX, m_nY).Contains(x, y);
}

void CLevelUpButton::Draw(CSurface& target, int x, int y)
{
    x += m_nX;
    y += m_nY;
    const auto draw = [&](int frame, std::uint32_t mode, int param) {
        m_anime->Draw(target, m_anime->GetPatternIndex(0, frame), float(x), float(y), mode, param);
    };
    const int heroine = GetHeroine();
    // The order matters: IsAtLastLevel uses the number as an index.
    const bool isForSale = IsHeroine(heroine) && !IsAtLastLevel(heroine);
    // With nothing for sale the cost is 0, so the money is not shown as too little.
    const int cost = isForSale ? GetCost(heroine) : 0;
    const int money = std::max(g_battleStatus.money, 0);

    draw(kPanel, DrawMode::Normal, 256);
    DrawValueNumber(target, x + 450, y + 43, 0, money, false, money < cost ? ValueStyle::Loss : ValueStyle::Plain);
    DrawValueNumber(target, x + 450, y + 72, 0, cost);
    if (!isForSale || money < cost)
        draw(kFace, DrawMode::Dark, 128);
    else if (IsFocused())
        draw(kFace, DrawMode::AddColor, kFocusColor);
    else
        draw(kFace, DrawMode::Normal, 256);
}

void CLevelUpButton::Choose()
{
    // Focus first: SetFocus clears the mark, so it can only be set afterwards. It stays off if the
    // focus was not given.
    GetSystemCommand().SetFocus(m_nId);
    m_bChosen = IsFocused();
}

void CLevelUpButton::SetFocus(bool isFocused)
{
    m_bChosen = false;
    CButton::SetFocus(isFocused);
}

void CLevelUpButton::Execute()
{
    const int heroine = GetHeroine();
    if (!IsHeroine(heroine))
        return;
    // A confirming key on a button that merely happens to have the focus buys nothing.
    if (!m_bChosen && !g_inputState.LeftClick())
        ShowInfoMessage("↑キーでえらぶか、マウスで押すと、レベルを買えます", Notice::Warning);
    else if (IsAtLastLevel(heroine))
        ShowInfoMessage("レベルは最大です", Notice::Warning);
    else if (g_battleStatus.money < GetCost(heroine))
        ShowInfoMessage("エニグマタイトが足りません", Notice::Warning);
    else
        Buy(heroine);
}

void CLevelUpButton::Buy(int heroine)
{
    // Taken before the experience is added, since afterwards GetCost would answer for the next
    // level.
    const int cost = GetCost(heroine);
    CreateEffectObjects(this, m_nX + 150, m_nY + 50, DrawPriority::Default, 20);
    PlaySystemSe(SystemSe::PowerUp);
    GetGaugeManager().AddExperience(heroine, cost);
    g_battleStatus.money -= cost;
    // No voice in this mode, nor where the heroine has none.
    if (const std::string voice = g_gameMode != GameMode::Diravi ? GetAttackVoiceName(heroine) : ""; !voice.empty())
        PlaySystemVoice(voice);
    // Asks with the level after the purchase. Without a notice m_bChosen stays set, and the next
    // press buys another level.
    if (AnnounceLevelLimits(heroine, g_battleStatus.heroines[heroine].level))
    {
        UseUpInput();      // the click is not for the notice
        m_bChosen = false; // nor the answer to the notice for another level
    }
    // Told last, so that the listener finds level and money already changed.
    if (m_listener)
        m_listener->OnNotify(kButtonPressed, this);
    NotifyPracticeEquipChanged(heroine);
}
