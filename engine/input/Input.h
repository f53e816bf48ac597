#pragma once

#include "engine/input/Pointer.h"

namespace Engine {

enum class Key { Escape, Enter, Backspace, Delete, Left, Right, Home, End, Count };

enum class TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 };

struct Touch {
    int fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position{0, 0};
    Vector2 delta{0, 0};  // in this frame
    bool hasLifted = false;  // came and went between two frames; the game sees the end one frame later
};

// Fingers, mouse and keys. The host reports what the device does, and a test does the same: handlers hear of it at once,
// and what the game can ask about holds for the next frame. Positions are pixels from the screen's lower left corner.
class Input {
public:
    static void TouchDown(int finger, const Vector2& position);
    static void TouchMove(int finger, const Vector2& position);
    static void TouchUp(int finger);
    static void TouchCancel(int finger);
    static void MouseMove(const Vector2& position);
    static void MouseDown(PointerButton button = PointerButton::Left);
    static void MouseUp(PointerButton button = PointerButton::Left);
    static void Scroll(const Vector2& amount);
    static void KeyDown(Key key);
    static void KeyUp(Key key);
    static void Type(std::string_view text);  // goes to the selected object
    static void SetAcceleration(const Vector3& acceleration);

    // A finger that touches down, and lifts at once.
    static void Tap(const Vector2& position);
    // A finger that goes from one point to the other in a few steps.
    static void Swipe(const Vector2& from, const Vector2& to, int steps = 4);

    static const std::vector<Touch>& Touches();
    // Only one finger counts while this is off.
    static inline bool MultiTouchEnabled = true;
    static Vector2 MousePosition();
    static bool IsMouseHeld(PointerButton button = PointerButton::Left);
    static bool IsHeld(Key key);
    static bool WasPressed(Key key);   // since the last frame
    static bool WasReleased(Key key);
    static Vector3 Acceleration();  // in units of gravity

private:
    friend class Application;
    static void EndFrame();
    static void Reset();
};

// Hears what is typed while its object is selected.
struct ITypingHandler {
    virtual ~ITypingHandler() = default;
    virtual void OnTyped(std::string_view text) = 0;
    virtual void OnKeyTyped(Key key) = 0;
};

}  // namespace Engine
