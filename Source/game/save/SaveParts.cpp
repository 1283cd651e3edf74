/*
 * Saves, loads and resets subsystems through lists of rows, each a set of function pointers.
 * WriteParts puts nothing of its own between the parts, so ReadParts must be given the same rows
 * in the same order.
 */
#include "game/save/SaveParts.h"

#include "engine/platform/Trace.h"
#include "game/party/BattleStatus.h"
#include "game/party/ChallengeRows.h"
#include "game/party/ItemStorage.h"
#include "game/party/StorageData.h"

using CBattleCommon::g_battleStatus;

std::vector<SavePart> g_slotParts;
std::vector<SavePart> g_settingsParts;

const SavePart g_partyPart = {
    "party",
    nullptr,
    [](CFile& file) { g_battleStatus.Save(file); },
    [](CFile& file) { return g_battleStatus.Load(file); },
    [] { g_battleStatus.Initialize(false); },
};

const SavePart g_itemStoragePart = {
    "items",
    NoteCommonCommands,
    [](CFile& file) { GetItemStorage().Save(file); },
    [](CFile& file) { return GetItemStorage().Load(file); },
    [] { GetItemStorage().Clear(); },
};

const SavePart g_storageDataPart = {
    "warehouse",
    nullptr,
    [](CFile& file) { GetStorageData().Write(file); },
    [](CFile& file) { return GetStorageData().Read(file); },
    [] { GetStorageData().Clear(); },
};

// Shares g_battleStatus with g_partyPart, but goes through its own pair of functions for the
// settings.
const SavePart g_partyConfigPart = {
    "battle settings",
    nullptr,
    [](CFile& file) { g_battleStatus.SaveConfigPart(file); },
    [](CFile& file) { return g_battleStatus.LoadConfigPart(file); },
    [] { SetBattleConfigDefaults(); },
};

void CollectParts(const std::vector<SavePart>& parts)
{
    // Rows without live objects to ask leave this pointer null; the other pointers are called
    // unchecked.
    for (const SavePart& part : parts)
        if (part.collect)
            part.collect();
}

bool ReadParts(CFile& file, const std::vector<SavePart>& parts)
{
    for (const SavePart& part : parts)
    {
        // Parts read before the damaged one keep their new state, and those behind it are not
        // touched. Nothing is reset here; that takes StartPartsAnew.
        if (!part.read(file))
        {
            Trace("%s: damaged", part.name);
            return false;
        }
    }
    return true;
}

void WriteParts(CFile& file, const std::vector<SavePart>& parts)
{
    for (const SavePart& part : parts)
        part.write(file);
}

void StartPartsAnew(const std::vector<SavePart>& parts)
{
    for (const SavePart& part : parts)
        part.startAnew();
}
