#pragma once

#include "engine/tasks/Task.h"
#include "engine/tween/Ease.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/ui/screen/IScreenDetail.h"

namespace Orvo::View {

// The animation between two screens. It covers or moves the old screen while the new one loads, and then reveals the new one. Each change uses its
// own copy, which is destroyed afterwards.
class AScreenTransition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AScreenTransition>& type);

    // Starts the transition. The new screen starts to load when the returned task completes.
    virtual Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) = 0;
    // Called when the new screen is loaded. The old one is still loaded, unless the preset has WaitForUnloadBeforeLoad.
    virtual void OnNewScreenLoaded(IScreenDetail& newScreen) {}
    // If false, the old screen stays loaded during the animation.
    virtual bool DisposeOldScreenBeforeAnimation() const = 0;
    virtual Engine::Task<> Animate() = 0;
    // Ends all effects of the transition on the screen. Called after each change, even if it has failed.
    virtual void Cleanup() = 0;

protected:
    // Calls show in each frame with the eased progress, from 0 to 1. The last call always has 1.
    Engine::Task<> Play(float duration, Engine::Ease ease, std::function<void(float)> show);

    bool _useUnscaledDeltaTime = false;  // if true, also plays while the game is paused
};

}  // namespace Orvo::View
