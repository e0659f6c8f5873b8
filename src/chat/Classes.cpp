#include "common/Classes.h"

#include "chat/IMManager.h"
#include "chat/IMTcpComponent.h"

namespace game {

std::span<const ClassInfo* const> ChatClasses() {
    static const ClassInfo* const classes[] = {
        &IMManager::s_Class,
        &IMTcpComponent::s_Class,
    };
    return classes;
}

}  // namespace game
