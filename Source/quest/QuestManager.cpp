/*
 * Moves quests from state to state and opens the windows and effects that tell of it. Each state
 * is one byte in the state map, reached through FindState, while text, reward and script come from
 * the quest table. During a replay nothing opens, and the money or answer that an effect or window
 * would bring is settled at once. What Open makes is remembered in m_shown, so that PayDueRewards
 * and ReleaseWindows can reach it later.
 */
#include "quest/QuestManager.h"

#include "adv/menu/MenuManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/Script.h"
#include "game/party/BattleStatus.h"
#include "game/party/Money.h"
#include "game/save/SaveParts.h"
#include "quest/QuestInformationWindow.h"
#include "quest/QuestResultWindow.h"
#include "quest/effect/QuestFailedEffect.h"
#include "quest/effect/QuestHappenigEffect.h"
#include "quest/effect/QuestSucceededEffect.h"
#include "state/GameData.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

#include <cstdint>
#include <memory>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kScriptMarker = 0;
constexpr int kUnusedParameter = 8;
constexpr int kMostNestedScripts = 32; // more means that they run each other for ever

std::unique_ptr<CQuestManager> g_questManager;
const GlobalState kState([] { g_questManager.reset(); });

// The states grow to hold it. Null for an id that no quest can have.
std::uint8_t* FindState(int id)
{
    if (id < 0 || id > CQuestManager::kLastId)
        return nullptr;
    std::vector<std::uint8_t>& states = g_stateMap.m_mapBinary[key::QuestStates];
    // An id past the end makes the vector grow, with zeros (NotMet) in between: id 9 in an empty
    // vector gives ten bytes. Growing may move the bytes, so a pointer from an earlier call must
    // not be kept.
    if (std::ssize(states) <= id)
        states.resize(id + 1);
    return &states[id];
}

} // namespace

CQuestManager& CQuestManager::GetInstance()
{
    if (!g_questManager)
        g_questManager.reset(new CQuestManager);
    return *g_questManager;
}

CQuestManager::CQuestManager()
{
    LoadTableFile("QuestInfo.dat", m_quests);
    LoadTableFile("FieldMapUniqueUnitName.dat", m_uniqueUnitNames);
}

template <class Shown, class... Arguments>
Shown* CQuestManager::Open(Arguments&&... arguments)
{
    Shown* const shown = RegisterObject(std::make_unique<Shown>(std::forward<Arguments>(arguments)...));
    // Empty pointers are dropped before each addition; otherwise the list would grow with every
    // window and effect of a session.
    std::erase(m_shown, CObjectPointer());
    m_shown.emplace_back(shown);
    return shown;
}

std::optional<QUESTINFO> CQuestManager::FindQuest(int id) const
{
    const QUESTINFO* const row = m_quests.Find(id);
    if (!row)
    {
        TraceMissingRow("QuestInfo", id);
        return std::nullopt;
    }
    // A copy, so the hunt's text never gets into the table.
    QUESTINFO quest = *row;
    if (id == kHunt)
        quest.Text = GetHuntText(row->Text);
    return quest;
}

int CQuestManager::GetQuestState(int id)
{
    const std::uint8_t* const state = FindState(id);
    return state ? int{*state} : QuestState::NotMet;
}

void CQuestManager::SetQuestState(int id, int state)
{
    if (std::uint8_t* const stored = FindState(id))
        *stored = static_cast<std::uint8_t>(state);
}

int CQuestManager::ActivateQuest(int id)
{
    if (GetQuestState(id) == QuestState::NotMet)
        SetQuestState(id, QuestState::Appeared);
    return GetQuestState(id);
}

void CQuestManager::RunQuestScript(int id)
{
    CallParameters parameters;
    parameters.fill(kUnusedParameter);
    // Comes before the row is looked up, so even an id without a row appears.
    parameters[0] = ActivateQuest(id);
    const QUESTINFO* const quest = m_quests.Find(id);
    if (!quest)
        return TraceMissingRow("QuestInfo", id);
    // Quest scripts can run one another through this method. The 33rd level is refused quietly;
    // its quest has appeared all the same.
    if (m_nRunningScripts == kMostNestedScripts)
        return;

    const char* const name = quest->ScriptName.c_str();
    CScript script;
    if (!script.Load(ReplaceExtension(name, "bin"), g_contentPack.get()))
        return Trace("スクリプト(%s)の読み込みに失敗しました", name);
    script.SetCallParameters(kScriptMarker, parameters);
    if (!script.JumpToMarker(kScriptMarker))
        return Trace("バンク(%d)の変更に失敗しました", kScriptMarker);
    // Counted only around the run itself, after the last early return, so each increment has its
    // decrement.
    ++m_nRunningScripts;
    script.RunSection(kScriptMarker);
    --m_nRunningScripts;
}

void CQuestManager::ShowHappeningEffect()
{
    if (!g_bStateReplay)
        Open<CQuestHappenigEffect>();
}

void CQuestManager::ShowInformation(int id, bool withButtons)
{
    // At most one quest window is open. The old one goes first, even if the new id turns out to
    // have no row.
    if (g_questWindow)
        g_questWindow->Release();
    std::optional<QUESTINFO> quest = FindQuest(id);
    if (g_bStateReplay)
    {
        g_battleStatus.battleUnits.clear();
        // Nobody can press a button in a replay, so the answer is given here, and it depends on
        // withButtons alone.
        AnswerQuest(id, !withButtons);
    }
    else if (quest)
    {
        // The text is empty once EndHunt has cleared it. That is the sign to draw a new target;
        // while a hunt is running, its text is shown again and the target stays.
        if (id == kHunt && quest->Text.empty())
        {
            // Whoever only reads must not change a map.
            if (withButtons)
                GetSubjugationText(*quest);
            else
                quest->Text = GetLastHuntText();
        }
        g_questWindow = Open<CQuestInformationWindow>(id, *quest, withButtons);
    }
}

void CQuestManager::FailQuest(int id)
{
    if (!g_bStateReplay)
        Open<CQuestFailedEffect>();
    SetQuestState(id, QuestState::Failed);
}

void CQuestManager::SucceedQuest(int id)
{
    if (const QUESTINFO* const quest = m_quests.Find(id))
    {
        // Without an effect nobody else would pay, so the money is received here. Otherwise the
        // effect carries the reward and pays it, at the latest when PayDueRewards asks for it.
        if (g_bStateReplay)
            ReceiveMoney(quest->Reward);
        else
            Open<CQuestSucceededEffect>(quest->Reward);
    }
    SetQuestState(id, QuestState::Succeeded);
}

// The window holds the script, which a replay of the state must not meet.
void CQuestManager::ShowResult(int id)
{
    const std::optional<QUESTINFO> quest = FindQuest(id);
    if (g_questWindow)
        g_questWindow->Release();
    else if (quest && !g_bStateReplay)
        g_questWindow = Open<CQuestResultWindow>(id, *quest, GetQuestState(id) == QuestState::Succeeded);
    SetQuestState(id, QuestState::Finished);
    // Must follow FindQuest, which has already copied the hunt's text for the window; EndHunt
    // clears it.
    if (id == kHunt)
        EndHunt();
}

void CQuestManager::CloseInformationWindow()
{
    CloseQuestWindow();
}

void CQuestManager::ReleaseWindows()
{
    // The list is emptied before the first release, so nothing that a release sets off can change
    // the list being walked.
    for (const CObjectPointer& shown : std::exchange(m_shown, {}))
        if (shown)
            shown->Release();
}

void CQuestManager::ForwardToInformationWindow(int button)
{
    // The result window is kept in g_questWindow too; the cast lets only an information window
    // take the focus.
    if (auto* const window = dynamic_cast<CQuestInformationWindow*>(g_questWindow.Get()))
        window->SetButtonFocus(button);
}

void CQuestManager::PayDueRewards()
{
    for (const CObjectPointer& shown : m_shown)
        if (auto* const effect = dynamic_cast<CQuestSucceededEffect*>(shown.Get()))
            effect->Pay();
}

void RebuildQuestWindow()
{
    if (g_stateMap.m_mapInt.contains(key::ShownQuestId))
    {
        const int id = g_stateMap.GetInt(key::ShownQuestId);
        g_stateMap.m_mapInt.erase(key::ShownQuestId); // it may name no quest, and would hold every later choice
        CQuestManager::GetInstance().ShowInformation(id, true);
    }
}

void FocusQuestAnswer(int button)
{
    CQuestManager::GetInstance().ForwardToInformationWindow(button);
}

const SavePart g_questPart{
    .name = "quests",
    .collect = [] { CQuestManager::GetInstance().PayDueRewards(); },
    .write = [](CFile&) {},
    .read = [](CFile&) { return true; },
    .startAnew = [] { CQuestManager::GetInstance().ReleaseWindows(); },
};
