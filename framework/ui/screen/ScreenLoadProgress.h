#pragma once

#include "engine/objects/Component.h"

namespace Orvo::View {

// Shows the loading progress of the next screen. Place it on the overlay that covers a change of screens.
class ScreenLoadProgress : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScreenLoadProgress>& type);

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Slider> _progressSlider;
};

}  // namespace Orvo::View
