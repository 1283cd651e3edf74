#pragma once

#include "sampledata/ScriptBody.h"

#include <cstdint>

namespace sampledata
{

struct ScriptSource
{
    std::string file; // "Harbour.txt" becomes "Harbour.bin"
    std::string text; // UTF-8
    bool isCommon = false; // its names are known to all scripts, and it becomes no file of its own
};

// Compiled scripts by file name, "__GLOBAL.bin" with the variables of all among them. Throws ScriptError
// with the place of the first fault.
std::map<std::string, std::vector<std::uint8_t>> CompileScripts(const std::vector<ScriptSource>& sources,
                                                                const ScriptSpeakers& speakers = {});

} // namespace sampledata
