#pragma once

#include <type_traits>
#include <utility>

namespace game {

// Gives a variable another value until the end of the block, however that comes.
//     const Temporarily busy(m_IsBusy, true);
template <class T>
class Temporarily {
public:
    Temporarily(T& variable, std::type_identity_t<T> value)
        : m_Variable(variable), m_Before(std::exchange(variable, std::move(value))) {}
    Temporarily(const Temporarily&) = delete;
    ~Temporarily() { m_Variable = std::move(m_Before); }

private:
    T& m_Variable;
    T m_Before;
};

}  // namespace game
