#pragma once

#include <cstdint>
#include <string>
#include <vector>

class CPack;

// No column, and no model type.
constexpr std::uint16_t kNoColumn = 0xFFFF;

// The role of a column, as the table stores it. Kinds from Unzoomed on keep their own zoom.
namespace PartKind
{
constexpr int Locator = -1; // no sprite; zooms, mirrors and hides what hangs under it
constexpr int Ordinary = 0;
constexpr int Marker = 1; // the head: what hangs under it ignores the body scale
constexpr int Eyes = 2;   // blinks; eyes, mouth and lashes are the face
constexpr int Mouth = 3;
constexpr int Lashes = 4;
constexpr int Unzoomed = 5;
constexpr int AlternateForm = 6; // its pattern group shows the form of a weapon
} // namespace PartKind

// The body plans: for every model type (a row) its columns, how they hang together, and the draw order of
// their patterns. Loaded once, read-only afterwards. A row or column that does not exist answers "none".
class CModelTypeManager
{
public:
    static constexpr const char* kFileName = "部位描画順.mtp";

    // False, with the table unchanged, when the file cannot be opened.
    bool Load(const CPack* pack, const std::string& name);

    bool HasRow(std::uint16_t row) const { return row < m_rows.size(); }
    int GetPartCount(std::uint16_t row) const;
    // The first column of a kind; kNoColumn without one.
    std::uint16_t FindPart(std::uint16_t row, int kind) const;

    std::uint16_t GetParent(std::uint16_t row, std::uint16_t column) const;
    int GetKind(std::uint16_t row, std::uint16_t column) const;
    // Number of draw-order values, which is the number of variants in each pattern group.
    int GetPartId(std::uint16_t row, std::uint16_t column) const;
    int GetDrawOrder(std::uint16_t row, std::uint16_t column, int pattern) const;
    // True for the marker itself, too.
    bool IsUnderMarker(std::uint16_t column, std::uint16_t row) const;

private:
    struct Entry
    {
        std::uint16_t parent = kNoColumn;
        int kind = PartKind::Ordinary;
        std::vector<int> drawOrders;
    };

    const Entry& GetEntry(std::uint16_t row, std::uint16_t column) const;

    std::vector<std::vector<Entry>> m_rows;
};

CModelTypeManager& GetModelTypeManager();
