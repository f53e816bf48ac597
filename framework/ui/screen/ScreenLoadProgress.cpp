#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Slider.h"
#include "framework/ui/screen/ScreenDetail.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::View {

// Shows the loading progress of the next screen. Place it on the overlay that covers a change of screens.
class ScreenLoadProgress : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScreenLoadProgress>& type) { type.Field<&ScreenLoadProgress::_progressSlider>().Needed(); }

protected:
    void OnFrame() override {
        // The overlay fades in before loading starts. Until then, reset the slider so that it doesn't show the end of the previous change.
        auto* cover = GetObject().GetComponentInParent<Engine::CanvasGroup>();
        if (cover && cover->Alpha() <= 0 && _progressSlider) return _progressSlider->SetValue(0);
        auto* screens = Core::AGame::Service<ScreenManager>();
        IScreenDefinition* next = screens ? screens->NextScreenDefinition() : nullptr;
        if (!next || !_progressSlider) return;
        for (const IScreenDetail* screen : screens->LoadedScreens()) {
            if (screen->ScreenDefinition() == next) _progressSlider->SetValue(screen->LoadProgress());
        }
    }

private:
    Engine::Ref<Engine::Slider> _progressSlider;
};

}  // namespace Orvo::View
