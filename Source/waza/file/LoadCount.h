#pragma once

#include <atomic>
#include <mutex>
#include <utility>

// The unit loader's thread and the main thread load and release the same master data. One lock guards the counts
// and the data of all tables. Nobody reads a file while he holds it: other programs may keep the loader from the
// processor for seconds, and each frame of a battle takes this lock.
inline std::recursive_mutex g_masterDataLock;

// For a thread whose loads may turn out to be in vain: from then on they are only counted.
inline thread_local const std::atomic<bool>* t_loadsInVain = nullptr;

// Counts the users of something that is in memory only while it has any.
class LoadCount
{
public:
    // When the data are not there, `read()` gets them, without the lock, and `keep(data)` stores them. When two threads
    // read the same, the first to finish stores it.
    template <class Read, class Keep>
    void Acquire(Read read, Keep keep)
    {
        std::unique_lock lock(g_masterDataLock);
        ++m_users;
        if (m_isThere || (t_loadsInVain && *t_loadsInVain))
            return;
        lock.unlock();
        auto data = read();
        lock.lock();
        if (m_users > 0 && !std::exchange(m_isThere, true))
            keep(std::move(data));
    }

    // Calls `free` when the last user goes. False, and nothing happens, when there was none.
    template <class Free>
    bool Release(Free free)
    {
        const std::scoped_lock lock(g_masterDataLock);
        if (m_users == 0)
            return false;
        if (--m_users == 0)
        {
            m_isThere = false;
            free();
        }
        return true;
    }

    int Get() const
    {
        const std::scoped_lock lock(g_masterDataLock);
        return m_users;
    }

private:
    int m_users = 0;
    bool m_isThere = false;
};
