#include "engine/video/Classes.h"

#include "engine/video/VideoPlayer.h"

namespace game {

std::span<const ClassInfo* const> VideoClasses() {
    static const ClassInfo* const classes[] = {&Video::s_Class, &VideoPlayer::s_Class};
    return classes;
}

}  // namespace game
