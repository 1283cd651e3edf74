/*
 * Lists quests in a scrolling column that one of five filters chooses. The constructor lets every
 * quest appear and notes its state; SetFilter then closes the old buttons, makes one for each
 * entry that IsListed accepts, and replaces the scroll bar. Buttons keep their place in the whole
 * column and subtract the scroll position only when they draw or test the pointer. The menu lives
 * as long as its filter window: Close closes the children, and Update releases the menu once the
 * filter is gone.
 */
#include "quest/QuestMenu.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "quest/QuestKit.h"
#include "quest/QuestManager.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ScrollBar.h"

#include <ranges>

namespace
{

constexpr int kNoQuest = -1;
constexpr int kFirstBattleQuest = 12;
constexpr int kLateMessengerQuest = 41;

constexpr Point kColumnTop{600, 50};
constexpr int kEntryPitch = 64;
constexpr Point kEntrySize{504, 59};
constexpr Point kTitlePlace{252, 45};
constexpr int kTitleScale = 128;
constexpr int kTitleBarHeight = 35;

constexpr Point kFilterPlace{6, 50};
constexpr int kFilterPitch = 25;
constexpr const char* kFilterLabels[CQuestMenu::FilterCount] = {
    "現在進行中のクエスト", "進行中でないクエスト", "メッセンジャークエスト", "バトルクエスト", "全てのクエスト",
};

bool IsListed(int filter, int quest, int state)
{
    const bool wasOffered = state > QuestState::Appeared;
    const bool isInProgress = state == QuestState::Accepted || state == QuestState::Succeeded;
    // Errands are the ids 0 to 11 and 41; everything else counts as a battle quest.
    const bool isErrand = quest < kFirstBattleQuest || quest == kLateMessengerQuest;
    switch (filter)
    {
    case CQuestMenu::InProgress:
        return isInProgress;
    case CQuestMenu::NotInProgress:
        // The upper bound leaves out bytes above Finished that a script may have stored. A quest
        // with state 9 is missing here but listed under All.
        return wasOffered && !isInProgress && state <= QuestState::Finished;
    case CQuestMenu::Messenger:
        return wasOffered && isErrand;
    case CQuestMenu::Battle:
        return wasOffered && !isErrand;
    default:
        // An unknown filter number lists nothing, and the column then shows its placeholder.
        return wasOffered && filter == CQuestMenu::All;
    }
}

int GetScroll()
{
    return g_scrollBar ? g_scrollBar->GetPosition() : 0;
}

// Its Y is its place in the whole column.
class CQuestMenuButton final : public CButton
{
public:
    CQuestMenuButton(CQuestMenu& menu, int x, int y, int quest)
        : CButton(quest < 0 ? ButtonKind::Alone : ButtonKind::Quest), m_nQuest(quest),
          m_nState(CQuestManager::GetInstance().ActivateQuest(quest))
    {
        m_anime = menu.m_anime;
        m_nPriority = menu.m_nPriority;
        m_nX = x;
        m_nY = y;
        m_nWidth = kEntrySize.x;
        m_nHeight = kEntrySize.y;
    }

    void Update() override
    {
        CButton::Update();
        m_blink.Step();
    }

    void Draw(CSurface& target, int x, int y) override
    {
        x += m_nX;
        y += m_nY - GetScroll();
        // Skips entries wholly outside the screen. An entry is 59 high, so at a y below -64
        // nothing of it can be seen.
        if (y < -kEntryPitch || y > g_nBaseScreenHeight + 5)
            return;
        m_anime->Draw(target, m_nQuest < 0 ? QuestPattern::NoEntry : QuestPattern::Entry, x, y);
        if (m_nQuest >= 0)
        {
            m_anime->DrawScaled(target, m_anime->GetPatternIndex(QuestAnime::Titles, m_nQuest), x + kTitlePlace.x,
                                y + kTitlePlace.y, kTitleScale, kTitleScale);
            m_anime->Draw(target, m_anime->GetPatternIndex(QuestAnime::Badges, m_nState), x, y);
        }
        if (IsFocused())
            m_anime->Draw(target, QuestPattern::EntryFocus, x, y, DrawMode::Alpha, m_blink.GetAlpha());
    }

    bool HitTestPixel(int x, int y) const override
    {
        // The pointer is moved into the column instead of the button onto the screen. With a
        // scroll of 600, a pointer at y 100 stands for 700 and hits the entry at 690. The 5 pixels
        // between two entries belong to neither.
        return IsOnScreen(x, y) && Rect{m_nX, m_nY, m_nX + m_nWidth, m_nY + m_nHeight}.Contains(x, y + GetScroll());
    }

    void Close() override { Release(); }

    void Execute() override
    {
        if (m_nQuest >= 0)
            CQuestManager::GetInstance().ShowInformation(m_nQuest, false);
    }

private:
    const int m_nQuest;
    const int m_nState;
    quest::FocusBlink m_blink;
};

// Topmost, so it stays where it is while the column scrolls.
class CQuestMenuFilter final : public CAnimeWindow
{
public:
    CQuestMenuFilter(CQuestMenu& menu, int x, int y, int selected) : CAnimeWindow(x, y, 516, 155), m_menu(&menu)
    {
        SetTopMost(1);
        DrawInnerFrame(8, 8, 500, 140);
        for (int filter = 0; filter < CQuestMenu::FilterCount; ++filter)
        {
            // The five rows begin at 17, 42, 67, 92 and 117.
            const int top = 17 + kFilterPitch * filter;
            DrawBarParts(FrameStyle::Value, 15, top - 2, 486);
            AddButton(ButtonKind::QuestTab, kFilterLabels[filter], 17, top, 484, this, filter);
        }
        Select(selected);
    }

    int OnNotify(int code, CObject*) override
    {
        // Other notifications give a negative number here and are ignored. Pressing the filter
        // that is already chosen does nothing, so the column isn't rebuilt and keeps its scroll
        // position.
        if (const int filter = code - kButtonPressed; filter >= 0 && filter != m_nSelected)
        {
            Select(filter);
            m_menu->SetFilter(filter);
        }
        return 0;
    }

private:
    void Select(int filter)
    {
        m_nSelected = filter;
        for (int i = 0; i < std::ssize(GetButtons()); ++i)
            if (const TObjectPointer<CAnimeButton>& button = GetButtons()[i])
                button->m_bSelected = i == filter;
    }

    TObjectPointer<CQuestMenu> m_menu; // its parent
    int m_nSelected = 0;
};

} // namespace

MenuMaker CQuestMenu::GetMaker()
{
    return {.type = MenuType::Quest,
            .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CQuestMenu>()); }};
}

CQuestMenu::CQuestMenu()
{
    m_nPriority = DrawPriority::Window;
    m_anime = LoadSpriteWithPictures(quest::kSprite);
    CQuestManager& quests = CQuestManager::GetInstance();
    // The placeholder must stay first: SetFilter skips one entry when it lists quests and takes
    // front() when none is listed.
    m_entries.push_back({kNoQuest, QuestState::NotMet, {}});
    for (int quest = 0; quest < quests.GetQuestCount(); ++quest)
        m_entries.push_back({quest, quests.ActivateQuest(quest), {}});
    m_filter = MakeChild<CQuestMenuFilter>(*this, *this, kFilterPlace.x, kFilterPlace.y, InProgress);
    // Needed although the filter window was just made with the same choice: its constructor only
    // marks the button and doesn't fill the column.
    SetFilter(InProgress);
}

void CQuestMenu::AddButton(Entry& entry, int y)
{
    entry.button = MakeChild<CQuestMenuButton>(*this, *this, kColumnTop.x, y, entry.quest);
}

void CQuestMenu::CloseButtons()
{
    for (const Entry& entry : m_entries)
        if (entry.button)
            entry.button->Close();
}

void CQuestMenu::SetFilter(int filter)
{
    CloseButtons();
    int y = kColumnTop.y;
    for (Entry& entry : m_entries | std::views::drop(1))
    {
        // Uses the state noted when the menu opened, so a quest doesn't change lists while the
        // menu is open.
        if (!IsListed(filter, entry.quest, entry.state))
            continue;
        AddButton(entry, y);
        y += kEntryPitch;
    }
    // An unchanged y means that no quest was listed. Otherwise y is now one pitch below the last
    // entry: three quests at 50, 114 and 178 leave 242.
    if (y == kColumnTop.y)
        AddButton(m_entries.front(), y);

    // The old bar goes before the new one is made, since GetScroll reads the single g_scrollBar. A
    // new filter thus gets a bar of its own.
    if (m_scrollBar)
        m_scrollBar->Close();
    CreateScrollBar(0, g_nBaseScreenHeight - kTitleBarHeight, y);
    m_scrollBar = g_scrollBar;
}

std::vector<int> CQuestMenu::GetListedQuests() const
{
    std::vector<int> quests;
    for (const Entry& entry : m_entries)
        if (entry.button && entry.quest != kNoQuest)
            quests.push_back(entry.quest);
    return quests;
}

void CQuestMenu::Update()
{
    // Closing the filter window by itself is therefore enough to end the whole menu.
    if (!m_filter)
        Release();
}

void CQuestMenu::Close()
{
    CloseChildren(*this);
}
