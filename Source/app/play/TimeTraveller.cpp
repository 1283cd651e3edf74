/*
 * Checks that jumps through the story lead to what was there before. While somebody else plays,
 * Step, called once a frame, remembers a Moment for each place where the story stops. Now and then
 * he saves and leaves: back a step, to a line of the backlog or ahead, perhaps several times or
 * with some reading on. What he finds is compared with what he remembers, and at last he loads his
 * save and compares home as well. A place is an id and a counter, and the order of places is what
 * all lookups rest on.
 */
#include "app/play/TimeTraveller.h"

#include "adv/menu/bar/StoryActions.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/scene/message/Message.h"
#include "app/play/PlayWords.h"
#include "game/save/History.h"
#include "game/save/SaveActions.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/text/String.h"

#include <algorithm>
#include <cstddef>

namespace
{

constexpr const char* kHomeSlot = "98"; // the last that the player has
constexpr int kPatience = 3600;         // frames: a point can lie before a long scene without words
constexpr int kOpeningFrames = 30;      // before a choice takes an answer
constexpr std::size_t kMostDifferences = 6;
constexpr int kMostPages = 10;

constexpr int kStory = ControllerState::Play | ControllerState::Auto | ControllerState::Skip;
constexpr int kMessageWaits = WaitWord::Message | WaitWord::MessagePage | WaitWord::MessageAuto |
                              WaitWord::MessageVoice | WaitWord::VoicePosition;
constexpr int kChoiceWaits = WaitWord::ChoiceMenu | WaitWord::ChoiceButtons;

} // namespace

// At least 1, since the number is used as a divisor; 1 means leaving at every stop that allows it.
TimeTraveller::TimeTraveller(std::uint32_t seed, int messagesPerJourney)
    : m_random(seed), m_messagesPerJourney(std::max(messagesPerJourney, 1))
{
    // Without these questions a step back or a jump ahead is not held up by an answer that nobody
    // gives.
    g_settings.confirmBackOneStep = 0;
    g_settings.confirmNextChoice = 0;
}

// True while he is on a journey, false while the story is simply read. The order of the tests
// counts: running out of patience is normal while reading on, so that case comes before the one
// that fails.
bool TimeTraveller::Step()
{
    ++m_phaseFrames;
    const Stop stop = FindStop();
    if (m_phase == Phase::OpeningChoice)
    {
        if (m_phaseFrames >= kOpeningFrames)
            BeginPhase(Phase::Reading);
    }
    else if (m_phase == Phase::ReadingOn && m_phaseFrames > kPatience)
        GoHome(); // nobody turns the pages
    else if (m_phase != Phase::Reading && m_phaseFrames > kPatience)
    {
        Fail("nothing is reached, neither message nor choice");
        // On the way out he can still go home; if coming home itself fails, he goes on reading
        // where he is.
        m_phase == Phase::Away ? GoHome() : BeginPhase(Phase::Reading);
    }
    else if (stop == Stop::None)
        return m_phase != Phase::Reading;
    else if (m_phase == Phase::Reading)
        Read(stop);
    else if (m_phase == Phase::Away)
        Arrive(stop);
    else if (m_phase == Phase::ReadingOn)
        ReadOn(stop);
    else
    {
        Compare(*Moment::Take(), *m_home);
        // A choice against time gets no opening wait, which would use up part of its limit.
        const bool hasTime = !g_stateMap.GetInt(key::ChoiceTimeLimit);
        BeginPhase(stop == Stop::Choice && hasTime ? Phase::OpeningChoice : Phase::Reading);
    }
    return m_phase != Phase::Reading;
}

TimeTraveller::Stop TimeTraveller::FindStop()
{
    const bool isInMenu = g_nControllerState == ControllerState::Menu && g_currentMenuType != MenuType::None;
    if (g_nControllerState & kStory && g_nWaitWord & kMessageWaits)
        return Stop::Message;
    if (g_nControllerState & kStory && g_nWaitWord & kChoiceWaits)
    {
        const Place place = GetPlace();
        const bool isAnswered = place.counter == 0 && CanGoBackTo({place.id, 0}); // the list is about to go
        return isAnswered ? Stop::None : Stop::Choice;
    }
    const bool isPlaying =
        g_nControllerState == ControllerState::Play && g_nWaitWord & (WaitWord::Stopped | WaitWord::ExtraMode);
    return isPlaying || isInMenu ? Stop::Passage : Stop::None;
}

TimeTraveller::Place TimeTraveller::GetPlace()
{
    return {g_stateMap.GetInt(key::QuickJumpId), g_stateMap.GetInt(key::QuickJumpCounter)};
}

// A message halfway through its pages is no place to leave from, because coming back leads to its
// end and would look different.
bool TimeTraveller::CanLeave(Stop stop)
{
    return stop != Stop::Passage && g_nWaitWord != WaitWord::MessagePage && AreBarsAllowed();
}

std::string TimeTraveller::Describe(const Place& place, const Moment& moment)
{
    return moment.seen.at("script") + " " + moment.seen.at("line") + " (" + std::to_string(place.id) + "." +
           std::to_string(place.counter) + ")";
}

// Where the story stops at that place or behind it; null when he does not remember.
TimeTraveller::MomentPointer TimeTraveller::FindMoment(const Place& place) const
{
    // With {5,0} and {7,0} remembered, {6,0} finds the moment of {7,0}, but {4,0} finds nothing:
    // what lies before the first one was never seen or is forgotten, so the story may have stopped
    // in between.
    const auto moment = m_moments.lower_bound(place);
    const bool isKnown = moment != m_moments.end() && (moment != m_moments.begin() || moment->first == place);
    return isKnown ? moment->second : nullptr;
}

void TimeTraveller::Read(Stop stop)
{
    const Place place = GetPlace();
    // A message that waits again has turned its page; a jump leads to its end.
    if (place != m_lastPlace || stop != m_lastStop || g_nWaitWord != m_lastWait)
    {
        // Comes before CheckForecast, which reads the moment stored here.
        Remember(stop);
        CheckForecast(stop);
        m_isLeaving = CanLeave(stop) && m_random() % m_messagesPerJourney == 0;
    }
    // He comes back to a message that has been typed, and whoever plays would turn the page too early.
    if (m_isLeaving && (stop == Stop::Choice || !g_messageText || g_messageText->IsComplete()))
    {
        m_isLeaving = false;
        // Once more, as the message may have been typed further since the first time, and this
        // moment is what coming home is measured against.
        Remember(stop);
        Leave();
    }
}

void TimeTraveller::Remember(Stop stop)
{
    const Place place = GetPlace();
    const auto last = m_moments.find(m_lastPlace);
    const MomentPointer lastMoment = last != m_moments.end() ? last->second : nullptr;
    if (place < m_lastPlace)
        m_moments.clear(); // another game
    // A point that was made where the story waited leads there.
    if (lastMoment)
        for (const HISTORYENTRY& entry : g_rollbackHistory)
            if (const Place point{entry.scene.GetInt(key::QuickJumpId), 0};
                point > m_lastPlace && point <= place && entry.scene.GetInt(key::WaitState) != WaitWord::Run)
                m_moments[point] = lastMoment;
    m_moments[place] = Moment::Take(lastMoment.get());
    m_lastPlace = place;
    m_lastStop = stop;
    m_lastWait = g_nWaitWord;
    // Places before the oldest point of the history are forgotten: if that has id 3, all with id 2
    // go and {3, 0} stays.
    if (!g_rollbackHistory.empty())
        m_moments.erase(m_moments.begin(),
                        m_moments.lower_bound({g_rollbackHistory.front().scene.GetInt(key::QuickJumpId), 0}));
}

// A jump ahead past all that was read cannot be judged at once, so Arrive keeps it as a forecast.
// It is checked once, when reading reaches its place. Running past that place without a stop is a
// failure, too.
void TimeTraveller::CheckForecast(Stop stop)
{
    const Place place = GetPlace();
    if (!m_forecast || place < m_forecast->place)
        return;
    m_way = m_forecast->way;
    const Moment& now = *m_moments[place];
    if (place == m_forecast->place)
        Compare(m_forecast->moment->WithoutChance(), now.WithoutChance());
    else if (stop != Stop::None)
        Fail("it ends at " + Describe(m_forecast->place, *m_forecast->moment) + ", where the story does not stop");
    m_forecast.reset();
}

void TimeTraveller::Leave()
{
    m_home = m_moments[m_lastPlace];
    m_homePlace = m_lastPlace;
    // Taken before the journey and put back by BeginPhase, so that the story goes on with the same
    // random numbers as if he had never left.
    m_homeRandom = {g_randomEngine, g_battleRandom};
    m_way = "from " + Describe(m_homePlace, *m_home);
    // Saving changes this setting, and his own save must leave no trace in it.
    const int formerSlot = g_settings.lastSavedSlot;
    RunPlayOrder("save", kHomeSlot);
    g_settings.lastSavedSlot = formerSlot;
    if (GoOn(m_home))
        BeginPhase(Phase::Away);
}

bool TimeTraveller::GoOn(const MomentPointer& here)
{
    m_target = nullptr;
    m_isAhead = false;
    // One in four goes back, one in four ahead, and half go to a line.
    const int way = m_random() % 4;
    return way == 0 ? GoBack(here) : way == 1 ? GoAhead() : GoToLine();
}

bool TimeTraveller::GoToLine()
{
    if (g_backlog.empty())
        return false;
    const std::size_t linesBack = m_random() % std::min<std::size_t>(g_backlog.size(), 30);
    const BACKLOGRECORD& line = *(g_backlog.end() - 1 - static_cast<std::ptrdiff_t>(linesBack));
    m_way += ", " + std::to_string(linesBack) + " lines back";
    g_backlogJump = {line.jumpId, line.jumpCounter};
    if (!CanGoBackTo(g_backlogJump))
        return false;
    const Place place{line.jumpId, line.jumpCounter};
    const bool isAnswer = line.character < 0 && line.jumpCounter == 1; // leads to what follows
    // Without a target nothing is compared on arrival. A line that was never a stop has none,
    // except an answer, which leads to the next stop behind it.
    m_target = m_moments.contains(place) || isAnswer ? FindMoment(place) : nullptr;
    ConfirmBacklogLine();
    return true;
}

bool TimeTraveller::GoBack(const MomentPointer& here)
{
    m_way += ", a step back";
    // The last point of the history whose moment is not the present one wins, as earlier matches
    // are overwritten.
    if (here)
        for (const HISTORYENTRY& entry : g_rollbackHistory)
            if (const MomentPointer moment = FindMoment({entry.scene.GetInt(key::QuickJumpId), 0}); moment != here)
                m_target = moment;
    const bool isDone = AskToStepBack(0);
    if (!isDone && m_target)
        Fail("refused");
    return isDone;
}

bool TimeTraveller::GoAhead()
{
    m_way += ", ahead";
    m_isAhead = true;
    return AskToJumpAhead(0);
}

void TimeTraveller::Arrive(Stop stop)
{
    const MomentPointer here = Moment::Take();
    const Place place = GetPlace();
    m_way += ", to " + Describe(place, *here);
    Report(m_way);
    const auto known = m_moments.find(place);
    // Ahead of all reading there is nothing to compare yet; within it, the place must be a known
    // stop. Other journeys have a target or go unchecked. Chance is left out where the way there
    // may have drawn other random numbers.
    if (m_isAhead && place > m_lastPlace)
        m_forecast = {m_way, place, here};
    else if (m_isAhead && known != m_moments.end())
        Compare(here->WithoutChance(), known->second->WithoutChance());
    else if (m_isAhead && FindMoment(place))
        Fail("the story does not stop there");
    else if (m_target && stop == Stop::Passage)
        Compare(here->WithoutChance(), m_target->WithoutChance());
    else if (m_target)
        Compare(*here, *m_target);
    const MomentPointer remembered = known != m_moments.end() ? known->second : nullptr;
    // One in four reads on if the place is known, and one in four goes home. The rest leave again
    // if they can, or else go home as well.
    const int next = m_random() % 4;
    if (next == 0 && remembered && stop == Stop::Message)
    {
        m_pagesToRead = 1 + m_random() % kMostPages;
        m_lastReadThere = place;
        m_way += ", reading on";
        BeginPhase(Phase::ReadingOn);
    }
    else if (next < 3 && CanLeave(stop) && GoOn(remembered))
        BeginPhase(Phase::Away);
    else
        GoHome();
}

void TimeTraveller::ReadOn(Stop stop)
{
    const Place place = GetPlace();
    if (place == m_lastReadThere || g_nWaitWord == WaitWord::MessagePage)
        return;
    m_lastReadThere = place;
    // Patience starts anew with each place, so only standing still wears it out.
    m_phaseFrames = 0;
    const auto known = m_moments.find(place);
    if (place <= m_lastPlace && known == m_moments.end())
        Fail("the story did not stop at " + Describe(place, *Moment::Take()));
    else if (known != m_moments.end())
        Compare(Moment::Take()->WithoutChance(), known->second->WithoutChance());
    // Ends where there is no message, where memory ends or when the pages are used up; with 1
    // page, that is the first new place.
    if (stop != Stop::Message || known == m_moments.end() || --m_pagesToRead == 0)
        GoHome();
}

void TimeTraveller::GoHome()
{
    m_way += " and home";
    RunPlayOrder("load", kHomeSlot);
    BeginPhase(Phase::ComingHome);
}

void TimeTraveller::BeginPhase(Phase phase)
{
    m_phase = phase;
    m_phaseFrames = 0;
    if (phase == Phase::Reading)
        std::tie(g_randomEngine, g_battleRandom) = m_homeRandom;
}

void TimeTraveller::Compare(const Moment& found, const Moment& expected)
{
    const std::vector<std::string> differences = ListDifferences(found, expected);
    // With eight differences, six are told in full and the rest as "and 2 more".
    for (std::size_t i = 0; i < std::min(differences.size(), kMostDifferences); ++i)
        Fail(differences[i]);
    if (differences.size() > kMostDifferences)
        Fail("and " + std::to_string(differences.size() - kMostDifferences) + " more");
}
