/*
 * Writes records into byte vectors and opens such vectors as tool files, so that tests can
 * compare, damage and reload master data without a disk. ToBytes is the usual way in; the small
 * helpers below it build expected bytes by hand, to be joined with +.
 */
#pragma once

#include "waza/file/ToolFields.h"

#include <functional>
#include <initializer_list>

// Master data in memory, for tests.
using ToolBytes = std::vector<std::uint8_t>;

inline ToolBytes WriteTool(ToolForm form, const std::function<void(CWazaToolFile&)>& write)
{
    ToolBytes bytes;
    const auto file = CreateToolFile(form);
    file->GetStream().OpenVector(bytes);
    write(*file);
    return bytes;
}

// The bytes must outlive the file.
inline std::shared_ptr<CWazaToolFile> OpenTool(ToolForm form, const ToolBytes& bytes)
{
    auto file = CreateToolFile(form);
    file->GetStream().OpenMemory(bytes);
    return file;
}

template <class Record>
ToolBytes ToBytes(const Record& record, ToolForm form = ToolForm::Binary)
{
    return WriteTool(form, [&](CWazaToolFile& file) {
        // A record with its own Save uses that; the others go through SaveRecord.
        if constexpr (requires { record.Save(file); })
            record.Save(file);
        else
            SaveRecord(file, record);
    });
}

inline ToolBytes TextBytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

inline ToolBytes IntBytes(std::initializer_list<int> numbers)
{
    ToolBytes bytes;
    // The lowest byte comes first: 258 becomes 2, 1, 0, 0.
    for (const int number : numbers)
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(static_cast<std::uint8_t>(number >> shift));
    return bytes;
}

// The left side is taken by value, so a chain of + keeps adding to one vector.
inline ToolBytes operator+(ToolBytes front, const ToolBytes& back)
{
    front.insert(front.end(), back.begin(), back.end());
    return front;
}
