/*
 * Holds what both forms of the tool file share: the state of failure, the check of counts and the
 * creation of a file by form. A failure is never taken back, and it moves the stream to its end so
 * that later reads find no data.
 */
#include "waza/file/WazaToolFile.h"

#include "engine/platform/file/Pack.h"
#include "waza/file/TablePaths.h"
#include "waza/file/WazaToolFileDat.h"
#include "waza/file/WazaToolFileTxt.h"

void CWazaToolFile::SetFailed()
{
    m_failed = true;
    m_stream.SetPosition(m_stream.GetSize());
}

std::string CWazaToolFile::ReadString()
{
    std::string text;
    ReadString(text);
    return text;
}

int CWazaToolFile::ReadCount(int smallestRecordBytes)
{
    int count = 0;
    ReadArray(ToolType::Int, &count, 1);
    return CheckCount(count, smallestRecordBytes);
}

int CWazaToolFile::CheckCount(std::int64_t count, int smallestRecordBytes)
{
    // Multiplied in 64 bits, as an int could overflow. 1000 records of at least 8 bytes need 8000
    // in the binary form; in the text form each is taken to need just one. A negative count fails
    // the first test below, before the cast matters.
    const std::int64_t needed = count * (GetForm() == ToolForm::Binary ? smallestRecordBytes : 1);
    if (count >= 0 && static_cast<std::uint64_t>(needed) <= m_stream.GetRemaining())
        return static_cast<int>(count);
    SetFailed();
    return 0;
}

std::shared_ptr<CWazaToolFile> CreateToolFile(ToolForm form)
{
    if (form == ToolForm::Text)
        return std::make_shared<CWazaToolFileTxt>();
    return std::make_shared<CWazaToolFileDat>();
}

std::shared_ptr<CWazaToolFile> OpenToolFileFromPack(const std::string& name)
{
    auto file = CreateToolFile(ToolForm::Binary);
    return file->OpenInPack(g_contentPack.get(), name) ? file : nullptr;
}

bool WriteRebuildFlag(CWazaToolFile& file, int index, int* total)
{
    const bool hasFields = !g_toolPaths || index >= 0;
    // Written even when it is 0, since a reader takes the flag first and decides by it whether
    // fields follow.
    const int written = file.WriteInt("ファイル再構築フラグ", hasFields);
    if (total)
        *total += written;
    return hasFields;
}
