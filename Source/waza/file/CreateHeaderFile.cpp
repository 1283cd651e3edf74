/*
 * Formats the parts of a C enumeration and writes them to the stream, which must be open first.
 * Callers write head, entries and tail in that order.
 */
#include "waza/file/CreateHeaderFile.h"

#include "base/Format.h"

#include <algorithm>

int CCreateHeaderFile::WriteHead(const std::string& name, bool withPragma)
{
    return WriteText(Format("%s// %s\r\nenum\r\n{\r\n", withPragma ? "#pragma once\r\n\r\n" : "", name.c_str()));
}

int CCreateHeaderFile::WriteEntry(int number, const std::string& comment, const std::string& identifier)
{
    constexpr int kCommentColumn = 40;
    constexpr int kTabWidth = 4;
    std::string line = '\t' + identifier + ',';
    // The leading tab counts as one character: "ABC" makes a line of 5, so (40 - 5) / 4 gives 8
    // tabs. Long identifiers still get one.
    line.append(std::max((kCommentColumn - static_cast<int>(line.size())) / kTabWidth, 1), '\t');
    return WriteText(line + Format("// %3d : %s\r\n", number, comment.c_str()));
}

int CCreateHeaderFile::WriteTail(const std::string& prefix)
{
    return WriteText(Format("\r\n\t%sMAX,\r\n};\r\n\r\n\r\n", prefix.c_str()));
}

int CCreateHeaderFile::WriteText(std::string_view text)
{
    return static_cast<int>(m_stream.Write(text.data(), static_cast<std::uint32_t>(text.size())));
}
