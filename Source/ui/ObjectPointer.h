#pragma once

class CObject;

// Refers to an object that somebody else owns, and turns null by itself as soon as that object is released.
//
// Making, copying and dropping one costs no memory: the pointers to an object are linked through themselves.
// Main thread only, like the objects.
class CObjectPointer
{
public:
    CObjectPointer() = default;
    CObjectPointer(CObject* target) { Link(target); }
    CObjectPointer(const CObjectPointer& other) { Link(other.m_target); }
    CObjectPointer& operator=(const CObjectPointer& other)
    {
        Set(other.m_target);
        return *this;
    }
    ~CObjectPointer() { Unlink(); }

    // A released object counts as none.
    void Set(CObject* target);

    CObject* Get() const { return m_target; }
    CObject* operator->() const { return m_target; }
    CObject& operator*() const { return *m_target; }
    explicit operator bool() const { return m_target != nullptr; }

    // The same object.
    bool operator==(const CObjectPointer& other) const { return m_target == other.m_target; }
    bool operator==(const CObject* object) const { return m_target == object; }

private:
    friend class CObject;

    void Link(CObject* target);
    void Unlink();

    CObject* m_target = nullptr;
    CObjectPointer* m_next = nullptr;  // the next one to the same object
    CObjectPointer** m_link = nullptr; // what points to this one
};

// The same for one class: m_stand.Get() is a CStand*.
template <class T>
class TObjectPointer : public CObjectPointer
{
public:
    TObjectPointer() = default;
    TObjectPointer(T* target) : CObjectPointer(target) {}

    void Set(T* target) { CObjectPointer::Set(target); }

    T* Get() const { return static_cast<T*>(CObjectPointer::Get()); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
};
