#include "app/Window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace game {
namespace {

// SDL has a display of 1024x768 that nobody sees.
class WindowTest : public testing::Test {
protected:
    WindowTest() { setenv("SDL_VIDEODRIVER", "offscreen", 1); }
    ~WindowTest() override { unsetenv("SDL_VIDEODRIVER"); }
};

TEST_F(WindowTest, FitsOnTheScreen) {
    EXPECT_EQ(Window("wide", 1280, 720).GetSize(), (Vec2{1024, 720}));
    EXPECT_EQ(Window("small", 640, 360).GetSize(), (Vec2{640, 360}));
}

TEST_F(WindowTest, LettersCountByTheirPlaceWhereTheGameDoesNotKnowThem) {
    constexpr SDL_Keycode kRussianF = 0x444;
    const struct {
        SDL_Scancode m_Place;
        SDL_Keycode m_Letter, m_Later;  // the second one after another layout was chosen
        Key m_Key;
    } kCases[] = {
        {SDL_SCANCODE_A, kRussianF, SDLK_a, Key::A},
        {SDL_SCANCODE_Q, SDLK_SLASH, SDLK_SLASH, Key::Q},  // Hebrew
        {SDL_SCANCODE_Q, SDLK_a, kRussianF, Key::A},       // French
        {SDL_SCANCODE_J, SDLK_h, SDLK_j, Key::H},          // Dvorak
    };
    Window window("keys", 64, 64);
    Input input;
    const auto send = [&](uint32_t type, SDL_Scancode place, SDL_Keycode letter, bool isRepeated) {
        SDL_Event event{};
        event.type = type;
        event.key.repeat = isRepeated;
        event.key.keysym.scancode = place;
        event.key.keysym.sym = letter;
        SDL_PushEvent(&event);
        window.Poll(input);
        input.BeginFrame();
    };
    for (const auto& one : kCases) {
        send(SDL_KEYDOWN, one.m_Place, one.m_Letter, false);
        EXPECT_TRUE(input.WentDown(one.m_Key)) << one.m_Letter;
        send(SDL_KEYDOWN, one.m_Place, one.m_Later, true);
        send(SDL_KEYUP, one.m_Place, one.m_Later, false);
        for (int key = 0; key < static_cast<int>(Key::Count); ++key)
            EXPECT_FALSE(input.IsHeld(static_cast<Key>(key))) << one.m_Letter << " leaves " << key;
    }
}

}  // namespace
}  // namespace game
