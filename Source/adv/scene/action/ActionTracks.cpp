/*
 * Starts, steps and combines the counters that hold an object's eased values, one for each track.
 * Tracks that belong together are passed as a list whose first member decides whether the list
 * still runs. Cycles are stepped singly and report whether they ran, so that the caller knows
 * whether to use their value.
 */
#include "adv/scene/action/ActionTracks.h"

#include "ui/Units.h"

#include <cstdint>
#include <cstdlib>
#include <limits>

void ActionTracks::Ease(int frames, int mode, std::initializer_list<std::pair<ActionTrack, int>> targets)
{
    for (const auto& [track, target] : targets)
        (*this)[track].StartTo(GetEaseMode(mode), frames, target);
}

void ActionTracks::StartCycle(ActionTrack track, int period, int from, int to)
{
    if (period > 0)
        (*this)[track].Start(CounterMode::Cycle, period, from, to);
    else
        (*this)[track].Finish();
}

void ActionTracks::SetInCycle(std::initializer_list<std::pair<ActionTrack, ActionTrack>> cycles)
{
    // The first cycle's length stands for all, so the list must not be empty and the periods must
    // be equal: one full round has to bring each cycle back to its start. A length of 0 changes
    // nothing.
    const int period = (*this)[cycles.begin()->first].GetLength();
    int nearest = 0;
    std::int64_t smallest = std::numeric_limits<std::int64_t>::max();
    for (int step = 0; step < period; ++step)
    {
        std::int64_t difference = 0;
        for (const auto& [cycle, track] : cycles)
        {
            difference += std::abs(std::int64_t{(*this)[cycle].GetValue()} - (*this)[track].GetValue());
            (*this)[cycle].Increment();
        }
        // Only a smaller sum counts, so the first of equal places wins: sums of 30, 10, 10, 40
        // give step 1.
        if (difference < smallest)
        {
            smallest = difference;
            nearest = step;
        }
    }
    // They are at their start again.
    for (const auto& [cycle, track] : cycles)
        for (int step = 0; step < nearest; ++step)
            (*this)[cycle].Increment();
}

void ActionTracks::Finish(List tracks)
{
    for (const ActionTrack track : tracks)
        (*this)[track].Finish();
}

void ActionTracks::FinishAll()
{
    for (CCounter& counter : m_counters)
        counter.Finish();
}

void ActionTracks::SetToZero(List tracks)
{
    for (const ActionTrack track : tracks)
        (*this)[track].SetValue(0);
}

void ActionTracks::Advance(List tracks, bool isSkipping)
{
    // Once the first track has ended the others are not touched, even if they still run. Tracks of
    // one list should therefore be started with the same length.
    if ((*this)[*tracks.begin()].IsAtEnd())
        return;
    for (const ActionTrack track : tracks)
        isSkipping ? (*this)[track].Finish() : (*this)[track].Increment();
}

bool ActionTracks::StepCycle(ActionTrack cycle)
{
    if ((*this)[cycle].IsAtEnd())
        return false;
    (*this)[cycle].Increment();
    return true;
}

void ActionTracks::Add(ActionTrack track, int value)
{
    // A value of 0 leaves the counter alone, so a track without speed is not set anew in each
    // frame.
    if (value != 0)
        (*this)[track].SetValue((*this)[track].GetValue() + value);
}
