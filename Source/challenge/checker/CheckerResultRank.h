#pragma once

#include "challenge/checker/CheckerEntry.h"
#include "ui/Object.h"

#include <string>

class CActionObject;
class CCheckerResult;

// Animations of "CheckerResultParts.spm".
namespace CheckerResultPart
{
enum : int
{
    Base = 0,
    Label = 1, // by category
    Digits = 2,
    Signs = 3, // separators of the time, units
    Gauge = 4,
    Grade = 5, // the empty frame, then E to S
};
}

// One row of the result screen: a category's value, and a gauge that fills up to its rank while the grade rises.
// A key brings whatever moves to its end; rows that wait for their turn go on waiting.
class CCheckerResultRank final : public CObject
{
public:
    CCheckerResultRank(CCheckerResult& owner, int category, CHECKERENTRY::Score score, int y);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

    bool IsDone() const { return m_state == State::Done; }
    int GetGrade() const { return m_nGrade; }

    // Minutes, seconds and hundredths, two digits each.
    static std::string GetTimeDigits(int frames);

private:
    enum class State
    {
        Waiting, // for its turn
        Building,
        Filling,
        Done,
        Closing,
    };

    CActionObject* AddPart(int anime, int frame, Point at);
    void Build();
    void ShowTime();
    void ShowNumber();
    void StartFilling();
    void Fill();
    void ShowGrade(int grade);
    void Finish();
    void Hurry();

    const TObjectPointer<CCheckerResult> m_owner;
    const int m_nCategory;
    const CHECKERENTRY::Score m_score;
    State m_state = State::Waiting;
    int m_nFramesLeft;
    int m_nGrade = 0;
    CCounter m_length; // of the gauge
    TObjectPointer<CActionObject> m_letter;
};
