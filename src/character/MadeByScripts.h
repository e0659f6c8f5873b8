#pragma once

#include <memory>

#include "engine/Object.h"

namespace game {

// Keeps what scripts make of things that otherwise belong to a fighter: as long as its object lives.
class MadeByScripts final : public Component {
public:
    static const ClassOf<MadeByScripts, Component> s_Class;

    template <class T>
    T& Keep(T* made) {
        m_Things.push_back(std::shared_ptr<T>(made));
        return *made;
    }

private:
    std::vector<std::shared_ptr<void>> m_Things;
};

extern const ClassInfo kCharacterExtension;

}  // namespace game
