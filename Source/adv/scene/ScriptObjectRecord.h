#pragma once

// Script objects as the state map records them. A command that makes one writes its record first and then makes the
// object from it, exactly as a loaded scene does.

// Makes the object of the current plane that a record describes, and puts it into g_planeObjects.
void MakeScriptObject(int number);

// While the state is being replayed: makes the object of a record for somebody who asks about it. True when there was
// none before, and the caller releases it again.
bool RestoreObject(int number);

// Whether the script's wait for script objects of the current plane is over: g_wait.id, of all of them below 0;
// g_wait.kind is one of kObjectWaits.
bool HasObjectWaitEnded();
