#pragma once

#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::Audio {

// Lets the window on its object be heard as it comes and goes.
class WindowSounds : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowSounds>& type);

protected:
    void OnCreate() override;

private:
    void OnStateChanged(View::WindowDetail::WindowState state);

    Engine::Ref<SoundEffectDefinition> _open, _close;
    View::WindowDetail::WindowState _state{};
};

}  // namespace Orvo::Audio
