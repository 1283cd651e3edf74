#pragma once

namespace host
{

// From here on the calling thread only gets time that no other thread wants. There is no way back.
void LowerThreadPriority();

// The name that debuggers and system monitors show; 15 letters at most.
void NameThread(const char* name);

} // namespace host
