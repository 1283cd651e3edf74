/*
 * Gives recorded play its vocabulary for battles, in the two tables at the end. A word looks
 * something up and answers with text; an order changes something and answers whether it could. The
 * autopilot works differently: its order only puts steps at the front of g_frameSteps, and these
 * write buttons into g_inputState, so that the game sees them as a player's input. Numbers in
 * arguments go through std::stoi, which throws when there is none.
 */
#include "app/play/PlayWords.h"
#include "app/play/Rehearsal.h"

#include "adv/menu/MenuManager.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/info/BattleInfoManager.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/mode/FightManager.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRewards.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/BattleSave.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/WeakPoint.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/ranking/RankingMenu.h"
#include "challenge/ranking/RankingMenuDetail.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "game/FrameSteps.h"
#include "game/party/BattleStatus.h"
#include "host/Text.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <utility>

namespace
{

// Turns a HUD switch on, as a save that holds it would. The next battle turns most of them off again.
bool TurnOnHudSwitch(const std::string& argument)
{
    constexpr int kShown = 4;
    // An index outside the list throws. The switch stays set even when false is returned below
    // because the displays do not exist.
    g_hudSwitch.at(std::stoi(argument)) = kShown;
    CBattleCommon::ApplyUnlockState();
    if (!m_opBattleInfoManager || !g_comboInfoList)
        return false;
    m_opBattleInfoManager->Refresh();
    g_comboInfoList->Setup();
    return true;
}

bool ShowOverlay(const std::string& name)
{
    // Unknown names are turned away here, so that whatever is not "banner" further down can only
    // be "practice".
    if (!m_opBattleInfoManager || (name != "banner" && name != "practice"))
        return false;
    name == "banner" ? m_opBattleInfoManager->ShowCheckerStart() : m_opBattleInfoManager->CreatePracticeMenu();
    return true;
}

std::string CountGauges(const std::string&)
{
    // The list of children may hold empty pointers, so its size would not be the number of gauges.
    const auto isThere = [](const CObjectPointer& gauge) { return static_cast<bool>(gauge); };
    return std::to_string(m_opGaugeManager ? std::ranges::count_if(m_opGaugeManager->GetChildren(), isThere) : 0);
}

// "leader", "partner", "foe" for the oldest enemy, or an id.
const CMeka* FindPlayedUnit(const std::string& name)
{
    // Either of the two may be missing, which gives null; callers have to check for that.
    if (name == "leader" || name == "partner")
        return name == "leader" ? GetPlayerUnit() : GetPartnerUnit();
    if (name != "foe")
        return CBattleCommon::FindBattleUnitById(std::stoi(name));
    for (const CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy)
            return &unit;
    return nullptr;
}

// Makes one reader out of each function that gets a number from a unit, so the table can name them
// directly, as in ReadUnit<GetUnitX>. The check for a missing unit, answered with "none", is thus
// written only once.
template <int (*Get)(const CMeka&)>
std::string ReadUnit(const std::string& name)
{
    const CMeka* const unit = FindPlayedUnit(name);
    return unit ? std::to_string(Get(*unit)) : "none";
}

std::string CountBattleObjects(const std::string& name)
{
    constexpr std::pair<const char*, ObjectType> kTypes[] = {
        {"bullet", ObjectType::Bullet}, {"laser", ObjectType::Laser},   {"map", ObjectType::MapObject},
        {"coin", ObjectType::Coin},     {"effect", ObjectType::Effect}, {"afterimage", ObjectType::Parts}};
    for (const auto& [typeName, type] : kTypes)
        if (name == typeName)
            return std::to_string(GetObjectsOfType(type).GetCount());
    return "none";
}

int GetUnitX(const CMeka& unit)
{
    return unit.m_nX;
}

int GetUnitHp(const CMeka& unit)
{
    return unit.m_combat.hp;
}

int GetUnitMotion(const CMeka& unit)
{
    return unit.m_motionNo;
}

int GetUnitMove(const CMeka& unit)
{
    // The number counts only while a move is running; -1 keeps "no move" apart from move 0.
    return unit.IsInWaza() ? unit.m_nWazaNo : -1;
}

int GetUnitBurst(const CMeka& unit)
{
    return unit.IsBursting();
}

int GetUnitCall(const CMeka& unit)
{
    return unit.m_nLibidoState == LibidoState::Ready;
}

int IsUnitSeen(const CMeka& unit)
{
    return m_opCamera && m_opCamera->IsInView(unit.m_nX, unit.m_nY, unit.m_nZ, 0);
}

// How much of the figure's width lies beside the screen, in percent.
int GetHiddenShare(const CMeka& unit)
{
    if (!m_opCamera || !unit.m_model.unit)
        return 0;
    const Rect bounds = unit.m_model.unit->GetBounds();
    // Bounds are in the model's own size, so width and left edge are scaled before they are
    // compared with the view.
    const int width = bounds.Width() * unit.m_look.drawScale.x / kFullScale;
    const int left = unit.m_nX + bounds.left * unit.m_look.drawScale.x / kFullScale;
    const Rect& view = m_opCamera->GetViewRect();
    // With x 20, bounds from -50 to 50 at full scale and a view from 0 to 640, the figure reaches
    // from -30 to 70. Then 70 of 100 are seen and 30 percent are hidden. A figure wholly outside
    // gives a negative number, which the clamp turns into 0 seen, so 100 percent hidden.
    const int seen = std::min(left + width, view.right) - std::max(left, view.left);
    // The check of the width guards the division, and also std::clamp, whose upper limit must not
    // lie below the lower.
    return width > 0 ? 100 - std::clamp(seen, 0, width) * 100 / width : 0;
}

// Whether an expression has taken her eyes away.
int AreEyesDrawn(const CMeka& unit)
{
    if (!unit.m_model.unit)
        return 0;
    CDressUpUnit& model = *unit.m_model.unit;
    CDressUpParts* const eyes = model.GetPart(GetModelTypeManager().FindPart(model.GetModelType(), PartKind::Eyes));
    // Being there and visible is not enough: eyes whose corners are all at their default values
    // count as not drawn.
    return eyes && eyes->IsVisible() && eyes->GetCorners() != PartCorners{};
}

// How often a stage of the checker mode was cleared and played.
std::string ReadStagePlays(const std::string& stage)
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    return std::to_string(records.GetClearCount(std::stoi(stage))) + " of " +
           std::to_string(records.GetPlayCount(std::stoi(stage)));
}

// "own": the player's place; "best": his points; "shown": who is in the detail panel; else the name at that place.
std::string ReadRanking(const std::string& what)
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    const int stage = GetCurrentCheckerStage();
    if (what == "own")
        return std::to_string(records.GetOwnRank(stage) + 1);
    if (what == "best")
        return std::to_string(records.GetBestTotalPoint(stage));
    if (what != "shown")
        return host::ToUtf8(records.GetListEntry(stage, std::stoi(what) - 1).name);
    // The ranking menu exists only while it is open, hence the "none" for "shown".
    const auto* menu = static_cast<const CRankingMenu*>(GetMenuObject(MenuType::Ranking).Get());
    return menu ? host::ToUtf8(menu->GetDetail()->GetEntry().name) : "none";
}

// Whether a blow is on its way that a player has had the time to notice. Afterwards its weak point lies open.
bool IsBlowComing(const CMeka& leader)
{
    constexpr int kReactionFrames = 15;
    constexpr int kReach = 320;
    for (const CMeka& foe : GetUnits())
        if (foe.GetSide() == Side::Enemy && foe.IsInWaza() && foe.m_nWazaFrames >= kReactionFrames &&
            std::abs(foe.m_nX - leader.m_nX) < kReach && foe.m_spWeakPoint->GetAmount() < CWeakPoint::kFull)
            return true;
    return false;
}

// "foe 1": it begins that move of its unit group at once, whatever it was about to do.
bool StartBlow(const std::string& argument)
{
    const std::size_t space = argument.find(' ');
    const CMeka* const unit = FindPlayedUnit(argument.substr(0, space));
    if (!unit || space == std::string::npos)
        return false;
    // The part handed to std::stoi still begins with the space, which it skips: "foe 1" sets move
    // 1. The const_cast is needed because FindPlayedUnit serves the reading words and returns a
    // const unit.
    const_cast<CMeka*>(unit)->m_nPendingWaza = std::stoi(argument.substr(space));
    return true;
}

// How the leader is steered. All walk up to the nearest enemy and attack.
enum class Pilot
{
    Beginner, // keeps pressing the button there
    Masher,   // holds the arrow and taps twice a second, wherever she is
    Careful,  // guards while a blow is coming
    Jumper,   // strikes out of jumps only
};

// The pilot is a template argument, so each kind becomes a plain function that fits into
// g_frameSteps without any state of its own.
template <Pilot pilot>
void SteerLeader()
{
    constexpr int kReach = 170;
    constexpr int kFramesPerPress = pilot == Pilot::Masher ? 30 : 8;
    const CMeka* const leader = GetPlayerUnit();
    // Stays null without a leader or outside a HUD battle. The step then returns and leaves the
    // input as it found it.
    const CMeka* const foe = leader && IsHudBattle() ? leader->ChooseNearestUnit(Side::Enemy, true) : nullptr;
    if (!foe || foe->IsDead() || g_battleMode == BattleMode::Practice) // a defeated one falls only when left alone
        return;
    if (pilot == Pilot::Careful && IsBlowComing(*leader))
    {
        // Has to be worked out before the next line replaces the held buttons. Guard counts as
        // newly pressed only if it was not held already, so a guard that goes on is not pressed
        // anew.
        g_inputState.trigger[0] = ~g_inputState.held[0] & UnitButton::Guard;
        g_inputState.held[0] = UnitButton::Guard;
        return;
    }
    const int gap = foe->m_nX - leader->m_nX;
    if (pilot == Pilot::Jumper)
    {
        constexpr int kJumpFrames = 54;
        constexpr int kStrikeFrame = 16;
        // One jump takes 54 frames of the battle clock: at frame 108 the remainder is 0 and she
        // jumps, at 124 it is 16 and she strikes. In between only the arrow towards the enemy is
        // held.
        const int frame = g_battleClock.frames % kJumpFrames;
        g_inputState.trigger[0] = frame == 0              ? std::uint32_t{InputBit::Up}
                                  : frame == kStrikeFrame ? std::uint32_t{UnitButton::Attack}
                                                          : 0;
        g_inputState.held[0] = g_inputState.trigger[0] | (gap > 0 ? InputBit::Right : InputBit::Left);
        return;
    }
    const bool strikes =
        (pilot == Pilot::Masher || std::abs(gap) < kReach) && g_battleClock.frames % kFramesPerPress == 0;
    g_inputState.trigger[0] = strikes ? UnitButton::Attack : std::uint32_t{};
    // A button pressed in this frame is also held in it. The arrow stays down within reach too, so
    // she keeps pushing towards the enemy.
    g_inputState.held[0] = g_inputState.trigger[0] | (gap > 0 ? InputBit::Right : InputBit::Left);
}

// Whoever only wants to win taps the result away.
void PassResult()
{
    if (GetBattleRewards().IsBusy())
        g_inputState.trigger[0] |= InputBit::Decide;
}

bool StartAutopilot(const std::string& argument)
{
    // Any other word, "watching" among them, gets the beginner.
    const auto steer = argument == "mashing"   ? SteerLeader<Pilot::Masher>
                       : argument == "careful" ? SteerLeader<Pilot::Careful>
                       : argument == "jumping" ? SteerLeader<Pilot::Jumper>
                                               : SteerLeader<Pilot::Beginner>;
    // Both go to the front, so the second one inserted ends up first: PassResult stands before the
    // steering, and both before the steps that were there already. With "watching" the result is
    // left on the screen.
    g_frameSteps.insert(g_frameSteps.begin(), {"autopilot", steer});
    if (argument != "watching")
        g_frameSteps.insert(g_frameSteps.begin(), {"autopilot's result", PassResult});
    return true;
}

} // namespace

// Every entry takes the argument as a string, and those that need none ignore it. "decided" relies
// on the outcome being negative until the battle is settled.
const std::vector<PlayWord> g_battlePlayWords = {
    {"battle", [](const std::string&) { return m_opBattle ? std::to_string(g_battleMode) : "none"; }},
    {"gauges", CountGauges},
    {"decided", [](const std::string&) { return std::to_string(GetBattleOutcome() >= 0); }},
    {"foes", [](const std::string&) { return std::to_string(CBattleCommon::CountRemainingEnemies()); }},
    {"objects", CountBattleObjects},
    {"x", ReadUnit<GetUnitX>},
    {"hp", ReadUnit<GetUnitHp>},
    {"motion", ReadUnit<GetUnitMotion>},
    {"blow", ReadUnit<GetUnitMove>},
    {"burst", ReadUnit<GetUnitBurst>},
    {"callable", ReadUnit<GetUnitCall>},
    {"seen", ReadUnit<IsUnitSeen>},
    {"hidden", ReadUnit<GetHiddenShare>},
    {"eyes", ReadUnit<AreEyesDrawn>},
    {"rehearsing", [](const std::string&) { return std::to_string(IsRehearsing()); }},
    {"leftovers", [](const std::string&) { return GetLeftovers(); }},
    {"cleared", ReadStagePlays},
    {"ranking", ReadRanking},
};

const std::vector<PlayOrder> g_battlePlayOrders = {
    {"switch", TurnOnHudSwitch}, {"overlay", ShowOverlay},     {"autopilot", StartAutopilot},
    {"strike", StartBlow},       {"rehearse", StartRehearsal},
};
