/*
 * Connects script commands to two shared managers: notices go to CNoticeManager, and objectives,
 * kept as a list of numbers, to CScriptSequenceManager. No state is held here.
 */
#include "command/BalloonCommands.h"

#include "adv/balloon/NoticeManager.h"
#include "adv/balloon/ScriptSequenceManager.h"
#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"

namespace
{

void AddNotice(int id, std::string head, std::string text, int flag, bool isOnce)
{
    CNoticeManager::GetInstance().Add(id, head, text, flag, isOnce);
}

void RemoveNotice(int id)
{
    CNoticeManager::GetInstance().Remove(id);
}

// One body for the operations that take no argument; the table names the one that each command
// runs.
template <void (CNoticeManager::*Operation)()>
void TellNotices()
{
    (CNoticeManager::GetInstance().*Operation)();
}

void AddObjective(int number, bool isQuiet)
{
    // While a state is being replayed, an objective is added quietly whatever the script asks for,
    // but it still enters the list.
    CScriptSequenceManager::GetInstance().AddToSequenceList(number, isQuiet || g_bStateReplay);
}

void RemoveObjective(int number)
{
    CScriptSequenceManager::GetInstance().RemoveFromSequenceList(number);
}

int GetCurrentObjective()
{
    return CScriptSequenceManager::GetInstance().GetCurrentSequenceNo();
}

} // namespace

void AddNoticeCommands()
{
    AddCommands({
        {759, AddNotice},
        {760, RemoveNotice},
        {761, TellNotices<&CNoticeManager::Clear>},
        {762, TellNotices<&CNoticeManager::ShowPending>},
        {763, TellNotices<&CNoticeManager::ShowAll>},
        {764, TellNotices<&CNoticeManager::HideAll>},
        {765, TellNotices<&CNoticeManager::CloseShown>},
        {801, AddObjective},
        {802, RemoveObjective},
        {803, GetCurrentObjective},
    });
}
