#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/ui/ScreenDrawing.h"

struct SDL_Window;
union SDL_Event;

namespace App {

// Simulates a phone on a desktop: shows the game in a window, and uses the mouse and keyboard as touch screen.
class Window {
public:
    // If the display is too low for this height, the window is smaller, with the same proportions.
    Window(const std::string& title, int width, int height);
    ~Window();

    // Forwards the input since the last call to the game.
    void ReadEvents();
    // Returns true if the window is minimised or behind another one.
    bool IsInBackground() const { return _isInBackground; }
    void ComeToFront();

    // Shows the next frame, unless it looks like the last one.
    void Show();
    // Returns true if the last call of Show has drawn a frame.
    bool HasDrawn() const { return _hasDrawn; }
    // Reports why the game can't start. Prints to the terminal and, if inWindow is true, also shows a message box. Works without a window.
    static void Report(const std::string& reason, bool inWindow);

private:
    void Handle(const SDL_Event& event);
    void UpdateSize();
    // Converts a position in the window, whose y axis points down, to pixels from the lower left corner of the screen.
    Engine::Vector2 ToScreen(float x, float y) const;
    int FingerOf(long long device);

    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> _window;
    std::unique_ptr<void, void (*)(void*)> _context;
    std::vector<long long> _fingers;  // the system's IDs of the fingers that touch the screen; 0 for a free entry
    bool _isInBackground = false;
    bool _missesPress = false;  // true if the library won't report the next press of the mouse, because a release was lost in the background
    bool _hasDrawn = false;
    Engine::ScreenState _shown;
};

}  // namespace App
