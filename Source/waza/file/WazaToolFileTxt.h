/*
 * Declares the text side of the tool file interface, where values pass as tokens. Signed and byte
 * reads convert what ReadUInt() gives, and byte writes go through WriteUInt(). Sections and line
 * ends share BreakLine(), which is told the change of indentation, so begins and ends must come in
 * pairs.
 */
#pragma once

#include "waza/file/WazaToolFile.h"

// The text form: CP932 tokens, each followed by a comma. A field is its label and its value; blocks and sections
// are indented with tabs, lines end in CR LF.
class CWazaToolFileTxt : public CWazaToolFile
{
public:
    ToolForm GetForm() const override { return ToolForm::Text; }

    int BeginBlock(std::string_view tag, int version) override;
    int EndBlock() override { return BreakLine(-1); }
    void ReadBlockBegin(int* version) override;
    void ReadBlockEnd() override { SkipBlank(); }
    int BeginSection() override { return BreakLine(1); }
    int EndSection() override { return BreakLine(-1); }
    int NextLine() override { return BreakLine(0); }

    // Keeps the low 8 bits alone, so 300 would read as 44.
    std::uint8_t ReadByte() override { return static_cast<std::uint8_t>(ReadUInt()); }
    // Negative numbers rely on the wrap of this conversion: an unsigned 4294967295 becomes -1.
    int ReadInt() override { return static_cast<int>(ReadUInt()); }
    std::uint32_t ReadUInt() override;
    float ReadFloat() override;
    int ReadString(std::string& text) override;
    using CWazaToolFile::ReadString;

    int WriteByte(std::string_view label, std::uint8_t value) override { return WriteUInt(label, value); }
    int WriteInt(std::string_view label, int value) override;
    int WriteUInt(std::string_view label, std::uint32_t value) override;
    int WriteFloat(std::string_view label, float value) override;
    int WriteString(std::string_view label, std::string_view value) override;

    int WriteArray(std::string_view label, ToolType type, const void* elements, std::size_t count) override;
    void ReadArray(ToolType type, void* elements, std::size_t count) override;

private:
    int Write(std::string_view text);
    int WriteToken(std::string_view token);
    int BreakLine(int depthChange);

    // An int, so that -1 stays apart from a byte of 255.
    int NextByte(); // -1 at the end
    bool TakeByte(char wanted);
    bool SkipBlank();
    std::string ReadToken();
    std::string ReadQuotedToken();

    bool m_isLineStart = true;
    int m_depth = 0;
};
