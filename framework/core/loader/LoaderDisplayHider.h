#pragma once

#include "engine/tween/Ease.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/game/AService.h"

namespace Orvo::Loader {

// Moves the loading display out of view while something else needs the screen during the boot, and back afterwards.
class LoaderDisplayHider : public Core::AService<LoaderDisplayHider> {
public:
    static void Describe(Engine::TypeBuilder<LoaderDisplayHider>& type);
    void SetVisible(bool visible, bool immediate);

protected:
    void OnStart() override { SetVisible(true, true); }

private:
    struct Pose {
        static void Describe(Engine::TypeBuilder<Pose>& type);
        Engine::Vector2 position{0, 0};
        float duration = 1;
        Engine::Ease ease = Engine::Ease::OutQuad;
    };

    Engine::Ref<Engine::RectTransform> _root;  // the object that is moved out of view; null if the display only fades
    Engine::Ref<Engine::CanvasGroup> _rootCanvasGroup;
    Pose _shown;
    Pose _hidden;
    bool _visible = true;
    Engine::Ref<Engine::Tween> _panelVisibilityTween;
};

}  // namespace Orvo::Loader
