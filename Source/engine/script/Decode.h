#pragma once

#include "engine/script/ScriptFile.h"
#include "engine/script/ScriptValue.h"

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

class CMapData;
class CPack;

// The values that a jump hands to the marker it jumps to; kOmittedParameter keeps a default.
using CallParameters = std::array<int, 8>;
inline constexpr int kOmittedParameter = 99999;

// One running function of the script.
struct SCRIPTFRAME
{
    std::int32_t function = 0;
    std::int32_t numericBase = 0; // where its variables begin on the local stacks
    std::int32_t stringBase = 0;
    std::int32_t programCounter = 0;
};

// Values of variables, to compare with later ones.
struct ScriptMemory
{
    std::vector<int> numbers;
    std::vector<std::string> texts;

    bool operator==(const ScriptMemory&) const = default;
};

// The machine that runs compiled scripts.
//
// It stops after every command, so that its owner can look whether the command made the script wait.
// Labels are the places in the story: one stands before each command, a save keeps its number, and the
// read flags remember which of them the player has passed.
//
// Nothing in a script can stop the program: a variable, text or function that does not exist reads as
// empty, a division by zero leaves the value as it was, and a loop without end uses up its budget.
//
// One machine belongs to one thread. What a command does is up to the derived class.
class CDecode
{
public:
    CDecode();
    virtual ~CDecode() = default;
    CDecode(const CDecode&) = delete;
    CDecode& operator=(const CDecode&) = delete;

    // Loads "<script>.bin" from the archive, or from the disk without one, and runs its first
    // initialisation. False when it is missing or damaged; the script that was loaded stays then.
    // Global variables are made by the first load and survive all others.
    bool Load(const std::string& fileName, const CPack* pack);

    // Runs on until a command was called: true. False at the end of the script, or when the budget is
    // used up; HasEnded() tells which.
    bool Execute();
    bool HasEnded() const { return m_bEnded; }

    // The budget is what a script may do in one frame, so much that only an endless loop meets its end.
    // Whoever runs a script over many frames fills it up in each; it fills itself when Execute() is false.
    // Loads count against it, so that a loop through them ends the frame as well.
    void RefillBudget();

    // The last command would have ended the frame, but its owner goes on. What a script waits for is dear to start, so
    // the budget lasts for only two hundred of these.
    void CountSkippedWait();

    // Ends the script here; only a jump or a load gets it going again.
    void End();

    // The label that the main code stands behind, also while a function runs; -1 in front of the first. Unlike
    // m_nCurrentLabel it grows along the file: the labels of functions are numbered after all others.
    int GetStoryLabel() const;

    // Both leave all functions and answer false when the main code has no such place.
    bool JumpToLabel(int label);
    bool JumpToMarker(int marker);

    // Gives the marker's variables their values; to be called right after the jump.
    void SetCallParameters(int marker, const CallParameters& values, int omitted = kOmittedParameter);

    // For a command that cannot act yet: the same call, with the same arguments, comes again with the next
    // Execute(). The command sets the wait word as well, so that this happens in a later frame.
    void RetryCommand();

    // True while a function runs, since only the main code has places that can be read.
    bool IsLabelRead(int label) const;
    const std::vector<std::uint8_t>& GetReadFlags() const { return m_readFlags; } // one for each label
    bool SetReadFlags(std::span<const std::uint8_t> flags);                       // false when they are too few
    void MarkLabelRead();     // the one that the script stands behind; every other as the script leaves it
    bool m_bMarksRead = true; // off while nobody sees what passes

    // Variables, registers and running functions. To go on at a saved place: Load(), JumpToLabel(),
    // LoadState(), LoadPosition(), CScript::RunIsolated().
    void SaveState(CMapData& map) const;
    void LoadState(const CMapData& map);
    void SaveGlobals(CMapData& map) const;
    void LoadGlobals(const CMapData& map);

    // What the story remembers: the global variables, and those of the main code that have a name. Not the parameters
    // of that marker, which are new with each call.
    ScriptMemory GetMemory(int marker) const;

    // Of these only the running functions with their variables: for a way that leaves them and comes back
    // in the same script.
    void SaveCallStack(CMapData& map) const;
    void LoadCallStack(const CMapData& map);

    // The label, and where the main code stands. Only a script that was saved inside a function needs the
    // latter: the label of any other says the same and stays right when the script is changed.
    void SavePosition(CMapData& map) const;
    void LoadPosition(const CMapData& map);

    std::string m_strName; // file name of the loaded script
    int m_nRegisterA = 0;  // the result of the last command; a screen that ends later writes it here
    int m_nCurrentLabel = -1;
    int m_nLine = 0;

protected:
    // What was meant for a command that never came.
    void ClearStacks();

    bool IsInFunction() const { return !m_callStack.empty(); }

    // Execute() on a budget of its own: what is left of the frame's neither holds it up nor grows by it.
    void ExecuteAside();

    // Ends the script; the reason goes to the error output.
    void Fail(const std::string& reason);

    // Carries out a command and gives its result. Must not keep references to the arguments.
    virtual ScriptValue CallBuiltin(int id, const ScriptArgs& args) = 0;

    // A machine that does not follow jumps walks through every branch in order, once, and enters no
    // function that already runs.
    bool m_bFollowJumps = true;

    bool m_bRetry = false; // the next command is one that comes again

private:
    static constexpr int kWorkBufferCount = 4;
    static constexpr std::size_t kMaxCallDepth = 10'000;

    enum class Stop
    {
        End,
        Command,
        Budget,
    };

    void Start(SCRIPTFILE script);
    void Rewind();
    void RunToEnd();
    Stop Run();

    void CallCommand(int id, int argumentCount);
    void CallFunction(int id, int argumentCount);
    std::vector<ScriptValue> TakeArguments(int count);
    void ReturnFromFunction();
    void ClearCallStack();
    void EnterScope(); // after every change of the running code
    bool IsAtEnd() const { return static_cast<std::size_t>(*m_counter) >= m_code->instructions.size(); }

    void AddMissingStrings(std::vector<std::string> first);
    void MoveBehindCall(int function);
    bool JumpTo(Opcode opcode, int number);
    void LeaveLabel();

    int& GetRegister(std::uint32_t operand) { return operand == 0 ? m_nRegisterA : m_nRegisterB; }
    int& GetNumericVariable(std::uint32_t index); // one that does not exist gives m_nScratch
    std::string& GetStringVariable(std::uint32_t index);
    const std::string& ResolveString(int reference);
    int StoreWorkBuffer(int number, std::string text);

    SCRIPTFILE m_file;
    std::map<std::int32_t, SCRIPTENTRY> m_entries;

    std::vector<int> m_numericVars;
    std::vector<std::string> m_stringVars; // the last four are the work buffers
    std::vector<int> m_globalNumericVars;
    std::vector<std::string> m_globalStringVars;
    std::vector<int> m_firstGlobalNumerics; // with which a new game begins
    std::vector<std::string> m_firstGlobalStrings;
    std::vector<int> m_localNumerics; // of all running functions, outermost first
    std::vector<std::string> m_localStrings;
    std::vector<SCRIPTFRAME> m_callStack;

    std::vector<ScriptValue> m_argumentStack;
    std::vector<int> m_valueStack;
    std::vector<std::uint8_t> m_readFlags;
    ScriptArgs m_args; // of the command that is being carried out

    int m_nRegisterB = 0;
    int m_nProgramCounter = 0; // of the main code
    int m_nWorkBuffer = 1;
    int m_nBudget = 0;
    bool m_bEnded = false;

    // Variables that do not exist are read from and written to these.
    int m_nScratch = 0;
    std::string m_strScratch;

    const SCRIPTFUNCTION* m_code = nullptr; // what runs now, and where it stands
    int* m_counter = nullptr;
};
