/*
 * Turns a unit's buttons and stick into a command slot, and leaves that slot and its move in
 * m_nNextCommand and m_nPendingWaza for the start of the move. ChooseCommand tries the burst
 * first, then the attack button, then the second button. During a hit-stop BufferCommand collects
 * slots in m_commandBuffer instead, and TakeBufferedCommand picks one of them, which ChooseCommand
 * keeps unless a burst replaces it. The permission flags of the attack results tell which places
 * of a chain are still open. RequestEvasion is a path of its own and ends in m_nRequestedMotion.
 */
#include "battle/unit/Meka.h"

#include "battle/motion/Motion.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>

// From buttons and stick to a command slot, or to an evasion. MekaMoveStart.cpp starts the move.

namespace
{

using CBattleCommon::g_battleStatus;

// The first argument of ResolveCommand.
constexpr int kSecondButton = 0;
constexpr int kAttackButton = 1;

// The second: how the button was pressed.
enum InputKind : int
{
    kGroundChain = 0,
    kGroundSideways = 1,
    kGroundDown = 2,
    kAirChain = 3,
    kAirSideways = 4,
    kAirDown = 5,
    kDoubleSideways = 6,
    kDoubleDown = 7,
    kInputKinds = 8,
};

constexpr int kGroundSideSlot = CommandSlot::GroundSingle;
constexpr int kGroundDownSlot = CommandSlot::GroundSingle + 1;
constexpr int kDoubleSideSlot = CommandSlot::Double;
constexpr int kDoubleDownSlot = CommandSlot::Double + 1;
constexpr int kDownAbilitySlot = CommandSlot::Ability + 1;

// Indexed by InputKind, so the order here has to follow that enum.
constexpr int kSlotOfKind[kInputKinds] = {CommandSlot::Ground, kGroundSideSlot,        kGroundDownSlot,
                                          CommandSlot::Air,    CommandSlot::AirSingle, CommandSlot::AirSingle + 1,
                                          kDoubleSideSlot,     kDoubleDownSlot};

// Of the commands that were entered during a hit-stop, the first of these starts.
constexpr int kBufferOrder[] = {16, 17, 19, 18, 6, 7, 14, 15, 8, 9, 10, 11, 12, 13, 0, 1, 2, 3, 4, 5};

constexpr int kChainInputs = 5; // the sixth place of a chain is never reached by the button
constexpr int kDoubleTapFrames = 10;

constexpr int kStickDown = 0;

bool IsChosen(int result)
{
    // Slots count from 0 and every CommandResult is negative, so one int carries either a slot or
    // the reason why there is none.
    return result >= 0;
}

// The move record in one of the unit's command slots; -1 without one.
int FindSlotMove(const CMeka& unit, int slot)
{
    // A slot record can name a move that the current unit group lacks; such a slot counts as
    // empty.
    const CommandSlotRecord* record = CBattleCommon::FindCommandSlot(unit.m_nWeaponListNo, slot);
    return record && unit.m_pMekaGroup->HasWaza(record->move) ? record->move : -1;
}

void Choose(CMeka& unit, int slot)
{
    // The two fields belong together: ChooseCommand takes a pending move of 0 or more as a choice
    // already made.
    unit.m_nNextCommand = slot;
    unit.m_nPendingWaza = FindSlotMove(unit, slot);
}

// The slot itself when it can be used now.
int TrySlot(const CMeka& unit, int slot)
{
    // Only compares, and spends nothing. A gauge that exactly equals the cost is enough.
    const int move = FindSlotMove(unit, slot);
    if (move < 0)
        return CommandResult::NoMove;
    return unit.GetExcite() >= unit.GetExciteCost(move) ? slot : CommandResult::NoExcite;
}

// The filled places of a chain up to the first that has not been used, and what extends the chain.
std::vector<int> ListChain(const CMeka& unit, bool isGround)
{
    const int first = isGround ? CommandSlot::Ground : CommandSlot::Air;
    // The weapon may offer fewer places than the button can reach; the smaller number counts.
    // IsLastComboCommand uses the same limit, and the two must agree on where a chain ends.
    const int length = std::min(g_battleStatus.GetWeaponSlotCount(unit.GetHeroine(), isGround), kChainInputs);
    std::vector<int> slots;
    for (int slot = first; slot < first + length; ++slot)
    {
        if (FindSlotMove(unit, slot) < 0)
            continue;
        slots.push_back(slot);
        // Stopping at the first open place keeps the chain in order. With the first place used,
        // the second empty and the third open, the list holds the first and the third, and a
        // fourth is not offered yet.
        if (unit.GetResults().GetPermissionFlag(slot))
            break;
    }
    // The extensions come after the chain places, so they are reached only when no place before
    // them could be chosen.
    if (g_battleStatus.chainExtension && isGround)
        slots.insert(slots.end(), {kGroundSideSlot, kDoubleSideSlot});
    else if (g_battleStatus.chainExtension)
        slots.push_back(CommandSlot::AirSingle);
    return slots;
}

int ResolveChain(CMeka& unit, bool isGround)
{
    // Outside a move the chain starts over. ReopenCommands does this for manually controlled units
    // only.
    if (!unit.IsInWaza())
        unit.ReopenCommands(Chains::All);
    CAttackResultManager& results = unit.GetResults();
    const std::vector<int> slots = ListChain(unit, isGround);
    const auto isOpen = [&](int slot) { return results.GetPermissionFlag(slot); };
    // Everything behind the first open slot is opened as well. ListChain ends its chain part at
    // the first open place, so the slots this can change are the extensions.
    for (auto slot = std::ranges::find_if(slots, isOpen); slot != slots.end(); ++slot)
        results.SetPermissionFlag(*slot, true);

    int result = CommandResult::Nothing;
    for (auto slot = slots.begin(); slot != slots.end() && !IsChosen(result); ++slot)
    {
        // A used slot is passed over, while an open one gives its answer. With two places used and
        // the third open, the third is returned; if it costs too much, the search goes on to the
        // extensions and the last answer stands.
        if (const int tried = TrySlot(unit, *slot); tried == CommandResult::NoMove || isOpen(*slot))
            result = tried;
    }
    return result;
}

InputKind ReadAttackInput(const CMeka& unit)
{
    const CInputHistory& history = unit.GetInputHistory();
    const bool isGround = unit.IsGrounded();
    // Double taps are looked for before the stick, because a stick still held from the second tap
    // would read as a single direction. They count on the ground only.
    if (isGround && history.WasDoubleTapped(BattleButton::Down, kDoubleTapFrames))
        return kDoubleDown;
    if (isGround && (history.WasDoubleTapped(BattleButton::Left, kDoubleTapFrames) ||
                     history.WasDoubleTapped(BattleButton::Right, kDoubleTapFrames)))
        return kDoubleSideways;
    const int stick = unit.GetStick();
    if (stick < 0)
        return isGround ? kGroundChain : kAirChain;
    // 0 degrees is straight down, so down covers 45 degrees to either side of it. The rest is
    // sideways, straight up at 180 included.
    if (stick <= 45 || stick >= 315)
        return isGround ? kGroundDown : kAirDown;
    return isGround ? kGroundSideways : kAirSideways;
}

// For a press that lets her go on with her attack.
bool IsPartnerAsking(const CMeka& unit)
{
    return unit.m_opPartner && unit.m_opPartner->IsPartnerPromptShown();
}

bool AcceptsCommands(const CMeka& unit)
{
    const bool isOpen = unit.m_nCancelState == CancelState::Free || unit.m_nCancelState == CancelState::Specials;
    return isOpen && !IsPartnerAsking(unit);
}

bool IsDoubleSlot(int slot)
{
    return slot == kDoubleSideSlot || slot == kDoubleDownSlot;
}

// By the kinds of the two commands alone.
bool Outranks(int slot, int running)
{
    // Going from one single command to the other, or from one double to the other, needs a skill
    // effect on the new slot. A single gives way to a double without one.
    const auto crosses = [&](int other, int effect) {
        return slot == other && g_battleStatus.HasCurrentSkillEffect(slot, effect);
    };
    switch (running)
    {
    case kGroundSideSlot:
        return IsDoubleSlot(slot) || crosses(kGroundDownSlot, SkillEffect::SingleCancel);
    case kGroundDownSlot:
        return IsDoubleSlot(slot) || crosses(kGroundSideSlot, SkillEffect::SingleCancel);
    case kDoubleSideSlot:
        return crosses(kDoubleDownSlot, SkillEffect::DoubleCancel);
    case kDoubleDownSlot:
        return crosses(kDoubleSideSlot, SkillEffect::DoubleCancel);
    case CommandSlot::Ability:
        return !IsChainSlot(slot);
    default:
        // Within a chain only a higher slot number passes: while 2 runs, 3 may follow but 1 may
        // not. A move that came from no command gives way to anything, as do slots from Break
        // upwards; the remaining ones give way to nothing.
        return IsChainSlot(running) ? slot > running : running < 0 || running >= CommandSlot::Break;
    }
}

void StartBurstAtOnce(CMeka& unit)
{
    unit.m_nNextCommand = CommandSlot::Break;
    unit.SelectWaza(FindSlotMove(unit, CommandSlot::Break));
    // If the command fails to start, the input and the buffer stay as they were.
    if (unit.m_move.command && !unit.ExecPendingCommand())
        return;
    unit.Refresh();
    m_lpScreenSpeed->SetHitStop(1);
    // The presses of this hit-stop are used up by the burst. Left in place, they could start
    // another command right after it.
    unit.m_input.pressed = unit.m_nBufferedBits = 0;
    unit.m_commandBuffer.clear();
}

// False, and the player is told, when the gauge is short.
bool MayEvade(CMeka& unit)
{
    // In the air the number of actions is limited, whether or not a move is running.
    if (!unit.IsGrounded() && unit.m_nAirActions >= unit.m_nAirActionMax)
        return false;
    if (!unit.IsInWaza())
        return true;
    // Breaking off a move takes a full gauge stock, which is only tested here. A strong move must
    // also have reached the Free state.
    if (unit.GetExcite() < kGaugeStock)
    {
        GetBattleHud().OnEvasionShortage(unit);
        return false;
    }
    return !unit.m_pWazaData->IsStrong() || unit.m_nCancelState == CancelState::Free;
}

void RequestWithStick(CMeka& unit, int motion)
{
    unit.m_nRequestedMotion = motion;
    if (unit.IsManuallyControlled() && unit.IsStickSideways())
        unit.TurnToSide(unit.GetStick());
}

// Towards the target it dashes, away from it it rolls.
void RequestAirEvasion(CMeka& unit)
{
    // Only an exact match of the degrees counts. With the target at 90, a stick at 90 dashes and
    // one at 270 rolls back; any other angle leaves the requested motion unchanged.
    const int aim = ToDegrees(unit.GetAim(Aim::Attack).m_nAngle);
    const int stick = Wrap(unit.GetStick(), 360);
    if ((unit.IsManuallyControlled() && stick >= 45 && stick <= 135) || (stick >= 225 && stick <= 315))
        unit.TurnToSide(aim, true);
    if (stick == aim)
        unit.m_nRequestedMotion = MotionNo::SearchDash;
    else if (stick == Wrap(aim + 180, 360))
        unit.m_nRequestedMotion = MotionNo::BackRolling;
}

void RequestRoll(CMeka& unit, bool needsEmphasis)
{
    CInputHistory& history = unit.GetInputHistory();
    const bool isGround = unit.IsGrounded();
    const bool isManual = unit.IsManuallyControlled();
    int& request = unit.m_nRequestedMotion;
    if (!isGround)
        history.newDirection = CInputHistory::kNoDirection;

    // The stick relative to the facing. Facing 270, a stick at 300 gives 30 and rolls forward, one
    // at 90 gives 180 and rolls back, and one at 180 gives 270, which requests nothing.
    const int way = Wrap(unit.GetStick() - ToWhole(unit.GetDirection()), 360);
    if (way <= 45 || way >= 315 || (!isGround && !isManual))
        request = MotionNo::FrontRolling;
    else if (way >= 135 && way <= 225)
        request = MotionNo::BackRolling;

    // Angles above 180 lie to the right.
    const std::uint32_t key = unit.GetStick() > 180 ? BattleButton::Right : BattleButton::Left;
    // From guard, a manual forward roll must be asked for clearly: by a double tap on the ground,
    // by the held direction key in the air. Otherwise the request is withdrawn, so that merely
    // leaning forward while guarding does not roll.
    const bool isMeant = isGround ? history.doubleTap : (unit.m_input.held & key) != 0;
    if (needsEmphasis && isManual && request == MotionNo::FrontRolling && !isMeant)
        request = MotionNo::None;
}

} // namespace

int CMeka::ResolveCommand(int group, int kind)
{
    // Lying down or getting up, a unit has no command at all, whichever button was pressed.
    if (IsDown() || m_motionNo == MotionNo::WakeUp)
        return CommandResult::Nothing;
    if (group == kSecondButton)
        return TrySlot(*this, kind == kGroundChain ? CommandSlot::Ability : kDownAbilitySlot);
    const bool isChain = kind == kGroundChain || kind == kAirChain;
    if (isChain && group == kAttackButton)
        return ResolveChain(*this, kind == kGroundChain);
    // A kind outside the table, or a chain kind that did not come from the attack button, falls
    // back to the first ground slot.
    return TrySlot(*this, !isChain && kind >= 0 && kind < kInputKinds ? kSlotOfKind[kind] : CommandSlot::Ground);
}

int CMeka::ResolveAttackButton()
{
    if ((m_input.pressed & UnitButton::Attack) == 0)
        return CommandResult::Nothing;
    const InputKind kind = ReadAttackInput(*this);
    int slot = ResolveCommand(kAttackButton, kind);
    // A double command that the gauge cannot pay for becomes the single command of the same
    // direction, so the press is not lost. The player is still told of the shortage.
    if (slot == CommandResult::NoExcite && (kind == kDoubleSideways || kind == kDoubleDown))
    {
        GetBattleHud().OnExciteShortage(*this);
        slot = kind == kDoubleSideways ? kGroundSideSlot : kGroundDownSlot;
        if (FindSlotMove(*this, slot) < 0)
            return CommandResult::Nothing;
    }
    // A failed search stays negative through the filter, though the reason may change to Nothing.
    slot = FilterCancel(slot);
    if (IsChosen(slot))
        ReopenCommands((kind != kGroundChain ? Chains::Ground : Chains::None) |
                       (kind != kAirChain ? Chains::Air : Chains::None));
    return slot;
}

int CMeka::ResolveSecondButton()
{
    if ((m_input.pressed & UnitButton::Second) == 0)
        return CommandResult::Nothing;
    // Down means exactly 0 degrees here, unlike the wide range that the attack button accepts.
    const bool isDown = GetStick() == kStickDown;
    const bool hasOwnWindow = isDown && m_nCancelState == CancelState::Specials &&
                              g_battleStatus.HasCurrentSkillEffect(kDownAbilitySlot, SkillEffect::AbilityCancel);
    // During a move this button needs the Free state. The down ability may already come in the
    // Specials state if its slot has the AbilityCancel effect.
    if (IsInWaza() && m_nCancelState != CancelState::Free && !hasOwnWindow)
        return CommandResult::Nothing;
    const int slot = ResolveCommand(kSecondButton, isDown ? kGroundDown : kGroundChain);
    if (IsChosen(slot))
        ReopenCommands(Chains::All);
    return slot;
}

int CMeka::ResolveBurstCommand()
{
    CInputHistory& history = GetInputHistory();
    if (history.GetButtonPair() != ButtonPair::AB || history.IsButtonPairTaken() ||
        FindSlotMove(*this, CommandSlot::Break) < 0 || IsUncontrollable() || IsGuarding() ||
        m_nMotionRequest != MotionRequest::None || m_motionNo == MotionNo::WakeUp)
        return CommandResult::Nothing;
    if (m_nForce < kGaugeStock)
    {
        // One of the two, or both, may have been meant for the partner.
        if (IsPartnerAsking(*this))
            history.TakeButtonPair();
        else if (m_combat.commandSlot != CommandSlot::Break)
            GetBattleHud().OnForceShortage(*this);
        return CommandResult::NoForce;
    }
    // Marks the press as used, so that the same pair cannot start a second burst through the test
    // above.
    history.TakeButtonPair();
    ReopenCommands(Chains::All);
    return CommandSlot::Break;
}

int CMeka::FilterCancel(int slot) const
{
    // Nothing is filtered without a move to break off, nor in a pair burst or the Free state.
    if (!IsInWaza() || IsPairBursting() || m_nCancelState == CancelState::Free)
        return slot;
    const int running = m_combat.commandSlot;
    // In this window a double command may break off any command that is not itself a double,
    // without asking Outranks, but not while the partner is attacking.
    if (m_nCancelState == CancelState::Specials && IsDoubleSlot(slot) && !IsDoubleSlot(running))
        return m_opPartner && m_opPartner->IsPartnerAttacking() ? CommandResult::Nothing : slot;
    return Outranks(slot, running) ? slot : CommandResult::Nothing;
}

void CMeka::ReopenCommands(int mask)
{
    // The others keep their flags as they are, so ResolveChain cannot restart a chain for them by
    // this call.
    if (!IsManuallyControlled())
        return;
    const auto reopen = [this](int first, std::initializer_list<int> extensions) {
        for (int slot = first; slot < first + CommandSlot::ChainLength; ++slot)
            GetResults().SetPermissionFlag(slot, true);
        for (const int slot : extensions)
            GetResults().SetPermissionFlag(slot, true);
    };
    if (mask & Chains::Ground)
        reopen(CommandSlot::Ground, {kGroundSideSlot, kDoubleSideSlot});
    if (mask & Chains::Air)
        reopen(CommandSlot::Air, {CommandSlot::AirSingle});
}

// No place of its chain is left behind the running command.
bool CMeka::IsLastComboCommand() const
{
    const int running = m_combat.commandSlot;
    if (!IsChainSlot(running))
        return false;
    const bool isGround = running < CommandSlot::Air;
    const int first = isGround ? CommandSlot::Ground : CommandSlot::Air;
    const int length = std::min(g_battleStatus.GetWeaponSlotCount(GetHeroine(), isGround), kChainInputs);
    // Only whether a later place holds a move matters, not whether it is open. The chain
    // extensions are not considered.
    for (int slot = running + 1; slot < first + length; ++slot)
    {
        if (FindSlotMove(*this, slot) >= 0)
            return false;
    }
    return true;
}

int CMeka::ChooseCommand()
{
    if (g_battleMode == BattleMode::FreeAction || m_nControlType == ControlType::Computer ||
        m_nRequestedMotion == MotionNo::Guard)
        return CommandResult::Nothing;

    // Comes before the test for a kept move, so a burst can still replace what was buffered.
    int slot = ResolveBurstCommand();
    if (!IsChosen(slot) && m_nPendingWaza >= 0)
        return 0; // kept from the hit-stop, whose last press is still in the input
    if (!IsChosen(slot))
    {
        // NoExcite is also the answer while commands are closed, so a caller cannot take it as
        // proof of a short gauge. The player is told nothing here.
        if (!AcceptsCommands(*this))
            return CommandResult::NoExcite;
        const int attack = ResolveAttackButton();
        slot = IsChosen(attack) ? attack : ResolveSecondButton();
        // The second button may not restart the move that is already running.
        if (!IsChosen(attack) && IsChosen(slot) && FindSlotMove(*this, slot) == m_nWazaNo)
            return CommandResult::NoExcite;
        if (!IsChosen(slot) && attack != CommandResult::NoExcite && slot != CommandResult::NoExcite)
            return CommandResult::Nothing;
        if (!IsChosen(slot))
        {
            GetBattleHud().OnExciteShortage(*this);
            return CommandResult::NoExcite;
        }
    }
    Choose(*this, slot);
    return 0;
}

void CMeka::BufferCommand()
{
    // The partner call goes first: once it succeeds, the press must not be read as a command too.
    if (TryPartnerCall() || IsUncontrollable())
        return;
    if (IsChosen(ResolveBurstCommand()))
        return StartBurstAtOnce(*this);
    if (IsGuarding() || !AcceptsCommands(*this))
        return;

    int slot = ResolveAttackButton();
    if (!IsChosen(slot))
    {
        slot = ResolveSecondButton();
        if (!IsChosen(slot) || FindSlotMove(*this, slot) == m_nWazaNo)
            return;
    }
    // Each slot is kept once, however often it is entered.
    if (std::ranges::count(m_commandBuffer, slot) == 0)
        m_commandBuffer.push_back(slot);
}

void CMeka::TakeBufferedCommand()
{
    if (m_commandBuffer.empty())
        return;
    // The order of entry does not matter, only the rank in kBufferOrder. With 2, 8 and 6 in the
    // buffer, 6 is taken, because it stands before the other two there. The rest is dropped below.
    const auto slot = std::ranges::find_first_of(kBufferOrder, m_commandBuffer);
    if (slot != std::end(kBufferOrder))
        Choose(*this, *slot);
    m_nBufferedBits = 0;
    m_commandBuffer.clear();
}

void CMeka::RequestEvasion(int kind)
{
    // An unknown kind is ignored, and MayEvade is asked before any facing or motion changes.
    if (kind < EvasionInput::FromGuard || kind > EvasionInput::FromMove || !MayEvade(*this))
        return;
    if (kind == EvasionInput::Backward)
        RequestWithStick(*this, MotionNo::BackRolling);
    else if (kind != EvasionInput::GuardWithDirection)
        RequestRoll(*this, kind == EvasionInput::FromGuard);
    else if (!IsInWaza() && g_battleMode == BattleMode::FreeAction)
        return;
    else if (IsGrounded())
        RequestWithStick(*this, MotionNo::SearchDash);
    else
        RequestAirEvasion(*this);
}
