#include "battle/stage/BattleVoices.h"

#include "base/Random.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/stage/BattleSE.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "waza/asset/RecordList.h"
#include "waza/unit/MekaGroupVoiceManager.h"

namespace
{

// The lines of a situation stand in a row in the navigator's voice group.
struct SituationRow
{
    int first;
    int lines;
    int priority; // the lower, the more important
    int chance;   // percent
};

constexpr SituationRow kSituations[] = {
    {0, 3, 4, 100},  {3, 5, 3, 100},  {8, 3, 4, 100},  {11, 3, 4, 50},  {14, 3, 2, 100}, {17, 4, 2, 100},
    {21, 4, 4, 100}, {25, 3, 4, 100}, {28, 7, 0, 100}, {35, 4, 3, 50},  {39, 4, 6, 100}, {43, 3, 5, 66},
    {46, 3, 5, 100}, {49, 3, 5, 100}, {52, 3, 5, 100}, {55, 3, 5, 100}, {58, 3, 2, 100}, {61, 3, 3, 40},
    {67, 3, 3, 100}, {70, 3, 5, 100}, {73, 3, 3, 100},
};

constexpr int kNaviGroups[] = {64, 65, 68, 66, 69, 67, 70}; // by heroine

struct PendingLine
{
    int priority = 999;
    int delay = -1; // negative: none
    int first = -1;
    int line = -1;
};

struct Navigation
{
    TObjectPointer<CBattleSE> voice;
    PendingLine pending;
};

Navigation g_navigation;
const GlobalState kState(g_navigation);

// Null while nobody navigates.
BattleVoiceGroup* FindNaviGroup()
{
    const int heroine = m_lpVoiceGroupManager ? m_lpVoiceGroupManager->naviCharacter : -1;
    if (heroine < 0)
        return nullptr;
    return m_lpVoiceGroupManager->GetGroup(kNaviGroups[heroine < std::ssize(kNaviGroups) ? heroine : 0]);
}

CBattleObject* FindPartnerUnit()
{
    for (CBattleObject& unit : GetObjectsOfType(ObjectType::Unit))
    {
        if (unit.IsPartner())
            return &unit;
    }
    return nullptr;
}

void EndVoiceOf(const CBattleObject* unit)
{
    if (const CObjectPointer* voice = unit ? unit->GetVoiceHolder() : nullptr; voice && *voice)
        (*voice)->Release();
}

CBattleSE* StartVoice(CBattleVoice* voice, CObject* source, int priority, bool isLooping, bool followsSlow)
{
    auto wave = voice ? voice->GetWave() : nullptr;
    if (!wave)
        return nullptr;
    return RegisterObject(std::make_unique<CBattleSE>(BattleSeRequest{.source = source,
                                                                      .isLooping = isLooping,
                                                                      .releasesItself = false,
                                                                      .followsSlow = followsSlow,
                                                                      .priority = priority,
                                                                      .volume = BATTLESTATUS::GetVoiceVolume(),
                                                                      .wave = std::move(wave)}));
}

bool GivesWayToOtherLine(const SituationRow& row)
{
    const PendingLine& pending = g_navigation.pending;
    if (row.first == pending.first || (pending.delay > 0 && row.priority > pending.priority))
        return true;
    return IsNaviPlaying() && row.priority > g_navigation.voice->GetPriority();
}

// The line itself when it has a file, else any of the situation that has one; -1 without any.
int FindSpokenLine(const BattleVoiceGroup& group, const SituationRow& row, int line)
{
    const auto hasFile = [&](int each) {
        const CBattleVoice* voice = FindRecord(group.voices, row.first + each);
        return voice && !voice->fileName.empty();
    };
    if (hasFile(line))
        return line;
    bool hasAny = false;
    for (int each = 0; each < row.lines; ++each)
        hasAny |= hasFile(each);
    if (!hasAny)
        return -1;
    do
        line = Rand() % row.lines;
    while (!hasFile(line));
    return line;
}

} // namespace

CBattleSE* PlayVoice(CBattleObject* unit, int priority, int group, int number, bool isLooping, bool followsSlow)
{
    CBattleVoice* voice = m_lpVoiceGroupManager ? m_lpVoiceGroupManager->GetVoice(group, number) : nullptr;
    if (!voice)
        return nullptr;
    EndVoiceOf(unit);
    return StartVoice(voice, unit, priority, isLooping, followsSlow);
}

CBattleSE* PlayLine(const CMekaGroupVoiceManager& table, CBattleObject* unit, int priority, int category, int emotion,
                    int line, bool isLooping, bool followsSlow)
{
    const MekaVoiceLine* chosen =
        line < 0 ? table.SelectLine(category, emotion) : table.GetLine(category, emotion, line);
    if (!chosen)
        return nullptr;
    return PlayVoice(unit, priority, table.GetVoiceGroup(*chosen), chosen->voice, isLooping, followsSlow);
}

void SetNaviChar(int type)
{
    if (!m_lpVoiceGroupManager)
        return;
    if (type != m_lpVoiceGroupManager->naviCharacter)
        ReleaseNaviVoices();
    m_lpVoiceGroupManager->naviCharacter = type;
    if (BattleVoiceGroup* group = FindNaviGroup())
        std::ranges::for_each(group->voices, &CBattleVoice::Load);
    if (type >= 0)
        g_navigation.pending = {};
}

void ReleaseNaviVoices()
{
    if (BattleVoiceGroup* group = FindNaviGroup())
        std::ranges::for_each(group->voices, &CBattleVoice::Release);
}

void SelectNaviVoice(int delay, int situation, int line)
{
    const SituationRow* row = FindRecord(kSituations, situation);
    const BattleVoiceGroup* group = FindNaviGroup();
    const CBattleObject* partner = FindPartnerUnit();
    if (!row || !group || line < 0 || !partner || !partner->IsVoiceEnabled())
        return;
    if (Rand() % 100 >= row->chance || GivesWayToOtherLine(*row))
        return;
    if (const int spoken = FindSpokenLine(*group, *row, line); spoken >= 0)
        g_navigation.pending = {row->priority, delay, row->first, spoken};
}

void UpdateNavi()
{
    PendingLine& pending = g_navigation.pending;
    if (pending.delay > 0)
    {
        --pending.delay;
    }
    else if (pending.delay == 0)
    {
        EndVoiceOf(FindPartnerUnit());
        PlayNavi(pending.priority, pending.first, pending.line);
        pending = {};
    }
}

void PlayNavi(int priority, int first, int line)
{
    BattleVoiceGroup* group = FindNaviGroup();
    if (!group)
        return;
    if (g_navigation.voice)
        g_navigation.voice->Release();
    g_navigation.voice.Set(StartVoice(FindRecord(group->voices, first + line), nullptr, priority, false, false));
}

bool IsNaviPlaying()
{
    return g_navigation.voice && g_navigation.voice->IsPlaying();
}

void StopNavi()
{
    if (!g_navigation.voice)
        return;
    g_navigation.voice->Stop();
    g_navigation.pending = {};
}
