#pragma once

#include "core/Live.h"

namespace game {
namespace detail {

// How many share a thing, and what ends it when the last one lets go.
struct Counter {
    int m_Uses = 1;
    const void* m_Start = nullptr;
    void (*m_Destroy)(Counter*) = nullptr;

    void Drop() {
        if (--m_Uses == 0) m_Destroy(this);
    }
};

}  // namespace detail

// The base of what lives as long as somebody holds a Shared<T> to it: assets, functions of scripts.
class Counted : public Live, public detail::Counter {
protected:
    explicit Counted(const ClassInfo* itsClass = nullptr) : Live(itsClass) {
        m_Uses = 0;
        m_Destroy = [](Counter* self) { delete static_cast<Counted*>(self); };
    }
};

// One share in a thing that several own. Using a null one throws.
template <class T>
class Shared {
public:
    Shared(T* target = nullptr) : m_Target(target) {
        if (m_Target) ++Count().m_Uses;
    }
    Shared(Ptr<T> target) : Shared(static_cast<T*>(target)) {}
    Shared(const Shared& other) : Shared(other.m_Target) {}
    Shared(Shared&& other) noexcept : m_Target(other.m_Target) { other.m_Target = nullptr; }
    template <class U>
    Shared(const Shared<U>& other) : Shared(static_cast<T*>(other.Get())) {}
    Shared& operator=(Shared other) noexcept {
        T* mine = m_Target;
        m_Target = other.m_Target;
        other.m_Target = mine;
        return *this;
    }
    ~Shared() {
        if (m_Target) Count().Drop();
    }

    T* Get() const { return m_Target; }
    operator T*() const { return m_Target; }
    T* operator->() const { return &**this; }
    T& operator*() const { return *Ptr<T>(m_Target); }

private:
    detail::Counter& Count() const { return *m_Target; }

    T* m_Target;
};

}  // namespace game
