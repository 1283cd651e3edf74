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
// It changes nothing but the caches, and ends before they do. The worker may be in the middle of a file for as long as
// other programs want the processor, and nobody waits for that: it goes to another place when it has finished. All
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
    // Returns when the worker reads nothing any more, the game's tables neither: somebody replaces them.
    void StopAndWait();

    // These follow the main script.
    void LoadScript(const std::string& name);
    void JumpToMarker(int marker);
    void JumpToLabel(int label);

    // After a way to another script or back, whether the main script finds what its first steps there show and play.
    // The wait for that is short, even when the loaders get no time. After a jump to a marker nobody waits: a save
    // would not find that place.
    bool IsPlaceReady();

    // Each frame: takes the worker where the main script has gone meanwhile, once it has parked.
    void Follow();

    CLookaheadScript& GetScript() { return m_script; }
    // It has nothing to do for now.
    bool IsResting() const { return !m_isHalting && !m_isWanted && (m_bStopped || m_bResting); }

private:
    struct Place
    {
        void (CLookaheadScript::*restart)(int) = nullptr; // null: where it is
        int number = 0;
    };

    void Main() override;
    void Jump(Place place, int patience);
    void GoToPlace();
    void TakePlayersWishes();
    bool HasWork() { return !m_bAtEnd && HasRoom(); }
    bool HasRoom();
    void Wake();
    void Halt();

    const LookaheadScene m_scene;
    CLookaheadScript m_script; // the main thread runs or moves it only while the worker is parked
    std::string m_strLoaded;   // its file
    std::string m_strName;     // that of the main script
    Place m_place;             // where it goes when it has parked
    bool m_isHalting = false;  // asked to park, and not seen there yet
    bool m_isWanted = false;   // to go on as soon as that can be
    int m_mainLabel = -1;      // where the main script has got to meanwhile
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
