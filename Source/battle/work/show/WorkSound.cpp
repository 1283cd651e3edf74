/*
 * Plays sound effects and voices when an event's window begins and ends looping ones on release.
 * An effect keeps its loop in its own pointer, while a voice belongs to the owner unit, so its
 * release has to look up what that unit is saying now.
 */
#include "battle/work/show/WorkSound.h"

#include "base/Random.h"
#include "battle/object/BattleObject.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleSounds.h"
#include "state/ControllerState.h"

namespace
{

bool Loops(const CEventObject& event)
{
    // A length of 0 or less counts as a loop as well, not just one above 1.
    return event.GetFrameLength() != 1;
}

} // namespace

void CWorkSe::Start()
{
    const SoundChoice* const sound = ChooseSound(m_event->choices, Rand() % 100);
    if (!sound)
        return;
    const bool followsSlow = sound->followsSpeed != 0;
    // While m_loop is set, another Start does not lay a second loop over the first.
    if (!Loops(*m_event))
        RequestSe(&GetOwner(), sound->group, sound->number, followsSlow);
    else if (!m_loop)
        m_loop = CBattleCommon::PlayBattleSe(&GetOwner(), sound->group, sound->number, true, false, followsSlow);
}

void CWorkSe::Release()
{
    if (m_loop)
        m_loop->Release();
}

void CWorkVoice::Start()
{
    CBattleObject* const unit = GetOwner().GetOwnerUnit();
    // Objects a unit has sent out fall silent while it is uncontrollable; the unit itself may
    // still speak.
    if (!unit || (unit != &GetOwner() && unit->IsUncontrollable()))
        return;

    VoiceRequest* request = nullptr;
    if (m_event->source == CEventVoice::Source::Choices)
    {
        if (const SoundChoice* voice = ChooseSound(m_event->choices, g_randomEngine() % 100))
            request =
                unit->RequestListedVoice(m_event->priority, 0, voice->group, voice->number, false, Loops(*m_event));
    }
    else if (!unit->IsHeroine() || g_gameMode != GameMode::Diravi)
    {
        request = unit->RequestVoice(m_event->priority, 0, m_event->category, unit->GetOwnerVoiceChar(), -1, false,
                                     Loops(*m_event));
    }
    if (request)
        request->survivesStun = false;
}

void CWorkVoice::Release()
{
    const CBattleObject* const unit = Loops(*m_event) ? GetOwner().GetOwnerUnit() : nullptr;
    const CObjectPointer* const holder = unit ? unit->GetVoiceHolder() : nullptr;
    auto* const voice = holder ? static_cast<CBattleSE*>(holder->Get()) : nullptr;
    // Another voice may have taken the holder since Start; one of a different priority is left to
    // play on.
    if (voice && voice->GetPriority() == m_event->priority)
        voice->Stop();
}
