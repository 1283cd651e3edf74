#pragma once

namespace host
{

// From here on the calling thread only gets time that no other thread wants. There is no way back.
void LowerThreadPriority();

} // namespace host
