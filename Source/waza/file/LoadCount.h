#pragma once

#include <mutex>

// The unit loader's thread and the main thread load and release the same master data. One lock guards the counts
// and the data of all tables; it is held for one entry at a time, and never while waiting for the loader.
inline std::recursive_mutex g_masterDataLock;

// Counts the users of something that is in memory only while it has any.
class LoadCount
{
public:
    // Calls `load` for the first user.
    template <class Load>
    void Acquire(Load load)
    {
        const std::scoped_lock lock(g_masterDataLock);
        if (++m_users == 1)
            load();
    }

    // Calls `free` when the last user goes. False, and nothing happens, when there was none.
    template <class Free>
    bool Release(Free free)
    {
        const std::scoped_lock lock(g_masterDataLock);
        if (m_users == 0)
            return false;
        if (--m_users == 0)
            free();
        return true;
    }

    int Get() const
    {
        const std::scoped_lock lock(g_masterDataLock);
        return m_users;
    }

private:
    int m_users = 0;
};
