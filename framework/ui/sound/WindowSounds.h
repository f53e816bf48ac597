#pragma once

#include "framework/core/sound/SoundEffectPlayer.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::Audio {

// Lets the window on its object be heard as it comes and goes.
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
    Engine::Ref<SoundEffectDefinition> _looped;  // as long as the window is there
    std::optional<SoundHandle> _loop;
    View::WindowDetail::WindowState _state{};
};

}  // namespace Orvo::Audio
