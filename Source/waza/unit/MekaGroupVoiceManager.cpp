/*
 * Holds a unit group's voice lines in tables indexed by category and then emotion. The shared
 * categories of m_lpVoiceGroupManager are numbered first and the group's own follow, so an own
 * category is offset by the shared count. Names and tables are separate lists, which MakeTables
 * and the editing methods keep aligned. On this data, SelectLine draws a line by probability, and
 * the Register methods collect voices into an asset set.
 */
#include "waza/unit/MekaGroupVoiceManager.h"

#include "base/Random.h"
#include "waza/asset/Anvelt.h"
#include "waza/asset/RecordList.h"
#include "waza/file/ToolFields.h"

namespace
{

// Asked anew at each use, so the tables may be shorter than the category count until MakeTables
// runs.
int CountSharedCategories()
{
    return m_lpVoiceGroupManager ? m_lpVoiceGroupManager->GetCategoryCount() : 0;
}

void TopicFields(ToolFields& f, const char* countLabel, const char* nameLabel, std::vector<VoiceTopic>& topics)
{
    constexpr int kTwoEmptyTexts = 2;
    const int count = f.LenientCount(countLabel, topics.size(), kTwoEmptyTexts);
    f.BeginSection();
    f.Items(topics, count, [&](VoiceTopic& topic) {
        f("ヘッダ名", topic.headerName);
        f(nameLabel, topic.name);
        f.NextLine();
    });
    f.EndSection();
}

} // namespace

void CMekaGroupVoiceManager::Fields(ToolFields& f)
{
    // MakeTables only resizes, so rows from an earlier load would otherwise survive.
    if (f.IsReading())
        Clear();
    f.Lenient("キャラ番号", characterGroup);
    TopicFields(f, "カテゴリ数", "カテゴリ名", m_categories);
    TopicFields(f, "エモーション数", "エモーション名", m_emotions);

    // Two counts that each fit into the file may still ask for more rows than any table has.
    constexpr std::int64_t kMostRows = 1 << 20;
    // Widened before the multiplication: 70000 categories by 70000 emotions make 4900000000 rows,
    // more than a 32-bit int holds.
    if (f.IsReading() && std::int64_t{GetCategoryCount()} * GetEmotionCount() > kMostRows)
    {
        Clear();
        return f.SetFailed();
    }
    // The tables have to exist before the lines are read, or every row would land in the throwaway
    // one of LineFields.
    if (f.IsReading())
        MakeTables();
    f.BeginSection();
    LineFields(f);
    f.EndSection();
}

void CMekaGroupVoiceManager::LineFields(ToolFields& f)
{
    for (int category = 0; category < GetCategoryCount(); ++category)
    {
        for (int emotion = 0; emotion < GetEmotionCount(); ++emotion)
        {
            // Takes the place of a row the tables lack, so that writing still puts out a count of
            // 0 and each pair of category and emotion keeps its place in the file.
            Row none;
            Row& row = FindRow(category, emotion) ? m_tables[category][emotion] : none;
            f.Items(row, f.LenientCount("台詞数", row.size(), sizeof(MekaVoiceLine)), [&](MekaVoiceLine& line) {
                f.Lenient("キャラ名", line.group);
                f.Lenient("ボイス番号", line.voice);
                f.Lenient("確率", line.probability);
            });
        }
        f.NextLine();
    }
}

void CMekaGroupVoiceManager::MakeTables()
{
    // Existing rows stay, and new places start empty.
    m_tables.resize(GetCategoryCount());
    for (auto& table : m_tables)
        table.resize(m_emotions.size());
}

void CMekaGroupVoiceManager::SaveData(CWazaToolFile& file) const
{
    SaveRecord(file, *this);
}

void CMekaGroupVoiceManager::LoadData(CWazaToolFile& file)
{
    LoadRecord(file, *this);
}

int CMekaGroupVoiceManager::GetCategoryCount() const
{
    return CountSharedCategories() + GetOwnCategoryCount();
}

std::string CMekaGroupVoiceManager::GetCategoryName(int category) const
{
    const int shared = CountSharedCategories();
    // With 5 shared categories, category 7 is the group's own category 2.
    const VoiceTopic* topic = category >= 0 && category < shared ? &m_lpVoiceGroupManager->categories[category]
                                                                 : GetOwnCategory(category - shared);
    return topic ? topic->name : "ERROR!!";
}

int CMekaGroupVoiceManager::GetRowCount(int category) const
{
    const auto* table = FindRecord(m_tables, category);
    return table ? static_cast<int>(table->size()) : 0;
}

const VoiceTopic* CMekaGroupVoiceManager::GetOwnCategory(int index) const
{
    return FindRecord(m_categories, index);
}

const VoiceTopic* CMekaGroupVoiceManager::GetEmotion(int index) const
{
    return FindRecord(m_emotions, index);
}

const CMekaGroupVoiceManager::Row* CMekaGroupVoiceManager::FindRow(int category, int emotion) const
{
    const auto* table = FindRecord(m_tables, category);
    return table ? FindRecord(*table, emotion) : nullptr;
}

const MekaVoiceLine* CMekaGroupVoiceManager::GetLine(int category, int emotion, int line) const
{
    const Row* row = FindRow(category, emotion);
    return row ? FindRecord(*row, line) : nullptr;
}

int CMekaGroupVoiceManager::GetLineCount(int category, int emotion) const
{
    const Row* row = FindRow(category, emotion);
    return row ? static_cast<int>(row->size()) : 0;
}

const MekaVoiceLine* CMekaGroupVoiceManager::SelectLine(int category, int emotion) const
{
    const Row* row = FindRow(category, emotion);
    if (!row)
        return nullptr;
    // The draw is 0 to 99, and each line takes a span as wide as its probability. With lines of 30
    // and 50, a draw of 45 becomes 15 and picks the second; 85 becomes 55, then 5, and picks none.
    // Probabilities adding up to less than 100 thus leave a chance of silence.
    int draw = g_randomEngine() % 100;
    for (const MekaVoiceLine& line : *row)
    {
        if (draw < line.probability)
            return &line;
        draw -= line.probability;
    }
    return nullptr;
}

void CMekaGroupVoiceManager::RegisterRow(CAnvelt& set, int category, int emotion) const
{
    if (const Row* row = FindRow(category, emotion))
    {
        for (const MekaVoiceLine& line : *row)
            set.AddVoice(GetVoiceGroup(line), line.voice);
    }
}

void CMekaGroupVoiceManager::RegisterVoices(CAnvelt& set, int emotion) const
{
    // Covers the shared categories only; the group's own are not registered here. A negative
    // emotion means every emotion.
    for (int category = 0; category < CountSharedCategories(); ++category)
    {
        if (emotion < 0)
            RegisterCategory(set, category);
        else
            RegisterRow(set, category, emotion);
    }
}

void CMekaGroupVoiceManager::RegisterCategory(CAnvelt& set, int category) const
{
    for (int emotion = 0; emotion < GetRowCount(category); ++emotion)
        RegisterRow(set, category, emotion);
}

VoiceTopic& CMekaGroupVoiceManager::InsertOwnCategory(int position)
{
    // Fills up the tables first, since the insert position below counts from the shared categories
    // and could otherwise lie past the end.
    MakeTables();
    position = InsertNamed(m_categories, position, {});
    // The position is the one InsertNamed returned, and the new table starts with an empty row for
    // every emotion.
    m_tables.emplace(m_tables.begin() + CountSharedCategories() + position, m_emotions.size());
    return m_categories[position];
}

VoiceTopic& CMekaGroupVoiceManager::InsertEmotion(int position)
{
    MakeTables();
    position = InsertNamed(m_emotions, position, {});
    // Each table gets an empty row at the same place, so that emotion numbers keep matching their
    // rows.
    for (auto& table : m_tables)
        table.emplace(table.begin() + position);
    return m_emotions[position];
}

void CMekaGroupVoiceManager::DeleteOwnCategory(int position)
{
    // The table goes only if the name did. With 5 shared categories, a position of -1 would
    // otherwise erase table 4, a shared one.
    if (EraseAt(m_categories, position))
        EraseAt(m_tables, CountSharedCategories() + position);
}

void CMekaGroupVoiceManager::DeleteEmotion(int position)
{
    if (!EraseAt(m_emotions, position))
        return;
    for (auto& table : m_tables)
        EraseAt(table, position);
}

CMekaGroupVoiceManager::Row* CMekaGroupVoiceManager::EditRow(int category, int emotion)
{
    // Casting const away is allowed because this method is not const, so the tables it reaches may
    // be changed. Null means there is no such row; none is created.
    return const_cast<Row*>(FindRow(category, emotion));
}

void CMekaGroupVoiceManager::CopyCategory(int from, int to)
{
    // Replaces all rows of the target, and does nothing unless both tables exist.
    if (FindRecord(m_tables, from) && FindRecord(m_tables, to))
        m_tables[to] = m_tables[from];
}
