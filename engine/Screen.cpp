/*
 * Stores the screen's size and safe area, and dispatches Changed after the new values are in
 * place, but not when nothing differs.
 */
#include "engine/Screen.h"

namespace Engine {

void Screen::SetSize(int width, int height) {
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    _safeArea = {{0, 0}, Size()};
    Changed().Dispatch();
}

void Screen::SetSafeArea(const Rect& area) {
    if (area == _safeArea) return;
    _safeArea = area;
    Changed().Dispatch();
}

Signal<>& Screen::Changed() {
    static Signal<> signal;
    return signal;
}

}  // namespace Engine
