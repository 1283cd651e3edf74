/*
 * Times reading from pack archives: unpacking one large entry by each method, opening an archive
 * of many entries, and finding entries by name. MakeContent and MakeSmallEntries make the data in
 * memory, and ArchiveFile keeps it on disk for as long as a benchmark runs. InflateAlone unpacks
 * the same content with bare zlib, as a measure for the Zlib case of ReadEntry.
 */
#include "engine/platform/file/Pack.h"

#include "engine/platform/file/File.h"
#include "sampledata/formats/Archive.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <zlib.h>

namespace
{

using sampledata::Bytes;

// What content looks like to a packer: words of a small vocabulary among numbers.
Bytes MakeContent(std::size_t size)
{
    // The fixed seed gives the same bytes in each run, so that all methods and the zlib peer work
    // on equal content.
    std::mt19937 random(1);
    Bytes words[200];
    // The bound is drawn again before each letter, so a word has 3 to 10 letters and short ones
    // are more common.
    for (Bytes& word : words)
        for (std::size_t i = 0; i < 3 + random() % 8; ++i)
            word += static_cast<char>('a' + random() % 26);
    Bytes content;
    while (content.size() < size)
    {
        // The smaller of two draws favours the front of the vocabulary: about three words in four
        // come from its first half. Such repetition is what gives the packers something to find.
        content += words[std::min(random() % 200, random() % 200)];
        // Four bytes follow each word, each of them zero about three times in four.
        for (int i = 0; i < 4; ++i)
            content += static_cast<char>(random() % 4 ? 0 : random());
    }
    // The last round can go past the size, so the surplus is cut off.
    content.resize(size);
    return content;
}

// An archive of the disk that goes with the benchmark.
class ArchiveFile
{
public:
    ArchiveFile(const std::map<std::string, Bytes>& entries, PackMethod method)
    {
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete before anybody opens it.
        std::ofstream(m_path, std::ios::binary) << sampledata::MakeArchive(entries, method);
    }
    ~ArchiveFile() { std::filesystem::remove(m_path); }

    // One fixed path serves all benchmarks, so only one ArchiveFile may exist at a time.
    std::string m_path = std::filesystem::temp_directory_path() / "emberquill-bench.pac";
};

std::map<std::string, Bytes> MakeSmallEntries(int count)
{
    std::map<std::string, Bytes> entries;
    // The factor spreads the numbers in the names and keeps them distinct. For 20,000 entries the
    // largest is 19,999 * 7919 = 158,372,081, which fits an int.
    for (int i = 0; i < count; ++i)
        entries["Picture_" + std::to_string(i * 7919) + ".png"] = "x";
    return entries;
}

void ReadEntry(benchmark::State& state, PackMethod method)
{
    const Bytes content = MakeContent(4 << 20);
    const ArchiveFile archive({{"a", content}}, method);
    CPack pack;
    pack.Open(archive.m_path);
    for (auto _ : state)
    {
        CFile file;
        if (!file.OpenFromPack(&pack, "a"))
            state.SkipWithError("the entry cannot be read");
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * content.size()));
}
BENCHMARK_CAPTURE(ReadEntry, Stored, PackMethod::Stored);
BENCHMARK_CAPTURE(ReadEntry, Slide, PackMethod::Slide);
BENCHMARK_CAPTURE(ReadEntry, Huffman, PackMethod::Huffman);
BENCHMARK_CAPTURE(ReadEntry, Zlib / ours, PackMethod::Zlib);

void InflateAlone(benchmark::State& state)
{
    const Bytes content = MakeContent(4 << 20);
    // compress() needs room for the worst case. It then sets `size` to the length really used, and
    // that is what uncompress() gets below.
    Bytes packed(compressBound(content.size()), '\0');
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(content.data()),
             content.size());
    for (auto _ : state)
    {
        // The buffer is left uninitialised, so that no time goes into zeroing it. The length is
        // set anew each round because uncompress() overwrites it.
        const auto bytes = std::make_unique_for_overwrite<std::uint8_t[]>(content.size());
        uLongf length = content.size();
        benchmark::DoNotOptimize(uncompress(bytes.get(), &length, reinterpret_cast<const Bytef*>(packed.data()), size));
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * content.size()));
}
BENCHMARK(InflateAlone)->Name("ReadEntry/Zlib/peer");

void OpenArchive(benchmark::State& state)
{
    const ArchiveFile archive(MakeSmallEntries(static_cast<int>(state.range())), PackMethod::Stored);
    for (auto _ : state)
    {
        CPack pack;
        benchmark::DoNotOptimize(pack.Open(archive.m_path));
    }
}
BENCHMARK(OpenArchive)->Arg(20000)->Unit(benchmark::kMillisecond);

void FindEntry(benchmark::State& state)
{
    const auto entries = MakeSmallEntries(20000);
    const ArchiveFile archive(entries, PackMethod::Stored);
    CPack pack;
    pack.Open(archive.m_path);
    std::vector<std::string> names;
    for (const auto& [name, bytes] : entries)
        names.push_back(name);
    // The map hands out its names in sorted order; shuffled, neighbouring lookups no longer ask
    // for neighbouring names. Every name exists, so only hits are measured.
    std::shuffle(names.begin(), names.end(), std::mt19937(1));
    std::size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(pack.FindEntry(names[next++ % names.size()]));
}
BENCHMARK(FindEntry);

} // namespace
