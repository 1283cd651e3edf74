#pragma once

struct SceneReset;

// How the picture and the music of a scene end, and how they are made again from their records. The program lists
// these in g_sceneResetSteps and g_sceneRebuildSteps.

// The screen turns black over a picture of the scene, behind which everything else can go at once.
void CoverScene(const SceneReset& reset);
void FadeOutMusic(const SceneReset& reset);
// With all that stands on them.
void ReleasePlanes(const SceneReset& reset);
void ClearSceneRecords(const SceneReset& reset);

// Planes and the effects on the whole screen, as they were at their ends.
void RebuildPlanes();
void RebuildVisuals();
void RebuildStands(); // they take their tone from the visuals
void RebuildObjects();
void RebuildObjectGroups();
// Pictures and script objects of all planes and the message make room, but stay in the records, from which they come
// back.
void PutPicturesAway();
void BringPicturesBack();
void RebuildMusic();
// Last: the scene appears, unless it was covered.
void RebuildFill();
