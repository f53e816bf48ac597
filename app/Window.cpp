#include "app/Window.h"

#include <SDL2/SDL.h>
#include <X11/Xlib.h>
#include <unistd.h>

#include <stdexcept>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Paths.h"
#include "engine/draw/gpu/DeviceInfo.h"
#include "engine/draw/gpu/Target.h"
#include "engine/input/Clipboard.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"

namespace App {

using Engine::Input;
using Engine::Key;
using Engine::PointerButton;
using Engine::Screen;
using Engine::Vector2;

namespace {

template <class T>
T* Require(T* result, const char* action) {
    if (!result) throw std::runtime_error(fmt::format("{}: {}", action, SDL_GetError()));
    return result;
}

SDL_Window* Open(const std::string& title, int width, int height) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    // If the X server ends, for example at a log-out, the default handler calls exit. That destroys static objects while the game uses them.
    XSetIOErrorHandler([](Display*) -> int { _exit(1); });
    bool opened = SDL_Init(SDL_INIT_VIDEO) == 0;
    // If there is no display, the library chooses a video driver without output. The game only accepts such a driver if the user has chosen it in
    // SDL_VIDEODRIVER.
    std::string_view driver = opened ? SDL_GetCurrentVideoDriver() : "";
    bool showsNothing = driver == "dummy" || driver == "offscreen" || driver == "evdev";
    if (!opened || (showsNothing && !SDL_getenv("SDL_VIDEODRIVER"))) {
        throw std::runtime_error("There is no display to play on; --headless needs none.");
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (SDL_GLattr color : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE}) SDL_GL_SetAttribute(color, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    int y = SDL_WINDOWPOS_CENTERED;
    // The title bar counts twice, because the window is centred without it. Its height is only known when the window is open.
    constexpr int HighestTitleBar = 40;
    // The library reports an empty area if the system's data about it is outdated.
    if (SDL_Rect usable; SDL_GetDisplayUsableBounds(0, &usable) == 0 && usable.h > 2 * HighestTitleBar) {
        int fullHeight = height;
        height = std::min(height, usable.h - 2 * HighestTitleBar);
        width = width * height / fullHeight;
        y = usable.y + (usable.h - height) / 2;
    }
    return Require(SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, y, width, height,
                                    SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI),
                   "The window can't be opened");
}

std::optional<Key> ToKey(SDL_Keycode code) {
    switch (code) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK: return Key::Escape;
        case SDLK_RETURN:
        case SDLK_KP_ENTER: return Key::Enter;
        case SDLK_BACKSPACE: return Key::Backspace;
        case SDLK_DELETE: return Key::Delete;
        case SDLK_LEFT: return Key::Left;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_TAB: return Key::Tab;
        default: return std::nullopt;
    }
}

// The second comparison is for layouts without Latin letters, such as Ukrainian.
bool IsV(const SDL_Keysym& key) { return key.sym == SDLK_v || key.scancode == SDL_SCANCODE_V; }

PointerButton ToButton(int button) {
    return button == SDL_BUTTON_RIGHT ? PointerButton::Right : button == SDL_BUTTON_MIDDLE ? PointerButton::Middle : PointerButton::Left;
}

void Copy(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

void Paste() {
    SDL_FlushEvent(SDL_TEXTINPUT);  // layouts without Latin letters also type a letter for Ctrl+V
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    if (text) Input::Type(text.get());
}

}  // namespace

Window::Window(const std::string& title, int width, int height)
    : _window(Open(title, width, height), SDL_DestroyWindow),
      _context(Require(SDL_GL_CreateContext(_window.get()), "The game needs OpenGL ES 3.0"), SDL_GL_DeleteContext) {
    Engine::Gpu::Device::Adopt();
    // Starts with the lowest quality if the CPU draws; the player can change the quality in the settings.
    if (Engine::Gpu::DeviceInfo::Read().IsProcessor()) Engine::Application::QualityLevel = 0;
    SDL_GL_SetSwapInterval(1);
    UpdateSize();
    Engine::Clipboard::Changed().AddListener(Copy);
}

void Window::Report(const std::string& reason, bool inWindow) {
    fmt::print(stderr, "{}\n", reason);
    if (inWindow) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, Engine::Paths::ProductName.c_str(), reason.c_str(), nullptr);
}

Window::~Window() {
    Engine::Clipboard::Changed().RemoveListener(Copy);
    Engine::Gpu::Device::Close();
    _context = nullptr;
    _window = nullptr;
    SDL_Quit();
}

void Window::UpdateSize() {
    int width = 0, height = 0, points = 0;
    SDL_GL_GetDrawableSize(_window.get(), &width, &height);
    SDL_GetWindowSize(_window.get(), &points, nullptr);
    if (width < 1 || height < 1 || points < 1) return;
    constexpr float PointsPerInch = 96;
    Screen::SetDpi(PointsPerInch * static_cast<float>(width) / static_cast<float>(points));
    Screen::SetSize(width, height);
    Engine::Gpu::Target::Window().SetSize(width, height);
}

void Window::Show() {
    bool maySleep = SDL_IsScreenSaverEnabled() == SDL_TRUE;
    if (maySleep != Engine::Application::SleepAllowed) maySleep ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    // While text input is active, Wayland may show a screen keyboard.
    bool canType = Engine::EventSystem::SendToSelected<Engine::ITypingHandler>([](auto&) {});
    if (canType != (SDL_IsTextInputActive() == SDL_TRUE)) canType ? SDL_StartTextInput() : SDL_StopTextInput();
    _hasDrawn = false;
    if (SDL_GetWindowFlags(_window.get()) & SDL_WINDOW_MINIMIZED) return;
    if (!Engine::DrawScreen(Engine::Gpu::Target::Window(), ~0u, Engine::PictureUse::Video, &_shown)) return;
    SDL_GL_SwapWindow(_window.get());
    _hasDrawn = true;
}

void Window::ReadEvents() {
    // These are read before the events, because the release of a button that was held when the focus returned may be one of them.
    bool wasInBackground = _isInBackground;
    bool isHeld = SDL_GetGlobalMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK;
    Vector2 previous = Input::MousePosition();
    SDL_Event event;
    while (SDL_PollEvent(&event)) Handle(event);
    if (wasInBackground || _isInBackground || Input::IsMouseHeld()) return;

    // If a release was lost in the background, the library doesn't report the next press. It is added at the previous position of the mouse, so that a
    // drag during a long frame is no click.
    bool isHeldForLibrary = SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK;
    if (_missesPress && (isHeld ? SDL_GetMouseFocus() != nullptr : !isHeldForLibrary)) {
        Vector2 current = Input::MousePosition();
        Input::MouseMove(previous);
        Input::MouseDown();
        Input::MouseMove(current);
        if (!isHeldForLibrary) Input::MouseUp();
    }
    _missesPress = isHeldForLibrary && !isHeld;
}

void Window::ComeToFront() {
    SDL_RestoreWindow(_window.get());
    SDL_RaiseWindow(_window.get());
}

Vector2 Window::ToScreen(float x, float y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(_window.get(), &width, &height);
    Vector2 part(x / static_cast<float>(width), 1 - y / static_cast<float>(height));
    return part * Screen::Size();
}

int Window::FingerOf(long long device) {
    auto found = std::find(_fingers.begin(), _fingers.end(), device);
    if (found == _fingers.end()) found = std::find(_fingers.begin(), _fingers.end(), 0);
    if (found == _fingers.end()) found = _fingers.insert(found, device);
    *found = device;
    return static_cast<int>(found - _fingers.begin());
}

void Window::Handle(const SDL_Event& event) {
    auto position = [&] { return Vector2(event.tfinger.x, 1 - event.tfinger.y) * Screen::Size(); };
    // In _fingers, 0 marks a free entry, so the system's IDs are increased by one.
    auto finger = [&] { return FingerOf(event.tfinger.fingerId + 1); };
    switch (event.type) {
        case SDL_QUIT: return Engine::Application::Quit();
        case SDL_MOUSEMOTION: return Input::MouseMove(ToScreen(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y)));
        case SDL_MOUSEBUTTONDOWN:
            Input::MouseMove(ToScreen(static_cast<float>(event.button.x), static_cast<float>(event.button.y)));
            return Input::MouseDown(ToButton(event.button.button));
        case SDL_MOUSEBUTTONUP:
            if (Input::IsMouseHeld(ToButton(event.button.button))) Input::MouseUp(ToButton(event.button.button));
            return;
        // The library's x points to the right. For the game, positive amounts scroll to the left and up.
        case SDL_MOUSEWHEEL: return Input::Scroll({-event.wheel.preciseX, event.wheel.preciseY});
        case SDL_FINGERDOWN: return Input::TouchDown(finger(), position());
        case SDL_FINGERMOTION: return Input::TouchMove(finger(), position());
        case SDL_FINGERUP: {
            int liftedFinger = finger();
            _fingers[liftedFinger] = 0;
            return Input::TouchUp(liftedFinger);
        }
        case SDL_TEXTINPUT: return Input::Type(event.text.text);
        case SDL_KEYDOWN:
            if (IsV(event.key.keysym) && (event.key.keysym.mod & KMOD_CTRL)) return Paste();
            if (auto key = ToKey(event.key.keysym.sym)) Input::KeyDown(*key);
            return;
        case SDL_KEYUP:
            if (auto key = ToKey(event.key.keysym.sym)) Input::KeyUp(*key);
            return;
        case SDL_WINDOWEVENT: break;
        default: return;
    }
    switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: return UpdateSize();
        case SDL_WINDOWEVENT_EXPOSED: _shown.clear(); return;  // the system has lost the picture
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            _isInBackground = true;
            _missesPress = false;
            return Input::MouseCancel();
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_FOCUS_GAINED: _isInBackground = false; return;
        default: return;
    }
}

}  // namespace App
