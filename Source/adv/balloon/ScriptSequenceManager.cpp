/*
 * Holds the numbers of the current objectives in the slots of g_battleStatus and finds their texts
 * in a table that is read once. Changes to the slots go through ReplaceInSlot, which overwrites
 * the first slot holding one value with another: adding replaces kFree by a number, removing does
 * the reverse. The object itself keeps only the texts.
 */
#include "adv/balloon/ScriptSequenceManager.h"

#include "adv/balloon/ScriptSequenceWindow.h"
#include "engine/platform/Trace.h"
#include "game/party/BattleStatus.h"
#include "state/GameData.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFree = -1;

const GlobalState kState([] { CScriptSequenceManager::GetInstance() = {}; });

} // namespace

CScriptSequenceManager& CScriptSequenceManager::GetInstance()
{
    static CScriptSequenceManager manager;
    return manager;
}

bool CScriptSequenceManager::Load(const std::string& fileName, std::vector<std::string>& texts)
{
    DataTable<NameRow> table;
    if (!LoadTableFile(fileName, table))
        return false;
    texts.clear();
    for (const NameRow& row : table)
        texts.push_back(row.name);
    return true;
}

void CScriptSequenceManager::AddToSequenceList(int sequenceNo, bool noWindow)
{
    AddToSlot(sequenceNo);
    // Looked up even without a window, so a number that has no row is traced in either case.
    const std::string text = GetStr(sequenceNo);
    if (!noWindow)
        RegisterObject(std::make_unique<CScriptSequenceWindow>(text));
}

int CScriptSequenceManager::GetCurrentSequenceNo() const
{
    // The order of the slots does not matter: with 7, -1 and 4 in them the answer is 4.
    int current = kFree;
    for (const int number : g_battleStatus.sequenceList)
        if (number != kFree && (current == kFree || number < current))
            current = number;
    return current;
}

std::string CScriptSequenceManager::GetStr(int sequenceNo)
{
    // emplace fills the optional before the file is read. After a failed read it holds an empty
    // list, so the file is not tried again and every number counts as missing.
    if (!m_sequenceData)
        Load("Sequence.dat", m_sequenceData.emplace());
    if (sequenceNo >= 0 && sequenceNo < std::ssize(*m_sequenceData))
        return (*m_sequenceData)[sequenceNo];
    TraceMissingRow("Sequence", sequenceNo);
    return {};
}

std::vector<std::string> CScriptSequenceManager::GetActiveTexts()
{
    std::vector<std::string> texts;
    for (const int number : g_battleStatus.sequenceList)
        if (number != kFree)
            texts.push_back(GetStr(number));
    return texts;
}

int CScriptSequenceManager::FindSlot(int sequenceNo) const
{
    const auto& slots = g_battleStatus.sequenceList;
    const auto slot = std::ranges::find(slots, sequenceNo);
    return slot != std::end(slots) ? static_cast<int>(slot - slots) : -1;
}

int CScriptSequenceManager::AddToSlot(int sequenceNo)
{
    // Nothing looks for the number first, so adding it twice takes two slots; removing it then
    // frees only the first of them.
    return ReplaceInSlot(kFree, sequenceNo);
}

int CScriptSequenceManager::RemoveFromSlot(int sequenceNo)
{
    return ReplaceInSlot(sequenceNo, kFree);
}

int CScriptSequenceManager::ReplaceInSlot(int from, int to)
{
    const int slot = FindSlot(from);
    if (slot < 0)
        return kSlots;
    g_battleStatus.sequenceList[slot] = to;
    return slot;
}
