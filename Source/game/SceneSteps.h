#pragma once

#include <vector>

// How much of a scene goes.
struct SceneReset
{
    int duration = 0;          // ease word: how long the screen takes to turn black
    bool fadeSounds = false;   // music, effects and loop voices
    bool clearRecords = false; // what the state map knows of the scene
    bool releaseField = false; // field map and battle
    bool keepsScreen = false;  // the player sees no end, since the scene comes back at once
    bool endsGame = false;     // no script runs any more
};

// What lives in a scene takes part in its end and in its return after a load. The program lists the steps of
// all floors once at start-up, each list in the order in which it is carried out.
struct SceneResetStep
{
    const char* name;
    void (*run)(const SceneReset& reset);
};

struct SceneRebuildStep
{
    // A way through the story begins at a restored moment with what the script works on, and ends with a scene.
    enum Use
    {
        Scene,
        Story, // the way has left it right
        Both,
    };

    const char* name;
    void (*run)(); // makes the live objects again from g_stateMap
    Use use = Scene;
};

extern std::vector<SceneResetStep> g_sceneResetSteps;
extern std::vector<SceneRebuildStep> g_sceneRebuildSteps;
