#pragma once

namespace game {

// What connects while this lives comes from another address of this machine, as a stranger does.
struct Elsewhere {
    explicit Elsewhere(const char* address = "127.0.0.2");
    ~Elsewhere();
};

}  // namespace game
