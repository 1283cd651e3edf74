#pragma once

#include <string>
#include <string_view>

// What a program says about itself: "ProductName", "ProductVersion", "LegalCopyright".
class CVersionInfo
{
public:
    explicit CVersionInfo(const std::string& path) { Load(path); }

    void Load(const std::string& path);

    // Empty for other names, and for files that are not this program.
    std::string GetValue(std::string_view name) const;

private:
    bool m_isProgram = false;
};
