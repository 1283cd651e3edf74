#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

// A lock that its owner may take again. std::lock_guard and std::unique_lock hold it for a scope.
//
// Which kind an object gets is settled when it is made: CCriticalSectionDummy does nothing, for objects
// that only one thread ever sees.
class CCriticalSectionBase
{
public:
    virtual ~CCriticalSectionBase() = default;

    virtual bool TryLock() = 0;
    virtual void Lock() = 0;
    virtual void Unlock() = 0;

    bool try_lock() { return TryLock(); }
    void lock() { Lock(); }
    void unlock() { Unlock(); }

    static std::unique_ptr<CCriticalSectionBase> Create(bool threadSafe);
};

class CCriticalSection final : public CCriticalSectionBase
{
public:
    bool TryLock() override { return m_mutex.try_lock(); }
    void Lock() override { m_mutex.lock(); }
    void Unlock() override { m_mutex.unlock(); }

private:
    std::recursive_mutex m_mutex;
};

class CCriticalSectionDummy final : public CCriticalSectionBase
{
public:
    bool TryLock() override { return true; }
    void Lock() override {}
    void Unlock() override {}
};

// Something that other threads wait for. Once signalled it stays so until Reset().
class CEvent
{
public:
    explicit CEvent(bool signalled = true) : m_signalled(signalled) {}

    void Set();
    void Reset();
    bool IsSet() const;

    void Wait() const;
    bool Wait(int milliseconds) const; // false when the time is over first

private:
    mutable std::mutex m_mutex;
    mutable std::condition_variable m_changed;
    bool m_signalled;
};

enum class ThreadPriority
{
    Idle = -15, // loaders: never in the way of the frame
    Normal = 0,
};

// A worker that calls Main() again and again.
//
// It begins parked; Resume() lets it run, Suspend() parks it again between two calls of Main(). The
// destructor of a derived class calls Stop() first, because Main() uses what that class holds.
// The worker itself may call Suspend() and Close() from its Main().
class CThread
{
public:
    explicit CThread(ThreadPriority priority);
    virtual ~CThread() { Stop(); }
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;

    // Starts anew, parked; a thread that still runs is stopped first.
    void Create(ThreadPriority priority);

    // Returns when the worker is outside Main(); at once when the worker calls it itself.
    virtual void Suspend();
    virtual void Resume();
    // Suspend() without its wait: the worker parks when its call of Main() is over.
    void AskToSuspend();
    bool IsParked() const;

    // Lets the worker run until it ends by itself.
    virtual void Wait();

    // Ends the worker after its current call of Main().
    void Close();

    // Ends the worker. Returns when it is outside Main() for good.
    void Stop();

    bool HasEnded() const;

protected:
    virtual void Main() {}

private:
    // What both threads share. The worker of an object that is gone may still have to wake up: other programs can keep
    // an idle thread from the processor for seconds, and nobody waits for that.
    struct Control
    {
        std::mutex mutex;
        std::condition_variable changed;
        bool isSuspended = true; // asked to park
        bool isParked = true;    // outside Main()
        bool isQuitting = false;
        bool hasEnded = false;
    };

    // Touches the owner in Main() only.
    static void Run(CThread* owner, ThreadPriority priority, Control& control);

    std::shared_ptr<Control> m_control;
    std::thread m_thread;
};
