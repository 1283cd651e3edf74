/*
 * Connects the field list of a record with a file. By default terms, term lists and slots pass
 * through like other fields; the reader and the writer send numbers and blocks on to their file.
 * Counts are checked before a list grows by them, so a damaged number cannot ask for a huge
 * allocation.
 */
#include "waza/file/ToolFields.h"

#include "waza/event/SubEvents.h"
#include "waza/term/TermChange.h"
#include "waza/term/TermManager.h"

void ToolFields::Term(const char*, CTerm& term)
{
    (*this)(term);
}

void ToolFields::TermList(CTermChange& list)
{
    (*this)(list);
}

void ToolFields::Slots(SubEvents& slots)
{
    // Unlike a term, the slots get no block around them here; their fields go straight into the
    // current one.
    slots.Fields(*this);
}

int ToolFields::Count(const char* label, std::size_t size, int smallestRecordBytes)
{
    // Reading starts from 0 because a typed field keeps its value when the data have ended. With
    // the old size, a file that stops here would seem to announce that many records.
    int count = IsReading() ? 0 : static_cast<int>(size);
    (*this)(label, count);
    return CheckCount(count, smallestRecordBytes);
}

int ToolFields::LenientCount(const char* label, std::size_t size, int smallestRecordBytes)
{
    int count = static_cast<int>(size);
    Lenient(label, count);
    return CheckCount(count, smallestRecordBytes);
}

void ToolFields::IntList(const char* countLabel, const char* label, std::vector<int>& values)
{
    const int count = LenientCount(countLabel, values.size(), sizeof(int));
    // Must come before the call below, which takes the address and the size of the vector. After a
    // failure the count is 0 and the list becomes empty.
    if (IsReading())
        values.resize(count);
    if (count > 0)
        Numbers(label, ToolType::Int, values.data(), values.size());
}

void FieldReader::Numbers(const char*, ToolType type, void* elements, std::size_t count)
{
    m_file.ReadArray(type, elements, count);
}

bool FieldReader::BeginBlock(const char*)
{
    int version = 0;
    m_file.ReadBlockBegin(&version);
    // The binary form leaves the version at 0, so its blocks are present unless the file has
    // failed.
    return version != kBlockAbsent && !HasFailed();
}

int FieldReader::CheckCount(int count, int smallestRecordBytes)
{
    return m_file.CheckCount(count, smallestRecordBytes);
}

// While the term table is being edited, terms are written with the numbers of the edited table. The term itself
// keeps the old ones, so that it can be saved again.
void FieldWriter::Term(const char*, CTerm& term)
{
    CTerm relinked = term;
    if (g_termManager)
        g_termManager->RelinkTerm(relinked);
    (*this)(relinked);
}

void FieldWriter::Numbers(const char* label, ToolType type, void* elements, std::size_t count)
{
    m_file.WriteArray(label, type, elements, count);
}

bool FieldWriter::BeginBlock(const char* tag)
{
    m_file.BeginBlock(tag, 1);
    return true;
}
