#pragma once

#include <cstdint>
#include <cstdio>
#include <jpeglib.h>
#include <span>

// Thrown where a picture's bytes make no sense. The libraries end a load by calling back, and the exception
// unwinds through them.
struct DecodeError
{
};

// The JPEG library over bytes that stay the caller's: all calls on `jpeg` throw a DecodeError when the picture is
// damaged.
class JpegReader
{
public:
    explicit JpegReader(std::span<const std::uint8_t> bytes)
    {
        // Nothing may throw once the library holds memory: the destructor would not run.
        if (bytes.empty())
            throw DecodeError();
        jpeg.err = jpeg_std_error(&m_errors);
        m_errors.error_exit = [](j_common_ptr) { throw DecodeError(); };
        m_errors.emit_message = [](j_common_ptr, int) {};
        jpeg_create_decompress(&jpeg);
        m_progress.progress_monitor = [](j_common_ptr reader) {
            if (reinterpret_cast<j_decompress_ptr>(reader)->input_scan_number > kMaxScans)
                throw DecodeError();
        };
        jpeg.progress = &m_progress;
        jpeg_mem_src(&jpeg, bytes.data(), bytes.size());
    }
    ~JpegReader() { jpeg_destroy_decompress(&jpeg); }
    JpegReader(const JpegReader&) = delete;
    JpegReader& operator=(const JpegReader&) = delete;

    jpeg_decompress_struct jpeg{};

private:
    // Each scan goes over the whole picture, and a few bytes are enough for one. Real pictures have some ten.
    static constexpr int kMaxScans = 500;

    jpeg_error_mgr m_errors{};
    jpeg_progress_mgr m_progress{};
};
