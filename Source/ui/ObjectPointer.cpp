/*
 * Threads the pointers to one object into a list that starts in the object, so joining and leaving
 * take constant time.
 */
#include "ui/ObjectPointer.h"

#include "ui/Object.h"

void CObjectPointer::Set(CObject* target)
{
    if (target == m_target)
        return;
    Unlink();
    Link(target);
}

void CObjectPointer::Link(CObject* target)
{
    if (!target || target->IsReleased())
        return;
    CObjectPointer*& first = target->m_keeping.observers;
    m_target = target;
    m_next = first;
    m_link = &first;
    if (first)
        first->m_link = &m_next;
    first = this;
}

void CObjectPointer::Unlink()
{
    if (!m_target)
        return;
    *m_link = m_next;
    if (m_next)
        m_next->m_link = m_link;
    // m_next and m_link go stale here; Link writes both again.
    m_target = nullptr;
}
