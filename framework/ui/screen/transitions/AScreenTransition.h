#pragma once

#include "engine/tasks/Task.h"
#include "engine/tween/Ease.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/ui/screen/IScreenDetail.h"

namespace Orvo::View {

// What is seen between two screens: it covers or moves the old one while the new one loads, and then brings that into view.
// Every change plays a copy of its own, which ends with the change.
class AScreenTransition : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AScreenTransition>& type);

    // Loading begins when this has ended.
    virtual Engine::Task<> OnOldScreenClosing(IScreenDetail* oldScreen) = 0;
    // Both stand side by side, the new one on top.
    virtual void OnNewScreenLoaded(IScreenDetail& newScreen) {}
    // Else both are still there while it animates.
    virtual bool DisposeOldScreenBeforeAnimation() const = 0;
    virtual Engine::Task<> Animate() = 0;
    // After every change, also one that failed half-way.
    virtual void Cleanup() = 0;

protected:
    // Shows each frame how far the ease has come, from 0 to 1, which it always reaches.
    Engine::Task<> Play(float duration, Engine::Ease ease, std::function<void(float)> show);

    bool _useUnscaledDeltaTime = false;  // goes on while the game stands still
};

}  // namespace Orvo::View
