#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/draw/Surface.h"
#include "engine/math/Vector.h"

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;
union SDL_Event;

namespace App {

// The desktop's stand-in for a phone: shows what the game draws, and makes the mouse and the keys its touch screen.
class Window {
public:
    Window(const std::string& title, int width, int height);
    ~Window();

    // Hands on what the player did since.
    void ReadEvents();
    // Until something happens, or a moment has passed.
    void WaitForEvent();
    // Minimised, or behind another window.
    bool IsAway() const { return _isAway; }
    // The display keeps the frames apart by itself, unless fewer are wanted than it shows.
    bool SetsPace(int frameRate) const { return _refreshRate > 0 && frameRate >= _refreshRate; }

    void Show();

private:
    void Take(const SDL_Event& event);
    void TakeSize();
    Engine::Vector2 ToScreen(float x, float y) const;  // from points of the window, y down
    int FingerOf(long long device);

    template <class T>
    using Owned = std::unique_ptr<T, void (*)(T*)>;
    Owned<SDL_Window> _window;
    Owned<SDL_Renderer> _renderer;
    Owned<SDL_Texture> _texture;
    Engine::Surface _surface;
    std::vector<long long> _fingers;  // the system's numbers of those that touch, 0 where one was lifted
    bool _isAway = false;
    int _refreshRate = 0;
};

}  // namespace App
