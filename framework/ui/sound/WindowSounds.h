#pragma once

#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::Audio {

// Plays sounds when the window on its object opens and closes.
class WindowSounds : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowSounds>& type);

protected:
    void OnCreate() override;
    void OnDestroy() override { StopLoop(); }

private:
    void OnStateChanged(View::WindowDetail::WindowState state);

    void StopLoop();

    Engine::Ref<SoundEffectDefinition> _open, _close;
    Engine::Ref<SoundEffectDefinition> _looped;  // plays while the window is open
    std::optional<SoundHandle> _loop;
    View::WindowDetail::WindowState _state{};
};

}  // namespace Orvo::Audio
