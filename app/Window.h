#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/Vector.h"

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
    void ComeToFront();
    // The display keeps the frames apart by itself, unless fewer are wanted than it shows.
    bool SetsPace(int frameRate) const { return _refreshRate > 0 && frameRate >= _refreshRate; }

    void Show();
    // On the terminal, and in a box where somebody looks at a display: what keeps the game from starting, with or without a window.
    static void Tell(const std::string& reason, bool isSeen);

private:
    void Take(const SDL_Event& event);
    void TakeSize();
    Engine::Vector2 ToScreen(float x, float y) const;  // from points of the window, y down
    int FingerOf(long long device);

    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> _window;
    std::unique_ptr<void, void (*)(void*)> _context;
    std::vector<long long> _fingers;  // the system's numbers of those that touch, 0 where one was lifted
    bool _isAway = false;
    int _refreshRate = 0;
};

}  // namespace App
