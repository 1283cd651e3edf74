#pragma once

#include "engine/platform/file/File.h"

#include <string>
#include <string_view>

// Writes the identifiers of a table as an enumeration, for the battle scripts: a head, one entry for each record,
// a tail. All that writes answers the number of bytes written.
class CCreateHeaderFile
{
public:
    bool Open(const std::string& path, host::OpenMode mode) { return m_stream.Open(path, mode); }
    bool Close() { return m_stream.Close(); }
    CFile& GetStream() { return m_stream; } // to open it on memory

    int WriteHead(const std::string& name, bool withPragma);
    int WriteEntry(int number, const std::string& comment, const std::string& identifier);
    int WriteTail(const std::string& prefix);
    int WriteText(std::string_view text);

private:
    CFile m_stream;
};
