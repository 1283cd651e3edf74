/*
 * Ties each difficulty to the party level that a location demands, and offers the five as buttons.
 * The field map's number leads to its location, whose row holds one required level per difficulty,
 * and the highest heroine's level is measured against it. The window lowers a setting that is too
 * high before it makes its buttons. These ask the same functions again at each update, press and
 * draw, so they follow a change of the party's level while the window is open.
 */
#include "menu/camp/GameLevelWindow.h"

#include "base/Format.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "state/DataTables.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/Notices.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr const char* kNames[kGameLevels] = {"VERY EASY", "EASY", "NORMAL", "HARD", "VERY HARD"};

// Animations of "GameLevelButton.spm". Buttons have a frame for each difficulty; digits carry their places.
enum LevelAnime
{
    Background,
    Locked,
    Allowed,
    Current,
    Units,
    Tens,
};

constexpr int kFocusColor = 0xC08040;
constexpr int kCurrentFocusColor = 0xFF8040;

class CGameLevelButton final : public CButton
{
public:
    CGameLevelButton(std::shared_ptr<CAnime> sprite, int level) : CButton(ButtonKind::PartyBonus), m_nLevel(level)
    {
        m_anime = std::move(sprite);
        m_nPriority = DrawPriority::Window;
        m_nX = 213;
        m_nY = 90 + 40 * level;
        // The locked look gives the size for all three looks.
        const ANIMEPATTERN& look = m_anime->Pattern(m_anime->GetPatternIndex(Locked, level));
        m_nWidth = look.m_nWidth;
        m_nHeight = look.m_nHeight;
    }

    void Update() override
    {
        // Set before the base class updates, so that it works with this frame's answer.
        m_bDisabled = !IsGameLevelAllowed(m_nLevel);
        CButton::Update();
    }

    void Execute() override
    {
        // Asked again, as m_bDisabled is only as fresh as the last update.
        if (IsGameLevelAllowed(m_nLevel))
            SetGameLevel(m_nLevel);
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const auto draw = [&](LevelAnime anime, int frame, std::uint32_t mode = DrawMode::Normal, int param = 256) {
            m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), float(x + m_nX), float(y + m_nY), mode,
                          param);
        };
        // Locked comes before Current: a difficulty that is set but not allowed shows what it
        // requires.
        const LevelAnime look = !IsGameLevelAllowed(m_nLevel) ? Locked : m_nLevel == GetGameLevel() ? Current : Allowed;
        if (IsFocused())
            draw(look, m_nLevel, DrawMode::AddColor, look == Current ? kCurrentFocusColor : kFocusColor);
        else
            draw(look, m_nLevel);
        if (look != Locked)
            return;
        const int required = GetRequiredLevelHere(m_nLevel);
        // The frame is the digit: 25 draws frame 5 of Units and frame 2 of Tens, 7 draws no tens.
        // Only the last two digits are shown.
        draw(Units, required % 10);
        if (required >= 10)
            draw(Tens, required / 10 % 10);
    }

private:
    const int m_nLevel;
};

void LowerGameLevel()
{
    const int highest = GetHighestAllowedGameLevel();
    if (highest >= GetGameLevel())
        return;
    // The message names the old difficulty, so it has to come before the change.
    ShowInfoMessage(Format("パーティのレベルが %s に満たないため、難易度を %s に変更します", kNames[GetGameLevel()],
                           kNames[highest]),
                    Notice::Warning);
    SetGameLevel(highest);
}

} // namespace

int GetPartyLevel()
{
    // A negative level counts as 0, so a difficulty that requires 0 stays allowed.
    return std::max(std::ranges::max(g_battleStatus.heroines, {}, &HeroineStatus::level).level, 0);
}

int GetRequiredLevel(int mapNo, int gameLevel)
{
    const FIELDMAPINFO* map = GetFieldTables().maps.Find(mapNo);
    const LocationRow* location = map ? g_gameTables.locations.Find(map->LocationNo) : nullptr;
    // An unknown map, a map without a location or a difficulty out of range requires 0, which any
    // party meets.
    return location && gameLevel >= 0 && gameLevel < kGameLevels ? location->levels[gameLevel] : 0;
}

int GetRequiredLevelHere(int gameLevel)
{
    return GetRequiredLevel(g_battleStatus.fieldMap, gameLevel);
}

bool IsGameLevelAllowed(int gameLevel)
{
    return GetPartyLevel() >= GetRequiredLevelHere(gameLevel);
}

int GetHighestAllowedGameLevel()
{
    // Goes down from the hardest. 0 is never tested: it is the answer even where its own
    // requirement is not met.
    int level = kGameLevels - 1;
    while (level > 0 && !IsGameLevelAllowed(level))
        --level;
    return level;
}

CGameLevelWindow::CGameLevelWindow()
{
    m_anime = LoadSpriteOrEmpty("GameLevelButton.spm");
    m_nPriority = DrawPriority::Window;
    m_nX = 190;
    m_nY = 40;
    LowerGameLevel();
    for (int level = 0; level < kGameLevels; ++level)
        MakeChild<CGameLevelButton>(*this, m_anime, level);
}

void CGameLevelWindow::Draw(CSurface& target, int x, int y)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(Background, 0), float(x + m_nX), float(y + m_nY));
}
