#pragma once

#include <string>

// Where other programs leave their settings. This system has no such place, so every key is missing.
class CRegistry
{
public:
    bool Open(const std::string& /*key*/) { return false; }
    bool ReadString(const std::string& /*name*/, std::string& /*text*/) const { return false; }
};
