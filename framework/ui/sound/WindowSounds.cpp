#include "framework/ui/sound/WindowSounds.h"

#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"

namespace Orvo::Audio {

using WindowState = View::WindowDetail::WindowState;

static const Engine::Described<WindowSounds> described;
void WindowSounds::Describe(Engine::TypeBuilder<WindowSounds>& type) {
    type.Field("open", &WindowSounds::_open);
    type.Field("close", &WindowSounds::_close);
}

void WindowSounds::OnCreate() {
    if (auto* window = GetComponent<View::BaseWindowController>()) window->WindowStateChanged.AddListener({this, &WindowSounds::OnStateChanged});
}

void WindowSounds::OnStateChanged(WindowState state) {
    if (std::exchange(_state, state) == state) return;
    if (state == WindowState::Opening) ISoundManager::Play(_open.Get());
    if (state == WindowState::Closing) ISoundManager::Play(_close.Get());
}

}  // namespace Orvo::Audio
