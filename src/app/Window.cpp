#include "app/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace game {
namespace {

Key KeyOf(SDL_Keycode code) {
    if (code >= SDLK_a && code <= SDLK_z) return static_cast<Key>(static_cast<int>(Key::A) + code - SDLK_a);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return static_cast<Key>(static_cast<int>(Key::F1) + code - SDLK_F1);
    switch (code) {
        case SDLK_SPACE: return Key::Space;
        case SDLK_RETURN: return Key::Enter;
        case SDLK_KP_ENTER: return Key::KeypadEnter;
        case SDLK_ESCAPE: return Key::Escape;
        case SDLK_BACKSPACE: return Key::Backspace;
        case SDLK_DELETE: return Key::Delete;
        case SDLK_LEFT: return Key::Left;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_UP: return Key::Up;
        case SDLK_DOWN: return Key::Down;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_TAB: return Key::Tab;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT: return Key::Shift;
        case SDLK_LCTRL:
        case SDLK_RCTRL: return Key::Control;
        default: return Key::None;
    }
}

// Where a keyboard has letters of another script, that of the key's place counts.
Key KeyOf(const SDL_Keysym& pressed) {
    const Key key = KeyOf(pressed.sym);
    if (key != Key::None || pressed.scancode < SDL_SCANCODE_A || pressed.scancode > SDL_SCANCODE_Z)
        return key;
    return static_cast<Key>(static_cast<int>(Key::A) + pressed.scancode - SDL_SCANCODE_A);
}

}  // namespace

Window::Window(const char* title, int width, int height) {
    const auto refuse = [this](std::string why = {}) {
        if (why.empty()) why = SDL_GetError();
        if (m_Window) SDL_DestroyWindow(m_Window);
        SDL_Quit();
        throw std::runtime_error("cannot open a window: " + why);
    };
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    if (SDL_Init(SDL_INIT_VIDEO)) refuse();
    // Without a display the library draws where nobody sees it, unless it is told to.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy") && !std::getenv("SDL_VIDEODRIVER"))
        refuse("there is no display");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    m_Window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (m_Window) m_Context = SDL_GL_CreateContext(m_Window);
    if (!m_Context) refuse("the game needs OpenGL ES 3.0 (" + std::string(SDL_GetError()) + ")");
    FitScreen();
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
}

// The game's buttons lie in the window's corners.
void Window::FitScreen() {
    SDL_Rect room;
    int top = 0, left = 0, bottom = 0, right = 0, width = 0, height = 0;
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(m_Window), &room)) return;
    SDL_PumpEvents();  // they tell of the frame
    SDL_GetWindowBordersSize(m_Window, &top, &left, &bottom, &right);
    room = {room.x + left, room.y + top, room.w - left - right, room.h - top - bottom};
    SDL_GetWindowSize(m_Window, &width, &height);
    if (width <= room.w && height <= room.h) return;
    width = std::min(width, room.w);
    height = std::min(height, room.h);
    SDL_SetWindowSize(m_Window, width, height);
    SDL_SetWindowPosition(m_Window, room.x + (room.w - width) / 2, room.y + (room.h - height) / 2);
}

Window::~Window() {
    SDL_GL_DeleteContext(m_Context);
    SDL_DestroyWindow(m_Window);
    SDL_Quit();
}

bool Window::IsHidden() const {
    return SDL_GetWindowFlags(m_Window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN);
}

Vec2 Window::GetSize() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(m_Window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

// The full screen keeps the display's own resolution, which suits flat screens best.
void Window::SetSize(Vec2 pixels, bool isFullScreen) {
    SDL_SetWindowFullscreen(m_Window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (isFullScreen) return;
    int width = 1, height = 1;
    SDL_GetWindowSize(m_Window, &width, &height);
    const float zoom = static_cast<float>(width) / GetSize().x;  // high-density screens count in larger units
    SDL_SetWindowSize(m_Window, static_cast<int>(pixels.x * zoom), static_cast<int>(pixels.y * zoom));
}

float Window::GetDensity() const {
    float density = 0;
    SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(m_Window), &density, nullptr, nullptr);
    return density;
}

bool Window::HasTouch() { return SDL_GetNumTouchDevices() > 0; }

// Positions come as parts of the window, so that high-density screens need no care.
void Window::AddTouch(Input& input, Touch::Change change, int finger, float x, float y) const {
    const Vec2 size = GetSize();
    input.Add({change, finger, {x * size.x, (1 - y) * size.y}});
}

// Without this an input method would swallow the keys of a fight, and a phone would show its keyboard.
void Window::FollowTyping(Input& input, int width, int height) {
    const std::optional<TypingPlace>& place = input.GetTypingPlace();
    if (place == m_TypingPlace) return;
    m_TypingPlace = place;
    if (!place) {
        SDL_StopTextInput();
        input.Compose({}, 0);
        return;
    }
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();
    const Vec2 size = GetSize();
    const float zoom = static_cast<float>(width) / size.x, top = place->m_Foot.y + place->m_Height;
    const SDL_Rect where{static_cast<int>(place->m_Foot.x * zoom), height - static_cast<int>(top * zoom), 1,
                         static_cast<int>(place->m_Height * zoom)};
    SDL_SetTextInputRect(&where);
}

bool Window::Poll(Input& input) {
    int width = 1, height = 1;
    SDL_GetWindowSize(m_Window, &width, &height);
    FollowTyping(input, width, height);
    const auto mouse = [&](Touch::Change change, int x, int y) {
        AddTouch(input, change, 0, static_cast<float>(x) / static_cast<float>(width),
                 static_cast<float>(y) / static_cast<float>(height));
    };
    const auto finger = [&](Touch::Change change, const SDL_TouchFingerEvent& touch) {
        AddTouch(input, change, static_cast<int>(touch.fingerId % 1000) + 1, touch.x, touch.y);
    };
    SDL_Event event;
    while (SDL_PollEvent(&event)) switch (event.type) {
            case SDL_QUIT: return false;
            case SDL_KEYDOWN:
                if (!event.key.repeat) m_Pressed[event.key.keysym.scancode] = KeyOf(event.key.keysym);
                if (const Key key = m_Pressed[event.key.keysym.scancode]; key != Key::None) input.Press(key);
                break;
            case SDL_KEYUP:
                if (const Key key = m_Pressed[event.key.keysym.scancode]; key != Key::None)
                    input.Release(key);
                break;
            case SDL_TEXTINPUT:
                input.Compose({}, 0);
                input.Type(event.text.text);
                break;
            case SDL_TEXTEDITING: input.Compose(event.edit.text, event.edit.start); break;
            case SDL_TEXTEDITING_EXT:  // a long one
                input.Compose(event.editExt.text, event.editExt.start);
                SDL_free(event.editExt.text);
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    mouse(Touch::Change::Down, event.button.x, event.button.y);
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.state & SDL_BUTTON_LMASK)
                    mouse(Touch::Change::Move, event.motion.x, event.motion.y);
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    mouse(Touch::Change::Up, event.button.x, event.button.y);
                break;
            case SDL_FINGERDOWN: finger(Touch::Change::Down, event.tfinger); break;
            case SDL_FINGERMOTION: finger(Touch::Change::Move, event.tfinger); break;
            case SDL_FINGERUP: finger(Touch::Change::Up, event.tfinger); break;
            case SDL_WINDOWEVENT:
                if (event.window.event != SDL_WINDOWEVENT_FOCUS_LOST) break;
                input.LoseFocus();
                m_HasLostFocus = true;
                break;
        }
    return true;
}

void Window::SetRefreshes(int count) {
    if (std::exchange(m_Refreshes, count) != count) SDL_GL_SetSwapInterval(count);
}

void Window::Show() { SDL_GL_SwapWindow(m_Window); }

}  // namespace game
