/*
 * Counts nested holds; only the outermost unlock calls LetGo, still under the mutex.
 */
#include "host/gpu/Gpu.h"

namespace host
{

void Gpu::lock()
{
    m_mutex.lock();
    ++m_holds;
}

void Gpu::unlock()
{
    if (--m_holds == 0)
        LetGo();
    m_mutex.unlock();
}

} // namespace host
