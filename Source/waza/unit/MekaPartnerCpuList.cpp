/*
 * Keeps the list that says how a partner answers events, and chooses an answer from it. Find()
 * picks the entry for two unit groups and an algorithm number; SelectAlgorithm() takes that
 * result, null included, and draws among its algorithms. Order matters to both, since the first
 * match wins, so inserting and sorting can change what is chosen. Load() and Save() pass the whole
 * list as one record.
 */
#include "waza/unit/MekaPartnerCpuList.h"

#include "base/Random.h"
#include "state/GlobalState.h"
#include "waza/file/HeaderNames.h"
#include "waza/file/ToolFields.h"
#include "waza/unit/MekaGroupManager.h"

namespace
{

const GlobalState kState([] { g_pMekaPartnerCpuList.reset(); });

// Fits an entry without algorithms: three numbers and a count, 4 * 4 bytes.
constexpr int kSmallestEntryBytes = 16;

void AlgorithmFields(ToolFields& f, PartnerAlgorithm& algorithm)
{
    f.Lenient("発動タイプ", algorithm.trigger);
    f.Lenient("指定番号", algorithm.number);
    f.Lenient("CPU動作番号", algorithm.task);
    f.Lenient("開始フレーム", algorithm.startFrame);
    f.Lenient("発生確率", algorithm.probability);
    f.Lenient("必要好感度", algorithm.affection);
    f.NextLine();
}

void EntryFields(ToolFields& f, PartnerCpuEntry& entry)
{
    f.Lenient("メインNo", entry.mainNo);
    f.Lenient("パートナーNo", entry.partnerNo);
    f.Lenient("CPUアルゴNo", entry.cpuNo);
    f.BeginSection();
    // This count stands inside the section, while that of the entries stands before theirs. The
    // size is that of the struct, so a new member changes it even if AlgorithmFields() leaves it
    // out.
    const int count = f.LenientCount("アルゴリズム数", entry.algorithms.size(), sizeof(PartnerAlgorithm));
    f.Items(entry.algorithms, count, [&](PartnerAlgorithm& algorithm) { AlgorithmFields(f, algorithm); });
    f.EndSection();
    f.NextLine();
}

} // namespace

void CMekaPartnerCpuList::Fields(ToolFields& f)
{
    const int count = f.LenientCount("設定数", entries.size(), kSmallestEntryBytes);
    f.BeginSection();
    f.Items(entries, count, [&](PartnerCpuEntry& entry) { EntryFields(f, entry); });
    f.EndSection();
}

bool CMekaPartnerCpuList::Load()
{
    const auto file = OpenToolFileFromPack(kPartnerCpuListPaths.entry);
    return file && LoadRecord(*file, *this);
}

bool CMekaPartnerCpuList::Save(ToolForm form) const
{
    return SaveTableFile(kPartnerCpuListPaths, form, [this](CWazaToolFile& file) { SaveRecord(file, *this); });
}

const PartnerCpuEntry* CMekaPartnerCpuList::Find(int mainNo, int partnerNo, int cpuNo) const
{
    const auto found = std::ranges::find_if(entries, [&](const PartnerCpuEntry& entry) {
        return entry.mainNo == mainNo && entry.partnerNo == partnerNo && entry.cpuNo == cpuNo;
    });
    return found == entries.end() ? nullptr : &*found;
}

const PartnerAlgorithm* CMekaPartnerCpuList::SelectAlgorithm(const PartnerCpuEntry* entry, int trigger, int number)
{
    if (!entry)
        return nullptr;
    for (const PartnerAlgorithm& algorithm : entry->algorithms)
    {
        const bool answers = !IsNumberedType(trigger) || algorithm.number < 0 || algorithm.number == number;
        // Each algorithm that answers draws for itself, in list order. With two at 5000, the first
        // is chosen in 50% of cases, the second in 25%, and 25% end in null. A probability of
        // 10000 cannot lose, as the remainder is at most 9999. The draw stands last so that
        // algorithms that do not answer use up no random number.
        if (algorithm.trigger == trigger && answers && Rand() % 10000 < algorithm.probability)
            return &algorithm;
    }
    return nullptr;
}

bool CMekaPartnerCpuList::IsNumberedType(int trigger)
{
    constexpr int kNumbered[] = {0, 1, 2, 3, 10};
    return std::ranges::count(kNumbered, trigger) > 0;
}

bool CMekaPartnerCpuList::IsValid(const PartnerCpuEntry& entry)
{
    CMekaGroup* partner = FindMekaGroup(entry.partnerNo);
    if (!partner || !FindMekaGroup(entry.mainNo))
        return false;
    // The events must be loaded for the lookup; only a bool is kept, since they are released again
    // before the return.
    partner->LoadCpuEvent();
    const bool hasAlgorithm = partner->GetCpuEvent(entry.cpuNo) != nullptr;
    partner->ReleaseCpuEvent();
    return hasAlgorithm;
}

PartnerCpuEntry& CMekaPartnerCpuList::InsertEntry(int position)
{
    // The reference points into the vector and holds only until entries are next inserted, deleted
    // or sorted.
    return entries[InsertOrAppend(entries, position, {})];
}

PartnerAlgorithm& CMekaPartnerCpuList::InsertAlgorithm(PartnerCpuEntry& entry, int position)
{
    return entry.algorithms[InsertOrAppend(entry.algorithms, position, {})];
}

bool CMekaPartnerCpuList::DeleteEntry(int position)
{
    return EraseAt(entries, position);
}

bool CMekaPartnerCpuList::DeleteAlgorithm(PartnerCpuEntry& entry, int position)
{
    return EraseAt(entry.algorithms, position);
}

void CMekaPartnerCpuList::Sort(SortKey key, bool isDescending)
{
    constexpr int PartnerCpuEntry::*kKeys[] = {&PartnerCpuEntry::mainNo, &PartnerCpuEntry::partnerNo,
                                               &PartnerCpuEntry::cpuNo};
    // kKeys follows the first three SortKey values; Algorithms is 3, past its end, so the test
    // must stay. Being stable, sorts can be chained: by Cpu, then by Main, leaves equal mainNo
    // ordered by cpuNo.
    if (key != SortKey::Algorithms)
        std::ranges::stable_sort(entries, {}, kKeys[static_cast<int>(key)]);
    if (isDescending)
        std::ranges::reverse(entries);
}

void CMekaPartnerCpuList::Sort(PartnerCpuEntry& entry, SortKey key, bool isDescending)
{
    // Stable, so algorithms with the same trigger keep the order in which SelectAlgorithm() tries
    // them.
    if (key == SortKey::Algorithms)
        std::ranges::stable_sort(entry.algorithms, {}, &PartnerAlgorithm::trigger);
    if (isDescending)
        std::ranges::reverse(entry.algorithms);
}
