/*
 * Queues one archive entry for each score and spoken line in the text files under Sounds, except
 * those whose name FindOwnSounds already has. The texts are read and parsed at once; playing and
 * encoding wait in a callback given to Content. HoldsVoices picks the parser by file name.
 */
#include "sampledata/sound/Sounds.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"
#include "sampledata/sound/OwnSounds.h"
#include "sampledata/sound/SoundScore.h"
#include "sampledata/sound/SoundSpeech.h"

namespace sampledata
{
namespace
{

void AddSound(Content& content, const std::string& file, int line, const std::string& name, std::function<Sound()> play)
{
    const std::string place = file + ':' + std::to_string(line);
    At(place, [&] {
        // The callback copies place, name and play, because the caller's variables may be gone
        // when it runs. It enters At again, since the outer one has ended by then.
        content.AddLater(archive::kSound, ToSjis(name), [=, play = std::move(play)] {
            const Sound sound = At(place, play);
            return name.ends_with(".wav") ? ToWave(sound) : ToOgg(sound, 0.35f);
        });
    });
}

} // namespace

bool HoldsVoices(const std::string& source)
{
    return source.ends_with("Voices.txt");
}

void WriteSounds(const Sources& sources, Content& content)
{
    const std::map<std::string, std::string> own = FindOwnSounds(sources);
    // Compares without the extension, so "step" stands in for both "step.wav" and "step.ogg".
    const auto isOwn = [&](const std::string& name) { return own.contains(name.substr(0, name.rfind('.'))); };
    for (const std::string& file : sources.List("Sounds", ".txt"))
    {
        At(file, [&] {
            const std::string source = sources.Read(file);
            if (HoldsVoices(file))
            {
                for (const SpokenLine& line : ReadVoices(source))
                    if (!isOwn(line.name))
                        AddSound(content, file, line.line, line.name,
                                 [line] { return Speak(line.speaker, line.text); });
                return;
            }
            for (const SoundScore& score : ReadScores(source))
                if (!isOwn(score.name))
                    AddSound(content, file, score.line, score.name, [score] { return PlayScore(score); });
        });
    }
}

} // namespace sampledata
