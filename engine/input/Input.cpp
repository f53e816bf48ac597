/*
 * Keeps the state of the input devices in one global record that the game reads, and passes
 * touches, mouse events and keys on to EventSystem. The touch and mouse functions change the
 * record first and call EventSystem last, so handlers already read the new state. Handlers may
 * also change the list of touches, so a pointer from Find isn't used after that call. EndFrame
 * must run once per frame, after the game has read the input, because it clears what counts for
 * one frame only.
 */
#include "engine/input/Input.h"

#include "engine/input/EventSystem.h"
#include "engine/input/InputGate.h"

namespace Engine {

namespace {

// held lasts until KeyUp, and typed until the next KeyDown. EndFrame clears only pressed and
// released.
struct KeyState {
    bool held = false, pressed = false, released = false, typed = false;
};

struct Device {
    std::vector<Touch> touches;
    Vector2 mouse{0, 0};
    std::array<bool, 3> buttons{};
    bool hasScrolled = false;
    std::array<KeyState, static_cast<std::size_t>(Key::Count)> keys{};
    Vector3 acceleration{0, -1, 0};
};
Device device;

// A finger that was lifted in its first frame still has the phase Began, so hasLifted must be
// checked, too.
bool IsDown(const Touch& touch) { return !touch.hasLifted && touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled; }

// The list may still contain an ended touch with the same finger. It is skipped, so a finger can
// touch again in the same frame.
Touch* Find(int finger) {
    auto found = std::ranges::find_if(device.touches, [&](const Touch& touch) { return touch.fingerId == finger && IsDown(touch); });
    return found == device.touches.end() ? nullptr : &*found;
}

KeyState& StateOf(Key key) { return device.keys[static_cast<std::size_t>(key)]; }
// Left, right and middle become -1, -2 and -3, which keeps them apart from fingers numbered from
// 0.
int MouseId(PointerButton button) { return -1 - static_cast<int>(button); }

}  // namespace

void Input::TouchDown(int finger, const Vector2& position) {
    if (!MultiTouchEnabled && std::ranges::any_of(device.touches, IsDown)) return;
    // Ends a touch whose release wasn't reported, so that at most one touch per finger is down and
    // Find is unambiguous.
    if (Find(finger)) TouchUp(finger);
    device.touches.push_back({.fingerId = finger, .position = position});
    // Comes before PointerDown, so that a listener can create an InputGate that already delays
    // this press.
    InputGate::Touched().Dispatch();
    EventSystem::PointerDown(finger, position);
}

void Input::TouchMove(int finger, const Vector2& position) {
    Touch* touch = Find(finger);
    if (!touch || touch->position == position) return;
    // Adds up, because several moves may arrive in one frame. EndFrame sets it back to zero.
    touch->delta += position - touch->position;
    touch->position = position;
    if (touch->phase != TouchPhase::Began) touch->phase = TouchPhase::Moved;
    EventSystem::PointerMove(finger, position);
}

void Input::TouchUp(int finger) {
    Touch* touch = Find(finger);
    if (!touch) return;
    // Keeps Began visible for the rest of this frame. EndFrame then changes the phase to Ended,
    // and the next EndFrame removes the touch.
    if (touch->phase == TouchPhase::Began) touch->hasLifted = true;
    else touch->phase = TouchPhase::Ended;
    EventSystem::PointerUp(finger, true);
}

void Input::TouchCancel(int finger) {
    Touch* touch = Find(finger);
    if (!touch) return;
    touch->phase = TouchPhase::Canceled;
    EventSystem::PointerCancel(finger);
}

void Input::MouseMove(const Vector2& position) {
    device.mouse = position;
    // The pointer of the left button follows the mouse even if no button is held.
    EventSystem::PointerMove(MouseId(PointerButton::Left), position);
    for (PointerButton button : {PointerButton::Right, PointerButton::Middle}) {
        if (IsMouseHeld(button)) EventSystem::PointerMove(MouseId(button), position);
    }
}

void Input::MouseDown(PointerButton button) {
    device.buttons[static_cast<std::size_t>(button)] = true;
    InputGate::Touched().Dispatch();
    EventSystem::PointerDown(MouseId(button), device.mouse, button);
}

void Input::MouseUp(PointerButton button) {
    device.buttons[static_cast<std::size_t>(button)] = false;
    EventSystem::PointerUp(MouseId(button), false);
}

void Input::MouseCancel() {
    for (PointerButton button : {PointerButton::Left, PointerButton::Right, PointerButton::Middle}) {
        if (!IsMouseHeld(button)) continue;
        device.buttons[static_cast<std::size_t>(button)] = false;
        EventSystem::PointerCancel(MouseId(button));
    }
}

void Input::CancelAll() {
    // Iterates over a copy, because a handler may add touches.
    for (const Touch& touch : std::vector(device.touches)) TouchCancel(touch.fingerId);
    MouseCancel();
}

void Input::Scroll(const Vector2& amount) {
    device.hasScrolled = true;
    EventSystem::Scroll(device.mouse, amount);
}

void Input::KeyDown(Key key) {
    KeyState& state = StateOf(key);
    // A repeated KeyDown of a held key isn't a new press, but it mustn't erase one from earlier in
    // this frame.
    state.pressed = state.pressed || !state.held;
    state.held = true;
    state.typed = EventSystem::SendToSelected<ITypingHandler>([&](ITypingHandler& handler) { handler.OnKeyTyped(key); });
}

void Input::KeyUp(Key key) {
    KeyState& state = StateOf(key);
    state.released = state.released || state.held;
    state.held = false;
}

void Input::Type(std::string_view text) {
    EventSystem::SendToSelected<ITypingHandler>([&](ITypingHandler& handler) { handler.OnTyped(text); });
}

void Input::SetAcceleration(const Vector3& acceleration) { device.acceleration = acceleration; }

void Input::Tap(const Vector2& position) {
    TouchDown(0, position);
    TouchUp(0);
}

void Input::Swipe(const Vector2& from, const Vector2& to, int steps) {
    TouchDown(0, from);
    // With four steps, the finger stops at 1/4, 1/2, 3/4 and the end. With zero steps, it is
    // lifted where it began.
    for (int i = 1; i <= steps; ++i) TouchMove(0, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)));
    TouchUp(0);
}

const std::vector<Touch>& Input::Touches() { return device.touches; }
Vector2 Input::MousePosition() { return device.mouse; }
bool Input::IsMouseHeld(PointerButton button) { return device.buttons[static_cast<std::size_t>(button)]; }
bool Input::WasScrolled() { return device.hasScrolled; }
bool Input::WasPressed(Key key) { return StateOf(key).pressed; }
bool Input::WasTyped(Key key) { return StateOf(key).typed; }
bool Input::WasReleased(Key key) { return StateOf(key).released; }
Vector3 Input::Acceleration() { return device.acceleration; }

void Input::EndFrame() {
    device.hasScrolled = false;
    for (KeyState& key : device.keys) key.pressed = key.released = false;
    // Must come before the loop. Otherwise touches that the loop changes to Ended would be removed
    // before the game sees that phase.
    std::erase_if(device.touches, [](const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled; });
    for (Touch& touch : device.touches) {
        touch.phase = touch.hasLifted ? TouchPhase::Ended : TouchPhase::Stationary;
        touch.delta = {0, 0};
    }
}

void Input::Reset() {
    device = {};
    EventSystem::Reset();
}

}  // namespace Engine
