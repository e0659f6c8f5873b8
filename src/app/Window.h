#pragma once

#include <map>
#include <utility>

#include "engine/Input.h"

struct SDL_Window;

namespace game {

// The game's window, its drawing context, and what the player does with keys, mouse and fingers.
class Window {
public:
    Window(const char* title, int width, int height);  // throws when there is no display
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool Poll(Input& input);  // false when the player closes the window
    bool TakeFocusLoss() { return std::exchange(m_HasLostFocus, false); }  // whether the player has left it
    bool IsHidden() const;
    Vec2 GetSize() const;  // in pixels
    void SetSize(Vec2 pixels, bool isFullScreen);
    float GetDensity() const;      // pixels in an inch; 0 = unknown
    static bool HasTouch();        // fingers reach it
    void Show();                   // what was drawn
    void SetRefreshes(int count);  // of the display, that each picture stays

private:
    void FitScreen();
    void FollowTyping(Input& input, int width, int height);
    void AddTouch(Input& input, Touch::Change change, int finger, float x, float y) const;

    SDL_Window* m_Window = nullptr;
    void* m_Context = nullptr;
    bool m_HasLostFocus = false;
    std::map<int, Key> m_Pressed;  // by the places of the keys
    int m_Refreshes = 1;
    std::optional<TypingPlace> m_TypingPlace;
};

}  // namespace game
