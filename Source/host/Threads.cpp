#include "host/Threads.h"

#include <sys/resource.h>
#include <unistd.h>

namespace host
{

// A nice value belongs to one thread here. The scheduling class for idle work would do more than is
// wanted: a thread in it can starve while the main thread waits for what it loads.
void LowerThreadPriority()
{
    setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), 19);
}

} // namespace host
