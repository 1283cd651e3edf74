#include "engine/script/ScriptFile.h"

#include "engine/platform/file/File.h"

#include <algorithm>

namespace
{

// No story has a million places; a damaged number would size the read flags.
constexpr std::uint32_t kMaxLabel = 1000000;

// A file may end where the next list would begin; the lists that follow are empty then.
std::uint32_t ReadCount(CFile& file, std::uint32_t elementSize)
{
    return file.IsAtEnd() ? 0 : file.ReadCount(elementSize);
}

std::vector<std::string> ReadTexts(CFile& file)
{
    std::vector<std::string> texts(ReadCount(file, 1));
    for (std::string& text : texts)
        file.ReadString(text);
    return texts;
}

template <class T>
std::vector<T> ReadRecords(CFile& file)
{
    return file.ReadArray<T>(ReadCount(file, sizeof(T)));
}

// The last label of a piece of code is its highest.
std::size_t CountLabels(const std::vector<SCRIPTINSTRUCTION>& code)
{
    const auto last =
        std::find_if(code.rbegin(), code.rend(), [](const SCRIPTINSTRUCTION& i) { return i.opcode == Opcode::Label; });
    return last == code.rend() ? 0 : last->operand;
}

} // namespace

std::size_t SCRIPTFILE::GetLabelCount() const
{
    std::size_t highest = CountLabels(main.instructions);
    for (const auto& [id, function] : functions)
        highest = std::max(highest, CountLabels(function.instructions));
    return highest + 1;
}

bool SCRIPTFILE::Read(CFile& file)
{
    initialisation = ReadRecords<SCRIPTINSTRUCTION>(file);
    main.instructions = ReadRecords<SCRIPTINSTRUCTION>(file);
    main.constants = ReadTexts(file);
    main.numericNames = ReadTexts(file);
    main.stringNames = ReadTexts(file);
    entries = ReadRecords<SCRIPTENTRY>(file);

    while (!file.IsAtEnd() && !file.HasFailed())
    {
        const std::int32_t id = file.ReadInt();
        ReadRecords<SCRIPTINSTRUCTION>(file); // functions have no initialisation of their own
        SCRIPTFUNCTION function;
        function.instructions = ReadRecords<SCRIPTINSTRUCTION>(file);
        function.constants = ReadTexts(file);
        function.numericNames = ReadTexts(file);
        function.stringNames = ReadTexts(file);
        ReadRecords<SCRIPTENTRY>(file); // nor entries
        functions[id] = std::move(function);
    }
    return !file.HasFailed() && GetLabelCount() <= kMaxLabel;
}

bool GLOBALSCRIPTFILE::Read(CFile& file)
{
    code.numericNames = ReadTexts(file);
    code.stringNames = ReadTexts(file);
    code.constants = ReadTexts(file);
    code.instructions = ReadRecords<SCRIPTINSTRUCTION>(file);
    return !file.HasFailed();
}
