#pragma once

#include "adv/scene/action/ActionSource.h"
#include "challenge/checker/CheckerEntry.h"
#include "menu/common/popup/PopupKit.h"
#include "state/WaitHold.h"
#include "ui/LoadAhead.h"
#include "ui/Object.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CActionObject;
class CCheckerResultRank;
class CStand;

namespace CheckerSound
{
enum : int
{
    Impact = 0,
    Cheer = 2,
    Open = 3,
    Increase = 4,
    RankE = 5, // up to S
    Count = 11,
};
}

// A row of "CheckerResult.dat": words of a comment.
struct CheckerResultRow
{
    static constexpr int kSpeakers = 6;

    std::array<std::int32_t, kSpeakers> poses{}; // rows of the character table
    std::string text;                            // also the name of its picture

    void Fields(auto& columns) { columns(poses, text); }
};

// The screen after a checker battle. A heroine comments on the run, the others give their marks, the ranks fill up, and
// the ranking menu follows. The script waits until that has closed.
//
// The run is counted, scored and recorded when the screen is made.
class CCheckerResult final : public CObject
{
public:
    CCheckerResult();

    void Update() override;
    void Release() override;

    // In this frame: decide, cancel, the third button or any click.
    static bool IsAdvanceInput();
    // A CheckerSound.
    void PlaySound(int sound) const;

private:
    using Step = void (CCheckerResult::*)();
    using Picture = TObjectPointer<CActionObject>;

    static constexpr int kLines = 6; // opening, four of the comment, closing

    void ChooseLines();
    void RecordRun();

    void GoOn(Step step, int frames = 0);
    void ExecSeqDefault();
    void ExecSeqOpening();
    void ShowReactions();
    void ExecSeqHiding();
    void ExecSeqOpen();
    void ExecSeqShowing();
    void ExecSeqShow();
    void OpenRanking();
    void WaitForRanking();

    CActionObject* Add(const ActionSource& source, Point at, int priority, int attributes);
    CActionObject* AddWords(int line, int middleX, int middleY);
    void AddRow(int category, int y);
    void AddHeroine(int heroine, int look, int x);
    void AddBalloon(int heroine, int x);
    void SetPose(int row);
    void TellLine();
    void StressLine();
    void EndTelling();
    void Flash(int top, int height, int sound);
    void DismissAudience(int frames);
    bool AreRowsDone() const;

    std::array<popup::Sound, CheckerSound::Count> m_sounds;
    const std::shared_ptr<CAnime> m_marks;
    const std::shared_ptr<CAnime> m_balloons;
    CLoadAhead m_speaker;
    int m_nSpeaker = 0;
    std::array<CheckerResultRow, kLines> m_lines;
    CHECKERENTRY m_entry;

    Step m_step = nullptr;
    int m_nDelay = 0;     // frames before the step runs
    int m_nCountdown = 0; // of the line that is told
    int m_nLine = 0;
    CWaitHold m_hold;

    Picture m_background;
    Picture m_board;
    TObjectPointer<CStand> m_stand;
    Picture m_told;
    std::array<Picture, kLines> m_words;
    std::vector<Picture> m_audience; // small heroines, their marks and balloons
    std::vector<TObjectPointer<CCheckerResultRank>> m_rows;
};

// From however it is drawn now to nothing; then it goes.
void FadeAway(CActionObject& object, int frames);

// Lets the large pictures be read while the fight goes on.
void PrepareCheckerResult();
// A step of the scene's reset.
void ReleaseCheckerResult();
