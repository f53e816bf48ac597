/*
 * Ends the start of the game by opening a screen, optionally with a window above it. The window
 * version first runs the step of its base class and continues only if that returns true.
 */
#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/ui/screen/ScreenDefinition.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::Loader {

// Opens a screen when the game has started.
class ScreenLoadFinalizer : public ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<ScreenLoadFinalizer>& type);
    ScreenLoadFinalizer() = default;
    explicit ScreenLoadFinalizer(View::ScreenDefinition* screen) : _screen(screen) {}
    // Returns false if no screen is set, and throws if the change leaves the game without an
    // active screen.
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    Engine::Ref<View::ScreenDefinition> _screen;
};

// Opens a screen with a window above it.
class WindowOnScreenLoadFinalizer : public ScreenLoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<WindowOnScreenLoadFinalizer>& type);
    WindowOnScreenLoadFinalizer() = default;
    WindowOnScreenLoadFinalizer(View::ScreenDefinition* screen, View::WindowDefinition* window) : ScreenLoadFinalizer(screen), _window(window) {}
    // Also returns false without a window, though the screen is open by then.
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    Engine::Ref<View::WindowDefinition> _window;
};

}  // namespace Orvo::Loader
