#pragma once

#include "engine/script/Decode.h"

#include <memory>

// A machine whose commands act on the game: they are looked up in the command table
// (CommandTable.h).
//
// The main script tells the story; menus, quests and script objects own further ones. All of them run on
// the main thread. Only the commands of the main script count as steps of the story.
class CScript : public CDecode
{
public:
    // Steps over the next command without carrying it out: what a restored script needs, since it stands
    // at the label before the command at which it was saved. Variables and registers keep their values.
    // Inside a function the saved position is exact, and nothing is left to step over.
    void RunIsolated();

    // Runs a section from its marker to its end, at once and beside the main script: what it does holds up neither of
    // them. The run ends early at a command that would have to come again, and with the budget.
    void RunSection(int marker);

    bool m_bFrameDrawn = true;  // since a command began to wait for the next drawn frame
    bool m_bComesAgain = false; // the running command has been called before, and was put off

protected:
    ScriptValue CallBuiltin(int id, const ScriptArgs& args) override;

private:
    bool m_bIsolated = false;
};

inline std::unique_ptr<CScript> g_mainScript;

// Every command passes on what it reads from outside the script: random numbers, the time, settings,
// places on screen. The history keeps these values, and a replay gets the same ones again.
int ScriptValueHook(int value);

// Off for scripts that a replay does not run: those of the frames, of menus, and of the buttons to choose from.
inline bool g_bKeepsScriptValues = true;

// What has just happened is nothing that a replay could do again: what follows belongs to no moment of the history
// until the next one is made.
void LeaveHistory();

// True when skipping may pass the text on screen: it was read before, or the scene does not ask.
bool IsReadCheckDisabled();
