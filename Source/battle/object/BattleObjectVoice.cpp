// What a battle object has its unit say.
#include "battle/object/BattleObject.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/DiraviGroups.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaGroupVoiceManager.h"

#include <algorithm>
#include <utility>

namespace
{

// A more important line is waiting or being spoken. Otherwise the one that is spoken may be stopped.
bool YieldsToOtherLine(const CBattleObject& object, int priority, bool stopsCurrent)
{
    // The waiting line belongs to this object, but the one being spoken is held by its owner unit,
    // so lines from other objects of that unit can count here too.
    const VoiceRequest& waiting = object.m_voiceRequest;
    // A smaller number is more important: a waiting 2 turns away a 5, while a waiting 5 is
    // replaced by another 5. A negative priority skips this check.
    if (priority >= 0 && waiting.delay > 0 && waiting.priority < priority)
        return true;

    const CObjectPointer* const holder = object.GetOwnerUnit()->GetVoiceHolder();
    auto* const spoken = holder ? static_cast<CBattleSE*>(holder->Get()) : nullptr;
    if (!spoken || !spoken->IsPlaying())
        return false;
    if (spoken->GetPriority() < priority)
        return true;
    // The old line falls silent at once, not when the delay of the new one has run out, so callers
    // make this their last check.
    if (stopsCurrent)
        spoken->Stop();
    return false;
}

VoiceRequest* Fill(VoiceRequest& request, int priority, int delay, int category, int emotion, int line, bool loops)
{
    // TickVoice ignores a delay of 0, hence at least 1. Only survivesStun is carried over from
    // what the slot held before.
    request = {priority, std::max(delay, 1), category, emotion, line, loops, request.survivesStun};
    return &request;
}

} // namespace

bool CBattleObject::IsVoiceEnabled() const
{
    const CBattleObject* const unit = GetOwnerUnit();
    return IsHudBattle() && unit && unit->HasVoice();
}

int CBattleObject::GetOwnerVoiceChar() const
{
    const CBattleObject* const unit = GetOwnerUnit();
    return unit ? unit->GetVoiceChar() : -1;
}

VoiceRequest* CBattleObject::RequestVoice(int priority, int delay, int category, int emotion, int line,
                                          bool stopsCurrent, bool loops)
{
    const bool isDiravi = g_gameMode == GameMode::Diravi;
    if (!IsVoiceEnabled() || (IsPartner() && IsNaviPlaying()) || (isDiravi && g_diraviUnitVoice < 0))
        return nullptr;
    // Asking again for the category in the slot is refused, so a repeated call does not restart
    // its delay. A negative priority gets past this.
    if ((priority >= 0 && m_voiceRequest.category == category) || YieldsToOtherLine(*this, priority, stopsCurrent))
        return nullptr;
    if (isDiravi && IsHeroine())
        return Fill(m_voiceRequest, priority, delay, g_diraviUnitVoice, -1,
                    GetGroupVoiceValue(g_diraviUnitGroup, category, line), loops);
    return Fill(m_voiceRequest, priority, delay, category, emotion, line, loops);
}

VoiceRequest* CBattleObject::RequestListedVoice(int priority, int delay, int group, int number, bool stopsCurrent,
                                                bool loops)
{
    if (!IsVoiceEnabled() || YieldsToOtherLine(*this, priority, stopsCurrent))
        return nullptr;
    return Fill(m_voiceRequest, priority, delay, group, -1, number, loops);
}

void CBattleObject::TickVoice()
{
    // A delay of 3 counts 2, 1, 0 and speaks on the third call.
    if (m_voiceRequest.delay <= 0 || --m_voiceRequest.delay > 0)
        return;
    // The slot is emptied first, so a request made during Speak is not wiped. A line that may not
    // be spoken now is lost, not put off.
    const VoiceRequest request = std::exchange(m_voiceRequest, {});
    CBattleObject* const unit = GetOwnerUnit();
    if (unit && (request.survivesStun || !unit->IsUncontrollable()) && !(IsPartner() && IsNaviPlaying()))
        unit->Speak(request);
}
