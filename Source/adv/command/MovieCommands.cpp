/*
 * Plays a movie and makes the script wait for it, unless a replay is running, movies are switched
 * off in the settings, or a forced skip meets a movie that may be skipped.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/MessageCommands.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/Movie.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

#include <memory>

namespace
{

constexpr int kStopsAtMovies = 11; // system value: a replay that looks for the next choice ends at a movie
constexpr int kNoMovies = 2;       // Settings::moviePlayer

void PlayMovie(std::string file, int volume, int startMs, bool isSkippable)
{
    // Must come before the test below: StopLookahead can clear the replay flag, and the movie then
    // plays as in normal play. If the replay has to run on, the flag stays set and the movie is
    // left out.
    if (g_bStateReplay && g_persistentTables.systemValues.Get(kStopsAtMovies))
        StopLookahead("");
    const bool isSkipped = isSkippable && g_nSkipLevel == SkipLevel::Forced;
    if (g_bStateReplay || g_settings.moviePlayer == kNoMovies || isSkipped)
        return;
    g_currentMovie = RegisterObject(std::make_unique<CMovie>(file, volume, startMs, isSkippable));
    BeginWait(WaitWord::Movie);
}

} // namespace

void AddMovieCommands()
{
    AddCommands({
        {3, PlayMovie, preload::Movie},
    });
}
