#pragma once

#include "engine/platform/file/Pack.h"
#include "engine/script/Script.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"

#include <gtest/gtest.h>

#include <filesystem>

// What the scripts of a test have done: "Name argument argument ...".
inline std::vector<std::string> g_scriptLog;

// Compiles scripts into a folder and reads them as the game reads its archives. Some commands are bound to
// functions that write themselves down; their answers follow from their arguments alone.
class ScriptFixture : public testing::Test
{
protected:
    ScriptFixture();

    // Sources are written with the characters of the program.
    void Compile(std::vector<sampledata::ScriptSource> sources, const sampledata::ScriptWorld& world = {});
    void Write(const std::string& name, const std::vector<std::uint8_t>& bytes);

    // Compiles one script, runs it from its beginning and gives what it did.
    std::vector<std::string> Run(const std::string& source);

    static void RunToEnd(CScript& script);

    const std::filesystem::path m_folder;
    CPack m_pack;
};
