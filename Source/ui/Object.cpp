/*
 * Takes an object through its life beside the drawing: release, hit tests, children, and its turn
 * within an update. Release only marks a registered object, empties the pointers to it and passes
 * the release on to its children; the manager deletes it later. RunAgain and RunsAfter leave a
 * mark as well, which the manager reads right after Update.
 */
#include "ui/Object.h"

#include "engine/graphics/sprite/Anime.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <atomic>
#include <utility>

CObject::Keeping::Keeping()
{
    // The loading animation makes an object on its own thread.
    static std::atomic<std::uint32_t> last = 0;
    serial = last.fetch_add(1, std::memory_order_relaxed);
}

CObject::~CObject()
{
    while (m_keeping.observers)
        m_keeping.observers->Unlink();
}

void CObject::Release()
{
    if (m_keeping.isReleased)
        return;
    m_keeping.isReleased = true;
    if (m_keeping.manager)
        m_keeping.manager->m_hasReleased = true;
    while (m_keeping.observers)
        m_keeping.observers->Unlink();

    // Taken out first, so that a child that changes this list during its own release cannot
    // disturb the loop.
    const std::vector<CObjectPointer> children = std::exchange(m_children, {});
    for (const CObjectPointer& child : children)
        if (child)
            child->Release();
}

bool CObject::SetPattern(int anime)
{
    if (!m_anime || anime < 0 || anime >= m_anime->GetAnimeCount())
        return false;
    m_nAnime = anime;
    m_nAnimeTime = 0;
    m_nPattern = m_anime->GetPatternIndex(anime, 0);
    return true;
}

void CObject::SetPos(int x, int y)
{
    SetX(x);
    SetY(y);
}

bool CObject::HitTestPixel(int x, int y) const
{
    return m_anime ? m_anime->IsInside(m_nPattern, x, y, GetX(), GetY()) : HitTestRect(x, y);
}

bool CObject::HitTestRect(int x, int y) const
{
    return Rect{0, 0, m_nWidth, m_nHeight}.Contains(x - GetX(), y - GetY());
}

void CObject::AddChild(CObject* child)
{
    if (IsReleased() && child)
        child->Release();
    // Gone children are swept out only when the list is full, just before it would have to grow.
    if (m_children.size() == m_children.capacity())
        std::erase_if(m_children, [](const CObjectPointer& old) { return !old; });
    m_children.emplace_back(child);
}

bool CObject::HasChildren() const
{
    return std::any_of(m_children.begin(), m_children.end(), [](const CObjectPointer& child) { return bool(child); });
}

bool CObject::RunAgain()
{
    m_keeping.movesToEnd = m_keeping.manager && m_keeping.manager->CanRunAgain(*this);
    return m_keeping.movesToEnd;
}

bool CObject::RunsAfter(const CObject& other)
{
    const CObjectManager* manager = m_keeping.manager;
    // When the other one is not updated in this pass at all, this one goes ahead once its reruns
    // are used up.
    m_keeping.movesToEnd = manager && manager->CanRunAgain(*this) && !manager->IsUpdated(other);
    return m_keeping.movesToEnd;
}
