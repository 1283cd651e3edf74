/*
 * Adds the author's own .ogg and .wav sounds to the game content and checks the loop starts in the
 * table of music. WriteOwnSounds finds the files, decodes each to count its frames and adds its
 * bytes unchanged. The same pass fills a map of tunes, in which written scores then take only the
 * names still free, so the own sounds must go in first. The loop check comes last because it needs
 * both kinds. Mistakes are thrown as SourceMistake with the place in front.
 */
#include "sampledata/sound/OwnSounds.h"

#include "engine/platform/file/File.h"
#include "engine/platform/sound/WaveDecode.h"
#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/formats/Table.h"
#include "sampledata/sound/SoundScore.h"
#include "sampledata/sound/Sounds.h"
#include "state/DataTables.h"

#include <filesystem>
#include <functional>
#include <set>

namespace sampledata
{
namespace
{

// Many programs write that for more than 16 bits or two channels, and some for every file.
bool HasLongHeader(const std::string& bytes)
{
    constexpr std::size_t kPlainSize = 18; // at most
    // The byte behind the tag is the lowest of the chunk's length: 16 or 18 in a plain header, 40
    // in an extensible one. Without the tag, npos + 4 wraps round to 3, which the test for at
    // least 4 turns down.
    const std::size_t size = bytes.find("fmt ") + 4;
    return bytes.starts_with("RIFF") && size >= 4 && size < bytes.size() &&
           static_cast<unsigned char>(bytes[size]) > kPlainSize;
}

// How many samples of time it has.
int CountFrames(const std::string& bytes, const std::string& path)
{
    CFile file;
    file.OpenMemory({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    const std::unique_ptr<CWaveDecode> sound = CWaveDecode::OpenByName(file, path);
    // A long header alone is no mistake; it only picks the more helpful message once decoding has
    // failed.
    if (!sound && HasLongHeader(bytes))
        throw SourceMistake(path + ": the game cannot play a WAVE file with the extensible header; save it with the "
                                   "plain one (PCM, 16 bits), or as Ogg Vorbis");
    if (!sound)
        throw SourceMistake(path +
                            ": the game cannot play this; save it as Ogg Vorbis or as WAVE with 16 bits, with one "
                            "channel or two");
    // A frame holds one sample for each channel: in stereo with 16 bits it has 4 bytes, so 400
    // bytes are 100 frames.
    return static_cast<int>(sound->GetTotalBytes() / sound->GetFormat().FrameBytes());
}

// What the table of music can name.
struct Tune
{
    std::string source;
    // Asked only for a tune whose row has a loop start, so other scores need no counting.
    std::function<int()> countFrames;
};

// The written ones, where no file of the author's own takes their place.
void AddScores(const Sources& sources, std::map<std::string, Tune>& tunes)
{
    // emplace leaves a name that is already taken as it is. The lambda keeps its own copy of the
    // score, because the list it comes from is gone when the count is asked for.
    for (const std::string& file : sources.List("Sounds", ".txt"))
        if (!HoldsVoices(file))
            for (const SoundScore& score : At(file, [&] { return ReadScores(sources.Read(file)); }))
                tunes.emplace(ToSjis(score.name.substr(0, score.name.rfind('.'))),
                              Tune{file + ':' + std::to_string(score.line), [score] { return CountFrames(score); }});
}

// Behind its end a tune would go on in silence.
void CheckLoopStarts(const Sources& sources, const std::map<std::string, Tune>& tunes)
{
    constexpr const char* kTable = "Tables/Bgm.tsv";
    const std::string table = sources.Read(kTable);
    const std::vector<BgmRow> rows = At(kTable, [&] { return ReadRows<BgmRow>(table); });
    // The same text read a second time, for the line numbers in messages; index i must mean the
    // same row in both lists.
    const TableText lines = At(kTable, [&] { return ReadTableText(table, "..."); });
    for (std::size_t i = 0; i < rows.size(); ++i)
    {
        const auto tune = tunes.find(rows[i].file.substr(0, rows[i].file.rfind('.')));
        if (tune == tunes.end() || rows[i].loopStart < 0)
            continue;
        // Samples count from 0: of 1000, the last start that passes is 999, and 1000 throws.
        if (const int frames = tune->second.countFrames(); rows[i].loopStart >= frames)
            throw SourceMistake(kTable + (':' + std::to_string(lines.rows[i].line)) + ": " + tune->second.source +
                                " has only " + std::to_string(frames) + " samples (loopStart)");
    }
}

} // namespace

std::map<std::string, std::string> FindOwnSounds(const Sources& sources)
{
    // The .ogg files go in first, so with Rain.ogg and Rain.wav the message stands at Rain.wav and
    // names the other.
    std::map<std::string, std::string> sounds;
    for (const char* const ending : {".ogg", ".wav"})
        for (const std::string& path : sources.List("Sounds", ending))
            if (const auto [other, isNew] = sounds.emplace(std::filesystem::path(path).stem().string(), path); !isNew)
                throw SourceMistake(path + ": there is another sound of this name, " + other->second);
    return sounds;
}

void WriteOwnSounds(const Sources& sources, Content& content)
{
    const std::map<std::string, std::string> sounds = FindOwnSounds(sources);
    std::set<std::string> read;
    std::map<std::string, Tune> tunes;
    for (const auto& [name, path] : sounds)
    {
        const std::string bytes = sources.Read(path);
        const int frames = CountFrames(bytes, path);
        const std::string entry = ToSjis(name);
        read.insert(name);
        tunes[entry] = {path, [frames] { return frames; }};
        At(path, [&] { content.Add(archive::kSound, entry + path.substr(path.rfind('.')), bytes); });
    }
    CheckPassedOver(sources.List("Sounds", ""), "ogg wav oga mp3 m4a aac flac opus wma aif aiff", read,
                    "A sound of one's own is an Ogg Vorbis or WAVE file and ends with .ogg or .wav, in small letters");
    AddScores(sources, tunes);
    CheckLoopStarts(sources, tunes);
}

} // namespace sampledata
