/*
 * Runs the party's walk as a small state machine in which m_pfnStep holds the current step.
 * SeqField reads one button and hands it to Explore, which acts on it or picks a target column and
 * calls Move. With a target, Move sends the party off and switches to SeqMoveDone, which collects
 * presses until arrival and feeds the last one back into Explore. SeqLookAround and SeqMenuWait
 * are side steps that return to SeqField. Many calls on the way can change m_pfnStep, so it is
 * compared again before the walk goes on.
 */
#include "adv/menu/MenuManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/AttackLock.h"
#include "game/save/LastSave.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/InputState.h"
#include "ui/EaseWord.h"
#include "ui/ScreenAccess.h"

#include <algorithm>
#include <utility>

namespace fieldmap
{
namespace
{

constexpr int kPauseAfterMenu = 10;
constexpr int kEnemyPauseAfterMenu = 60;

constexpr int kLookAcceleration = 2;
constexpr int kLookSpeed = 16;
constexpr int kLookBack = 32 | kEaseOut;

constexpr int kStoryStates = ControllerState::Play | ControllerState::Auto | ControllerState::Skip;

constexpr std::uint32_t kWays = InputBit::Up | InputBit::Down;

// Of the buttons for what is done between two steps: talk, menu and map.
std::uint32_t ReadPress()
{
    // At most one button comes back, Decide before Cancel before Fourth, and 0 for none, so
    // callers may compare with ==.
    const InputState& input = g_inputState;
    if (input.IsTriggered(InputBit::Decide) || input.LeftClick())
        return InputBit::Decide;
    if (input.IsTriggered(InputBit::Cancel) || input.RightClick())
        return InputBit::Cancel;
    return input.trigger[0] & InputBit::Fourth;
}

int ChangeLookSpeed(int speed, std::uint32_t less, std::uint32_t more)
{
    // `less` wins when both are held, and releasing both stops at once. A reversal brakes first:
    // 16 becomes 14, then 12, down to -16.
    if (g_inputState.IsHeld(less))
        return std::max(speed - kLookAcceleration, -kLookSpeed);
    return g_inputState.IsHeld(more) ? std::min(speed + kLookAcceleration, kLookSpeed) : 0;
}

} // namespace

void CFieldMapManager::SeqField()
{
    Explore(ReadPress());
}

void CFieldMapManager::Explore(std::uint32_t press)
{
    if (!(g_nControllerState & kStoryStates))
        return BeginMenuWait(); // a hotkey has opened something
    if (m_opPlayer->IsDown())
        return m_opPlayer->GetUp();
    if (!m_opPlayer->IsIdle() || CPopupEffectManager::GetInstance().HasGetItemRare())
        return;
    if (m_nInputPause >= 1)
    {
        // The press of a paused step is dropped, also in the one that reaches 0. A pause of 10
        // swallows ten calls and the eleventh listens again.
        if (--m_nInputPause == 0)
            EaseAttackLock();
        return;
    }
    // A script beside the walk may have added an event since the last step.
    if (m_nResultEvent == FieldResult::None && EndAtScriptEvent())
        return;
    // Counted only once the input pause is over. While it lasts, enemies stay put unless the party
    // steps, as AcceptStep sets it to 0.
    m_nMovePause = std::max(m_nMovePause - 1, 0);

    Column* target = nullptr;
    const bool hasActed = press == InputBit::Decide && Interact();
    // Decide found nothing to act on and is still held, so it turns into looking around, starting
    // from rest.
    if (press == InputBit::Decide && !hasActed && g_inputState.IsHeld(InputBit::Decide))
    {
        m_lookSpeed = {};
        m_pfnStep = &CFieldMapManager::SeqLookAround;
    }
    else if (press == InputBit::Cancel)
    {
        BeginMenuWait();
        CMenuManager::GetInstance().OpenOverGame(MenuType::Party);
    }
    else if (press == InputBit::Fourth)
        m_opMiniMap->NextMode();
    else if (!hasActed)
        target = ReadDirection(press);

    // Whatever has just begun is not walked away from.
    const auto goesOn = [this] { return m_pfnStep == &CFieldMapManager::SeqField; };
    // Interact and ReadDirection may already have left the walk, and then AcceptStep must not run.
    // AcceptStep can call EndField, hence the second goesOn below.
    if (target && !(goesOn() && AcceptStep(*target)))
        target = nullptr;
    if (hasActed || target)
        NoteWalk();
    if (goesOn() && m_nMovePause <= 0)
        Move(target);
}

// The column that the held key leads to, or else `press`; null for none.
Column* CFieldMapManager::ReadDirection(std::uint32_t press)
{
    // Two latches stop a held key from repeating. The vertical one falls with a new Up or Down
    // press or when neither is held; the other falls only when no direction is held, and until
    // then even a new press gives null. Left and right go before up and down.
    const InputState& input = g_inputState;
    const std::uint32_t ways = press & kWays;
    if (ways || !input.IsHeld(kWays))
        m_isVerticalLatched = false;
    if (!input.IsHeld(InputBit::Directions))
        m_isDirectionLatched = false;
    else if (m_isDirectionLatched)
        return nullptr;
    else if (input.IsHeld(InputBit::Left | InputBit::Right))
        return GoSideways(input.IsHeld(InputBit::Left) ? Direction::Left : Direction::Right);
    // A remembered tap in `ways` counts even if the key is up again, and takes precedence over
    // what is held. With both bits set, Up wins.
    if (!m_isVerticalLatched && (ways || input.IsHeld(kWays)))
        return GoUpOrDown((ways ? ways : input.held[0]) & InputBit::Up ? Direction::Up : Direction::Down,
                          ways || input.IsTriggered(InputBit::Up));
    return nullptr;
}

Column* CFieldMapManager::GoSideways(int direction)
{
    Column& column = *m_opPlayer->GetColumn();
    // The way must be open before the link is tried. A link that takes the step leaves no column
    // to walk to.
    return column.Has(direction) && !TryExitLink(column, direction) ? column.Neighbour(direction) : nullptr;
}

Column* CFieldMapManager::GoUpOrDown(int direction, bool isJustPressed)
{
    Column& column = *m_opPlayer->GetColumn();
    const CRelayPoint* relay = GetOccupant<CRelayPoint>(&column);
    // Only a fresh Up leaves through the relay point; a key still held on arrival does not.
    if (direction == Direction::Up && isJustPressed && relay && relay->ShowsStandMark())
    {
        m_nMapNo == FieldMapNo::Random ? LeaveRandomMap() : void(TakeExit(relay->GetDestination()));
        return nullptr;
    }
    // No latch is set for a side step, so a held key is read again at the next one. A real step up
    // or down sets it, and one press moves one row.
    if (!column.Has(direction) || TryExitLink(column, direction))
        return CFieldMap::FindSideStep(column, direction);
    m_isVerticalLatched = true;
    return column.Neighbour(direction);
}

// A script can keep the party out of the areas that it knows.
bool CFieldMapManager::AcceptStep(const Column& target)
{
    if (!CFieldMap::CanEnter(target, true))
        return false;
    const int event = CFieldMapData::GetInstance().GetAreaEventId();
    // No event, a column in the leader's own area or an unrevealed area lets the step through.
    // With event 5 and a revealed area next door, both members only turn towards it and the field
    // ends with event 5.
    if (event < 0 || target.area == m_opPlayer->GetArea() || !target.area->IsRevealed())
    {
        m_nMovePause = 0;
        return true;
    }
    for (CUnit* member : {GetLeader(), GetPartner()})
        if (member)
            member->FaceColumn(target);
    EndField(event);
    return false;
}

// Also without a step of the party: the enemies do not wait for it.
void CFieldMapManager::Move(Column* target)
{
    if (target)
        MoveParty(*target);
    // The leader already has her destination here, and her column is still taken as the one she
    // leaves. Doors come afterwards, so that one somebody has just set out for stays open.
    MoveEnemies(m_opPlayer->GetColumn(), target);
    for (const TObjectPointer<CDoor>& door : m_doors)
        if (door && door->IsOpen() && door->GetColumn()->units.empty() && !IsWalkedTo(*door->GetColumn()))
            door->Close();
    if (!SightingCheck())
        ContactCheck();
}

bool CFieldMapManager::IsWalkedTo(const Column& column) const
{
    return std::ranges::any_of(GetAllUnits(), [&](const CUnit* unit) { return unit->IsWalkingTo(column); });
}

// A passive unit in the way changes places with the leader.
void CFieldMapManager::MoveParty(Column& target)
{
    // With the leader in column 4 and a passive unit in 5, each walks to the other's place. Only
    // the first unit of the column is looked at.
    if (!target.units.empty() && target.units.front()->IsPassive())
        target.units.front()->SetDestination(*m_opPlayer->GetColumn());
    for (CUnit* member : {GetLeader(), GetPartner()})
    {
        if (!member)
            continue;
        member->FaceColumn(target);
        member->SetDestination(target);
    }
    m_nPress = 0;
    // Arrows held at the start are noted, so that SeqMoveDone takes only those pressed on the way
    // as new.
    m_nHeldWays = g_inputState.held[0] & kWays;
    m_pfnStep = &CFieldMapManager::SeqMoveDone;
}

// The leader walks `from` one column `to` another, or stands; nobody slips through her.
void CFieldMapManager::MoveEnemies(const Column* from, const Column* to)
{
    std::vector<CUnit*> enemies = GetEnemies();
    // Lowest path distance first; the stable sort keeps equals in their order.
    std::ranges::stable_sort(enemies, {}, &CUnit::GetPathDistance);
    std::vector<CUnit*> walkers;
    // Every enemy decides before the first one gets a destination, so no decision sees half of the
    // moves made.
    std::ranges::copy_if(enemies, std::back_inserter(walkers), &CUnit::ThinkMove);
    for (CUnit* enemy : walkers)
        if (Column* step = enemy->GetWantedStep(); step && !(enemy->GetColumn() == to && step == from))
            enemy->SetDestination(*step);
}

// What the player presses on the way is done at its end, unless something happens there.
void CFieldMapManager::SeqMoveDone()
{
    const std::uint32_t heldWays = g_inputState.held[0] & kWays;
    // The bits held now but not at the last call: Up held throughout gives nothing, Down added to
    // it gives Down.
    const std::uint32_t way = heldWays & ~std::exchange(m_nHeldWays, heldWays);
    if (const std::uint32_t press = g_nControllerState & kStoryStates ? ReadPress() : 0)
        m_nPress = press;
    else if (way && !(m_nPress & ~kWays)) // behind a button, an arrow is meant for what that opens
        m_nPress = way;
    if (SightingCheck() || ContactCheck() || !(m_opPlayer->IsIdle() || m_opPlayer->IsDown()))
        return;
    // Set before ArrivalCheck, so that a step chosen there is kept and can be told apart. Either
    // way the next step runs within this call, without an idle one between two columns.
    m_pfnStep = &CFieldMapManager::SeqField;
    ArrivalCheck(true);
    if (m_pfnStep == &CFieldMapManager::SeqField)
        Explore(m_nPress);
    else if (m_pfnStep)
        (this->*m_pfnStep)();
}

void CFieldMapManager::SeqLookAround()
{
    if (!g_inputState.IsHeld(InputBit::Decide))
    {
        m_opPlayer->CenterView(kLookBack);
        m_pfnStep = &CFieldMapManager::SeqField;
        return;
    }
    m_lookSpeed = {ChangeLookSpeed(m_lookSpeed.x, InputBit::Left, InputBit::Right),
                   ChangeLookSpeed(m_lookSpeed.y, InputBit::Up, InputBit::Down)};
    // The speed is added to the scroll as it is now, which was clamped last time, so pushing
    // against the edge builds up no distance to undo.
    const Point scroll =
        m_opFieldMap->ClampScroll({GetScrollXClamped(true) + m_lookSpeed.x, GetScrollYClamped(true) + m_lookSpeed.y});
    SetScrollX(scroll.x);
    SetScrollY(scroll.y);
}

void CFieldMapManager::BeginMenuWait()
{
    ShowOverlay(false);
    m_pfnStep = &CFieldMapManager::SeqMenuWait;
}

void CFieldMapManager::SeqMenuWait()
{
    // The walk resumes once play, auto or skip is back. Who leads may have changed meanwhile, so
    // leader and partner are renewed before the overlay is shown.
    if (!(g_nControllerState & kStoryStates))
        return;
    ChangeLeader();
    ChangePartner();
    RefreshLeader();
    ShowOverlay(true);
    RefreshLevelLabels();
    m_nInputPause = kPauseAfterMenu;
    // The 60 begin to count after the 10 of input: if the party stands, enemies first move in the
    // 70th call of Explore.
    m_nMovePause = kEnemyPauseAfterMenu;
    m_pfnStep = &CFieldMapManager::SeqField;
}

} // namespace fieldmap
