#pragma once

#include <memory>
#include <string>

class CAnime;
class CSurface;
class CWave;

// What popups, cards and the result screen share.
namespace popup
{

// A sound effect at the player's volume; silent when its file is missing.
class Sound
{
public:
    Sound() = default;
    // Found as ".ogg" or as ".wav", whatever the name ends in.
    explicit Sound(const std::string& name);

    void Play() const;
    void Stop() const;
    bool IsPlaying() const;

private:
    std::shared_ptr<CWave> m_wave;
};

// In this frame: a left click or the decide button.
bool IsDecided();

// A number from ten patterns in a row that begin at their origin. It ends at `right`; the answer is where it begins.
int DrawDigitsLeftOf(CAnime& sprite, CSurface& target, int zeroPattern, int value, int right, int y);

// What a gauge pattern shows of the values `from` to `to` out of `maximum`: a part of its first chip. Nothing for a
// maximum below 1.
struct GaugeSpan
{
    long long from;
    long long to;
    int maximum;
};
// `light` is added on top, 0 to 256.
void DrawGaugeSpan(CAnime& sprite, CSurface& target, int pattern, int x, int y, const GaugeSpan& span, int light,
                   int scaleX = 256);

} // namespace popup
