#pragma once

#include "engine/platform/thread/Thread.h"
#include "engine/script/LookaheadScript.h"

// What the look-ahead asks of the scene, on the main thread.
struct LookaheadScene
{
    // The script's own buttons are offered: their handlers run somewhere else in the script.
    bool (*hasChoiceButtons)();
    bool (*areVoicesWanted)();
    StandTable (*getStands)();
};

// Runs a CLookaheadScript ahead of the main script, one command at a time, in time that nobody else wants. It sleeps at
// the end of the file, and while it holds all that its budget allows.
//
// It changes nothing but the caches, and ends before they do. Whoever replaces the game's tables stops it first. All
// operations are for the main thread.
class CLookaheadThread final : private CThread
{
public:
    explicit CLookaheadThread(const LookaheadScene& scene) : CThread(ThreadPriority::Idle), m_scene(scene) {}
    ~CLookaheadThread() override
    {
        m_script.SetGivingUp(true);
        CThread::Stop();
    }

    // The main script is about to carry out a command. Labels are those of CDecode::GetStoryLabel.
    void Sync(int mainLabel);

    // It begins stopped, and stays so when the player does not want it, or has only started the game to set it up.
    void Resume() override;
    // Gives back all that it holds.
    void Stop();

    // These follow the main script. False for the file that it has already, and for one that cannot be loaded.
    bool LoadScript(const std::string& name);
    void JumpToMarker(int marker);
    void JumpToLabel(int label);

    // After a way to another script or back, whether the main script finds what its first steps there show and play.
    // The wait for that is short, even when the loaders get no time. After a jump to a marker nobody waits: a save
    // would not find that place.
    bool IsPlaceReady();

    CLookaheadScript& GetScript() { return m_script; }
    // It has nothing to do for now.
    bool IsResting() const { return m_bStopped || m_bResting; }

private:
    void Main() override;
    void Jump(void (CLookaheadScript::*restart)(int), int place, int patience);
    void TakePlayersWishes();
    bool HasWork() { return !m_bAtEnd && HasRoom(); }
    bool HasRoom();
    void Wake();
    void Halt();

    const LookaheadScene m_scene;
    CLookaheadScript m_script; // the main thread runs or moves it only while the worker is parked
    std::string m_strName;
    bool m_bStopped = true;
    std::mutex m_restLock; // falling asleep and waking do not overtake each other
    std::atomic<bool> m_bAtEnd = true;
    std::atomic<bool> m_bResting = true;
    std::atomic<int> m_label = -1;   // that it has reached
    int m_firstSteps = 0;            // the last label whose pictures and sounds the main script waits for
    std::atomic<int> m_patience = 0; // how often the main script still asks whether the place is ready
};

// The game's own, from its start to its end. Null in programs without one.
inline std::unique_ptr<CLookaheadThread> g_lookahead;

// After a change of the voice speed: forgets all sounds that were loaded before, also those that were loaded ahead.
void ReleaseCachedSounds();
