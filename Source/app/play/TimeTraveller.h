#pragma once

#include "app/play/Moment.h"
#include "base/Random.h"

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// Tries the ways through time while a recorded play goes on: the order `travel`.
//
// He remembers the game at each message, choice and passage (what hands it to the player: a fight, a menu, a walk). Now
// and then he goes to a line of the backlog, one step back or on to the next choice, compares what he finds there with
// what he remembers, or with what is read later, sometimes reads on or takes another way from there, and comes back by
// a load. Meanwhile the play stands still.
class TimeTraveller
{
public:
    // He leaves at one of so many messages and choices.
    TimeTraveller(std::uint32_t seed, int messagesPerJourney);

    // After each frame; true while he is away.
    bool Step();

    // The play itself leaves the story as it was going.
    void ForgetWhatLiesAhead() { m_forecast.reset(); }

    // What he has done, and what was not as it should be, since they were last asked for.
    std::vector<std::string> TakeReports() { return std::exchange(m_reports, {}); }
    std::vector<std::string> TakeFaults() { return std::exchange(m_faults, {}); }

private:
    enum class Phase
    {
        Reading,
        Away,
        ReadingOn, // there, while the play turns its pages
        ComingHome,
        OpeningChoice,
    };

    enum class Stop
    {
        None,
        Message,
        Choice,
        Passage,
    };

    // As the backlog counts: the number of a history point, and the commands since it.
    struct Place
    {
        int id = 0;
        int counter = 0;
        auto operator<=>(const Place&) const = default;
    };

    using MomentPointer = std::shared_ptr<const Moment>;

    static Stop FindStop();
    static Place GetPlace();
    static bool CanLeave(Stop stop);
    static std::string Describe(const Place& place, const Moment& moment);

    MomentPointer FindMoment(const Place& place) const;
    void Read(Stop stop);
    void Remember(Stop stop);
    void CheckForecast(Stop stop);
    void Leave();
    bool GoOn(const MomentPointer& here); // by any way; null where the reader has not been yet
    bool GoToLine();
    bool GoBack(const MomentPointer& here);
    bool GoAhead();
    void Arrive(Stop stop);
    void ReadOn(Stop stop);
    void GoHome();
    void BeginPhase(Phase phase);
    void Compare(const Moment& found, const Moment& expected);
    void Report(const std::string& text) { m_reports.push_back(text); }
    void Fail(const std::string& text) { m_faults.push_back(m_way + ": " + text); }

    RandomEngine m_random;
    const int m_messagesPerJourney;

    Phase m_phase = Phase::Reading;
    int m_phaseFrames = 0;
    std::map<Place, MomentPointer> m_moments; // without a gap since the first
    Place m_lastPlace{-1, -1};                // where the story was read last
    Stop m_lastStop = Stop::None;
    int m_lastWait = 0;
    bool m_isLeaving = false;

    // The journey.
    std::string m_way;
    Place m_homePlace;
    MomentPointer m_home;
    MomentPointer m_target; // null on the way ahead
    bool m_isAhead = false;
    int m_pagesToRead = 0;
    Place m_lastReadThere;
    std::pair<RandomEngine, RandomEngine> m_homeRandom;

    // What a jump ahead has found; the reader gets there later.
    struct Forecast
    {
        std::string way;
        Place place;
        MomentPointer moment;
    };
    std::optional<Forecast> m_forecast;

    std::vector<std::string> m_reports;
    std::vector<std::string> m_faults;
};
