#pragma once

#include <cstddef>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Resources by name, shared and kept: pictures, sounds, sprites, fonts.
//
// A resource that nobody holds any more stays until the idle ones together pass the budget; then the
// oldest goes first. Kept are only those that have a name, are loaded and are smaller than the whole
// budget. Names are compared letter by letter, as they are.
//
// T may have `std::size_t GetMemorySize() const` (without it nothing is kept) and may be a Loadable.
// Any thread. Resources may outlive the cache: they end with their last holder.
template <class T>
class ResourceCache
{
public:
    explicit ResourceCache(std::size_t budgetBytes = 0) : m_core(std::make_shared<Core>(budgetBytes)) {}
    ~ResourceCache() { Clear(); }
    ResourceCache(const ResourceCache&) = delete;
    ResourceCache& operator=(const ResourceCache&) = delete;

    // The first loaded one of that name, or else the first that is still on its way; null without one.
    std::shared_ptr<T> Find(std::string_view name)
    {
        const std::lock_guard guard(m_core->mutex);
        return m_core->Find(name);
    }

    // The same for resources that load in the background: a load that is still due is finished first, and
    // null when it fails.
    std::shared_ptr<T> FindLoaded(std::string_view name)
    {
        const std::shared_ptr<T> found = Find(name);
        if (found)
            found->FinishLoad();
        return found && found->IsLoaded() ? found : nullptr;
    }

    // What Find() answers, or else what `load()` gives: a std::unique_ptr<T>, null when there is no such thing. It
    // runs without a lock; when two threads load the same name, both get the one that came first.
    template <class Load>
    std::shared_ptr<T> Get(const std::string& name, Load load)
    {
        if (std::shared_ptr<T> found = Find(name))
            return found;
        std::shared_ptr<T> loaded = load();
        if (!loaded)
            return nullptr;
        const std::lock_guard guard(m_core->mutex);
        std::shared_ptr<T> found = m_core->Find(name);
        return found ? found : m_core->Add(name, loaded);
    }

    // One more resource, whatever else bears its name. Without a name nobody finds it.
    std::shared_ptr<T> Add(const std::string& name, std::shared_ptr<T> resource)
    {
        if (!resource)
            return nullptr;
        const std::lock_guard guard(m_core->mutex);
        return m_core->Add(name, std::move(resource));
    }

    // Destroys what nobody holds.
    void ReleaseIdle()
    {
        Doomed doomed;
        const std::lock_guard guard(m_core->mutex);
        m_core->Evict(0, doomed);
    }

    // Forgets everything; what is held ends with its last holder.
    void Clear()
    {
        Entries doomed;
        const std::lock_guard guard(m_core->mutex);
        for (auto& [name, entry] : m_core->entries)
        {
            entry->listed = false;
            entry->idleBytes = 0;
        }
        m_core->idle.clear();
        m_core->idleBytes = 0;
        doomed.swap(m_core->entries);
    }

    std::size_t GetIdleBytes() const
    {
        const std::lock_guard guard(m_core->mutex);
        return m_core->idleBytes;
    }

private:
    struct Core;
    struct Entry;
    using Entries = std::multimap<std::string, std::shared_ptr<Entry>, std::less<>>;

    // Keeps what is to be destroyed until the lock is open again, since a resource may give back others.
    // So it is declared before the guard.
    using Doomed = std::vector<std::shared_ptr<Entry>>;

    struct Entry
    {
        std::shared_ptr<T> resource;
        std::weak_ptr<T> handle; // what the holders share
        int handles = 0;         // a new one may go out before the old one has come back
        bool listed = true;
        typename Entries::iterator place;
        typename std::list<Entry*>::iterator idlePlace;
        std::size_t idleBytes = 0; // 0 while it is held
    };

    // Called when the last holder lets go.
    struct GiveBack
    {
        std::weak_ptr<Core> core;
        std::shared_ptr<Entry> entry;

        void operator()(T*)
        {
            Doomed doomed;
            doomed.push_back(std::move(entry));
            if (const auto cache = core.lock())
                cache->Release(*doomed.front(), doomed);
        }
    };

    struct Core : std::enable_shared_from_this<Core>
    {
        explicit Core(std::size_t budgetBytes) : budget(budgetBytes) {}

        std::shared_ptr<T> Find(std::string_view name)
        {
            if (name.empty())
                return nullptr;
            std::shared_ptr<Entry> onItsWay;
            for (auto [at, end] = entries.equal_range(name); at != end; ++at)
            {
                if (IsLoaded(*at->second->resource))
                    return Hold(at->second);
                if (!onItsWay && !HasLoadFailed(*at->second->resource))
                    onItsWay = at->second;
            }
            return onItsWay ? Hold(onItsWay) : nullptr;
        }

        std::shared_ptr<T> Add(const std::string& name, std::shared_ptr<T> resource)
        {
            const auto entry = std::make_shared<Entry>();
            entry->resource = std::move(resource);
            entry->place = entries.emplace(name, entry);
            return Hold(entry);
        }

        std::shared_ptr<T> Hold(const std::shared_ptr<Entry>& entry)
        {
            if (std::shared_ptr<T> handle = entry->handle.lock())
                return handle;
            StopIdling(*entry);
            std::shared_ptr<T> handle(entry->resource.get(), GiveBack{this->weak_from_this(), entry});
            entry->handle = handle;
            ++entry->handles;
            return handle;
        }

        void Release(Entry& entry, Doomed& doomed)
        {
            const std::lock_guard guard(mutex);
            if (--entry.handles > 0 || !entry.listed)
                return;
            const std::size_t bytes = entry.place->first.empty() ? 0 : GetKeepSize(*entry.resource);
            if (bytes == 0 || bytes >= budget)
            {
                Forget(entry, doomed);
                return;
            }
            entry.idlePlace = idle.insert(idle.end(), &entry);
            entry.idleBytes = bytes;
            idleBytes += bytes;
            Evict(budget, doomed);
        }

        void Evict(std::size_t bytesToKeep, Doomed& doomed)
        {
            while (idleBytes > bytesToKeep)
                Forget(*idle.front(), doomed);
        }

        void Forget(Entry& entry, Doomed& doomed)
        {
            StopIdling(entry);
            entry.listed = false;
            doomed.push_back(std::move(entry.place->second));
            entries.erase(entry.place);
        }

        void StopIdling(Entry& entry)
        {
            if (entry.idleBytes == 0)
                return;
            idle.erase(entry.idlePlace);
            idleBytes -= std::exchange(entry.idleBytes, 0);
        }

        std::mutex mutex;
        Entries entries;
        std::list<Entry*> idle; // oldest first
        std::size_t idleBytes = 0;
        std::size_t budget;
    };

    static bool IsLoaded(const T& resource)
    {
        if constexpr (requires { resource.IsLoaded(); })
            return resource.IsLoaded();
        else
            return true;
    }

    static bool HasLoadFailed(const T& resource)
    {
        if constexpr (requires { resource.HasLoadFailed(); })
            return resource.HasLoadFailed();
        else
            return false;
    }

    // Bytes that it takes while nobody holds it; 0 when it is not worth keeping.
    static std::size_t GetKeepSize(const T& resource)
    {
        if (!IsLoaded(resource))
            return 0;
        if constexpr (requires { resource.GetMemorySize(); })
            return resource.GetMemorySize();
        else
            return 0;
    }

    std::shared_ptr<Core> m_core;
};
