/*
 * Decodes BMP, PNG and JPEG pictures into a single buffer of bottom-up rows, and writes such a
 * buffer back as BMP. The loaders open a file and hand it to Read, which picks a decoder; only
 * pictures from resources go straight to ReadBmp. A decoder takes the size from the header, stops
 * there if nothing else is wanted, and otherwise has Create provide the buffer before it fills the
 * rows. In the PNG and JPEG paths a DecodeError ends the work from any depth, and Read turns it
 * into false and an empty bitmap. ReadJpegRows does the same without a bitmap, passing one row at
 * a time to its caller.
 */
#include "engine/graphics/Bitmap.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/JpegReader.h"
#include "engine/platform/thread/LoadQueue.h"

#include <algorithm>
#include <cstring>
#include <png.h>

namespace
{

// Larger pictures are taken for damaged files.
constexpr std::uint64_t kMaxImageSize = 256 << 20;

constexpr std::uint32_t kBitFields = 3; // `compression` of files that name their colour masks

// The fields of a BMP file's header: all of BitmapInfo but the palette.
constexpr std::uint32_t kHeaderSize = 40;

// The letters BM, then three 32-bit values: file size, a reserved zero and the offset of the
// pixels.
constexpr std::uint32_t kFileHeaderSize = 14;

// No compression that these formats know makes more of one byte. A cut BMP is shown as far as it goes, so it gets
// the same allowance.
constexpr std::uint64_t kMaxExpansion = 1032;

// Tells whether a file is long enough for the picture its header claims, so that a few bytes
// cannot demand a huge buffer.
bool CanHold(const CFile& file, std::uint64_t rowBytes, std::uint64_t rows)
{
    // Dividing by the rows avoids a product of rowBytes and rows that could overflow, and max
    // keeps 0 rows from dividing by zero. A file of 1000 bytes with 600 rows may have 1032000 /
    // 600 = 1720 bytes per row, enough for 573 pixels of 24 bits.
    return rowBytes <= file.GetSize() * kMaxExpansion / std::max<std::uint64_t>(rows, 1);
}

// Throws, so it may be called only where a DecodeError is caught further up.
void StopWhenAbandoned()
{
    if (Loadable::IsLoadAbandoned())
        throw DecodeError();
}

// Holds the libpng structures for one picture and frees them when an exception leaves the decoder.
// The file must outlive it, because the read callback keeps a pointer to it.
class PngReader
{
public:
    explicit PngReader(CFile& file)
    {
        // An error handler of libpng must not return, so it throws; warnings are dropped.
        png = png_create_read_struct(
            PNG_LIBPNG_VER_STRING, nullptr, [](png_structp, png_const_charp) { throw DecodeError(); },
            [](png_structp, png_const_charp) {});
        info = png_create_info_struct(png);
        // The callback has no result to report a short read with, so a file that ends too early
        // throws as well.
        png_set_read_fn(png, &file, [](png_structp reader, png_bytep buffer, std::size_t count) {
            StopWhenAbandoned();
            if (static_cast<CFile*>(png_get_io_ptr(reader))->Read(buffer, static_cast<std::uint32_t>(count)) < count)
                throw DecodeError();
        });
    }
    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }

    png_structp png = nullptr;
    png_infop info = nullptr;
};

// Rounds the width up to four pixels, not the row to four bytes, so the result can exceed Pitch
// times height: 5 pixels of 24 bits count as 24 bytes per row, where Pitch gives 16. With 64 bits
// the product cannot overflow for positive sizes.
std::uint64_t GetImageSize(int width, int height, int bitCount)
{
    return (std::uint64_t{static_cast<std::uint32_t>(width)} + 3) / 4 * 4 * (bitCount / 8) * height;
}

} // namespace

bool CBitmap::Create(int width, int height, int bitCount)
{
    Clear();
    if (width < 1 || height < 1 || (bitCount != 8 && bitCount != 16 && bitCount != 24 && bitCount != 32))
        return false;
    const std::uint64_t size = GetImageSize(width, height, bitCount);
    if (size > kMaxImageSize)
        return false;
    m_info.width = width;
    m_info.height = height;
    m_info.bitCount = static_cast<std::uint16_t>(bitCount);
    m_info.imageSize = static_cast<std::uint32_t>(size);
    // Clear has emptied the vector, so resize fills all of it with zeros and no pixels of an
    // earlier picture remain.
    m_bits.resize(size);
    return true;
}

bool CBitmap::Load(const CPack* pack, const std::string& name)
{
    Clear();
    CFile file;
    return file.OpenFromPack(pack, name) && LoadFromStream(file);
}

bool CBitmap::LoadFromFile(const std::string& path)
{
    return Load(nullptr, path);
}

bool CBitmap::LoadFromStream(CFile& file)
{
    return Read(file, nullptr);
}

bool CBitmap::LoadFromResource(int id)
{
    Clear();
    CFile file;
    // Without the file header there are no first bytes to tell a format by, so this skips Read.
    return file.OpenResource(kResourceType, id) && ReadBmp(file, nullptr);
}

bool CBitmap::Load(const CPack* pack, const std::string& name, int& width, int& height)
{
    Clear();
    CFile file;
    return file.OpenFromPack(pack, name) && LoadFromStream(file, width, height);
}

bool CBitmap::LoadFromStream(CFile& file, int& width, int& height)
{
    // A local size keeps the caller's width and height unchanged on failure.
    Size size;
    if (!Read(file, &size))
        return false;
    width = size.width;
    height = size.height;
    return true;
}

bool CBitmap::Read(CFile& file, Size* sizeOnly)
{
    Clear();
    // Zeros stand in for what a very short file lacks, so the comparisons below read defined
    // bytes.
    std::uint8_t start[kFileHeaderSize] = {};
    file.Read(start, sizeof start);
    bool isGood = false;
    // The 14 bytes just read are the whole file header, so ReadBmp continues from here; the other
    // decoders need the file from its beginning.
    if (std::memcmp(start, "BM", 2) == 0)
        isGood = ReadBmp(file, sizeOnly);
    else
    {
        file.Rewind();
        try
        {
            // Whatever lacks the PNG signature is tried as JPEG, whose decoder then has to reject
            // it.
            isGood = png_sig_cmp(start, 0, 8) == 0 ? ReadPng(file, sizeOnly) : ReadJpeg(file, sizeOnly);
        }
        catch (const DecodeError&)
        {
        }
    }
    // A decoder may fail after Create, with part of the rows filled.
    if (!isGood)
        Clear();
    return isGood;
}

// Behind the file header; the pixels follow without a gap, whatever that header says.
bool CBitmap::ReadBmp(CFile& file, Size* sizeOnly)
{
    BitmapInfo info;
    // A height below 1 is refused, which includes the negative heights of BMP files stored from
    // the top down.
    if (file.Read(&info, kHeaderSize) < kHeaderSize || info.headerSize != kHeaderSize || info.width < 1 ||
        info.height < 1)
        return false;
    if (sizeOnly)
    {
        *sizeOnly = {info.width, info.height};
        return true;
    }
    const bool hasMasks = info.compression == kBitFields && (info.bitCount == 16 || info.bitCount == 32);
    const std::uint64_t rowBytes = static_cast<std::uint64_t>(info.width) * info.bitCount / 8;
    // CanHold comes before Create, which takes the memory and also refuses other bit depths.
    if ((info.compression != 0 && !hasMasks) || !CanHold(file, rowBytes, info.height) ||
        !Create(info.width, info.height, info.bitCount))
        return false;

    // Zero stands for a full palette at 8 bits, and for none at greater depths.
    std::uint32_t colors = info.colorsUsed;
    if (colors == 0 && info.bitCount < 16)
        colors = 256;
    m_info.colorsUsed = std::min(colors, 256u);
    file.Read(m_info.palette, m_info.colorsUsed * 4);
    // Skips the colours beyond the 256 that fit and the three masks, which are not evaluated. With
    // 300 colours, 44 * 4 = 176 bytes are passed over.
    file.SetPosition(file.GetPosition() + (colors - m_info.colorsUsed) * std::uint64_t{4} + (hasMasks ? 12 : 0));

    // The count read is not checked: in a cut file the missing rows, those at the top of the
    // picture, stay zero.
    file.Read(m_bits.data(), static_cast<std::uint32_t>(m_info.Pitch() * m_info.height));
    // The fourth byte of each pixel in the file is ignored and the picture made opaque.
    if (m_info.bitCount == 32)
        for (std::size_t i = 3; i < m_bits.size(); i += 4)
            m_bits[i] = 255;
    return true;
}

bool CBitmap::ReadPng(CFile& file, Size* sizeOnly)
{
    const PngReader reader(file);
    png_read_info(reader.png, reader.info);
    const std::uint32_t width = png_get_image_width(reader.png, reader.info);
    const std::uint32_t height = png_get_image_height(reader.png, reader.info);
    if (sizeOnly)
    {
        *sizeOnly = {static_cast<int>(width), static_cast<int>(height)};
        return true;
    }

    if (!CanHold(file, png_get_rowbytes(reader.png, reader.info), height))
        return false;
    // These steps turn palettes, grey and 16-bit channels into 8-bit blue, green and red, plus
    // alpha where the file has transparency. They must precede png_read_update_info, so that the
    // channel count below describes the result: 3 gives 24 bits, 4 gives 32.
    png_set_expand(reader.png);
    png_set_strip_16(reader.png);
    png_set_gray_to_rgb(reader.png);
    png_set_bgr(reader.png);
    png_set_interlace_handling(reader.png);
    png_read_update_info(reader.png, reader.info);
    if (!Create(static_cast<int>(width), static_cast<int>(height), png_get_channels(reader.png, reader.info) * 8))
        return false;

    // Row counts from the top, as libpng does, so these pointers put its rows into the bottom-up
    // buffer.
    std::vector<png_bytep> rows(height);
    for (std::uint32_t y = 0; y < height; ++y)
        rows[y] = Row(static_cast<int>(y));
    png_read_image(reader.png, rows.data());
    png_read_end(reader.png, nullptr);
    return true;
}

bool CBitmap::ReadJpeg(CFile& file, Size* sizeOnly)
{
    const std::vector<std::uint8_t> bytes = file.ReadArray<std::uint8_t>(static_cast<std::uint32_t>(file.GetSize()));
    JpegReader reader(bytes);
    jpeg_decompress_struct& jpeg = reader.jpeg;
    jpeg_read_header(&jpeg, TRUE);
    if (sizeOnly)
    {
        *sizeOnly = {static_cast<int>(jpeg.image_width), static_cast<int>(jpeg.image_height)};
        return true;
    }

    // Before the library takes memory for the whole picture.
    if (!Create(static_cast<int>(jpeg.image_width), static_cast<int>(jpeg.image_height), 24))
        return false;
    jpeg.out_color_space = JCS_EXT_BGR; // the library refuses what has no such form
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height)
    {
        // The file is already in memory, so no read would notice that the load was abandoned.
        StopWhenAbandoned();
        JSAMPROW row = Row(static_cast<int>(jpeg.output_scanline));
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    return true;
}

bool CBitmap::SaveBmp(const std::string& path) const
{
    CFile file;
    if (IsEmpty() || !file.Open(path, host::OpenMode::Write))
        return false;
    // With 256 colours the pixels start at 14 + 40 + 1024 = 1078.
    const std::uint32_t dataOffset = kFileHeaderSize + kHeaderSize + m_info.colorsUsed * 4;
    file.Write("BM", 2);
    file.WriteDword(dataOffset + m_info.imageSize);
    file.WriteDword(0);
    file.WriteDword(dataOffset);
    file.Write(&m_info, kHeaderSize);
    file.Write(m_info.palette, m_info.colorsUsed * 4);
    file.Write(m_bits.data(), m_info.imageSize);
    // Single writes are not checked; a failure shows here, after Close.
    return file.Close() && !file.HasFailed();
}

void CBitmap::Clear()
{
    m_info = {};
    m_bits.clear();
}

bool ReadJpegRows(CFile& file, const std::function<bool(int width, int height)>& create,
                  const std::function<void(int y, std::span<const std::uint32_t> row)>& takeRow)
{
    constexpr std::uint8_t start[] = {0xFF, 0xD8};
    std::uint8_t found[sizeof start] = {};
    file.Read(found, sizeof found);
    file.Rewind();
    if (std::memcmp(found, start, sizeof start) != 0)
        return false;
    try
    {
        const auto bytes = file.ReadArray<std::uint8_t>(static_cast<std::uint32_t>(file.GetSize()));
        JpegReader reader(bytes);
        jpeg_decompress_struct& jpeg = reader.jpeg;
        jpeg_read_header(&jpeg, TRUE);
        const int width = static_cast<int>(jpeg.image_width);
        const int height = static_cast<int>(jpeg.image_height);
        // The limit is tested first, so `create` never sees a picture that exceeds it.
        if (GetImageSize(width, height, 24) > kMaxImageSize || !create(width, height))
            return false;
        jpeg.out_color_space = JCS_EXT_BGRA;
        jpeg_start_decompress(&jpeg);
        // One buffer serves all rows: `takeRow` must copy what it wants to keep, since the next
        // row overwrites it.
        std::vector<std::uint32_t> pixels(jpeg.output_width);
        for (int y = 0; y < height; ++y)
        {
            StopWhenAbandoned();
            auto* row = reinterpret_cast<JSAMPROW>(pixels.data());
            jpeg_read_scanlines(&jpeg, &row, 1);
            takeRow(y, pixels);
        }
        return true;
    }
    catch (const DecodeError&)
    {
        return false;
    }
}
