/*
 * Turns the commands of the script ahead into requests for the files they will need. CallBuiltin
 * hands a command to its preload function, which calls back the Preload operations here; these
 * look up table rows, and pass file names to m_preloads under the story label the script has
 * reached. SetMainLabel moves the other end: it gives back what was held for labels the main
 * script has left behind. The table of stands, guarded by m_standLock, tells whether a new
 * expression also needs a stand picture.
 */
#include "engine/script/LookaheadScript.h"

#include "engine/graphics/sprite/Anime.h"
#include "engine/script/CommandTable.h"
#include "state/DataTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace
{

constexpr int kStandPlane = 0; // it does not follow the script from plane to plane

// A setting of 0 gives 10, the speed that Preloads uses for sounds that are no voices.
int GetVoiceSpeed()
{
    return 10 + g_settings.voiceSpeed;
}

// All layers of one frame, or with `frame` below 0 of all.
void AddPatterns(std::vector<int>& patterns, const CAnime& sprite, int anime, int frame)
{
    // Patterns may come twice, since HoldSprite gathers their images in a set. A frame beyond the
    // last adds nothing.
    const std::vector<ANIMEFRAME>& frames = sprite.Sequence(anime).m_frames;
    for (int i = 0; i < std::ssize(frames); ++i)
        if (frame < 0 || frame == i)
            patterns.insert(patterns.end(), frames[i].m_layers.begin(), frames[i].m_layers.end());
}

bool IsSameCharacter(int row, int other)
{
    const CharacterRow* const one = g_gameTables.characters.Find(row);
    const CharacterRow* const two = g_gameTables.characters.Find(other);
    return one && two && one->character == two->character;
}

bool IsExit(int position)
{
    const StandPositionRow* const row = g_gameTables.standPositions.Find(position);
    return row && row->isExit;
}

} // namespace

ScriptValue CLookaheadScript::CallBuiltin(int id, const ScriptArgs& args)
{
    // With the main script at label 12, commands of label 12 or before ask for nothing, and those
    // from 13 on do.
    const ScriptCommand* const command = FindCommand(id);
    if (!command || !command->preload || m_nMainLabel >= GetStoryLabel())
        return 0;
    return command->preload(*this, args);
}

void CLookaheadScript::RestartAtMarker(int marker)
{
    Restart(JumpToMarker(marker));
}

void CLookaheadScript::RestartAtLabel(int label)
{
    Restart(JumpToLabel(label));
    SetMainLabel(label);
}

// The jump is made before this runs, so GetStoryLabel already tells the new place.
void CLookaheadScript::Restart(bool isPlaced)
{
    if (!isPlaced)
        End();
    ClearStacks();
    ClearPreloads();
    SetMainLabel(GetStoryLabel());
}

void CLookaheadScript::SetMainLabel(int label)
{
    // The exchange keeps repeated calls for one label away from the lock in ReleaseBefore.
    if (m_nMainLabel.exchange(label) != label)
        m_preloads.ReleaseBefore(label);
}

bool CLookaheadScript::IsBelowLimit(int lastUsed)
{
    // The total comes first because GetBytesBehind takes the lock and walks through the requests.
    // With 20 MiB held, 6 of them for labels up to `lastUsed`, 14 are left and there is room.
    return GetBytes() < kBudget || m_preloads.GetBytesBehind(lastUsed) < kBudget;
}

void CLookaheadScript::ClearSoundPreloads()
{
    m_preloads.ClearSounds(GetVoiceSpeed());
}

void CLookaheadScript::FollowVoiceSpeed()
{
    // ClearSoundPreloads stores the new speed, so the next call finds both equal and keeps the
    // sounds.
    if (m_preloads.GetVoiceSpeed() != GetVoiceSpeed())
        ClearSoundPreloads();
}

void CLookaheadScript::PreloadImage(const std::string& name)
{
    m_preloads.HoldPicture(GetStoryLabel(), name);
}

void CLookaheadScript::PreloadSound(const std::string& name)
{
    m_preloads.HoldSound(GetStoryLabel(), name, false);
}

void CLookaheadScript::PreloadVoice(const std::string& name)
{
    m_preloads.HoldSound(GetStoryLabel(), name, true);
}

void CLookaheadScript::PreloadMovie(const std::string& name)
{
    m_preloads.HoldMovie(GetStoryLabel(), name);
}

void CLookaheadScript::PreloadSpritePattern(const std::string& name, int pattern)
{
    // HoldSprite calls this once the sprite is there, as the number of patterns is not known
    // earlier. Pattern 7 gives {7}; -1 with three patterns gives {0, 1, 2}.
    m_preloads.HoldSprite(GetStoryLabel(), name, [=](const CAnime& sprite) {
        std::vector<int> patterns(pattern < 0 ? sprite.GetPatternCount() : 1);
        std::iota(patterns.begin(), patterns.end(), std::max(pattern, 0));
        return patterns;
    });
}

void CLookaheadScript::PreloadSpriteAnime(const std::string& name, int anime, int frame)
{
    if (anime < 0)
        return;
    m_preloads.HoldSprite(GetStoryLabel(), name, [=](const CAnime& sprite) {
        std::vector<int> patterns;
        AddPatterns(patterns, sprite, anime, frame);
        return patterns;
    });
}

void CLookaheadScript::PreloadSpriteAnimes(const std::string& name, int first, int last)
{
    m_preloads.HoldSprite(GetStoryLabel(), name, [=](const CAnime& sprite) {
        std::vector<int> patterns;
        // Both ends are cut to what the sprite has: -2 to 9 with four animations gives 0 to 3.
        for (int anime = std::max(first, 0); anime <= last && anime < sprite.GetAnimeCount(); ++anime)
            AddPatterns(patterns, sprite, anime, -1);
        return patterns;
    });
}

void CLookaheadScript::PreloadVisual(int row)
{
    if (const VisualRow* const visual = g_gameTables.visuals.Find(row))
    {
        // Either name may be empty: it measures as 0 bytes, and HoldPicture then files nothing.
        PreloadImage(visual->picture);
        PreloadImage(visual->overlay);
    }
}

void CLookaheadScript::PreloadFace(int row)
{
    if (const CharacterRow* const character = g_gameTables.characters.Find(row))
        PreloadImage(g_systemData.faceFolder + character->face);
}

void CLookaheadScript::PreloadStandPicture(int row)
{
    if (const CharacterRow* const character = g_gameTables.characters.Find(row))
        PreloadSpriteAnime(character->stand, character->standAnimation);
}

// Her stand takes the row, when she stands there in another one.
void CLookaheadScript::PreloadExpressionChange(int row)
{
    bool changes = false;
    {
        // The lock covers the search alone, so that the main thread can copy its stands while the
        // picture is being asked for.
        const std::lock_guard guard(m_standLock);
        for (const auto& [plane, stands] : m_stands)
            for (const auto& [position, shown] : stands)
                changes = changes || (shown != row && IsSameCharacter(shown, row));
    }
    if (changes)
        PreloadStandPicture(row);
}

void CLookaheadScript::PreloadExpression(int row)
{
    PreloadExpressionChange(row);
    PreloadFace(row);
}

void CLookaheadScript::CopyStands(StandTable stands)
{
    const std::lock_guard guard(m_standLock);
    m_stands = std::move(stands);
}

void CLookaheadScript::SetStand(int position, int row)
{
    const std::lock_guard guard(m_standLock);
    m_stands[kStandPlane][position] = row;
}

void CLookaheadScript::RemoveStand(int position)
{
    // No lock is taken here, because both branches take m_standLock themselves and it is not
    // recursive.
    if (position < 0)
        CopyStands({});
    else
        SetStand(position, -1);
}

void CLookaheadScript::ExchangeStands(int from, int to)
{
    const std::lock_guard guard(m_standLock);
    std::map<int, int>& stands = m_stands[kStandPlane];
    // A position without an entry has to count as -1, where operator[] would make it row 0. If row
    // 40 goes from position 2 to an empty exit 5, the swap leaves -1 at 2 and 40 at 5, and the
    // loop then clears 5.
    std::swap(stands.try_emplace(from, -1).first->second, stands.try_emplace(to, -1).first->second);
    for (const int position : {from, to})
        if (IsExit(position))
            stands[position] = -1;
}
