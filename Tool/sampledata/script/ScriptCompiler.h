#pragma once

#include "sampledata/script/ScriptBody.h"

#include <cstdint>

namespace sampledata
{

struct ScriptSource
{
    std::string file;      // "Harbour.txt" becomes "Harbour.bin"
    std::string text;      // UTF-8
    bool isCommon = false; // its names are known to all scripts, and it becomes no file of its own
};

// What scripts know of the game's tables.
struct ScriptWorld
{
    ScriptSpeakers speakers;
    std::map<std::string, int> numbers; // names for rows: pictures, music, characters
    ScriptInspector* inspector = nullptr;
};

// Compiled scripts by file name, "__GLOBAL.bin" with the variables of all among them. Throws ScriptError
// with the place of the first fault.
std::map<std::string, std::vector<std::uint8_t>> CompileScripts(const std::vector<ScriptSource>& sources,
                                                                const ScriptWorld& world = {});

} // namespace sampledata
