#include "sampledata/Text.h"

#include <algorithm>
#include <iconv.h>
#include <stdexcept>

namespace sampledata
{

std::string ToSjis(std::string_view utf8)
{
    if (std::ranges::all_of(utf8, [](char c) { return static_cast<unsigned char>(c) < 0x80; }))
        return std::string(utf8);
    const iconv_t converter = iconv_open("CP932", "UTF-8");
    std::string result(utf8.size() * 2 + 2, '\0');
    char* in = const_cast<char*>(utf8.data());
    char* out = result.data();
    std::size_t inLeft = utf8.size();
    std::size_t outLeft = result.size();
    const std::size_t answer = iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv_close(converter);
    if (answer == static_cast<std::size_t>(-1))
        throw std::runtime_error("no CP932 form: " + std::string(utf8));
    result.resize(result.size() - outLeft);
    return result;
}

std::size_t CountUtf8(std::string_view text)
{
    const iconv_t converter = iconv_open("UTF-8", "UTF-8");
    std::string copy(text.size(), '\0');
    char* in = const_cast<char*>(text.data());
    char* out = copy.data();
    std::size_t inLeft = text.size();
    std::size_t outLeft = copy.size();
    iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv_close(converter);
    return text.size() - inLeft;
}

} // namespace sampledata
