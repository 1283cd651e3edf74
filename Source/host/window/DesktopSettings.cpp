/*
 * Searches a desktop's settings, one packed run of bytes, for a single number and derives the
 * double-click time from it. FindDesktopSetting moves a Reader over entry after entry until name
 * and type fit. DoubleClickTime asks once and keeps the answer, or the usual time when there is
 * none.
 */
#include "host/window/DesktopSettings.h"

#include "host/window/Input.h"
#include "host/window/X11Desktop.h"

namespace host
{
namespace
{

constexpr unsigned kUsualDoubleClickTime = 500;

// Steps through the settings; reads past their end give 0 and end the walk.
class Reader
{
public:
    explicit Reader(std::string_view bytes) : m_bytes(bytes), m_isBigEndian(!bytes.empty() && bytes[0] != 0) {}

    bool IsAtEnd() const { return m_at >= m_bytes.size(); }

    std::string_view Take(std::size_t count)
    {
        const std::string_view part = IsAtEnd() ? std::string_view() : m_bytes.substr(m_at, count);
        // A short read moves to the end: of 10 bytes, Take(4) at 8 returns 2 and leaves m_at at
        // 10, so a walk over cut-off data still stops.
        m_at = part.size() < count ? m_bytes.size() : m_at + count;
        return part;
    }

    std::uint32_t Number(std::size_t size)
    {
        const std::string_view part = Take(size);
        std::uint32_t number = 0;
        // The bytes 01 F4 give 1 << 8 | 0xF4 = 500 in big-endian order.
        for (std::size_t i = 0; i < part.size(); ++i)
            number |= std::uint32_t{static_cast<unsigned char>(part[i])}
                      << 8 * (m_isBigEndian ? part.size() - 1 - i : i);
        return number;
    }

    std::string_view Text(std::size_t length)
    {
        const std::string_view text = Take(length);
        // Skips the padding to a multiple of 4: 3 bytes after a length of 5, none after 8.
        Take((4 - length % 4) % 4);
        return text;
    }

private:
    std::string_view m_bytes;
    bool m_isBigEndian;
    std::size_t m_at = 0;
};

} // namespace

std::optional<std::int32_t> FindDesktopSetting(std::string_view settings, std::string_view name)
{
    enum Type
    {
        Integer,
        Text,
        Color
    };
    Reader reader(settings);
    reader.Take(12); // byte order, serial number, count
    while (!reader.IsAtEnd())
    {
        const std::uint32_t type = reader.Number(1);
        reader.Take(1);
        const std::string_view found = reader.Text(reader.Number(2));
        reader.Take(4); // serial number of its last change
        // Each branch consumes its value even if the name differs; otherwise the next entry would
        // start at a wrong byte.
        if (type == Integer)
        {
            const std::uint32_t value = reader.Number(4);
            if (found == name)
                return static_cast<std::int32_t>(value);
        }
        else if (type == Text)
            reader.Text(reader.Number(4));
        else
            reader.Take(8);
    }
    return std::nullopt;
}

unsigned DoubleClickTime()
{
    // Read on the first call only, so later changes on the desktop go unnoticed.
    static const std::int32_t time = FindDesktopSetting(x11::GetDesktopSettings(), "Net/DoubleClickTime").value_or(0);
    return time > 0 ? time : kUsualDoubleClickTime;
}

// Display servers exchange the buttons themselves.
bool AreMouseButtonsSwapped()
{
    return false;
}

} // namespace host
