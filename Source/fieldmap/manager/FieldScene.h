#pragma once

#include "game/save/SaveParts.h"

struct SceneReset;

// How the field takes part in saving, loading and a new game.
namespace fieldmap
{

// Behind the party.
extern const SavePart g_fieldPart;
extern const SavePart g_talkAreasPart;
extern const SavePart g_mobTalksPart;

// Before the battle's steps of the same kind. A dungeon floor does not come back.
void ReleaseFieldScene(const SceneReset& reset);
void RebuildField();

// What lies over the map, kept in the state map: a talk begins without it, and comes back so.
enum class Overlay
{
    None,
    MiniMap, // on a new map, before anybody walks there
    All,
};
void RecordOverlay(Overlay shown);

// Leader and partner on the map are those who play now.
void FollowPlayers();

} // namespace fieldmap
