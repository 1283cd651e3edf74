#pragma once

#include "engine/platform/file/DataTable.h"
#include "quest/QuestRows.h"
#include "ui/ObjectPointer.h"

#include <optional>
#include <string>
#include <vector>

struct SavePart;

// The quest table, and all that moves a quest from one state to the next.
//
// States and the running hunt are kept in the state map, so saves and steps back carry them. What the player is meant
// to see opens an effect or a window, except while the state is replayed; the open window is g_questWindow. Ids
// without a row have a state, but nothing to show or to pay. Main thread only.
class CQuestManager
{
public:
    static constexpr int kHunt = 46;       // its target is drawn among the named enemies
    static constexpr int kHuntEvent = 525; // of the field map: the target is defeated
    static constexpr int kLastId = 65535;

    static CQuestManager& GetInstance();

    int GetQuestCount() const { return m_quests.GetCount(); }
    // The hunt has the text of its present target.
    std::optional<QUESTINFO> FindQuest(int id) const;

    // Outside 0 to kLastId a quest is never met.
    int GetQuestState(int id);
    void SetQuestState(int id, int state);
    // One that was not met appears. The answer is the state after that.
    int ActivateQuest(int id);

    // From marker 0, which gets the quest's state, to its end; nothing in it can wait.
    void RunQuestScript(int id);

    void ShowHappeningEffect();
    // The answer of the buttons becomes the main script's result: 1 accepted, 0 declined.
    void ShowInformation(int id, bool withButtons);
    void FailQuest(int id);
    void SucceedQuest(int id);
    // In place of a result, a window that is open goes.
    void ShowResult(int id);

    void CloseInformationWindow();
    // With the scene; also those that are on their way out.
    void ReleaseWindows();
    // 1 or 2 is the button that gets the focus; with anything else neither has it.
    void ForwardToInformationWindow(int button);
    // Rewards that their effects have not paid yet.
    void PayDueRewards();

    // The hunt (QuestManagerHunt.cpp). Its map is handed over once; FieldMapNo::Random without one.
    int TakePendingMapNo();
    std::string GetUniqueUnitName(int nameId) const;
    // All maps with a named enemy are equally likely; FieldMapNo::Random without one.
    int PickSubjugationMap() const;
    // The first row of one of the map's named enemies; -1 without one.
    int PickUniqueUnitOnMap(int mapNo) const;
    // Puts a new target on its map, alone, and writes the hunt's text. Without a target nothing changes.
    void GetSubjugationText(QUESTINFO& row);

private:
    CQuestManager();

    template <class Shown, class... Arguments>
    Shown* Open(Arguments&&... arguments);

    std::string GetHuntText(const std::string& withoutHunt) const;
    static std::string GetLastHuntText();
    void EndHunt();

    DataTable<QUESTINFO> m_quests;
    DataTable<UNIQUEUNITNAME> m_uniqueUnitNames;
    std::vector<CObjectPointer> m_shown; // windows and effects; some may be null
    int m_nRunningScripts = 0;           // one inside another
};

// After a load: the announcement that was open.
void RebuildQuestWindow();

// For the system command's g_focusQuestAnswer.
void FocusQuestAnswer(int button);

// For the field map: FieldMapNo::None without a hunt.
int TakeQuestMapNo();

// Writes nothing of its own, but a game that is saved has the rewards of all quests that have succeeded in it.
extern const SavePart g_questPart;
