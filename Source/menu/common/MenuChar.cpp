/*
 * Moves, lights and draws the dress-up model of one heroine and turns focus and presses on her
 * into choices. Update advances the counters, applies the fall and lets Wander decide what comes
 * next; GoTo starts a walk, run or jump and StartIdling ends it. SetDisplayMode only sets
 * m_bLinesUp, and Wander acts on it once her feet are on the floor. Presses go to the open menu if
 * it chooses heroines, otherwise to the character bar. Figures for the ranking skip the falling,
 * the wandering and the equipped costume.
 */
#include "menu/common/MenuChar.h"

#include "base/Random.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/common/MenuCharManager.h"
#include "menu/common/MenuKit.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"

#include <algorithm>
#include <cstdlib>

namespace
{

// One entry for each Gait in the order of the enum, as many as m_motions holds; LoadModel walks
// both with the same index.
constexpr unsigned kMotionNumbers[] = {0, 2, 5, 16}; // by Gait
constexpr int kFirstUnitNumber = -100;               // with the costume manager, where no script or battle looks

constexpr int kSpacing = 80;
constexpr int kLeftLine = 80;
constexpr int kRightLine = 760;
constexpr int kTouchHeight = 150;

constexpr int kLongestWalk = 63;
constexpr int kLongestRun = 255;
constexpr int kWalkSpeed = 2;
constexpr int kRunSpeed = 8;
// A jump crosses any distance in this time. Upwards it starts at 32 and loses 2 a frame, so she
// peaks at 272 pixels and is back on the floor after 33 steps.
constexpr int kJumpFrames = 32;
constexpr int kJumpSpeed = 32;
constexpr int kGravity = 2;

constexpr int kFadeFrames = 8;
constexpr int kDimFrames = 16;
constexpr int kDisabledLight = 128;
constexpr int kUnfocusedLight = 192;
constexpr int kOutlineWidth = 4;
constexpr int kOutlineColor = 0x666666;
constexpr int kRoleHeight = -20;
constexpr int kNewMarkHeight = 28;

int GetRandomX()
{
    return g_randomEngine.Between(0, g_nBaseScreenWidth - 1);
}

// Among what the open menu lists.
bool HasNewItems(int heroine)
{
    const ITEMSTORAGE& items = GetItemStorage();
    if (g_currentMenuType == MenuType::Weapon)
        return items.HasNewWeaponOf(heroine) || items.HasNewCommandOf(heroine) || items.HasNewSharedCommand();
    // Any other menu type has no new items to show.
    return g_currentMenuType == MenuType::Costume && items.HasNewCostumeFor(heroine);
}

} // namespace

CMenuChar::CMenuChar(int heroine, int x)
    : CButton(ButtonKind::Party), m_nHeroine(heroine), m_bOfRanking(g_currentMenuType == MenuType::Ranking),
      m_model(std::make_unique<CDressUpUnit>())
{
    // Matches m_bActive, which starts as false; SetActive puts her into the list when she becomes
    // active.
    RemoveFromButtonList();
    m_nPriority = DrawPriority::CharacterBar;
    m_nX = x >= 1 ? x : GetRandomX();
    m_nY = kFloor;
    m_nWidth = kSpacing;
    m_anime = LoadSpriteOrEmpty("MenuChar.spm");
    m_blink.Start(CounterMode::Cycle, kFadeFrames, 128, 256);
    LoadModel();
    // Each heroine gets a number of her own, such as -103 for heroine 3. The manager is handed the
    // model itself, so it must be unregistered before the model goes.
    if (!m_bOfRanking)
        GetCostumeManager().RegisterUnit(kFirstUnitNumber - heroine, *m_model, heroine);
}

CMenuChar::~CMenuChar()
{
    GetCostumeManager().UnregisterUnit(*m_model);
}

void CMenuChar::Release()
{
    // The destructor does this too, which covers a figure that is destroyed without Release.
    GetCostumeManager().UnregisterUnit(*m_model);
    CButton::Release();
}

void CMenuChar::LoadModel()
{
    m_model->Load(g_contentPack.get(), CCostumeManager::GetHeroineUnitFile(m_nHeroine));
    for (std::size_t gait = 0; gait < m_motions.size(); ++gait)
    {
        auto motion = std::make_shared<CDressUpMotion>();
        const std::string& file = m_model->GetMotionFileName(kMotionNumbers[gait]);
        // A motion without a file name, or one that fails to load, is kept as null for its gait.
        m_motions[gait] = !file.empty() && motion->Load(g_contentPack.get(), file) ? std::move(motion) : nullptr;
    }
    StartIdling();
    // Measured after the idle motion is set and then kept, so the marks above her head do not bob
    // while she moves.
    m_nHeadTop = GetHeadTop();
}

void CMenuChar::UpdateCharSprite()
{
    if (!m_bOfRanking)
        GetCostumeManager().ApplyCostume(*m_model, m_nHeroine);
}

void CMenuChar::LoadCostumeUnit(int weaponRow, std::span<const int> costumeRows)
{
    const CCostumeManager& costumes = GetCostumeManager();
    // Comes before the weapon and the costumes, which are put on top of the heroine's basic unit.
    // UpdateCharSprite does nothing for a ranking figure, so it does not replace this outfit.
    costumes.LoadHeroineUnit(*m_model);
    if (const WeaponRow* weapon = GetWeaponData(weaponRow))
        m_model->AddItem(weapon->dressUpItem);
    for (const int row : costumeRows)
        costumes.ApplyCostumeSet(*m_model, row);
}

int CMenuChar::GetHeadTop()
{
    Point corners[4];
    m_model->GetMarkerPoints(&corners[0], &corners[1], &corners[2], &corners[3]);
    // Y grows downwards, so the smallest of the four corners is the highest.
    return std::ranges::min(corners, {}, &Point::y).y;
}

// From one menu to the next she only stays.
void CMenuChar::Show()
{
    if (m_bVisible)
        return;
    // The manager may name another unit file for her than the one that was loaded. This runs
    // before UpdateCharSprite below, so that a reloaded model is dressed as well.
    if (!m_bOfRanking && m_model->GetFileName() != CCostumeManager::GetHeroineUnitFile(m_nHeroine))
        LoadModel();
    m_bVisible = true;
    m_light.Start(CounterMode::Linear, kFadeFrames, 0, m_bEnabled ? 256 : kDisabledLight);
    UpdateCharSprite();
}

void CMenuChar::Hide()
{
    m_bVisible = false;
}

void CMenuChar::SetActive(bool isActive)
{
    // Only a change touches the button list, so repeated calls do not enter her twice.
    if (isActive != m_bActive)
        isActive ? AddToButtonList() : RemoveFromButtonList();
    m_bActive = isActive;
    m_bHasNewItems = isActive && HasNewItems(m_nHeroine);
}

void CMenuChar::SetEnabled(bool isEnabled)
{
    m_bEnabled = isEnabled;
    m_light.StartTo(CounterMode::Linear, kDimFrames, isEnabled ? 256 : kDisabledLight);
}

void CMenuChar::Marker::Set(Mark next)
{
    const bool isWanted = next != Mark::None;
    // Setting the mark that is already on leaves its fade alone; another mark starts again from 0.
    // When it is switched off, `mark` keeps its value, because DrawMarker still needs the picture
    // while it fades out.
    if (isWanted && (!isOn || next != mark))
    {
        mark = next;
        alpha.Start(CounterMode::Linear, kFadeFrames, 0, 256);
    }
    else if (!isWanted && isOn)
        alpha.StartTo(CounterMode::Linear, kFadeFrames, 0);
    isOn = isWanted;
}

void CMenuChar::SetRole(Mark role)
{
    m_role.Set(role);
}

void CMenuChar::SetSelected(bool isSelected)
{
    m_selection.Set(isSelected ? Mark::Selection : Mark::None);
}

// Moving

void CMenuChar::SetDisplayMode(int mode)
{
    // Also in the same mode: the party may have changed since.
    m_nMode = mode;
    m_bLinesUp = mode != FigureMode::Wandering;
}

int CMenuChar::GetPlaceInLine() const
{
    // Each member who comes before her in the order takes 80 pixels. With two of them ahead, she
    // stands at 80 + 160 = 240 on the left or at 920 on the right.
    int x = m_nMode == FigureMode::LinedUpLeft ? kLeftLine : kRightLine;
    for (int place = 0; place < HeroineOrderB(m_nHeroine); ++place)
        x += CBattleCommon::g_battleStatus.IsMember(HeroineOrderA(place)) ? kSpacing : 0;
    return x;
}

void CMenuChar::StartIdling()
{
    m_gait = Gait::Idle;
    // Update copies m_way into m_nX only while she moves, and GoTo starts from m_nX, so the
    // counter is brought to where she stands.
    m_way.SetValue(m_nX);
    m_nIdleFrames = 120 + g_randomEngine.Between(0, 239);
    m_model->SetMotion(m_motions[static_cast<int>(Gait::Idle)], true);
}

void CMenuChar::GoTo(int x, Gait gait)
{
    const int speed = gait == Gait::Run ? kRunSpeed : kWalkSpeed;
    // At least one frame, since a walk of a single pixel would come to 1 / 2 = 0.
    const int frames = gait == Gait::Jump ? kJumpFrames : std::max(std::abs(x - m_nX) / speed, 1);
    m_gait = gait;
    m_way.Start(CounterMode::Linear, frames, m_nX, x);
    m_nFallSpeed = gait == Gait::Jump ? -kJumpSpeed : 0;
    m_model->SetFacing(x > m_nX);
    m_model->SetMotion(m_motions[static_cast<int>(gait)], gait != Gait::Jump);
}

void CMenuChar::Wander()
{
    // Lining up cuts a walk or run short but waits for the end of a jump, so she never changes
    // course in the air.
    if (m_bLinesUp && m_nY == kFloor)
    {
        m_bLinesUp = false;
        const int place = GetPlaceInLine();
        const int distance = std::abs(place - m_nX);
        // Up to 63 pixels she walks, up to 255 she runs, and beyond that she jumps. 63 / 2 and 255
        // / 8 both give 31 frames and a jump takes 32, so the whole party falls into line in about
        // the same time.
        if (distance > 0)
            GoTo(place, distance <= kLongestWalk ? Gait::Walk : distance <= kLongestRun ? Gait::Run : Gait::Jump);
        else if (m_gait != Gait::Idle)
            StartIdling();
    }
    else if (m_gait != Gait::Idle)
    {
        if (m_way.IsAtEnd())
            StartIdling();
    }
    else if (m_nMode != FigureMode::Wandering)
        m_model->SetFacing(m_nMode == FigureMode::LinedUpLeft); // towards the middle
    else if (--m_nIdleFrames <= 0)
        GoTo(GetRandomX(), Gait::Walk);
}

void CMenuChar::Update()
{
    if (!m_bVisible)
        return;
    if (m_gait != Gait::Idle)
    {
        m_way.Increment();
        m_nX = m_way.GetValue();
    }
    if (!m_bOfRanking)
    {
        // The floor stops her. While she stands, the fall speed may climb to its limit without
        // effect, and GoTo sets it anew for each move.
        m_nY = std::min(m_nY + m_nFallSpeed, kFloor);
        m_nFallSpeed = std::min(m_nFallSpeed + kGravity, kJumpSpeed);
        Wander();
    }
    for (CCounter* counter : {&m_light, &m_blink, &m_role.alpha, &m_selection.alpha})
        counter->Increment();
    m_model->Update(1);
    CButton::Update();
}

// Drawing and choosing

void CMenuChar::DrawMarker(CSurface& target, const Marker& marker, int x, int y)
{
    const int alpha = marker.alpha.GetValue();
    if (alpha <= 0)
        return;
    const auto pattern = [&](int frame) { return m_anime->GetPatternIndex(static_cast<int>(marker.mark), frame); };
    m_anime->Draw(target, pattern(0), float(x), float(y), DrawMode::Alpha, alpha);
    // The glow swings between half and all of the mark's own alpha: at alpha 128 it runs from 64
    // to 128, so it fades along with the picture.
    m_anime->Draw(target, pattern(1), float(x), float(y), DrawMode::AlphaAdd, alpha * m_blink.GetValue() / 256);
}

void CMenuChar::Draw(CSurface& target, int x, int y)
{
    if (!m_bVisible)
        return;
    x += m_nX;
    y += m_nY;
    // While a menu is choosing a heroine, enabled figures without focus get a fixed 192 in place
    // of m_light; disabled ones keep their darker light.
    const bool isPassedOver = FindHeroineChooser() && !IsFocused() && m_bEnabled;
    m_model->Draw(target, float(x), float(y), 256, 256, 0, DrawMode::Dark,
                  isPassedOver ? kUnfocusedLight : m_light.GetValue(), kOutlineWidth, DrawMode::Color, kOutlineColor);
    if (m_pulse.GetLevel() > 0)
        m_model->Draw(target, float(x), float(y), 256, 256, 0, DrawMode::AddTint, static_cast<int>(m_pulse.GetColor()));
}

void CMenuChar::DrawMarks(CSurface& target, int x, int y)
{
    if (!m_bVisible)
        return;
    x += m_nX;
    y += m_nY;
    DrawMarker(target, m_role, x, y + kRoleHeight);
    // The role was drawn relative to her feet; what follows hangs above her head. A "new" mark
    // takes the lower place and pushes the selection up by 28 pixels.
    y += m_nHeadTop;
    if (m_bHasNewItems)
    {
        y -= kNewMarkHeight;
        DrawNewMark(target, x - 16, y);
    }
    DrawMarker(target, m_selection, x, y);
}

bool CMenuChar::HitTestPixel(int x, int y) const
{
    // The area is as wide as the spacing, so neighbours in line do not overlap: at x 240 it spans
    // 200 to 280. It follows m_nY and rises with her in a jump.
    return IsOnScreen(x, y) && y < kFloor &&
           Rect{m_nX - kSpacing / 2, m_nY - kTouchHeight, m_nX + kSpacing / 2, m_nY}.Contains(x, y);
}

void CMenuChar::SetFocus(bool isFocused)
{
    CButton::SetFocus(isFocused);
    if (HeroineChooser* chooser = FindHeroineChooser(); chooser && isFocused)
        chooser->SelectChar(m_nHeroine);
}

void CMenuChar::Execute()
{
    // A figure can be disabled while it is still in the button list, so the press is turned away
    // here.
    if (!m_bEnabled)
        return;
    if (HeroineChooser* chooser = FindHeroineChooser())
        chooser->DecideChar(m_nHeroine);
    else
        GetCharacterBar().Select(m_nHeroine);
}
