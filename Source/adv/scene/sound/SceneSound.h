#pragma once

#include "adv/scene/sound/SoundObject.h"

#include <map>
#include <string>
#include <vector>

class CMapData;
struct SceneReset;

// How an effect or a loop voice begins. Percent, and an ease word.
struct SoundStart
{
    std::string file; // "ogg", else "wav", whatever it ends in
    int fadeIn = 0;
    int volume = 100;
    int startVolume = 0;
    int pan = 0;
    int speed = 100;
};

// A sound that scripts know by an id; below 0 it is temporary. The script can wait for it: for as long as it is kept.
// Without its file it releases itself.
class CSceneSound : public CSoundObject
{
public:
    void FadeOut(int duration, bool keep);

    bool IsTemporary() const { return m_nId < 0; }

    bool m_bKept = false;

protected:
    using CSoundObject::CSoundObject;

    bool Open(const SoundStart& start);
    // What was waited for was a change of its volume.
    void EndKeepWithVolume();
};

// A sound effect. One with an id repeats, unless it is told not to, and stays until it is stopped. A temporary one
// plays once, without a fade, and is kept to its end.
class CSe final : public CSceneSound
{
public:
    CSe(int id, SoundStart start, bool keep, bool playsOnce);

    void Update() override;

private:
    bool StepsBack() const override;
};

// What a character does under the story for ever, a hum, say. Its id is her number: it falls silent while she speaks,
// and while the backlog is open.
class CLoopVoice final : public CSceneSound
{
public:
    CLoopVoice(int id, const SoundStart& start);

    void Update() override;

private:
    bool StepsBack() const override;
};

// The sounds of one kind: all that exist, the one that has each id, and the records of those that come back with a
// load. Main thread only.
class SoundTable
{
public:
    // `records`: their child map in the state map.
    explicit SoundTable(const char* records) : m_records(records) {}

    // Takes a new sound over. Scripts find one that is entered under its id, in place of the one before.
    CSceneSound* Add(std::unique_ptr<CSceneSound> sound);
    void Enter(std::unique_ptr<CSceneSound> sound);
    CSceneSound* Find(int id) const;

    // Its id is free at once. Below 0: all that are entered.
    void FadeOut(int id, int duration, bool keep);
    // Those that are not entered too.
    void FadeOutAll(int duration);
    void DeleteTemporary();

    // Below 0: all.
    void SetKeep(bool keep, int id);
    bool IsAnyKept() const;

    CMapData* FindRecord(int id) const;
    CMapData& WriteRecord(int id, const SoundStart& start) const;
    void RemoveRecord(int id) const;
    void RemoveRecords() const;

private:
    const char* m_records;
    std::vector<TObjectPointer<CSceneSound>> m_live;
    std::map<int, TObjectPointer<CSceneSound>> m_entered;
};

extern SoundTable g_ses;
extern SoundTable g_loopVoices;

// Steps of a scene's end and return.
void FadeOutSceneSounds(const SceneReset& reset);
void RebuildSceneSounds();

// Whether the script's wait is over. With an id below 0 in g_wait, the player can end the temporary sounds.
bool HasSeWaitEnded();
bool HasLoopVoiceWaitEnded();
