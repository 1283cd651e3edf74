#include "host/Text.h"

#include <cerrno>
#include <cstdio>
#include <iconv.h>

namespace host
{

namespace
{

constexpr char Escape = '\xFF';

class Converter
{
public:
    Converter(const char* to, const char* from) : m_handle(iconv_open(to, from)) {}
    ~Converter() { iconv_close(m_handle); }

    // Appends `text`; `replace(byte)` gives what stands for a byte that has no place in the other encoding.
    template <class Replace>
    void Append(std::string& result, std::string_view text, Replace replace)
    {
        char* in = const_cast<char*>(text.data());
        std::size_t inLeft = text.size();
        while (inLeft > 0)
        {
            char buffer[1024];
            char* out = buffer;
            std::size_t outLeft = sizeof buffer;
            const bool stopped = iconv(m_handle, &in, &inLeft, &out, &outLeft) == static_cast<std::size_t>(-1);
            result.append(buffer, out);
            if (stopped && errno != E2BIG)
            {
                result += replace(*in++);
                --inLeft;
            }
        }
    }

private:
    iconv_t m_handle;
};

bool IsAscii(std::string_view text)
{
    for (const char c : text)
    {
        if (static_cast<unsigned char>(c) >= 0x80)
            return false;
    }
    return true;
}

int HexDigit(char c)
{
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

} // namespace

std::string ToUtf8(std::string_view cp932)
{
    if (IsAscii(cp932))
        return std::string(cp932);

    thread_local Converter converter("UTF-8", "CP932");
    const auto replace = [](char) { return "\xEF\xBF\xBD"; };
    std::string result;
    std::size_t done = 0;
    // 0xFF is no part of any character, so it can be searched for by bytes.
    for (std::size_t at = cp932.find(Escape); at != cp932.npos; at = cp932.find(Escape, at + 1))
    {
        const int high = at + 2 < cp932.size() ? HexDigit(cp932[at + 1]) : -1;
        const int low = high >= 0 ? HexDigit(cp932[at + 2]) : -1;
        if (low < 0)
            continue;
        converter.Append(result, cp932.substr(done, at - done), replace);
        result += static_cast<char>(high << 4 | low);
        done = at + 3;
    }
    converter.Append(result, cp932.substr(done), replace);
    return result;
}

std::string FromUtf8(std::string_view utf8)
{
    if (IsAscii(utf8))
        return std::string(utf8);

    thread_local Converter converter("CP932", "UTF-8");
    std::string result;
    converter.Append(result, utf8, [](char byte) {
        char escaped[4];
        std::snprintf(escaped, sizeof escaped, "%c%02x", Escape, static_cast<unsigned char>(byte));
        return std::string(escaped);
    });
    return result;
}

} // namespace host
