/*
 * Turns the text of scores into notes, and the notes into finished sounds. ReadScores hands its
 * lines to a Reader, which starts a score at each [name] and passes the others to a Track, the
 * chord list or the settings. Tracks write notes in ticks and keep their state from line to line,
 * so chords and `beats` have to stand above the notes that need them. PlayScore lets a Stage mix
 * the notes and add the room, then sets the loudness and cuts the result to length. CountFrames
 * has to agree with that length.
 */
#include "sampledata/sound/SoundScore.h"

#include "sampledata/Mistakes.h"
#include "sampledata/sound/SoundInstruments.h"
#include "sampledata/sound/SoundRoom.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>

namespace sampledata
{
namespace
{

// 3840 ticks. Parts that do not divide it are rounded down: seven notes of length 7 fill 7 * 548 =
// 3836 ticks and miss the bar line.
constexpr int kWhole = 4 * SoundScore::kBeat;

// Holds from `start` until the next chord in the list. The tones need no order, since ChordTone
// searches by pitch.
struct Chord
{
    int start;
    int bass;               // 0 to 11
    std::vector<int> tones; // 0 to 11
};

// Semitones above the root. ReadChords wraps the sums at 12, so D7 with its root 2 becomes 2, 6, 9
// and 0.
const std::map<std::string_view, std::vector<int>> kChordKinds = {
    {"", {0, 4, 7}},          {"m", {0, 3, 7}},        {"7", {0, 4, 7, 10}},   {"m7", {0, 3, 7, 10}},
    {"M7", {0, 4, 7, 11}},    {"6", {0, 4, 7, 9}},     {"m6", {0, 3, 7, 9}},   {"sus4", {0, 5, 7}},
    {"7sus4", {0, 5, 7, 10}}, {"sus2", {0, 2, 7}},     {"add9", {0, 2, 4, 7}}, {"madd9", {0, 2, 3, 7}},
    {"dim", {0, 3, 6}},       {"m7-5", {0, 3, 6, 10}}, {"aug", {0, 4, 8}},     {"5", {0, 7}},
};

[[noreturn]] void Fail(const std::string& what)
{
    throw std::runtime_error(what);
}

// Steps through the text of one line.
class Text
{
public:
    explicit Text(std::string_view text) : m_text(text) {}

    bool AtEnd() const { return m_at >= m_text.size(); }
    // The end reads as '\0', so the loops below may look ahead without asking AtEnd first.
    char Peek() const { return AtEnd() ? '\0' : m_text[m_at]; }
    char Next() { return AtEnd() ? '\0' : m_text[m_at++]; }
    bool Take(char c) { return Peek() == c && ++m_at; }

    void SkipSpace()
    {
        while (Peek() == ' ' || Peek() == '\t')
            ++m_at;
    }

    // Gives `otherwise` where no digit stands, which is how a length or a count may be left out.
    // It reads no sign.
    int Number(int otherwise)
    {
        if (!std::isdigit(static_cast<unsigned char>(Peek())))
            return otherwise;
        int value = 0;
        // Capped at every digit: at most 10'000'000 * 10 + 9 is reached before the cap, and that
        // fits an int however many digits follow.
        while (std::isdigit(static_cast<unsigned char>(Peek())))
            value = std::min(value * 10 + Next() - '0', 10'000'000);
        return value;
    }

    // Empty at the end of the line, which is what ends the loops of ReadChords and ReadSettings.
    std::string_view Word()
    {
        SkipSpace();
        const std::size_t start = m_at;
        while (!AtEnd() && Peek() != ' ' && Peek() != '\t')
            ++m_at;
        return m_text.substr(start, m_at - start);
    }

private:
    std::string_view m_text;
    std::size_t m_at = 0;
};

// Takes all the + and - behind the letter, then wraps into one octave: B+ is 11 + 1 = 12, so 0.
// The letter is used as an index and has to be a to g, in either case.
int NoteInOctave(Text& text, char letter)
{
    constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7}; // a to g
    int note = kSteps[std::tolower(static_cast<unsigned char>(letter)) - 'a'];
    for (;;)
    {
        if (text.Take('+'))
            ++note;
        else if (text.Take('-'))
            --note;
        else
            return (note + 12) % 12;
    }
}

// A line of notes, and everything that holds from one to the next.
class Track
{
public:
    // The notes keep a pointer to the instrument, so it has to outlive the scores and not just the
    // track.
    Track(const SoundInstrument& instrument, int number) : m_instrument(instrument), m_number(number) {}

    // Goes on where the last line of this track stopped, with the same octave, length and volume.
    // The longest track sets score.ticks.
    void Read(std::string_view line, SoundScore& score, const std::vector<Chord>& chords)
    {
        Text text(line);
        ReadPart(text, score, chords, false);
        score.ticks = std::max(score.ticks, m_time);
    }

private:
    // Reads until the text ends or a ']' closes the part. Repeat calls it for the inside of a
    // repeat, so repeats can be nested, and each has to be closed on the line where it began.
    void ReadPart(Text& text, SoundScore& score, const std::vector<Chord>& chords, bool inRepeat)
    {
        while (true)
        {
            text.SkipSpace();
            if (text.AtEnd())
            {
                if (inRepeat)
                    Fail("a repeat without its ']'");
                return;
            }
            const char c = text.Next();
            switch (c)
            {
            case ']':
                return;
            case '[':
                Repeat(text, score, chords);
                break;
            case '|':
                CheckBar(score);
                break;
            case 'o':
                m_octave = text.Number(m_octave);
                break;
            case '>':
                ++m_octave;
                break;
            case '<':
                --m_octave;
                break;
            case 'l':
                m_length = Length(text);
                break;
            case 'v':
                m_volume = static_cast<float>(text.Number(80)) / 100;
                break;
            case 'q':
                m_held = text.Number(100);
                break;
            case 'p':
                // The minus has to be taken here, as Number reads digits alone: p-30 gives -0.3,
                // and p without a number the middle.
                m_pan = static_cast<float>(text.Take('-') ? -text.Number(0) : text.Number(0)) / 100;
                break;
            case 'r':
                m_time += Length(text);
                break;
            case '^':
                Tie(Length(text), score);
                break;
            case '(':
                Together(text, score, chords);
                break;
            default:
                // The pitch comes before the length because both may hold digits: in k14, Pitch
                // takes the 1 as the chord tone, and the 4 is left to make it a quarter note.
                m_pitches = {Pitch(c, text, chords)};
                Add(Length(text), score);
            }
        }
    }

    // Reads the part once to reach the count behind its ']', then again from the copied position.
    // Each pass is parsed anew at its own time, so k tones follow the chords there and octave
    // steps add up: [c>]3 plays c in three rising octaves. Without a number the part sounds twice;
    // 0 and 1 both play it once.
    void Repeat(Text& text, SoundScore& score, const std::vector<Chord>& chords)
    {
        const Text start = text;
        ReadPart(text, score, chords, true);
        const int count = text.Number(2);
        if (count > 1000)
            Fail("nobody listens to " + std::to_string(count) + " repeats");
        for (int left = count; left > 1; --left)
        {
            Text again = start;
            ReadPart(again, score, chords, true);
        }
    }

    // Counts from the start of the track: at 4800 ticks with 3840 to the bar, it reports bar 2 as
    // 25% full.
    void CheckBar(const SoundScore& score) const
    {
        if (m_time % score.barTicks != 0)
            Fail("bar " + std::to_string(m_time / score.barTicks + 1) + " is " +
                 std::to_string(m_time % score.barTicks * 100 / score.barTicks) + "% full at its line");
    }

    // 4 is a quarter note, 4. one and a half of it.
    int Length(Text& text) const
    {
        // 0 stands for the length set by l, just as no number does, so nothing is divided by 0.
        const int part = text.Number(0);
        int length = part == 0 ? m_length : kWhole / part;
        // Each dot adds half of what was added before: 4.. is 960 + 480 + 240 = 1680 ticks.
        for (int dot = length / 2; text.Take('.'); dot /= 2)
            length += dot;
        return length;
    }

    // c in octave 4 is 12 * 5 + 0 = 60, and a is 69, as SoundNote counts them.
    int Pitch(char c, Text& text, const std::vector<Chord>& chords) const
    {
        if (c >= 'a' && c <= 'g')
            return 12 * (m_octave + 1) + NoteInOctave(text, c);
        if (c == 'k')
            return ChordTone(text.Next() - '0', chords);
        Fail(std::string("no such note: ") + c);
    }

    // k0 is the bass, k1 the lowest tone of the chord in this octave, k2 the next one above it.
    int ChordTone(int number, const std::vector<Chord>& chords) const
    {
        // The chords lie in order of their start, so the one before the first later start is in
        // force. The last chord holds without end.
        const auto next = std::ranges::upper_bound(chords, m_time, {}, &Chord::start);
        // A k without a digit at the end of the line arrives as '\0' - '0', which is below 0 and
        // refused here.
        if (next == chords.begin() || number < 0 || number > 9)
            Fail("no chord to take a tone from");
        const Chord& chord = *std::prev(next);
        int pitch = 12 * (m_octave + 1);
        if (number == 0)
            return pitch + chord.bass;
        // Climbs in semitones from the c of this octave and counts the hits. With A minor (9, 0,
        // 4) in octave 4, k1 is 60, k2 is 64, k3 is 69 and k4 goes on to 72. It ends because each
        // chord kind has tones to hit.
        for (;; ++pitch)
        {
            if (std::ranges::count(chord.tones, pitch % 12) > 0 && --number == 0)
                return pitch;
        }
    }

    // Octave steps hold inside the brackets alone, so (a>c) puts the c above the a and the next
    // note is back in the old octave. The length behind the ')' serves all notes, and passes even
    // if there are none.
    void Together(Text& text, SoundScore& score, const std::vector<Chord>& chords)
    {
        m_pitches.clear();
        const int octave = m_octave;
        for (text.SkipSpace(); !text.Take(')'); text.SkipSpace())
        {
            const char c = text.Next();
            if (c == '>' || c == '<')
                m_octave += c == '>' ? 1 : -1;
            else if (c == '\0')
                Fail("a chord without its ')'");
            else
                m_pitches.push_back(Pitch(c, text, chords));
        }
        m_octave = octave;
        Add(Length(text), score);
    }

    // Starts one note per pitch at the same time. m_held shortens the sound and not the time: at
    // q50 a quarter note sounds for 480 ticks, and the next one still starts after 960.
    void Add(int length, SoundScore& score)
    {
        m_added = m_pitches.size();
        for (const int pitch : m_pitches)
            score.notes.push_back({&m_instrument, m_time, length * m_held / 100, pitch, m_volume, m_pan, m_number});
        m_time += length;
    }

    // Lengthens the notes of the last Add, which it looks for at the very end of score.notes. The
    // full length is added, so at q50 c4^4 sounds for 480 + 960 ticks and keeps the gap of its
    // first part.
    void Tie(int length, SoundScore& score)
    {
        for (std::size_t i = 0; i < m_added; ++i)
            score.notes[score.notes.size() - 1 - i].length += length;
        m_time += length;
    }

    const SoundInstrument& m_instrument;
    const int m_number;
    std::vector<int> m_pitches;
    // How many notes the last Add wrote, for Tie.
    std::size_t m_added = 0;
    int m_time = 0;
    int m_length = SoundScore::kBeat;
    int m_octave = 4;
    int m_held = 100;
    float m_volume = 0.8f;
    float m_pan = 0;
};

// Bars of chord names; several in one bar share it evenly.
void ReadChords(std::string_view line, int barTicks, std::vector<Chord>& chords, int& time)
{
    Text text(line);
    std::vector<std::string_view> bar;
    // The empty word at the end closes the last bar as a '|' does, and then leaves the loop.
    for (std::string_view word = text.Word();; word = text.Word())
    {
        if (!word.empty() && word != "|")
        {
            bar.push_back(word);
            continue;
        }
        for (std::size_t i = 0; i < bar.size(); ++i)
        {
            Text name(bar[i]);
            // Three chords in a bar of 3840 ticks start at 0, 1280 and 2560. Starts never go back,
            // as ChordTone needs for its search.
            Chord chord{time + static_cast<int>(i) * barTicks / static_cast<int>(bar.size()), 0, {}};
            const char letter = name.Next();
            if (letter < 'A' || letter > 'G')
                Fail("no such chord: " + std::string(bar[i]));
            // Signs right behind the letter belong to the root, the rest up to a '/' to the kind.
            // In Bm7-5 the m comes first, so the minus stays with the kind.
            const int root = NoteInOctave(name, letter);
            std::string kind;
            while (!name.AtEnd() && name.Peek() != '/')
                kind += name.Next();
            const auto found = kChordKinds.find(kind);
            if (found == kChordKinds.end())
                Fail("no such chord: " + std::string(bar[i]));
            for (const int step : found->second)
                chord.tones.push_back((root + step) % 12);
            // D7/F+ keeps the tones of D7, but its bass is 6.
            chord.bass = name.Take('/') ? NoteInOctave(name, name.Next()) : root;
            chords.push_back(std::move(chord));
        }
        // Nothing between two lines takes no time, so a text may begin or end with '|'.
        time += bar.empty() ? 0 : barTicks;
        bar.clear();
        if (word.empty())
            return;
    }
}

// Reads the lines of one source, one sound after the other.
class Reader
{
public:
    void Read(std::string_view line, int number)
    {
        // Sharps are written as +, so a '#' can start a comment anywhere in the line.
        line = line.substr(0, line.find('#'));
        while (!line.empty() && (line.back() == ' ' || line.back() == '\r'))
            line.remove_suffix(1);
        if (line.empty())
            return;
        if (line.front() == '[')
        {
            scores.emplace_back().name = line.substr(1, line.find(']') - 1);
            scores.back().line = number;
            // No octave, volume, time or chord comes over from the sound before.
            m_tracks.clear();
            m_chords.clear();
            m_chordTime = 0;
            return;
        }
        if (scores.empty())
            Fail("a line before the first [name]");
        if (const std::size_t colon = line.find(':'); colon != std::string_view::npos)
            ReadTrack(std::string(line.substr(0, colon)), line.substr(colon + 1));
        else
            ReadSettings(line);
    }

    std::vector<SoundScore> scores;

private:
    // The whole label is the key of the track, but the instrument is looked up without the digits,
    // so one instrument can play several tracks. The score is fetched anew for each line, since
    // `scores` may move its elements when it grows.
    void ReadTrack(const std::string& label, std::string_view notes)
    {
        SoundScore& score = scores.back();
        if (label == "chords")
            return ReadChords(notes, score.barTicks, m_chords, m_chordTime);
        auto track = m_tracks.find(label);
        if (track == m_tracks.end())
        {
            const SoundInstrument* const instrument =
                FindInstrument(label.substr(0, label.find_first_of("0123456789")));
            if (!instrument)
                Fail("no such instrument: " + label);
            // The size is read before the insertion, so tracks count from 0. A Track is built in
            // place because its reference and const member rule out assignment.
            track = m_tracks.try_emplace(label, *instrument, static_cast<int>(m_tracks.size())).first;
        }
        track->second.Read(notes, score, m_chords);
    }

    static double ReadNumber(std::string_view word)
    {
        double value = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        // The negation also refuses nan, which from_chars can read. A setting without its value
        // comes as an empty word and fails too.
        if (error != std::errc() || end != word.data() + word.size() || !(std::abs(value) < 10000))
            Fail("no number: " + std::string(word));
        return value;
    }

    void ReadSettings(std::string_view line)
    {
        SoundScore& score = scores.back();
        Text text(line);
        for (std::string_view word = text.Word(); !word.empty(); word = text.Word())
        {
            const double value = ReadNumber(text.Word());
            // Both are divided by later: the tempo in Seconds, the bar in CheckBar and
            // RoundFrames.
            if ((word == "tempo" || word == "beats") && value < 1)
                Fail(std::string(word) + " is 1 at least");
            if (word == "tempo")
                score.tempo = value;
            else if (word == "beats")
                score.barTicks = static_cast<int>(value * SoundScore::kBeat);
            else if (word == "intro")
                score.introBars = static_cast<int>(value);
            else if (word == "whole")
            {
                // From 0 on the tune repeats; with -1 there would be no round for PlayScore to cut
                // out.
                score.introBars = 0;
                score.isWhole = value != 0;
            }
            else if (word == "loudness")
                score.loudness = value;
            else if (word == "ring")
                score.ring = value;
            else if (word == "room")
                score.room = static_cast<float>(value / 100);
            else
                Fail("no such setting: " + std::string(word));
        }
    }

    std::map<std::string, Track> m_tracks;
    std::vector<Chord> m_chords;
    int m_chordTime = 0;
};

// Small differences between players; the same for the same note.
float Difference(unsigned seed)
{
    // Scatters the bits so that neighbouring numbers give unlike results, then reads them as a
    // signed fraction from -1 to 1. PlayScore counts on getting the same values for the same note
    // each time.
    seed = (seed ^ 61) ^ seed >> 16;
    seed *= 9;
    seed ^= seed >> 4;
    seed *= 0x27d4eb2d;
    seed ^= seed >> 15;
    return static_cast<float>(static_cast<int>(seed)) * 0x1p-31f;
}

// Mixes notes into two sounds of equal length: what is heard directly, and what each instrument
// sends to the room. Finish joins them once all notes are in. The score is held by reference and
// has to outlive the stage.
class Stage
{
public:
    Stage(const SoundScore& score, std::size_t frames) : m_score(score)
    {
        for (Sound* sound : {&m_direct, &m_toRoom})
        {
            sound->left.resize(frames);
            sound->right.resize(frames);
        }
    }

    void Play(const SoundScore::Note& note, std::size_t start, unsigned number)
    {
        // Drops notes behind the end, such as most of the second round. Add relies on it, as its
        // Frames() - start would wrap around otherwise.
        if (start >= m_direct.Frames())
            return;
        // The volume works twice: as the force that colours the note, and by its root as a gain,
        // so 0.25 still gives 0.5.
        SoundNote played{static_cast<double>(note.pitch), m_score.Seconds(note.length), note.volume, number * 2};
        const float volume = std::sqrt(note.volume) * note.instrument->level;
        if (note.instrument->isGroup)
        {
            // A group on each side; its place is the louder one.
            for (const int side : {-1, 1})
            {
                ++played.seed;
                // Turns down the side that `pan` points away from: 0.5 leaves the right group at 1
                // and the left at 0.5.
                const float near = 1 + std::min(note.pan * static_cast<float>(side), 0.0f);
                Add(note.instrument->play(played), start, volume * near, 0.75f * static_cast<float>(side),
                    note.instrument->room);
            }
        }
        else
        {
            Add(note.instrument->play(played), start, volume, note.pan, note.instrument->room);
        }
    }

    // Works on the whole mix, so it comes after the last Play, and once, because it moves m_direct
    // out.
    Sound Finish()
    {
        const Sound room = Reverberate(m_toRoom, m_score.ring);
        const auto finish = [this](std::vector<float>& samples, const std::vector<float>& echo) {
            float low = 0;
            for (std::size_t i = 0; i < samples.size(); ++i)
            {
                const float both = samples[i] + echo[i] * m_score.room;
                low += 0.3f * (both - low);
                samples[i] = both + 0.6f * (both - low); // some light on top of so many soft instruments
            }
        };
        finish(m_direct.left, room.left);
        finish(m_direct.right, room.right);
        return std::move(m_direct);
    }

private:
    void Add(const std::vector<float>& samples, std::size_t start, float volume, float pan, float room)
    {
        // Spreads the pan over a quarter turn, so the energy of both sides together stays the
        // same. In the middle both gains are 1; at -1 the left has 1.41 and the right 0.
        const float angle = (pan + 1) * static_cast<float>(std::numbers::pi / 4);
        const float left = volume * std::cos(angle) * std::numbers::sqrt2_v<float>;
        const float right = volume * std::sin(angle) * std::numbers::sqrt2_v<float>;
        const std::size_t count = std::min(samples.size(), m_direct.Frames() - start);
        for (std::size_t i = 0; i < count; ++i)
        {
            m_direct.left[start + i] += samples[i] * left;
            m_direct.right[start + i] += samples[i] * right;
            m_toRoom.left[start + i] += samples[i] * left * room;
            m_toRoom.right[start + i] += samples[i] * right * room;
        }
    }

    const SoundScore& m_score;
    Sound m_direct;
    Sound m_toRoom;
};

// Cuts off the end that nobody hears.
void Trim(Sound& sound)
{
    // Needs both sides and the final loudness, since the limit of 0.0007 is a fixed level. One
    // frame is left even of silence.
    std::size_t end = sound.Frames();
    while (end > 1 && std::abs(sound.left[end - 1]) < 0.0007f && std::abs(sound.right[end - 1]) < 0.0007f)
        --end;
    sound.left.resize(end);
    sound.right.resize(end);
    // Fades what is left to exactly 0 at its last frame, so that the cut does not click.
    const std::size_t fade = std::min<std::size_t>(end, 2000);
    for (std::size_t i = 0; i < fade; ++i)
    {
        sound.left[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
        sound.right[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
}

} // namespace

// Rounded to whole frames once, here. LoopStart and RoundFrames are multiples of it, so the places
// where a tune is joined fit to the frame.
int SoundScore::BarFrames() const
{
    return static_cast<int>(std::lround(Seconds(barTicks) * kSoundRate));
}

// A bar that is begun counts as full: 30000 ticks at 3840 to the bar make 8 bars, and with an
// intro of 2 the round has 6.
int SoundScore::RoundFrames() const
{
    return ((ticks + barTicks - 1) / barTicks - introBars) * BarFrames();
}

std::vector<SoundScore> ReadScores(std::string_view source)
{
    Reader reader;
    int number = 0;
    while (!source.empty())
    {
        ++number;
        const std::size_t end = std::min(source.find('\n'), source.size());
        try
        {
            // Mistakes inside know nothing of the line, so the number is added here.
            reader.Read(source.substr(0, end), number);
        }
        catch (const std::exception& mistake)
        {
            throw LineMistake(number, mistake.what());
        }
        // The last line may lack its line break, so this must not step past the end.
        source.remove_prefix(std::min(end + 1, source.size()));
    }
    return std::move(reader.scores);
}

// A repeated tune is laid out as the intro, one round and two bars of the next. The stretch from
// LoopStart to the end is then exactly one round long, and its end runs on into its beginning.
// What plays once gets 6 seconds to ring out, and Trim takes back what is silent.
Sound PlayScore(const SoundScore& score)
{
    const bool repeats = score.introBars >= 0;
    const int round = repeats ? score.RoundFrames() : 0;
    const std::size_t length = repeats ? static_cast<std::size_t>(score.LoopStart() + round)
                                       : static_cast<std::size_t>((score.Seconds(score.ticks) + 6) * kSoundRate);
    Stage stage(score, length);
    for (std::size_t i = 0; i < score.notes.size(); ++i)
    {
        SoundScore::Note note = score.notes[i];
        const auto number = static_cast<unsigned>(i + 1);

        // Nobody plays like a clock: up to 7 ms early or late, and the first beat a little louder.
        double start = score.Seconds(note.start) * kSoundRate;
        if (repeats)
        {
            // A note at the very start could come early, before frame 0.
            start = std::max(0.0, start + Difference(number) * 0.007 * kSoundRate);
            note.volume *= 1 + 0.08f * Difference(number + 77777) + (note.start % score.barTicks == 0 ? 0.06f : 0.0f);
            note.volume = std::min(note.volume, 1.0f);
        }
        const auto frame = static_cast<std::size_t>(start);
        stage.Play(note, frame, number);
        // Plays the round once more behind itself to fill the last two bars. The same number and a
        // whole count of frames make the copy equal to the first, so the jump back is not heard.
        if (repeats && note.start >= score.introBars * score.barTicks)
            stage.Play(note, frame + static_cast<std::size_t>(round), number);
    }
    Sound sound = stage.Finish();
    // A tune is judged over 3 seconds, a short effect by its loudest tenth.
    SetLoudness(sound, score.loudness, repeats ? 3.0 : 0.1);
    if (!repeats)
        Trim(sound);
    if (score.isWhole)
    {
        // Leaves the one round from LoopStart on. It begins two bars into the repeated part, where
        // the end of the round before already rings.
        for (std::vector<float>* samples : {&sound.left, &sound.right})
            samples->erase(samples->begin(), samples->begin() + score.LoopStart());
    }
    return sound;
}

// For repeated tunes this has to match the length PlayScore gives, with the front part cut off for
// `whole`.
int CountFrames(const SoundScore& score)
{
    if (score.introBars < 0)
        return static_cast<int>(PlayScore(score).Frames());
    return score.RoundFrames() + (score.isWhole ? 0 : score.LoopStart());
}

} // namespace sampledata
