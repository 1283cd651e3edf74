/*
 * Copies values between memory and the stream as bare bytes. Nothing in the file tells one value
 * from the next, so a reader must ask for the same types and counts in the order in which they
 * were written.
 */
#include "waza/file/WazaToolFileDat.h"

int CWazaToolFileDat::Write(const void* bytes, std::size_t size)
{
    return static_cast<int>(m_stream.Write(bytes, static_cast<std::uint32_t>(size)));
}

int CWazaToolFileDat::WriteString(std::string_view, std::string_view value)
{
    const int written = Write(value.data(), value.size());
    // The literal "" consists of one byte, the closing NUL.
    return written + Write("", 1);
}

int CWazaToolFileDat::WriteArray(std::string_view, ToolType type, const void* elements, std::size_t count)
{
    return Write(elements, count * GetSize(type));
}

void CWazaToolFileDat::ReadArray(ToolType type, void* elements, std::size_t count)
{
    if (type != ToolType::Bool)
    {
        m_stream.Read(elements, static_cast<std::uint32_t>(count * GetSize(type)));
        return;
    }
    // Taken one at a time, since a bool may hold only true or false and a raw copy could put
    // another byte into it. Elements behind the end of the data keep their values.
    for (std::size_t i = 0; i < count && !m_stream.IsAtEnd(); ++i)
        static_cast<bool*>(elements)[i] = m_stream.ReadBool();
}
