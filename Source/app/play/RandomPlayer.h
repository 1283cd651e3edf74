#pragma once

#include "app/play/Mischief.h"
#include "app/play/Moment.h"
#include "base/Random.h"
#include "host/window/RecordedInput.h"
#include "state/Settings.h"

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

// A player who presses whatever comes to hand: keys, pad and mouse, with saves, loads and steps back in between. The
// order `random` of a recorded play; the same seed does the same.
//
// He plays in rounds, each from the title into the same script. At the end of a round he uses the devices alone
// until the game has shown that it still follows them.
class RandomPlayer
{
public:
    // What else happens while he plays. Either may leave the game waiting for ever, so such rounds are short and end
    // without a way out.
    enum class Trouble
    {
        None,
        Commands,
        Saves,
    };

    // `place` is a script with its marker: "Outing 1".
    RandomPlayer(std::uint32_t seed, int frames, std::string place, Trouble trouble);

    // Makes the input of one frame; false when the time is up and he is back at the title. Throws
    // std::runtime_error when the game cannot be left, leaves something behind at the title, or keeps more and more
    // memory.
    bool Step();

    // What he has done since this was last asked; empty when no round has ended and no frame was slow.
    std::string TakeReport();

private:
    enum class Phase
    {
        GoingToTitle,
        TitleAppears,
        AtTitle,
        Playing,
        Leaving,
    };

    void TimeFrame();
    void Begin(Phase phase);
    void GoToTitle();
    void RestoreSettings();
    void CompareTitle();
    bool StartRound();
    void Play();
    void Leave();
    void CheckMemory() const;

    void UseDevices();
    void TakeShortCut();
    void MakeTrouble();
    std::string MakeGesture();
    std::string MakeMenuVisit();
    std::string Hold(const std::string& press, const std::string& release);
    std::string MakePlace();
    std::string Pick(std::initializer_list<const char*> words);

    RandomEngine m_random;
    Mischief m_mischief;
    const Trouble m_trouble;
    const int m_frames;
    const std::string m_place;
    const Settings m_settings; // he changes them, and each round begins with these

    Phase m_phase = Phase::TitleAppears;
    int m_frame = 0;
    int m_phaseFrames = 0;
    int m_roundFrames = 0;
    int m_favouriteDevice = 0;
    std::vector<host::RecordedInput> m_gestures; // that are under way
    std::string m_situation;                     // that he tries to leave
    bool m_hasLeft = false;                      // for the title, as the menus do it
    bool m_wasRestoring = false;
    int m_restores = 0;
    std::shared_ptr<const Moment> m_title; // before the first round
    std::vector<std::size_t> m_memory;     // in use at the title, before each round
    std::clock_t m_lastClock = std::clock();
    std::string m_report;
};
