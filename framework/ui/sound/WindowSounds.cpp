#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::Audio {

using WindowState = View::WindowDetail::WindowState;

// Plays sounds when the window on its object opens and closes.
class WindowSounds : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowSounds>& type) {
        type.Fields<&WindowSounds::_open, &WindowSounds::_close, &WindowSounds::_looped>();
    }

protected:
    void OnCreate() override {
        if (auto* window = GetComponent<View::BaseWindowController>()) window->WindowStateChanged.AddListener({this, &WindowSounds::OnStateChanged});
    }
    void OnDestroy() override { StopLoop(); }

private:
    void OnStateChanged(WindowState state) {
        if (std::exchange(_state, state) == state) return;
        if (state == WindowState::Opening) ISoundManager::Play(_open.Get());
        if (state == WindowState::Closing) ISoundManager::Play(_close.Get());
        auto* player = SoundEffectPlayer::Current();
        if (state == WindowState::Opened && _looped && !_loop && player) _loop = player->PlaySound(_looped.Get());
        if (state == WindowState::Closing || state == WindowState::Closed) StopLoop();
    }

    // Fades the loop out. The fade ignores the time scale, because the window may pause the game.
    void StopLoop() {
        static const PlaybackOptions FadeOut{.TransitionParams = TransitionParameters(0.5f, Engine::Ease::Linear), .IgnoreTimescale = true};
        auto* player = SoundEffectPlayer::Current();
        if (auto loop = std::exchange(_loop, {}); loop && player) player->StopSound(*loop, FadeOut);
    }

    Engine::Ref<SoundEffectDefinition> _open, _close;
    Engine::Ref<SoundEffectDefinition> _looped;  // plays while the window is open
    std::optional<SoundHandle> _loop;
    View::WindowDetail::WindowState _state{};
};

}  // namespace Orvo::Audio
