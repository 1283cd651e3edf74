/*
 * Runs a laser as a list of pointers to its segments, oldest first, each of which may become empty
 * when its object goes. CheckHits either tests the whole chain at once or looks for the first
 * segment that touches something and cuts the chain there. A cut releases segments from the tip
 * inward and hands the tip's followers to the new tip. When the list runs empty, the origin
 * returns to the laser's own position, so that the next segment starts there.
 */
#include "battle/shot/Laser.h"

#include "battle/object/Attack.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/BattleQueries.h"
#include "battle/object/WorkSlot.h"
#include "waza/event/EventKind.h"

#include <algorithm>

namespace
{

// Steps of the sine table to a degree.
constexpr int kStepsInDegree = 182;

} // namespace

// A laser that is only an effect passes false for countsForUnit, so it knows its owner but
// inherits no attack.
CLaser::CLaser(const CBattleObjectParam& param, int teamSlot)
    : CShot(param, ObjectType::Laser, teamSlot, !param.isEffectOnly), m_origin(ToFixed(GetPosition())),
      m_pierces(param.pierces)
{
}

int CLaser::AttachObject(CBattleObject& segment)
{
    m_attached.emplace_back(&segment);
    return GetAttachedCount() - 1;
}

CBattleObject* CLaser::GetAttached(int index) const
{
    return index >= 0 && index < GetAttachedCount() ? m_attached[index].Get() : nullptr;
}

int CLaser::IndexOfAttached(const CBattleObject* segment) const
{
    const auto found = std::ranges::find(m_attached, segment, &BattleObjectPointer::Get);
    return found == m_attached.end() ? -1 : static_cast<int>(found - m_attached.begin());
}

void CLaser::ReleaseFromTip(int count)
{
    for (; count > 0 && !m_attached.empty(); --count)
    {
        if (CBattleObject* tip = GetTip())
            tip->Release();
        // Pruning within the loop makes the next pass see the segment before the released one as
        // the tip.
        PruneAttached();
    }
}

void CLaser::PruneAttached()
{
    std::erase_if(m_attached, [](const BattleObjectPointer& segment) { return !segment; });
    if (m_attached.empty())
        ClearAttached();
}

void CLaser::ClearAttached()
{
    m_attached.clear();
    m_origin = ToFixed(GetPosition());
}

int CLaser::WaveAngle(int index) const
{
    // The mask wraps the phase into the 65536 steps of a full turn. Segment 0 at move frame 0 gets
    // 90 * 182 = 16380, about a quarter turn, where the sine peaks.
    const int phase = ((index + m_move.moveFrames) * m_nPeriod + 90) * kStepsInDegree;
    return ToWhole(g_sinTable[phase & 0xFFFF] * m_nAmplitude) + ToWhole(GetDirection());
}

int CLaser::SpiralAngle(int index) const
{
    const bool isMirrored = GetParent() && GetParent()->m_look.spriteFlags != 0;
    // With an amplitude of 5, segment 3 turns by -15 degrees, or by +15 when the parent is
    // mirrored.
    return ToWhole(GetDirection()) + index * (isMirrored ? m_nAmplitude : -m_nAmplitude);
}

bool CLaser::CheckHits()
{
    ClearLink(Link::LastHit);
    PruneHitList();

    const WorkCall call;
    if (m_pierces)
    {
        const bool hasHitShot = CheckPiercing(EventKind::HitTama);
        // The call stands left of the || so that units are checked even when a shot was hit.
        return CheckPiercing(EventKind::HitMeka) || hasHitShot;
    }
    // A shot further out than a unit is still hit.
    const int count = GetAttachedCount();
    // The inner search for shots runs first and limits the search for units. If a shot touches
    // segment 6 of 10 and a unit segment 3, both are hit, the cut is 3, and segments 9 down to 3
    // are released.
    const int cut = FindFirstHit(EventKind::HitMeka, FindFirstHit(EventKind::HitTama, count));
    if (cut < count)
        CutAt(cut);
    return cut < count;
}

// One check for the whole chain, so that a target is hit once.
bool CLaser::CheckPiercing(EventKind kind)
{
    const std::vector<CWorkObject*> works = GetWorksInWindow(kind);
    bool hasHit = false;
    for (CWorkObject* work : works)
        work->As<CAttack>().BeginHitCheck();
    for (int i = 0; CBattleObject* segment = GetAttached(i); ++i)
        for (CWorkObject* work : works)
            hasHit |= work->As<CAttack>().CheckHitTargets(segment);
    for (CWorkObject* work : works)
        work->As<CAttack>().EndHitCheck();
    return hasHit;
}

// Among the first `count` segments; `count` when none touches anything.
int CLaser::FindFirstHit(EventKind kind, int count)
{
    const std::vector<CWorkObject*> works = GetWorksInWindow(kind);
    for (int i = 0; i < count && GetAttached(i); ++i)
    {
        CBattleObject* const segment = GetAttached(i);
        bool hasHit = false;
        // Every attack is tried on this segment before the search stops, so several can hit at the
        // same place.
        for (CWorkObject* work : works)
        {
            CAttack& attack = work->As<CAttack>();
            attack.BeginHitCheck();
            hasHit |= attack.CheckHitTargets(segment);
            if (hasHit)
                attack.EndHitCheck();
        }
        if (hasHit)
            return i;
    }
    return count;
}

// What has followed the tip goes on with the new one.
void CLaser::CutAt(int index)
{
    // Followers must be collected before the release, while the old tip still identifies them.
    // They are kept as pointers that can turn empty, because the release may take a follower with
    // it.
    const CBattleObject* const tip = GetTip();
    std::vector<BattleObjectPointer> followers;
    for (CBattleObject& object : GetAllBattleObjects())
        if (tip && object.GetLink(Link::Followed) == tip && object.HasPositionEvent())
            followers.emplace_back(&object);

    ReleaseFromTip(GetAttachedCount() - index);
    for (const BattleObjectPointer& follower : followers)
    {
        if (!follower)
            continue;
        follower->ReapplyPositionEvents();
        CBattleCommon::RefreshFollowers(*follower);
    }
}
