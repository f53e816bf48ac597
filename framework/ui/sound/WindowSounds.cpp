#include "framework/ui/sound/WindowSounds.h"

#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"

namespace Orvo::Audio {

using WindowState = View::WindowDetail::WindowState;

void WindowSounds::Describe(Engine::TypeBuilder<WindowSounds>& type) {
    type.Fields<&WindowSounds::_open, &WindowSounds::_close, &WindowSounds::_looped>();
}

void WindowSounds::OnCreate() {
    if (auto* window = GetComponent<View::BaseWindowController>()) window->WindowStateChanged.AddListener({this, &WindowSounds::OnStateChanged});
}

void WindowSounds::OnStateChanged(WindowState state) {
    if (std::exchange(_state, state) == state) return;
    if (state == WindowState::Opening) ISoundManager::Play(_open.Get());
    if (state == WindowState::Closing) ISoundManager::Play(_close.Get());
    auto* player = SoundEffectPlayer::Current();
    if (state == WindowState::Opened && _looped && !_loop && player) _loop = player->PlaySound(_looped.Get());
    if (state == WindowState::Closing || state == WindowState::Closed) StopLoop();
}

// Fades the loop out. The fade ignores the time scale, because the window may pause the game.
void WindowSounds::StopLoop() {
    static const PlaybackOptions FadeOut{.TransitionParams = TransitionParameters(0.5f, Engine::Ease::Linear), .IgnoreTimescale = true};
    auto* player = SoundEffectPlayer::Current();
    if (auto loop = std::exchange(_loop, {}); loop && player) player->StopSound(*loop, FadeOut);
}

}  // namespace Orvo::Audio
