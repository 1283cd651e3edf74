/*
 * Times the script machine: running a tight loop, and loading a long script. Compile turns source
 * text into script files in a temporary folder and opens that folder as a pack, all before the
 * timed loop. Each round then loads the script into a new Machine, so no state is carried from one
 * round to the next.
 */
#include "engine/platform/file/Pack.h"
#include "engine/script/Decode.h"
#include "sampledata/script/ScriptCompiler.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

namespace
{

// Answers every builtin call with 0, so that no game code has to be there.
class Machine : public CDecode
{
    ScriptValue CallBuiltin(int, const ScriptArgs&) override { return 0; }
};

// Compiles one script into a folder of its own.
std::unique_ptr<CPack> Compile(const std::string& name, const std::string& source)
{
    const auto folder = std::filesystem::temp_directory_path() / ("script-bench-" + name);
    std::filesystem::create_directories(folder);
    for (const auto& [file, bytes] : sampledata::CompileScripts({{name + ".txt", source}}))
    {
        // The stream closes at the end of each pass, so all files are complete when the folder is
        // opened below.
        std::ofstream out(folder / file, std::ios::binary);
        out.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    }
    auto pack = std::make_unique<CPack>();
    pack->OpenFolder(folder.string());
    return pack;
}

// Counting in a loop: variables, sums, comparisons, jumps.
void SimpleInstructions(benchmark::State& state)
{
    // The counter is worked out from these two constants and not counted by the machine: 23 *
    // 100,000 = 2.3 million per round. kRounds has to match the limit in the script's text, and 23
    // the instructions which the compiler makes of the loop.
    constexpr int kInstructionsPerRound = 23;
    constexpr int kRounds = 100'000;
    const auto pack = Compile("Loop", "var i = 0\nvar sum = 0\nwhile i < 100000\n    sum = sum + i * 3\n    i++\n");
    for (auto _ : state)
    {
        Machine machine;
        if (!machine.Load("Loop.bin", pack.get()) || machine.Execute() || !machine.HasEnded())
            state.SkipWithError("the script did not run to its end");
    }
    state.counters["instructions"] = benchmark::Counter(
        static_cast<double>(state.iterations()) * kRounds * kInstructionsPerRound, benchmark::Counter::kIsRate);
}
BENCHMARK(SimpleInstructions)->Name("Script/Instructions");

// A long story: 100,000 instructions with their texts.
void LoadScript(benchmark::State& state)
{
    // Each line counts as 11 instructions, so 9090 lines make 99,990. The number within the text
    // makes each line's string different.
    constexpr int kLines = 100'000 / 11;
    std::string source;
    for (int i = 0; i < kLines; ++i)
        source += "Message(1, 2, \"name\", \"what somebody says in line " + std::to_string(i) + " of the story\")\n";
    const auto pack = Compile("Story", source);
    for (auto _ : state)
    {
        Machine machine;
        if (!machine.Load("Story.bin", pack.get()))
            state.SkipWithError("the script did not load");
    }
}
BENCHMARK(LoadScript)->Name("Script/Load")->Unit(benchmark::kMillisecond);

} // namespace
