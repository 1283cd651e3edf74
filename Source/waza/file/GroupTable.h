#pragma once

#include "waza/file/HeaderNames.h"
#include "waza/file/TablePaths.h"
#include "waza/file/ToolFields.h"

#include <memory>
#include <vector>

// The most records of a table, and the most moves of a group.
inline constexpr int kMostTableRecords = 65535;

// What all tables of the master data share: one file with a count and the records, whose numbers are their
// positions. A file that ends early fills up with default records.
//
// A record loads and saves itself (Load, LoadData or LoadHeader, and their Save), or else has a field list
// (ToolFields.h). Records keep their addresses.
template <class Record>
class GroupTable
{
public:
    GroupTable(const TablePaths& paths, const char* tag, const char* countLabel = "OBJ数")
        : m_paths(paths), m_tag(tag), m_countLabel(countLabel)
    {
    }

    // From the content archives. False when the file is missing or damaged; the records read whole stay.
    bool Load()
    {
        const auto file = OpenToolFileFromPack(m_paths.entry);
        return file && LoadFields(*file);
    }
    bool LoadFields(CWazaToolFile& file);

    // False when a file could not be written.
    bool Save(ToolForm form = ToolForm::Binary)
    {
        return SaveTableFile(m_paths, form, [this](CWazaToolFile& file) { SaveFields(file); });
    }
    void SaveFields(CWazaToolFile& file);

    // The number of the record that is being saved; the number of records afterwards.
    int GetSavePosition() const { return m_savePosition; }
    const TablePaths& GetPaths() const { return m_paths; }

    int GetCount() const { return static_cast<int>(m_records.size()); }

    // Null for a number outside the table.
    Record* Get(int number) { return number >= 0 && number < GetCount() ? m_records[number].get() : nullptr; }
    const Record* Get(int number) const { return const_cast<GroupTable*>(this)->Get(number); }

    Record& Append(std::unique_ptr<Record> record = std::make_unique<Record>())
    {
        return *m_records.emplace_back(std::move(record));
    }

    // Inserts, or appends when the position is outside the table, and gives the record a free header name.
    Record& Insert(int position, std::unique_ptr<Record> record, std::string Record::*headerName,
                   bool followsNeighbour = true)
    {
        position = InsertOrAppend(m_records, position, std::move(record));
        GiveHeaderName(m_records, position, followsNeighbour,
                       [headerName](auto& item) -> std::string& { return (*item).*headerName; });
        return *m_records[position];
    }

    bool Delete(int position) { return EraseAt(m_records, position); }
    void Clear() { m_records.clear(); }

protected:
    std::vector<std::unique_ptr<Record>> m_records;

private:
    const TablePaths& m_paths;
    const char* m_tag;
    const char* m_countLabel;
    int m_savePosition = -1;
};

template <class Record>
bool GroupTable<Record>::LoadFields(CWazaToolFile& file)
{
    const CToolFileBlockReader block(file);
    int count = 0;
    if (block.IsPresent())
        file.ReadArray(ToolType::Int, &count, 1);
    for (int i = 0; i < std::min(count, kMostTableRecords) && !file.HasFailed(); ++i)
    {
        auto record = std::make_unique<Record>();
        if constexpr (requires { record->LoadHeader(file); })
            record->LoadHeader(file);
        else if constexpr (requires { record->LoadData(file); })
            record->LoadData(file);
        else if constexpr (requires { record->Load(file); })
            record->Load(file);
        else
            LoadRecord(file, *record);
        if (!file.HasFailed())
            Append(std::move(record));
    }
    m_savePosition = GetCount();
    return !file.HasFailed();
}

template <class Record>
void GroupTable<Record>::SaveFields(CWazaToolFile& file)
{
    const CToolFileBlockWriter block(file, m_tag);
    const int count = GetCount();
    file.WriteArray(m_countLabel, ToolType::Int, &count, 1);
    for (m_savePosition = 0; m_savePosition < count; ++m_savePosition)
    {
        Record& record = *m_records[m_savePosition];
        if constexpr (requires { record.SaveHeader(file); })
            record.SaveHeader(file);
        else if constexpr (requires { record.SaveData(file); })
            record.SaveData(file);
        else if constexpr (requires { record.Save(file); })
            record.Save(file);
        else
            SaveRecord(file, record);
    }
}
