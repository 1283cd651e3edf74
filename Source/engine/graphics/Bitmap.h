#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

class CFile;
class CPack;

// Describes the pixel rows of a picture in memory, in the layout of BMP files: the rows go from the
// bottom of the picture up, each padded to four bytes; a pixel's bytes are blue, green, red and, at 32
// bits, alpha. With 8 bits a pixel is an index of the palette, with 16 it is a 5-6-5 word.
struct BitmapInfo
{
    std::uint32_t headerSize = 40;
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::uint16_t planes = 1;
    std::uint16_t bitCount = 0;
    std::uint32_t compression = 0;
    std::uint32_t imageSize = 0;
    std::int32_t xPixelsPerMeter = 0;
    std::int32_t yPixelsPerMeter = 0;
    std::uint32_t colorsUsed = 0;
    std::uint32_t colorsImportant = 0;
    std::uint32_t palette[256] = {}; // 0x00RRGGBB

    // Bytes from one row to the next.
    std::size_t Pitch() const { return (std::size_t{bitCount} * static_cast<std::uint32_t>(width) / 8 + 3) / 4 * 4; }
};
static_assert(sizeof(BitmapInfo) == 1064);

// A picture file decoded into memory: BMP, PNG or JPEG, told apart by their first bytes.
//
// All formats arrive in the layout that BitmapInfo describes, and surfaces are filled from it. A file
// that is damaged, cut short in its header or hostile in its sizes gives false and an empty bitmap.
// Each object belongs to one thread at a time; different objects may load at once.
class CBitmap
{
public:
    // A blank picture, every byte 0. Colour depths: 8, 16, 24 and 32 bits.
    bool Create(int width, int height, int bitCount);

    // Loads an entry of `pack`, or a file of the disk when `pack` is null.
    bool Load(const CPack* pack, const std::string& name);
    bool LoadFromFile(const std::string& path);
    bool LoadFromStream(CFile& file);

    // Loads a picture that was linked into the program: a BMP file without its first 14 bytes.
    static constexpr int kResourceType = 2;
    bool LoadFromResource(int id);

    // Only the size of the picture: nothing is decoded and the bitmap stays empty.
    bool Load(const CPack* pack, const std::string& name, int& width, int& height);
    bool LoadFromStream(CFile& file, int& width, int& height);

    // Writes an uncompressed BMP file.
    bool SaveBmp(const std::string& path) const;

    const BitmapInfo& Info() const { return m_info; }
    const std::uint8_t* Bits() const { return m_bits.data(); }
    std::uint8_t* Bits() { return m_bits.data(); }

    // First byte of a row, counted from the top of the picture.
    std::uint8_t* Row(int y) { return m_bits.data() + (m_info.height - 1 - y) * m_info.Pitch(); }
    const std::uint8_t* Row(int y) const { return m_bits.data() + (m_info.height - 1 - y) * m_info.Pitch(); }

    int Width() const { return m_info.width; }
    int Height() const { return m_info.height; }
    int BitCount() const { return m_info.bitCount; }
    bool IsEmpty() const { return m_bits.empty(); }

private:
    struct Size
    {
        int width = 0;
        int height = 0;
    };

    // Each reads the picture or, with `sizeOnly`, just its size.
    bool Read(CFile& file, Size* sizeOnly);
    bool ReadBmp(CFile& file, Size* sizeOnly);
    bool ReadPng(CFile& file, Size* sizeOnly);
    bool ReadJpeg(CFile& file, Size* sizeOnly);
    void Clear();

    BitmapInfo m_info;
    std::vector<std::uint8_t> m_bits;
};

// Decodes a JPEG picture row by row, without a bitmap for all of it: opaque pixels, 0xFFRRGGBB.
//
// `create` makes room for the picture or answers false, then `takeRow` gets its rows from the top. False for other
// formats, too, and where the picture turns out to be damaged: some rows may have come by then.
bool ReadJpegRows(CFile& file, const std::function<bool(int width, int height)>& create,
                  const std::function<void(int y, std::span<const std::uint32_t> row)>& takeRow);
