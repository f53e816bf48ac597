#pragma once

#include "engine/input/Pointer.h"

namespace Engine {

enum class Key { Escape, Enter, Backspace, Delete, Left, Right, Home, End, Tab, Count };

enum class TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 };

struct Touch {
    int fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position{0, 0};
    Vector2 delta{0, 0};  // the movement in this frame, in pixels
    // True if the finger was lifted in the same frame in which it touched the screen; the game sees the release one frame later.
    bool hasLifted = false;
};

// The state of fingers, mouse and keys. The host reports what the device does, and tests use the same functions. Handlers are called
// immediately, and the state that the game can read changes immediately, too. Positions are in pixels from the lower left corner of the screen.
class Input {
public:
    static void TouchDown(int finger, const Vector2& position);
    static void TouchMove(int finger, const Vector2& position);
    static void TouchUp(int finger);
    static void TouchCancel(int finger);
    static void MouseMove(const Vector2& position);
    static void MouseDown(PointerButton button = PointerButton::Left);
    static void MouseUp(PointerButton button = PointerButton::Left);
    static void MouseCancel();  // ends the presses of all buttons without a click
    static void Scroll(const Vector2& amount);
    static void KeyDown(Key key);
    static void KeyUp(Key key);
    static void Type(std::string_view text);  // sent to the selected object
    static void SetAcceleration(const Vector3& acceleration);

    // Touches a point and releases it immediately.
    static void Tap(const Vector2& position);
    // Moves a finger from one point to another in `steps` steps.
    static void Swipe(const Vector2& from, const Vector2& to, int steps = 4);

    static const std::vector<Touch>& Touches();
    // If false, all fingers but the first one are ignored.
    static inline bool MultiTouchEnabled = true;
    static Vector2 MousePosition();
    static bool IsMouseHeld(PointerButton button = PointerButton::Left);
    static bool WasScrolled();        // returns true if the mouse wheel was turned in this frame
    static bool WasPressed(Key key);  // returns true if the key was pressed in this frame
    static bool WasReleased(Key key);
    static bool WasTyped(Key key);  // returns true if the last press of the key was sent to a text field that was selected
    static Vector3 Acceleration();  // the acceleration of the device, as a multiple of gravity

private:
    friend class Application;
    static void CancelAll();  // ends all touches and presses without a click
    static void EndFrame();
    static void Reset();
};

// Implemented by components that receive typed text while their object is selected.
struct ITypingHandler {
    virtual ~ITypingHandler() = default;
    virtual void OnTyped(std::string_view text) = 0;
    virtual void OnKeyTyped(Key key) = 0;
};

}  // namespace Engine
