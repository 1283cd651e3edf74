#pragma once

#include <optional>
#include <string>
#include <vector>

// The story's objectives: up to three at a time, each a row of "Sequence.dat". Their numbers stand in the party status
// and are saved with it. Main thread only.
class CScriptSequenceManager
{
public:
    static constexpr int kSlots = 3;

    static CScriptSequenceManager& GetInstance();

    // A fourth one is announced, but not kept.
    void AddToSequenceList(int sequenceNo, bool noWindow);
    void RemoveFromSequenceList(int sequenceNo) { RemoveFromSlot(sequenceNo); }

    // The lowest number; -1 without objectives.
    int GetCurrentSequenceNo() const;
    // Empty for a number without a row.
    std::string GetStr(int sequenceNo);
    // In the order of their slots.
    std::vector<std::string> GetActiveTexts();

    // The first slot with that number; -1 none.
    int FindSlot(int sequenceNo) const;
    // These answer the slot that has changed; kSlots none.
    int AddToSlot(int sequenceNo);
    int RemoveFromSlot(int sequenceNo);

    // The texts of a table with one column. False, and `texts` are as they were, when it cannot be read.
    static bool Load(const std::string& fileName, std::vector<std::string>& texts);

private:
    int ReplaceInSlot(int from, int to);

    std::optional<std::vector<std::string>> m_sequenceData; // read at the first use
};
