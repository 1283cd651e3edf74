/*
 * Keeps the lists of objects and the table of planes consistent while objects register, release
 * and flush from inside their own calls. A registered object waits in the list of new ones until a
 * flush moves it to the update list and the draw order; a released one stays in its list until the
 * flush of dead objects. Passes are counted, and a flush asked for while one runs is only noted
 * and made up for when the outermost ends.
 */
#include "ui/ObjectManager.h"

#include <algorithm>
#include <iterator>

std::unique_ptr<CObjectManager> g_objectManager;

namespace
{

// How often an object can wait for others in one update.
constexpr int kMaxReruns = 15;

} // namespace

CObjectManager::CObjectManager()
{
    // Naming the entry creates plane 0, shown and without a pending change.
    m_planes[0];
}

CObjectManager::~CObjectManager()
{
    ReleaseAll();
}

CObject* CObjectManager::Register(std::unique_ptr<CObject> object)
{
    CObject* const added = object.get();
    if (!added)
        return nullptr;
    added->m_keeping.manager = this;
    m_newObjects.push_back(std::move(object));
    // An object that released itself in its constructor had no manager to tell, so the next flush
    // learns of it here.
    m_hasReleased |= added->IsReleased();
    return added->IsReleased() ? nullptr : added;
}

CObject* CObjectManager::RegisterChild(CObject& parent, std::unique_ptr<CObject> child)
{
    CObject* const added = Register(std::move(child));
    if (added)
        parent.AddChild(added);
    return added && !added->IsReleased() ? added : nullptr;
}

CObject* CObjectManager::AddNow(std::unique_ptr<CObject> object)
{
    if (!object || object->IsReleased())
        return nullptr;
    CObject* const added = object.get();
    added->m_keeping.manager = this;
    m_drawOrder.push_back({added->m_nPriority, added});
    m_objects.push_back(std::move(object));
    return added;
}

void CObjectManager::FlushNewObjects()
{
    if (m_nPasses > 0)
    {
        m_flushesNew = true;
        return;
    }
    // A constructor that registers other objects gets them into this list before itself, though
    // its own serial is older; sorting puts it first again. The signed difference holds when the
    // counter wraps: 0xFFFFFFFF minus 0 reads as -1, so the older one still comes first.
    std::stable_sort(m_newObjects.begin(), m_newObjects.end(), [](const auto& a, const auto& b) {
        return static_cast<std::int32_t>(a->m_keeping.serial - b->m_keeping.serial) < 0;
    });
    for (std::unique_ptr<CObject>& object : m_newObjects)
    {
        m_drawOrder.push_back({object->m_nPriority, object.get()});
        m_objects.push_back(std::move(object));
    }
    m_newObjects.clear();
}

void CObjectManager::FlushDeadObjects()
{
    if (m_nPasses > 0)
    {
        m_flushesDead = true;
        return;
    }
    // The flag is cleared before the deletion, so a release made by a destructor sets it again and
    // causes another round.
    while (std::exchange(m_hasReleased, false))
        DeleteReleased();

    for (auto plane = m_planes.begin(); plane != m_planes.end();)
    {
        const Plane::Change change = std::exchange(plane->second.change, Plane::Change::None);
        if (change == Plane::Change::Delete)
        {
            plane = m_planes.erase(plane);
            continue;
        }
        if (change != Plane::Change::None)
            plane->second.isShown = change == Plane::Change::Show;
        ++plane;
    }
}

// Their destructors can release further objects, and flush.
void CObjectManager::DeleteReleased()
{
    // The draw order holds plain pointers, so its entries go while the objects still exist.
    std::erase_if(m_drawOrder, [](const DrawEntry& entry) { return entry.object->IsReleased(); });
    std::vector<std::unique_ptr<CObject>> released;
    for (auto* list : {&m_objects, &m_newObjects})
    {
        const auto live = [](const std::unique_ptr<CObject>& object) { return !object->IsReleased(); };
        const auto end = std::stable_partition(list->begin(), list->end(), live);
        std::move(end, list->end(), std::back_inserter(released));
        list->erase(end, list->end());
    }
    // Flushes asked for by the destructors wait until the vector is empty.
    const Pass pass(*this);
    released.clear();
}

void CObjectManager::ReleaseAll()
{
    // What is released can leave something behind, but not for ever.
    for (int round = 0; round < 4 && (!m_objects.empty() || !m_newObjects.empty()); ++round)
    {
        FlushNewObjects();
        for (std::size_t i = 0; i < m_objects.size(); ++i)
            if (m_objects[i])
                m_objects[i]->Release();
        FlushDeadObjects();
    }
}

void CObjectManager::Update(std::uint32_t excludedLayers)
{
    const Pass pass(*this);
    ++m_nUpdatePass;
    // Walked by index up to the current size, because an Update can add objects and reruns are
    // appended below.
    for (std::size_t i = 0; i < m_objects.size(); ++i)
    {
        CObject* const object = m_objects[i].get();
        if (!object || object->IsReleased() || (object->m_nLayer & excludedLayers))
            continue;
        object->Update();
        CObject::Keeping& keeping = object->m_keeping;
        // The empty slot keeps the other indices valid, and the object keeps its new place in
        // later frames. With 15 reruns allowed, Update is called at most 16 times in a pass.
        if (std::exchange(keeping.movesToEnd, false) && !keeping.isReleased)
        {
            ++keeping.reruns;
            m_objects.push_back(std::move(m_objects[i]));
            m_hasGaps = true;
            continue;
        }
        keeping.updatePass = m_nUpdatePass;
        keeping.reruns = 0;
    }
}

bool CObjectManager::CanRunAgain(const CObject& object) const
{
    return object.m_keeping.reruns < kMaxReruns;
}

void CObjectManager::EndPass()
{
    if (--m_nPasses > 0)
        return;
    // The gaps go first, since the flush of dead objects looks into every entry.
    if (std::exchange(m_hasGaps, false))
        std::erase(m_objects, nullptr);
    if (std::exchange(m_flushesNew, false))
        FlushNewObjects();
    if (std::exchange(m_flushesDead, false))
        FlushDeadObjects();
}

void CObjectManager::CreatePlane(int plane)
{
    Plane& record = m_planes[plane];
    // Creating a plane that waits for its deletion cancels that and resets it to shown; otherwise
    // an existing plane stays as it is.
    if (record.change == Plane::Change::Delete)
        record = {};
}

void CObjectManager::DeletePlane(int plane)
{
    for (auto& [number, record] : m_planes)
        if (number != 0 && (plane < 1 || number == plane))
            record.change = Plane::Change::Delete;
}

void CObjectManager::ShowPlane(int plane, bool isAtOnce)
{
    SetPlaneShown(plane, true, isAtOnce);
}

void CObjectManager::HidePlane(int plane, bool isAtOnce)
{
    SetPlaneShown(plane, false, isAtOnce);
}

void CObjectManager::SetPlaneShown(int plane, bool isShown, bool isAtOnce)
{
    const auto found = m_planes.find(plane);
    if (found == m_planes.end())
        return;
    found->second.change = isAtOnce ? Plane::Change::None : isShown ? Plane::Change::Show : Plane::Change::Hide;
    if (isAtOnce)
        found->second.isShown = isShown;
}

bool CObjectManager::HasPlane(int plane) const
{
    return m_planes.contains(plane);
}

bool CObjectManager::IsPlaneShown(int plane) const
{
    const auto found = m_planes.find(plane);
    return found != m_planes.end() && found->second.isShown;
}
