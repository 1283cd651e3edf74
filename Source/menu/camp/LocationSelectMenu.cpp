/*
 * Runs the location select from fade in to fade out. The menu makes a map child and one button for
 * each open location; a button that gains the focus reports its location through SelectLocation,
 * and the panel then tells of it. Pressing a button stores the location in the battle status and
 * in the main script's register A, then closes the menus. The script's wait is lifted only in
 * Update, when the fade out has ended. Menu, map and buttons take their draw order from whether
 * this menu is the current one.
 */
#include "menu/camp/LocationSelectMenu.h"

#include "adv/balloon/ScriptSequenceManager.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/party/BattleStatus.h"
#include "menu/camp/CampField.h"
#include "menu/camp/LocationSelectMenuMap.h"
#include "menu/camp/LocationStates.h"
#include "menu/common/LocationSprite.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/Button.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFadeFrames = 30;
constexpr int kPanelY = 32;
constexpr int kPanelAlpha = 160;
constexpr int kHard = 3; // difficulty

// Script flags: whom the badge counts, and the two bonuses that each heroine has had.
constexpr int kBadgeFlag = 268;
constexpr int kFirstBonusFlag = 248;
constexpr int kBonusHeroines = 6;
constexpr int kBonusLocation = 3;

// One set of draw priorities for the menu, its buttons and its map, so that all three move behind
// another menu together.
struct Priorities
{
    int panel;
    int buttons; // one more with the focus
    int map;
};
constexpr Priorities kInFront{DrawPriority::Window, DrawPriority::LocationButtons, DrawPriority::LocationMap};
constexpr Priorities kUnderOthers{DrawPriority::LocationPanelBehind, DrawPriority::LocationButtonsBehind,
                                  DrawPriority::LocationMapBehind};

// Locations that have another name plate while the story is at certain objectives.
struct ObjectiveSite
{
    // Both ends belong to the span, so {112, 112} covers the single objective 112.
    struct Span
    {
        int first;
        int last;
    };

    std::vector<int> locations;
    std::vector<Span> objectives;
    int plate;
    // Whether the panel still names a level for these locations while none of the objectives is
    // current.
    bool hasLevelOtherwise;

    bool IsCurrent() const
    {
        const int objective = CScriptSequenceManager::GetInstance().GetCurrentSequenceNo();
        return std::ranges::any_of(objectives,
                                   [=](Span span) { return objective >= span.first && objective <= span.last; });
    }
};

// Location 3, for example, has plate 1 at objectives 85 and 86. At other objectives it has its
// usual plate and, as its last field is false, no level. Location 8 keeps its level throughout.
const ObjectiveSite kSites[] = {
    {{0, 1}, {{0, 2}, {24, 26}, {112, 112}}, 0, false},
    {{3}, {{85, 86}}, 1, false},
    {{8}, {{42, 48}, {62, 68}, {82, 86}, {97, 99}, {107, 111}}, 2, true},
};

const ObjectiveSite* FindSite(int location)
{
    const auto site = std::ranges::find_if(
        kSites, [=](const ObjectiveSite& site) { return std::ranges::count(site.locations, location) > 0; });
    return site == std::end(kSites) ? nullptr : site;
}

// Buttons use this to ignore focus, presses and the mouse while another menu lies over the map.
bool IsInFront()
{
    return g_currentMenuType == MenuType::Location;
}

// Each heroine has two flags in a row, starting at 248: heroine 2 has 252 for the first bonus and
// 253 for the second. The first is due from a tension level of 5, the second from 10, and either
// one that is still unset is enough. A badge flag outside 0 to 5 names no heroine here, and the
// check keeps it from indexing past the tables.
bool IsBonusWaiting()
{
    const int heroine = GetScriptFlag(kBadgeFlag);
    if (heroine < 0 || heroine >= kBonusHeroines)
        return false;
    const int count = g_battleStatus.heroines[heroine].tensionLevel;
    const int flag = kFirstBonusFlag + 2 * heroine;
    return (GetScriptFlag(flag) < 1 && count > 4) || (GetScriptFlag(flag + 1) < 1 && count > 9);
}

// An icon on the map that zooms and glows with the focus. Its signs are collected once, in the
// constructor, so a change of the location's bits or of the objective shows only on a button made
// afterwards.
class CLocationButton final : public CButton
{
public:
    CLocationButton(CLocationSelectMenu& menu, int location, const LocationRow& row)
        : CButton(ButtonKind::Location), m_menu(&menu), m_nLocation(location), m_glow(128)
    {
        m_anime = menu.m_anime;
        m_nX = row.x;
        m_nY = row.y;
        m_nPattern = m_anime->GetPatternIndex(LocationAnime::Icons, location);
        m_zoom.Start(CounterMode::Decelerate, 20, 256, 320);
        AddSigns();
    }

    void Update() override
    {
        // The focus counts as 1 in the sum, which lifts the focused icon above neighbours that it
        // overlaps when zoomed.
        m_nPriority = IsInFront() ? kInFront.buttons + IsFocused() : kUnderOthers.buttons;
        m_glow.Increment();
        IsFocused() ? m_zoom.Increment() : m_zoom.Decrement();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const PointF place{float(x + m_nX), float(y + m_nY)};
        const int zoom = m_zoom.GetValue();
        if (IsFocused())
            m_anime->DrawScaled(target, m_anime->GetPatternIndex(LocationAnime::Highlight, 0), place.x, place.y, zoom,
                                zoom, DrawMode::Alpha, m_glow.GetValue());
        // The icon fades with the menu by sharing its alpha; if the menu is gone already, it is
        // drawn in full.
        const int alpha = m_menu ? m_menu->m_nAlpha : 256;
        m_anime->DrawScaled(target, m_nPattern, place.x, place.y, zoom, zoom, DrawMode::Alpha, alpha);
        for (const Sign& sign : m_signs)
            m_anime->Draw(target, sign.pattern, place.x + float(sign.offset.x), place.y + float(sign.offset.y),
                          DrawMode::Alpha, alpha);
    }

    void SetFocus(bool isFocused) override
    {
        // A focus that arrives while another menu is in front is turned into a loss of focus, so
        // it neither lights the icon nor changes the selected location.
        isFocused = isFocused && IsInFront();
        CButton::SetFocus(isFocused);
        m_glow.StartTo(CounterMode::Decelerate, 60, isFocused ? 256 : 128);
        if (isFocused && m_menu)
            m_menu->SelectLocation(m_nLocation);
    }

    void Execute() override
    {
        if (!IsInFront())
            return;
        // The choice has to be stored before the menus close. The visited bit set here also
        // removes the unvisited mark when the buttons are next made.
        g_battleStatus.location = m_nLocation;
        SetLocationBits(m_nLocation, LocationBit::Visited);
        g_mainScript->m_nRegisterA = m_nLocation;
        CMenuManager::GetInstance().CloseAll();
        CMenuManager::GetInstance().OnMenuClosed();
        g_nControllerState = ControllerState::MenuClosed;
    }

    void Close() override { Release(); }

    bool HitTestPixel(int x, int y) const override
    {
        return IsInFront() && m_anime->IsInside(m_nPattern, x, y, m_nX, m_nY);
    }

private:
    struct Sign
    {
        int pattern;
        Point offset;
    };

    // What stands around the icon.
    void AddSigns()
    {
        // The pattern is looked up only for a sign that is shown. This matters for badges, whose
        // frame would be -1 when the flag is 0.
        const auto add = [&](bool isShown, int anime, int frame, Point offset) {
            if (isShown)
                m_signs.push_back({m_anime->GetPatternIndex(anime, frame), offset});
        };
        const int state = GetLocationState(m_nLocation);
        const int badge = GetScriptFlag(kBadgeFlag);
        // The flag counts badges from 1 and the frames count from 0, so flag 3 shows frame 2.
        add(state & LocationBit::Badge && badge > 0, LocationAnime::Badges, badge - 1, {-28, 0});
        add(m_nLocation == kBonusLocation && IsBonusWaiting(), LocationAnime::BonusMark, 0, {-28, -24});
        add(!(state & LocationBit::Visited), LocationAnime::Marks, 0, {8, -18});
        add(state & LocationBit::FirstMark, LocationAnime::Marks, 1, {8, -6});
        add(state & LocationBit::SecondMark, LocationAnime::Marks, 2, {8, 6});
        // Exactly one name plate is added: the one of the current objective if the location has
        // such a site, otherwise its own.
        if (const ObjectiveSite* site = FindSite(m_nLocation); site && site->IsCurrent())
            add(true, LocationAnime::ObjectivePlates, site->plate, {});
        else
            add(true, LocationAnime::Plates, m_nLocation, {});
    }

    TObjectPointer<CLocationSelectMenu> m_menu;
    const int m_nLocation;
    CCounter m_glow;
    CCounter m_zoom;
    std::vector<Sign> m_signs;
};

} // namespace

// Below difficulty 3 the figure comes from the entry for difficulty 3, less 17; from there on it
// is the entry of the difficulty itself plus 3. An entry of 40 at index 3 thus gives 23 on the
// lower difficulties and 43 on difficulty 3. An entry of 16 would give -1 on the lower ones, and a
// negative figure counts as none.
std::optional<int> GetLocationLevelFigure(int location)
{
    const LocationRow* row = g_gameTables.locations.Find(location);
    const ObjectiveSite* site = FindSite(location);
    if (!row || (site && !site->hasLevelOtherwise && !site->IsCurrent()))
        return std::nullopt;
    const int level = GetGameLevel() < kHard ? row->levels[kHard] - 17 : row->levels[GetGameLevel()] + 3;
    return level >= 0 ? std::optional(level) : std::nullopt;
}

void ReturnToLocationSelect(int menuType)
{
    // Does nothing unless the menu returned to is the location select and its object still exists.
    // The cast relies on that slot holding a CLocationSelectMenu.
    if (const CObjectPointer& menu = GetMenuObject(MenuType::Location); menu && menuType == MenuType::Location)
        static_cast<CLocationSelectMenu*>(menu.Get())->TakeFocusBack();
}

CLocationSelectMenu::CLocationSelectMenu()
{
    m_anime = LoadSpriteOrEmpty("LocationSelect.spm");
    m_nAlpha = 0;
    m_counter.Start(CounterMode::Linear, kFadeFrames, 0, 256);
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    m_map.Set(MakeChild<CLocationSelectMenuMap>(*this, m_anime));
    AddButtons();
    // Comes after the map is made, since it hands the map its priority as well.
    SetPriorities();
    CPopupEffectManager::GetInstance().ReleaseAll();
    g_battleStatus.isLocationSelectOpen = true;
}

// The focus begins where the party is.
void CLocationSelectMenu::AddButtons()
{
    GetSystemCommand().ClearFocus();
    for (int location = 0; location < kMostLocations; ++location)
    {
        const LocationRow* row = g_gameTables.locations.Find(location);
        // A location needs both a table row, for its place, and the Open bit. The others leave
        // their entry in m_buttons null, which TakeFocusBack checks for.
        if (!row || !(GetLocationState(location) & LocationBit::Open))
            continue;
        CButton* button = MakeChild<CLocationButton>(*this, *this, location, *row);
        if (!button)
            continue;
        // Stored before the focus is given, because a button that gains the focus calls
        // SelectLocation, which reads this entry.
        m_buttons[location].Set(button);
        button->m_nPriority = kInFront.buttons;
        if (location == g_battleStatus.location)
            GetSystemCommand().SetFocus(button->m_nId);
    }
}

// Keys begin there as well, when the mouse has left it.
void CLocationSelectMenu::SelectLocation(int location)
{
    // The two part when the focus is lost: Update resets m_nSelected to -1, while m_nTold keeps
    // the last location for the panel and for TakeFocusBack.
    m_nSelected = m_nTold = location;
    GetSystemCommand().SetStart(m_buttons[location].Get());
}

void CLocationSelectMenu::TakeFocusBack()
{
    // Nothing has been told of yet, or its button is gone, so there is nowhere to return to.
    if (m_nTold < 0 || !m_buttons[m_nTold])
        return;
    GetSystemCommand().SetStart(m_buttons[m_nTold].Get()); // lists have starts of their own
    // A focus that something already holds is left alone.
    if (!g_focus)
        GetSystemCommand().SetFocus(m_buttons[m_nTold]->m_nId);
}

void CLocationSelectMenu::SetPriorities()
{
    // While fading out the menu keeps its front priorities even if the current menu type has
    // changed; otherwise its picture would drop behind in the middle of the fade.
    const Priorities& priorities = IsInFront() || m_step == Step::FadeOut ? kInFront : kUnderOthers;
    m_nPriority = priorities.panel;
    if (m_map)
        m_map->m_nPriority = priorities.map;
}

void CLocationSelectMenu::Update()
{
    SetPriorities();
    if (!g_focus)
        m_nSelected = -1;
    m_counter.Increment();
    m_nAlpha = m_counter.GetValue();
    // Once the menu is Ready the counter stays at its end, so later frames pass this check and
    // match neither branch below.
    if (!m_counter.IsAtEnd())
        return;
    if (m_step == Step::FadeIn)
        m_step = Step::Ready;
    else if (m_step == Step::FadeOut)
    {
        Release();
        g_battleStatus.isLocationSelectOpen = false;
        // Only a stopped script is set running; any other wait word is left as it is.
        if (g_nWaitWord == WaitWord::Stopped)
            g_nWaitWord = WaitWord::Run;
    }
}

void CLocationSelectMenu::Draw(CSurface& target, int x, int y)
{
    // The panel has no fade of its own: it appears when the fade in is complete and vanishes as
    // soon as the fade out begins.
    if (m_step != Step::Ready || m_nTold < 0)
        return;
    y += kPanelY;
    const auto draw = [&](int anime, int frame, int left, int top, int alpha = 256) {
        m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), float(x + left), float(y + top), DrawMode::Alpha,
                      alpha);
    };
    draw(LocationAnime::Panel, 0, 0, 0, kPanelAlpha);
    draw(LocationAnime::Titles, m_nTold, 24, 10);
    if (const std::optional<int> level = GetLocationLevelFigure(m_nTold))
    {
        draw(LocationAnime::LevelCaption, 0, 20, 72);
        DrawValueNumber(target, x + 140, y + 95, 0, *level);
    }
}

void CLocationSelectMenu::Close()
{
    // A second call must not start the fade again, which would put off the end that Update waits
    // for.
    if (m_step == Step::FadeOut)
        return;
    // Behind another menu there is no fade to show, so the menu is released at once.
    if (!IsInFront())
        return Release();
    m_step = Step::FadeOut;
    m_counter.Start(CounterMode::Linear, kFadeFrames, 256, 0);
    // The aim is set before the children are closed, as closing starts the map's zoom. Without a
    // selected location no row is found, and the zoom keeps the centre it has.
    if (const LocationRow* row = g_gameTables.locations.Find(m_nSelected); row && m_map)
        m_map->AimAt({row->x, row->y});
    CloseChildren(*this);
}
