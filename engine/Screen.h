#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/math/Rect.h"

namespace Engine {

// The area that the game fills, in pixels from the lower left corner. Set by the host.
class Screen {
public:
    static int Width() { return _width; }
    static int Height() { return _height; }
    static Vector2 Size() { return {_width, _height}; }
    static bool IsPortrait() { return _height >= _width; }
    static float Dpi() { return _dpi; }
    // The area that isn't covered by notches, rounded corners or system bars.
    static Rect SafeArea() { return _safeArea; }

    // Sets the size in pixels. If it changes, the whole screen becomes the safe area, until SetSafeArea is called.
    static void SetSize(int width, int height);
    static void SetSafeArea(const Rect& area);
    static void SetDpi(float dpi) { _dpi = dpi; }

    // Dispatched when the size or the safe area has changed.
    static Signal<>& Changed();

private:
    static inline int _width = 1080;
    static inline int _height = 1920;
    static inline float _dpi = 420;
    static inline Rect _safeArea{{0, 0}, {1080, 1920}};
};

}  // namespace Engine
