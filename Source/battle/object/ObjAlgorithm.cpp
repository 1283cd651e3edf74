/*
 * Runs script commands through a table of handler pairs indexed by command number, and saves and
 * loads them. SignUpAlgorithms has to fill the table first; Start and Update then look up their
 * row at each call. A number outside the table yields an empty row, so no handler is called for
 * it.
 */
#include "battle/object/ObjAlgorithm.h"

#include "engine/platform/file/File.h"

namespace
{

constexpr std::uint32_t kMaxListBytes = 4096;

std::array<AlgorithmRow, CObjAlgorithm::kNoCommand> g_rows{};

AlgorithmRow FindRow(int command)
{
    return command >= 0 && command < std::ssize(g_rows) ? g_rows[command] : AlgorithmRow{};
}

void WriteList(CFile& file, const std::vector<int>& list)
{
    file.WriteCompressed(list.data(), static_cast<std::uint32_t>(list.size() * sizeof(int)));
}

void ReadList(CFile& file, std::vector<int>& list)
{
    const std::uint32_t position = file.GetPosition();
    // The size is read ahead so that a bad one is refused before the list grows; afterwards the
    // position goes back, and ReadCompressed gets the record from its size onwards.
    const std::uint32_t size = file.ReadDword();
    if (file.HasFailed() || size > kMaxListBytes || size % sizeof(int) != 0)
    {
        file.SetFailed();
        return;
    }
    list.assign(size / sizeof(int), 0);
    if (size == 0)
        return;
    file.SetPosition(position);
    if (!file.ReadCompressed(list.data(), size))
        file.SetFailed();
}

} // namespace

void SignUpAlgorithms(std::span<const AlgorithmRow> rows)
{
    // A command outside the table makes at() throw; a later row for the same command replaces the
    // earlier one.
    for (const AlgorithmRow& row : rows)
        g_rows.at(row.command) = row;
}

bool CObjAlgorithm::Start()
{
    m_nFrames = 0;
    const auto start = FindRow(m_nCommand).start;
    return start && start(*this);
}

bool CObjAlgorithm::Update()
{
    const auto update = FindRow(m_nCommand).update;
    return !update || update(*this);
}

int CObjAlgorithm::GetArgument(int index) const
{
    return index >= 0 && index < std::ssize(m_arguments) ? m_arguments[index] : 0;
}

void CObjAlgorithm::Save(CFile& file) const
{
    file.WriteInt(m_nCommand);
    WriteList(file, m_arguments);
    WriteList(file, m_extraArguments);
}

void CObjAlgorithm::Load(CFile& file)
{
    m_nCommand = file.ReadInt();
    ReadList(file, m_arguments);
    ReadList(file, m_extraArguments);
}
