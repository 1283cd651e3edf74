#pragma once

#include <string>
#include <vector>

namespace host
{

// A name that one running program at a time can hold. It is free again when its holder ends, however that
// happens. Movable; gives the name back when it is destroyed.
class NamedLock
{
public:
    NamedLock() = default;
    ~NamedLock();
    NamedLock(NamedLock&& other) noexcept;
    NamedLock& operator=(NamedLock&& other) noexcept;

    // False when another program of this user, or another lock of this one, holds the name. A system without a
    // place for locks holds nobody back.
    bool Acquire(const std::string& name);
    // The same, but a program that was closed a moment ago has four seconds to end. Nothing is held meanwhile.
    bool Await(const std::string& name);
    void Release();
    bool IsHeld() const { return m_file >= 0; }

private:
    int m_file = -1;
};

// Starts a program and does not wait for it. `program` is a path or, without a separator, looked for in the
// program folders of the system; the arguments arrive as they are, no shell reads them. All in the machine's own
// form (host/Paths.h). False when it cannot be started.
bool StartProgram(const std::string& program, const std::vector<std::string>& arguments);

// The same, and waits for its end, however long that takes. False when it cannot be started.
bool RunProgram(const std::string& program, const std::vector<std::string>& arguments);

// Of this thread since its start: each first touch of a page of memory, which costs far more on some machines than on
// others.
long CountPageFaults();

// For how long this thread would have gone on, but other threads had the processors; 0 where the system does not tell.
double GetQueuedMilliseconds();

} // namespace host
