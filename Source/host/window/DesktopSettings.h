#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// For this folder only.
namespace host
{

// A number among the settings that a desktop shares with its programs (the property _XSETTINGS_SETTINGS).
std::optional<std::int32_t> FindDesktopSetting(std::string_view settings, std::string_view name);

} // namespace host
