/*
 * Reduces the tool file to a plain run of bytes for the game. Blocks, sections and line breaks
 * take up no space, and labels are dropped. Single values are read by the typed calls of the
 * stream and written through one private helper at the size of their C++ type.
 */
#pragma once

#include "waza/file/WazaToolFile.h"

// The binary form: the values one after another, little-endian, texts with a closing NUL. No labels, no structure.
class CWazaToolFileDat : public CWazaToolFile
{
public:
    ToolForm GetForm() const override { return ToolForm::Binary; }

    int BeginBlock(std::string_view, int) override { return 0; }
    int EndBlock() override { return 0; }
    // Leaves the version as it was, so a caller has to set it first: FieldReader and
    // CToolFileBlockReader start from 0, which counts as present.
    void ReadBlockBegin(int*) override {}
    void ReadBlockEnd() override {}
    int BeginSection() override { return 0; }
    int EndSection() override { return 0; }
    int NextLine() override { return 0; }

    std::uint8_t ReadByte() override { return m_stream.ReadByte(); }
    int ReadInt() override { return m_stream.ReadInt(); }
    std::uint32_t ReadUInt() override { return m_stream.ReadDword(); }
    float ReadFloat() override { return m_stream.ReadFloat(); }
    int ReadString(std::string& text) override { return static_cast<int>(m_stream.ReadString(text)); }
    using CWazaToolFile::ReadString;

    int WriteByte(std::string_view, std::uint8_t value) override { return Write(&value, sizeof value); }
    int WriteInt(std::string_view, int value) override { return Write(&value, sizeof value); }
    int WriteUInt(std::string_view, std::uint32_t value) override { return Write(&value, sizeof value); }
    int WriteFloat(std::string_view, float value) override { return Write(&value, sizeof value); }
    int WriteString(std::string_view label, std::string_view value) override;

    int WriteArray(std::string_view label, ToolType type, const void* elements, std::size_t count) override;
    void ReadArray(ToolType type, void* elements, std::size_t count) override;

private:
    int Write(const void* bytes, std::size_t size);
};
