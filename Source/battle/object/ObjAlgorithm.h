#pragma once

#include "battle/object/SlowCounter.h"

#include <array>
#include <span>
#include <vector>

class CBattleObject;
class CFile;

// One command of the list with which a script steers a battle object, which owns it. What the commands do stands in a
// table that a higher floor signs up.
class CObjAlgorithm
{
public:
    static constexpr int kLoopCommand = 0; // arguments: where to go on, and how often; below 0 for ever
    static constexpr int kNoCommand = 41;

    explicit CObjAlgorithm(CBattleObject& object) : m_object(object) {}

    // Both answer whether the command is done. One without a handler is done at its first update.
    bool Start();
    bool Update();

    void Save(CFile& file) const;
    // Fails the file when the record is damaged.
    void Load(CFile& file);

    // 0 for one that the command does not have.
    int GetArgument(int index) const;

    CBattleObject& m_object;
    int m_nCommand = kNoCommand;
    int m_nFrames = 0; // move frames since it started
    int m_nLimit = 0;
    std::vector<int> m_arguments;
    std::vector<int> m_extraArguments;
    std::array<CSlowCounter, 3> m_tracks; // x, y and z of a glide
};

struct AlgorithmRow
{
    int command;
    bool (*start)(CObjAlgorithm&); // either may be null
    bool (*update)(CObjAlgorithm&);
};

void SignUpAlgorithms(std::span<const AlgorithmRow> rows);
