#include "common/Classes.h"

#include "chat/IMManager.h"
#include "chat/IMMicrophoneTools.h"
#include "chat/IMTcpComponent.h"

namespace game {

// A message's content is a record of the schema; scripts make one by its own name.
static const ClassInfo kIMMessageData{"IMMessageData",
                                      nullptr,
                                      {Function(
                                          "IMMessageData", +[] { return IMManager::MessageData(); })}};

std::span<const ClassInfo* const> ChatClasses() {
    static const ClassInfo* const classes[] = {
        &IMManager::s_Class,
        &IMMicrophoneTools::s_Class,
        &IMTcpComponent::s_Class,
        &kIMMessageData,
    };
    return classes;
}

}  // namespace game
