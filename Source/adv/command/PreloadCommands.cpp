/*
 * Gathers from coming commands the pictures, sounds, voices and movies they name and asks
 * CLookaheadScript to load them, without touching the scene itself. Message texts are searched for
 * codes that name expressions and voices. Stand commands also keep the look-ahead's own table of
 * who stands where in step with the script. GetLookaheadScene supplies the functions that answer
 * from the real scene.
 */
#include "adv/command/PreloadCommands.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/message/Choice.h"
#include "adv/scene/sound/Voice.h"
#include "adv/scene/stand/Expression.h"
#include "adv/scene/stand/Stand.h"
#include "state/DataTables.h"
#include "ui/text/TextCode.h"

#include <algorithm>

namespace preload
{

namespace
{

constexpr std::string_view kOwnMovie = ".qmv";

template <class Function>
void ForEachName(const std::string& text, char code, Function function)
{
    for (std::size_t at = FindTextCode(text, code); at != std::string::npos; at = FindTextCode(text, code, at))
        function(std::string(ReadTextName(text, at)));
}

// The expressions and voices that a text names. `row` below 0: nobody speaks.
void ScanMessage(Script& script, const std::string& text, int row)
{
    // A row of -1 is raised to 0, so names in a text without a speaker are looked up under row 0.
    ForEachName(text, 'h',
                [&](const std::string& name) { script.PreloadExpression(FindExpression(std::max(row, 0), name)); });
    if (script.AreVoicesWanted())
        ForEachName(text, 'v', [&](const std::string& name) { script.PreloadVoice(name); });
}

} // namespace

// Unlike Stand, this loads the pictures without calling SetStand, so no position changes hands in
// the look-ahead's table.
void StandBuffer(Script& script, int, int row)
{
    script.PreloadStandPicture(row);
    script.PreloadFace(row);
}

void DelStand(Script& script, int position, Unused<3>)
{
    // There is nothing to load here, but the table has to follow the script, or later commands
    // would be judged by a stand that has left.
    script.RemoveStand(position);
}

void ChangeStandPosition(Script& script, int from, int to, Unused<2>)
{
    script.ExchangeStands(from, to);
}

void Message(Script& script, int, int row, std::string, std::string text)
{
    script.PreloadExpression(row);
    ScanMessage(script, text, row);
}

void AddMessage(Script& script, std::string text)
{
    // An added text brings no row of its own, so it is scanned as if nobody spoke.
    ScanMessage(script, text, -1);
}

void Visual(Script& script, int row, Unused<4>)
{
    script.PreloadVisual(row);
}

void FaceObject(Script& script, int, int row, std::string prefix, Unused<7>)
{
    // The name is put together as CreateFace does it, prefix first and then the row's face. An
    // unknown row loads nothing.
    if (const CharacterRow* const character = g_gameTables.characters.Find(row))
        script.PreloadImage(prefix + character->face);
}

void SpritePattern(Script& script, int, std::string file, int pattern, int)
{
    script.PreloadSpritePattern(file, pattern);
}

void SpriteAnime(Script& script, int, std::string file, int anime, Unused<3>)
{
    script.PreloadSpriteAnime(file, anime);
}

void SpriteFrame(Script& script, int, std::string file, int anime, int frame, Unused<3>)
{
    script.PreloadSpriteAnime(file, anime, frame);
}

void SpriteAnimes(Script& script, int, std::string file, int first, int last, int)
{
    script.PreloadSpriteAnimes(file, first, last);
}

void SoundWithoutId(Script& script, std::string file, Unused<4>)
{
    script.PreloadSound(file);
}

void Voice(Script& script, int, std::string file, int)
{
    script.PreloadVoice(file);
}

// The decoders of other formats have threads of their own, which would keep the look-ahead's priority.
void Movie(Script& script, std::string file, Unused<3>)
{
    // The name must be longer than the ending itself: "a.qmv" passes, a bare ".qmv" does not.
    if (file.size() > kOwnMovie.size() && file.ends_with(kOwnMovie))
        script.PreloadMovie(file);
}

void MovieObject(Script& script, int, std::string file, Unused<3>)
{
    script.PreloadMovie(file);
}

} // namespace preload

namespace
{

// Copies the live stands into a table by plane and then position. Empty pointers are skipped, so a
// position that is missing from the table has nobody on it.
StandTable GetStands()
{
    StandTable table;
    for (const auto& [plane, objects] : g_planeObjects)
        for (const auto& [position, stand] : objects.stands)
            if (stand)
                table[plane][position] = stand->GetRow();
    return table;
}

} // namespace

LookaheadScene GetLookaheadScene()
{
    // These are functions and not values, so each answer is worked out when it is asked for.
    return {[] { return bool(g_choiceButtons); }, [] { return !AreVoicesSuppressed(); }, GetStands};
}
