#pragma once

#include "adv/menu/MenuTable.h"
#include "ui/Object.h"

#include <string>

class CRankingList;
class CRankingMenuDetail;

// Animations of "NetRanking.spm".
namespace RankingPart
{
enum : int
{
    List = 0,   // its frame, the two filters, the own row
    Update = 1, // send, refresh
    Detail = 2, // the panel with an entry, and without one
    Row = 3,
    Stage = 4, // previous, next
};
}

// What the parts of the menu tell it.
namespace RankingAction
{
enum : int
{
    Send,
    Fetch,
    PreviousStage,
    NextStage,
    VersionBoard,
    OverallBoard,
    OwnRow,
    FirstRow, // and the 99 behind it
};
}

// The online ranking of the current checker stage, as the records hold it. The server is only asked after a question.
//
// The menu manager closes it on cancel, but not under a question or a message.
class CRankingMenu final : public CObject
{
public:
    static MenuMaker GetMaker();

    CRankingMenu();

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    // `code`: RankingAction.
    int OnNotify(int code, CObject* sender) override;
    void Close() override { Release(); }

    const CRankingMenuDetail* GetDetail() const;

private:
    using Step = void (CRankingMenu::*)();

    void AskFor(Step step, const std::string& question, CObject* button);
    void Send();
    void Fetch();
    void ShowMessage(const std::string& text);
    void WaitForMessage();
    void Rest();
    void EnableParts(bool isEnabled);
    void StepStage(int step);
    void ShowEntry(int action);

    TObjectPointer<CRankingMenuDetail> m_detail;
    TObjectPointer<CRankingList> m_list;
    CObjectPointer m_question;
    CObjectPointer m_asker; // gets the focus back
    Step m_step = nullptr;
};
