#pragma once

struct PictureFilter;

// What happens to the scene as a whole, or to the picture behind it.

// Puts a visual onto the current plane in place of the one that is there; see CVisual.
void SetPlaneVisual(int visual, const PictureFilter& filter);
void DeletePlaneVisual();
// The one that the current plane's record describes.
void MakeVisualFromRecord();

// For the pictures of save slots the current plane's visual shows its small one.
void ShowThumbnailVisual(bool isOn);

// While the state is being replayed: makes the current plane's visual from its record for somebody who asks about
// it. True when there was none before, and the caller releases it again.
bool RestoreVisual();

// There is no scene yet, or nothing of it can be seen now, so what changes in it changes at once.
bool IsSceneHidden();

// Brings everything that runs to its end and puts a picture of the scene in its place: g_snap.
void FreezeScene();

// Brings pictures that fade to their ends, on all planes; for g_completeSceneFades.
void CompleteSceneFades();

// Whether the script's wait for a change of the current plane's visual is over; g_wait.kind is one of kVisualWaits.
bool HasVisualWaitEnded();
