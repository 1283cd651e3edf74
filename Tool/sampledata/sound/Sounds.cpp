#include "sampledata/sound/Sounds.h"

#include "sampledata/Text.h"
#include "sampledata/sound/SoundScore.h"
#include "sampledata/sound/SoundSpeech.h"

#include <stdexcept>

namespace sampledata
{
namespace
{

constexpr std::string_view kVoices = "Voices.txt"; // the end of the names of such sources

void AddSound(Content& content, const std::string& name, std::function<Sound()> play)
{
    content.AddLater(archive::kSound, ToSjis(name), [play = std::move(play), isWave = name.ends_with(".wav")] {
        const Sound sound = play();
        return isWave ? ToWave(sound) : ToOgg(sound, 0.35f);
    });
}

} // namespace

void WriteSounds(const Sources& sources, Content& content)
{
    for (const std::string& file : sources.List("Sounds", ".txt"))
    {
        try
        {
            const std::string source = sources.Read(file);
            if (file.ends_with(kVoices))
            {
                for (const SpokenLine& line : ReadVoices(source))
                    AddSound(content, line.name, [line] { return Speak(line.speaker, line.text); });
                continue;
            }
            for (const SoundScore& score : ReadScores(source))
                AddSound(content, score.name, [score] { return PlayScore(score); });
        }
        catch (const std::runtime_error& mistake)
        {
            throw std::runtime_error(file + ", " + mistake.what());
        }
    }
}

} // namespace sampledata
