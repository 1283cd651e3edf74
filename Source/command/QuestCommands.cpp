/*
 * Gives scripts numbered commands that run, settle and show quests, each passed on to the one
 * CQuestManager. Only the information window also has a preload function, which runs on a
 * lookahead script.
 */
#include "command/QuestCommands.h"

#include "engine/script/CommandTable.h"
#include "engine/script/LookaheadScript.h"
#include "menu/common/LocationSprite.h"
#include "quest/QuestKit.h"
#include "quest/QuestManager.h"

#include <optional>
#include <string>

namespace
{

// Serves the operations that take just a quest number and return nothing.
template <void (CQuestManager::*Operation)(int)>
void OnQuest(int quest)
{
    (CQuestManager::GetInstance().*Operation)(quest);
}

void ShowQuestHappening()
{
    CQuestManager::GetInstance().ShowHappeningEffect();
}

// The window writes the result when the player answers.
int ShowQuestInformation(int quest)
{
    CQuestManager::GetInstance().ShowInformation(quest, true);
    // A provisional answer, returned without waiting for the player.
    return 0;
}

// The quest number is ignored, as the same sprites are loaded whichever quest is shown.
void PreloadQuestSheet(CLookaheadScript& script, int)
{
    script.PreloadSpritePattern(quest::kSprite, -1);
    script.PreloadSpriteAnimes("LocationSelect.spm", LocationAnime::Icons, LocationAnime::Plates);
}

// The flag is accepted so that the command keeps its two arguments, but it changes nothing.
void ShowQuestResult(int quest, [[maybe_unused]] bool flag)
{
    CQuestManager::GetInstance().ShowResult(quest);
}

void SetQuestState(int quest, int state)
{
    CQuestManager::GetInstance().SetQuestState(quest, state);
}

int ActivateQuest(int quest)
{
    return CQuestManager::GetInstance().ActivateQuest(quest);
}

std::string GetQuestName(int quest)
{
    const std::optional<QUESTINFO> row = CQuestManager::GetInstance().FindQuest(quest);
    // An unknown quest has an empty name.
    return row ? row->ScriptName : "";
}

} // namespace

void AddQuestCommands()
{
    AddCommands({
        {804, OnQuest<&CQuestManager::RunQuestScript>},
        {805, ShowQuestHappening},
        {806, ShowQuestInformation, PreloadQuestSheet},
        {807, ShowQuestResult},
        {808, OnQuest<&CQuestManager::SucceedQuest>},
        {809, OnQuest<&CQuestManager::FailQuest>},
        {810, SetQuestState},
        {811, ActivateQuest},
        {812, GetQuestName},
    });
}
