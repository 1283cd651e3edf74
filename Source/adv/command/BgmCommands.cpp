/*
 * The script's commands for music. Most of them first write the new state to the state map and
 * then change what is heard; during a replay of the story they stop after the first half, so the
 * record moves on in silence. The waiting commands share g_bgmWaitPosition, which a newly played
 * piece sets back to 0.
 */
#include "adv/command/SceneCommands.h"

#include "adv/scene/sound/Bgm.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "game/save/ConfigFile.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <algorithm>

namespace
{

bool RepeatsBgm(int bgm)
{
    // A piece without a row counts as one that does not repeat.
    const BgmRow* const row = g_gameTables.bgms.Find(bgm);
    return row && row->loopStart >= 0;
}

int GetBGM()
{
    // Reading a missing number also enters it as -1, so the key exists afterwards.
    return g_stateMap.m_mapInt.try_emplace(key::BgmNumber, -1).first->second;
}

// Changes a value of the music: its record, then, over some time, what is heard.
template <const char* const& Key, void (CSoundObject::*Change)(int time, int value)>
void ChangeValue(int time, int value)
{
    g_stateMap.m_mapInt[Key] = value;
    if (!g_bStateReplay && g_currentBgm)
        (g_currentBgm.Get()->*Change)(time, value);
}

void PlayBGMEx(int bgm, int time, int volume, int startVolume, int pan, int speed, int start)
{
    auto& record = g_stateMap.m_mapInt;
    // A volume that is missing reads as 0, so such a piece is started anew, as is one that was
    // turned down to 0.
    if (bgm == GetBGM() && record[key::BgmVolume] != 0)
        return; // it plays already
    if (RepeatsBgm(bgm))
    {
        record[key::BgmNumber] = bgm;
        record[key::BgmVolume] = volume;
        record[key::BgmPan] = pan;
        record[key::BgmSpeed] = speed;
        // Loop points set for the piece before must not carry over to this one.
        record[key::BgmLoopStart] = 0;
        record[key::BgmLoopEnd] = 0;
    }
    else
    {
        // GetBGM answers -1 from here on, so the same piece can be played again at once without
        // being taken for one that still plays.
        record.erase(key::BgmNumber); // nobody wants to hear it again after loading
    }
    // Ahead of the test for a replay, so pieces passed over in one become known as well.
    MarkAsKnown(g_persistentTables.bgmFlags, bgm);
    if (g_bStateReplay)
        return;
    g_bgmWaitPosition = 0;
    PlayBgmFadeIn(bgm, time, volume, startVolume, pan, speed, start);
}

void PlayBGM(int bgm, int volume, int pan, int speed, int start)
{
    PlayBGMEx(bgm, 0, volume, 0, pan, speed, start);
    // The number is gone already; this removes the volume, too.
    if (!RepeatsBgm(bgm))
        g_stateMap.m_mapInt.erase(key::BgmVolume);
}

void WaitForPosition(int position)
{
    g_bgmWaitPosition = position;
    if (g_currentBgm)
        g_currentBgm->BeginWait();
    BeginWait(WaitWord::Bgm);
}

void StopBGM(int time, bool wait)
{
    g_stateMap.m_mapInt.erase(key::BgmNumber);
    if (g_bStateReplay)
        return;
    FadeOutBgm(time);
    if (wait)
        WaitForPosition(-1);
}

void ChangeBGM(int bgm, int time)
{
    // Only the number changes; volume, pan, speed and loop points stay in the record as they were.
    g_stateMap.m_mapInt[key::BgmNumber] = bgm;
    MarkAsKnown(g_persistentTables.bgmFlags, bgm);
    if (!g_bStateReplay)
        CrossFadeBgm(bgm, time);
}

void SetBGMLoop(int start, int end)
{
    g_stateMap.m_mapInt[key::BgmLoopStart] = start;
    g_stateMap.m_mapInt[key::BgmLoopEnd] = end;
    if (!g_bStateReplay && g_currentBgm)
        g_currentBgm->SetLoopPoints(start, end);
}

void ReleaseBGM()
{
    g_stateMap.m_mapInt.erase(key::BgmNumber);
    if (!g_bStateReplay)
        StopBgm();
}

void RestartBGM()
{
    RestartBgm();
}

// `relative` to the position that was waited for last.
void WaitBGM(int position, bool relative)
{
    if (position < 1)
        WaitForPosition(-1);
    else
        WaitForPosition(relative ? std::max(g_bgmWaitPosition, 0) + position : position);
}

} // namespace

void PlayBgmNo(int bgm)
{
    constexpr int kFadeInTime = 100; // one second
    // If the piece plays already, PlayBGMEx returns early and it goes on without a break.
    PlayBGMEx(bgm, kFadeInTime, 100, 0, 0, 100, 0);
}

void AddBgmCommands()
{
    // ChangeValue has its key and its setter as template arguments, so each entry is a plain
    // function of time and value.
    AddCommands({
        {394, PlayBGM},
        {395, PlayBGMEx},
        {396, StopBGM},
        {397, ChangeValue<key::BgmVolume, &CSoundObject::SetVolume>},
        {398, ChangeBGM},
        {399, SetBGMLoop},
        {400, ChangeValue<key::BgmPan, &CSoundObject::SetPan>},
        {401, ChangeValue<key::BgmSpeed, &CSoundObject::SetSpeed>},
        {402, ReleaseBGM},
        {403, RestartBGM},
        {404, WaitBGM},
        {405, GetBGM},
    });
}
