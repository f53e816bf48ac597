#pragma once

#include "engine/objects/Component.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
class Slider;
}

namespace Orvo::View {

// Shows how much is loaded of the screen that the player is waiting for. Stands where a change of screen is covered.
class ScreenLoadProgress : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScreenLoadProgress>& type);

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Slider> _progressSlider;
};

}  // namespace Orvo::View
