#pragma once

#include <cstdio>
#include <exception>

namespace art {

// What main() of a content tool gives back: 1 after a fault, which it prints, and 2 when called wrongly.
template <typename Work>
int RunProgram(bool isCalledWell, const char* usage, const Work& work) {
    if (!isCalledWell) {
        std::fprintf(stderr, "usage: %s\n", usage);
        return 2;
    }
    try {
        work();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace art
