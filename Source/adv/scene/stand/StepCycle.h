#pragma once

#include <vector>

// Steps of different lengths that follow one another round and round, a frame at a time.
class CStepCycle
{
public:
    // One frame further; behind the last step the first one begins again.
    void Advance();

    // The step that holds the position; 0 when none does.
    int CurrentStep() const;
    // The current step has begun within the last so many frames.
    bool IsStepStart(int frames) const;

    // Steps that are missing before it get the length 0. The position stays at its place in a later step.
    void SetStep(int index, int length);

private:
    int FindStep(int position) const; // -1 outside all steps

    std::vector<int> m_lengths;
    int m_nTotal = 0;
    int m_nPosition = 0;
};
