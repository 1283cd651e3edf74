#include "sampledata/sound/OwnSounds.h"

#include "engine/platform/file/File.h"
#include "engine/platform/sound/WaveDecode.h"
#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/formats/Table.h"
#include "state/DataTables.h"

#include <filesystem>

namespace sampledata
{
namespace
{

// How many samples of time it has.
int CountFrames(const std::string& bytes, const std::string& path)
{
    CFile file;
    file.OpenMemory({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    const std::unique_ptr<CWaveDecode> sound = CWaveDecode::OpenByName(file, path);
    if (!sound)
        throw SourceMistake(path +
                            ": the game cannot play this; save it as Ogg Vorbis or as WAVE with 16 bits, with one "
                            "channel or two");
    return static_cast<int>(sound->GetTotalBytes() / sound->GetFormat().FrameBytes());
}

} // namespace

std::map<std::string, std::string> FindOwnSounds(const Sources& sources)
{
    std::map<std::string, std::string> sounds;
    for (const char* const ending : {".ogg", ".wav"})
        for (const std::string& path : sources.List("Sounds", ending))
            if (const auto [other, isNew] = sounds.emplace(std::filesystem::path(path).stem().string(), path); !isNew)
                throw SourceMistake(path + ": there is another sound of this name, " + other->second);
    return sounds;
}

void WriteOwnSounds(const Sources& sources, Content& content)
{
    constexpr const char* kTunes = "Tables/Bgm.tsv";
    const auto sounds = FindOwnSounds(sources);
    if (sounds.empty())
        return;
    const std::string table = sources.Read(kTunes);
    const std::vector<BgmRow> tunes = At(kTunes, [&] { return ReadRows<BgmRow>(table); });
    const TableText lines = At(kTunes, [&] { return ReadTableText(table, "..."); });
    for (const auto& [name, path] : sounds)
    {
        const std::string bytes = sources.Read(path);
        const int frames = CountFrames(bytes, path);
        const std::string entry = ToSjis(name);
        for (std::size_t i = 0; i < tunes.size(); ++i)
            if (tunes[i].file.substr(0, tunes[i].file.rfind('.')) == entry && tunes[i].loopStart >= frames)
                throw SourceMistake(kTunes + (':' + std::to_string(lines.rows[i].line)) + ": " + path + " has only " +
                                    std::to_string(frames) + " samples (loopStart)");
        At(path, [&] { content.Add(archive::kSound, entry + path.substr(path.rfind('.')), bytes); });
    }
}

} // namespace sampledata
