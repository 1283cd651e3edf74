/*
 * Has the player's unit do a range of moves, each once undisturbed and once for every way of
 * cutting it short, and notes what has changed about her afterwards. StartRehearsal fills the one
 * shared g_rehearsal and puts Step among the frame steps. Step then waits until she stands still,
 * compares her with the description from before the move and requests the next one.
 */
#include "app/play/Rehearsal.h"

#include "base/Format.h"
#include "battle/unit/Meka.h"
#include "dressup/model/DressUpUnit.h"
#include "game/FrameSteps.h"
#include "waza/unit/MekaGroup.h"

#include <array>
#include <iterator>
#include <sstream>

namespace
{

constexpr int kStillFrames = 40;
// While effects remain the wait is this long, so one that never ends is listed as a leftover
// instead of holding up the rehearsal.
constexpr int kLongestEffect = 700;
constexpr int kCutAfter = 16;
constexpr int kStrike = 0; // the move that cuts another one short

struct Ending
{
    const char* name;
    void (*cut)(CMeka& unit);
};

// The uncut ending must stay first: Step goes on to the next move when the index is back at 0.
constexpr Ending kEndings[] = {
    {"", nullptr},
    {" and a hit", [](CMeka& unit) { unit.m_nMotionRequest = MotionRequest::Recoil; }},
    {" and a fall", [](CMeka& unit) { unit.m_nMotionRequest = MotionRequest::Down; }},
    {" and another move", [](CMeka& unit) { unit.m_nPendingWaza = kStrike; }},
};

struct Rehearsal
{
    int move = 0;
    int last = 0;
    std::size_t ending = 0;
    int stillFrames = 0;
    bool isCut = false;
    // True from the start, so nothing is rehearsed before StartRehearsal.
    bool isOver = true;
    std::string figure{}; // before the first move
    std::string leftovers{};
};

Rehearsal g_rehearsal;

// All that a move can change about her and that somebody would see.
std::string DescribeFigure(const CMeka& unit)
{
    constexpr int kSlots = 16;
    std::ostringstream text;
    text << "wears";
    for (int slot = 0; unit.m_model.unit && slot < kSlots; ++slot)
        text << ' ' << unit.m_model.unit->GetSlotItem(slot);
    const ObjectLook& look = unit.m_look;
    text << "; size " << look.scale.x << ' ' << look.scale.y << ' ' << look.bodyScale.x << ' ' << look.bodyScale.y
         << "; seen " << look.isVisible << "; shadow " << look.shadowDensity << "; flash " << int(look.flash)
         << "; turned " << unit.m_facing.rotation << ' ' << unit.GetModelAngle() << "; height " << unit.GetY()
         << "; protected " << unit.m_combat.protection << "; effects "
         << GetObjectsOfType(ObjectType::Effect).GetCount() << "; rates";
    for (const int rate : unit.m_vectors.rates)
        text << ' ' << rate;
    for (const SlashTrailState& trail : unit.m_model.slashTrails)
        text << "; trail " << (trail.isVisible && trail.trail);
    return text.str();
}

// Only the parts that differ.
std::string Compare(const std::string& before, const std::string& after)
{
    // Works because both texts have the same parts in the same order. Parts after the first keep
    // their leading space, so the result reads " ( seen 1 -> seen 0)".
    std::istringstream one(before);
    std::istringstream other(after);
    std::string was;
    std::string is;
    std::string text;
    while (std::getline(one, was, ';') && std::getline(other, is, ';'))
        if (was != is)
            text += " (" + was + " ->" + is + ")";
    return text;
}

void Step()
{
    Rehearsal& round = g_rehearsal;
    CMeka* const unit = GetPlayerUnit();
    if (round.isOver || !unit)
        return;
    // Once in each run, and only while she is still in the rehearsed move; one that is over before
    // frame 16 is not cut.
    if (!round.isCut && unit->m_nWazaNo == round.move && unit->m_nWazaFrames >= kCutAfter && kEndings[round.ending].cut)
    {
        round.isCut = true;
        kEndings[round.ending].cut(*unit);
    }
    // One busy frame starts the count again.
    round.stillFrames = unit->IsIdle() && unit->m_nMotionRequest == MotionRequest::None ? round.stillFrames + 1 : 0;
    const bool hasEffects = GetObjectsOfType(ObjectType::Effect).GetCount() > 0;
    if (round.stillFrames < (hasEffects ? kLongestEffect : kStillFrames))
        return;

    round.stillFrames = 0;
    round.isCut = false;
    const std::string figure = DescribeFigure(*unit);
    // The first time there is no move behind her yet, so this only records how she stands.
    if (round.figure.empty())
    {
        round.figure = figure;
    }
    else
    {
        if (figure != round.figure)
            round.leftovers += Format("\n        %s%s:", unit->m_pMekaGroup->GetWazaName(round.move).c_str(),
                                      kEndings[round.ending].name) +
                               Compare(round.figure, figure);
        // The next run is compared with this one, so a lasting change is listed once and not after
        // every later move.
        round.figure = figure;
        round.ending = (round.ending + 1) % std::size(kEndings);
        // Adds 1 only after the last of the four endings.
        round.move += round.ending == 0;
    }
    // Numbers without a move are passed over, also at the very beginning.
    while (round.move <= round.last && !unit->m_pMekaGroup->HasWaza(round.move))
        ++round.move;
    round.isOver = round.move > round.last;
    if (!round.isOver)
        unit->m_nPendingWaza = round.move;
}

} // namespace

bool StartRehearsal(const std::string& moves)
{
    const CMeka* const unit = GetPlayerUnit();
    if (!unit)
        return false;
    g_rehearsal = {.last = unit->m_pMekaGroup->GetWazaCount() - 1, .isOver = false};
    // "3 5" gives the moves 3 to 5 and "3" those from 3 on. An empty text changes nothing, which
    // leaves all of them.
    std::istringstream(moves) >> g_rehearsal.move >> g_rehearsal.last;
    g_frameSteps.insert(g_frameSteps.begin(), {"rehearsal", Step});
    return true;
}

bool IsRehearsing()
{
    return !g_rehearsal.isOver;
}

std::string GetLeftovers()
{
    return g_rehearsal.leftovers.empty() ? "none" : g_rehearsal.leftovers;
}
