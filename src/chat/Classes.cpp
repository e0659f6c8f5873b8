#include "common/Classes.h"

#include "chat/IMTcpComponent.h"

namespace game {

std::span<const ClassInfo* const> ChatClasses() {
    static const ClassInfo* const classes[] = {
        &IMTcpComponent::s_Class,
    };
    return classes;
}

}  // namespace game
