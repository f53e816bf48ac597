#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/Vector.h"

struct SDL_Window;
union SDL_Event;

namespace App {

// Simulates a phone on a desktop: shows the game in a window, and uses the mouse and keyboard as touch screen.
class Window {
public:
    Window(const std::string& title, int width, int height);
    ~Window();

    // Forwards the input since the last call to the game.
    void ReadEvents();
    // Waits until there is an event, at most for a moment.
    void WaitForEvent();
    // Returns true if the window is minimised or behind another one.
    bool IsAway() const { return _isAway; }
    void ComeToFront();
    // Returns true if the display limits the frame rate, so that no other limit is needed. That isn't the case if the game wants fewer frames than
    // the display shows.
    bool SetsPace(int frameRate) const { return _refreshRate > 0 && frameRate >= _refreshRate; }

    void Show();
    // Reports why the game can't start. Prints to the terminal and, if isSeen is true, also shows a message box. Works without a window.
    static void Tell(const std::string& reason, bool isSeen);

private:
    void Take(const SDL_Event& event);
    void TakeSize();
    Engine::Vector2 ToScreen(float x, float y) const;  // converts from points of the window, whose y axis points down
    int FingerOf(long long device);

    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> _window;
    std::unique_ptr<void, void (*)(void*)> _context;
    std::vector<long long> _fingers;  // the system's IDs of the fingers that touch the screen; 0 for a free entry
    bool _isAway = false;
    int _refreshRate = 0;
};

}  // namespace App
