/*
 * Runs the online ranking menu and its exchange with the server. The parts report presses to
 * OnNotify. A change of stage or board takes effect at once, while sending and fetching go through
 * AskFor, which locks the parts and stores the next step. Update runs that step once the question
 * is gone; it ends in Rest, which unlocks the parts, or in a message that leads there. A set
 * m_step thus means that the menu is busy.
 */
#include "challenge/ranking/RankingMenu.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/SystemCommand.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResult.h"
#include "challenge/ranking/OnlineRanking.h"
#include "challenge/ranking/RankingList.h"
#include "challenge/ranking/RankingMenuDetail.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/MessageBox.h"

#include <memory>

namespace
{

constexpr char kFailed[] = "通信に失敗しました";

// Meant for the results below 0. Those without a text of their own get the general one.
const char* GetMessage(int result)
{
    switch (result)
    {
    case RankingResult::AddressTaken:
        return "入力されたメールアドレスは既に登録されています";
    case RankingResult::NameTaken:
        return "入力されたユーザー名は既に登録されています";
    case RankingResult::AddressUnknown:
        return "入力されたメールアドレスは登録されていません";
    default:
        return kFailed;
    }
}

class CRankingUpdateButton final : public CRankingButton
{
public:
    // `kind`: 0 sends, 1 fetches.
    CRankingUpdateButton(CObject& menu, int kind)
        : CRankingButton(menu, ButtonKind::Ranking, RankingAction::Send + kind)
    {
        // `kind` is added to the action and is the frame as well, so Send and Fetch must stay
        // neighbours.
        Place({g_nBaseScreenWidth - (kind == 0 ? 609 : 297), 638}, 242, 32);
        m_nPattern = m_anime->GetPatternIndex(RankingPart::Update, kind);
    }
};

class CRankingSelectButton final : public CRankingButton
{
public:
    CRankingSelectButton(CObject& menu, bool isNext)
        : CRankingButton(menu, ButtonKind::Ranking, RankingAction::PreviousStage + isNext)
    {
        m_nPattern = m_anime->GetPatternIndex(RankingPart::Stage, isNext);
        const ANIMEPATTERN& look = m_anime->Pattern(m_nPattern);
        const Point origin{isNext ? 990 : 830, g_nBaseScreenHeight - look.m_nHeight};
        // CRankingButton::Draw subtracts the bound that is added here, so the whole picture lands
        // at `origin` while the button covers its visible part.
        Place({origin.x + look.m_rcBound.left, origin.y + look.m_rcBound.top}, look.m_nWidth, look.m_nHeight);
    }
};

void SetEnabled(CObject& object, bool isEnabled)
{
    // Returns before the children are visited, so the detail panel and what it contains keep their
    // state under a question.
    if (dynamic_cast<CRankingMenuDetail*>(&object))
        return;
    object.m_bEnabled = isEnabled;
    for (const CObjectPointer& child : object.GetChildren())
        if (child)
            SetEnabled(*child, isEnabled);
}

} // namespace

MenuMaker CRankingMenu::GetMaker()
{
    // The object manager takes over the menu; the caller gets a plain pointer to it.
    return {MenuType::Ranking, [](int) -> CObject* { return RegisterObject(std::make_unique<CRankingMenu>()); }};
}

CRankingMenu::CRankingMenu()
{
    m_nPriority = DrawPriority::MenuBackground + 1; // it draws only the background
    m_surface = LoadSurfaceByName("StageSelectBG.png", SurfaceType::Texture);
    // Must come before the parts are made, as they copy this pointer in their constructors.
    m_anime = LoadSpriteOrEmpty("NetRanking.spm");
    // Below 0 no stage is chosen yet, and the menu starts with the first.
    if (GetCurrentCheckerStage() < 0)
        SetCheckerStageWrapped(0);
    CCheckerRecords::GetInstance().m_nBoard = CheckerBoard::Version;

    m_detail.Set(MakeChild<CRankingMenuDetail>(*this, m_anime));
    m_list.Set(MakeChild<CRankingList>(*this, *this));
    MakeChild<CRankingListItem>(*this, *this, CRankingListItem::kOwn);
    for (const int kind : {0, 1})
        MakeChild<CRankingUpdateButton>(*this, *this, kind);
    for (const bool isNext : {false, true})
        MakeChild<CRankingSelectButton>(*this, *this, isNext);
    // Rows and filters get their plates and texts in Refresh, so it has to run once when stage,
    // board and parts are there.
    Refresh();
}

const CRankingMenuDetail* CRankingMenu::GetDetail() const
{
    return m_detail.Get();
}

void CRankingMenu::Draw(CSurface& target, int x, int y)
{
    if (m_surface)
        m_surface->DrawAll(target, float(x), float(y));
}

void CRankingMenu::Refresh()
{
    RefreshChildren(*this);
}

void CRankingMenu::EnableParts(bool isEnabled)
{
    SetEnabled(*this, isEnabled);
}

int CRankingMenu::OnNotify(int code, CObject* sender)
{
    // While a question or a message is up, further presses are dropped. Otherwise a second one
    // could replace the step that waits.
    if (m_step)
        return 0;
    switch (code)
    {
    case RankingAction::Send:
        AskFor(&CRankingMenu::Send, "ハイスコアを送信しますか？", sender);
        break;
    case RankingAction::Fetch:
        AskFor(&CRankingMenu::Fetch, "情報を更新しますか？", sender);
        break;
    case RankingAction::PreviousStage:
    case RankingAction::NextStage:
        StepStage(code == RankingAction::NextStage ? 1 : -1);
        break;
    case RankingAction::VersionBoard:
    case RankingAction::OverallBoard:
        CCheckerRecords::GetInstance().m_nBoard = code - RankingAction::VersionBoard;
        Refresh();
        break;
    default:
        // The own row and the rows of the list remain.
        ShowEntry(code);
    }
    return 0;
}

void CRankingMenu::StepStage(int step)
{
    SetCheckerStageWrapped(GetCurrentCheckerStage() + step);
    // The entry on show belongs to the stage that was left, so the panel is emptied.
    m_detail->ShowEntry({});
    Refresh();
}

void CRankingMenu::ShowEntry(int action)
{
    const CCheckerRecords& records = CCheckerRecords::GetInstance();
    const int stage = GetCurrentCheckerStage();
    // The codes of the rows run on from FirstRow, which is 7: code 10 is list entry 3, the fourth
    // place.
    if (action != RankingAction::OwnRow)
        return m_detail->ShowEntry(records.GetListEntry(stage, action - RankingAction::FirstRow));
    m_list->ScrollTo(records.GetOwnRank(stage));
    m_detail->ShowEntry(records.GetOwnEntry(stage));
}

// Steps

void CRankingMenu::AskFor(Step step, const std::string& question, CObject* button)
{
    // Before the question becomes a child, or it would be disabled together with the parts.
    EnableParts(false);
    Ask(question);
    // Keeps hold of the window that Ask has opened. Update waits until this pointer is empty.
    m_question = g_checkWindow;
    AddChild(m_question.Get());
    m_asker.Set(button);
    m_step = step;
}

// The question is off the screen before the game waits for the server.
void CRankingMenu::Update()
{
    if (!m_step || m_question)
        return;
    // A message is waited for whatever the last answer was. The other steps need a yes; a no goes
    // straight back to rest.
    if (m_step == &CRankingMenu::WaitForMessage || g_checkWindowAnswer)
        (this->*m_step)();
    else
        Rest();
}

// Results from 0 up go on to fetch without a second question. This includes NotRegistered, so a
// player who leaves the dialog still gets the list.
void CRankingMenu::Send()
{
    const int result = CCheckerRecords::GetInstance().UploadResult(GetCurrentCheckerStage());
    if (result < 0)
        ShowMessage(GetMessage(result));
    else
        Fetch();
}

void CRankingMenu::Fetch()
{
    if (CCheckerRecords::GetInstance().DownloadRanking(GetCurrentCheckerStage()))
        Rest();
    else
        ShowMessage(kFailed);
}

void CRankingMenu::ShowMessage(const std::string& text)
{
    // Even a failed exchange may have changed the records: a login restores runs, and a download
    // empties the version list before it asks.
    Refresh();
    // The press that answered the question must not count for the message, which closes on such
    // input.
    UseUpInput();
    GetSystemCommand().ClearFocus();
    g_messageBox.Set(RegisterObject(std::make_unique<CMessageBox>(text)));
    m_step = &CRankingMenu::WaitForMessage;
}

void CRankingMenu::WaitForMessage()
{
    // Closing takes effect over several calls: input closes the open box, and a later call finds
    // it gone and ends the wait.
    if (!g_messageBox)
        Rest();
    else if (g_messageBox->IsOpen() && CCheckerResult::IsAdvanceInput())
        g_messageBox->Close();
}

// The way out of each exchange, after success, a refusal or a message. The step is cleared so that
// OnNotify listens again.
void CRankingMenu::Rest()
{
    m_step = nullptr;
    Refresh();
    EnableParts(true);
    // The button is enabled again by now and can take the focus. With the mouse in use the focus
    // is left alone.
    if (m_asker && !g_inputState.mouseActive)
        GetSystemCommand().SetFocus(m_asker->m_nId);
}
