#pragma once

#include <array>
#include <cstdio>
#include <string>

// Runs a line of the shell and answers what its programs say; `result` gets what the last one ends with.
inline std::string GetProgramOutput(const std::string& command, int& result)
{
    std::string output;
    FILE* const program = popen((command + " 2>&1").c_str(), "r");
    std::array<char, 4096> part;
    while (const std::size_t count = std::fread(part.data(), 1, part.size(), program))
        output.append(part.data(), count);
    result = pclose(program);
    return output;
}
