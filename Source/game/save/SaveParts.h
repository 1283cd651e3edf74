#pragma once

#include <vector>

class CFile;

// One subsystem's part of a file. Whoever has something to keep writes such a row; the order of the lists
// is the order in the file, so it never changes.
struct SavePart
{
    const char* name;  // for the engineer, when it cannot be read
    void (*collect)(); // live objects put what only they know into the state map; may be null
    void (*write)(CFile& file);
    bool (*read)(CFile& file);
    void (*startAnew)();
};

// Inside every save slot, behind the story; and at the end of the settings file. Filled once at start-up.
extern std::vector<SavePart> g_slotParts;
extern std::vector<SavePart> g_settingsParts;

// The rows of the party and its items.
extern const SavePart g_partyPart;
extern const SavePart g_itemStoragePart;
extern const SavePart g_storageDataPart;
extern const SavePart g_partyConfigPart;

void CollectParts(const std::vector<SavePart>& parts);
// The first part that cannot be read ends the reading; the answer is then false.
bool ReadParts(CFile& file, const std::vector<SavePart>& parts);
void WriteParts(CFile& file, const std::vector<SavePart>& parts);
void StartPartsAnew(const std::vector<SavePart>& parts);
