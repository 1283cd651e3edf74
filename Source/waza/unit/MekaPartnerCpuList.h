#pragma once

#include "waza/file/TablePaths.h"

#include <memory>
#include <vector>

class ToolFields;

// How the partner answers one thing that happens to her leader.
struct PartnerAlgorithm
{
    int trigger = -1;        // the kind of support request
    int number = -1;         // for numbered triggers, the command slot that it answers; negative: any
    int task = 0;            // top-level task of her algorithm
    int startFrame = 0;      // after the request
    int probability = 10000; // of 10000
    int affection = 0;       // only stored
};

// For one pair of unit groups and one algorithm of the partner.
struct PartnerCpuEntry
{
    int mainNo = -1;
    int partnerNo = -1;
    int cpuNo = -1;
    std::vector<PartnerAlgorithm> algorithms;
};

// The partner list: when and how a partner joins in. Main thread.
class CMekaPartnerCpuList
{
public:
    static constexpr const char* kTag = "Source\\CMekaPartnerCpuList";

    // False when the file is missing or damaged, or could not be written. What was read whole stays.
    bool Load();
    bool Save(ToolForm form = ToolForm::Binary) const;
    void Fields(ToolFields& f);

    // The first with these numbers; null without one.
    const PartnerCpuEntry* Find(int mainNo, int partnerNo, int cpuNo) const;
    // The first algorithm that answers the trigger and wins its draw; null without one, or without an entry.
    static const PartnerAlgorithm* SelectAlgorithm(const PartnerCpuEntry* entry, int trigger, int number);
    static bool IsNumberedType(int trigger);

    // Editing. A record is appended when there is no such place.
    enum class SortKey
    {
        Main,
        Partner,
        Cpu,
        Algorithms, // inside an entry, by trigger; leaves the entries in their order
    };
    static bool IsValid(const PartnerCpuEntry& entry);
    PartnerCpuEntry& InsertEntry(int position);
    static PartnerAlgorithm& InsertAlgorithm(PartnerCpuEntry& entry, int position);
    bool DeleteEntry(int position);
    static bool DeleteAlgorithm(PartnerCpuEntry& entry, int position);
    void Clear() { entries.clear(); }
    void Sort(SortKey key, bool isDescending);
    static void Sort(PartnerCpuEntry& entry, SortKey key, bool isDescending);

    std::vector<PartnerCpuEntry> entries;
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CMekaPartnerCpuList> g_pMekaPartnerCpuList;
