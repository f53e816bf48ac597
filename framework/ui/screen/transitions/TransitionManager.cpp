/*
 * Chooses a transition for a pair of screens and runs the screen change around it.
 * PrepareTransition stores the choice in _current, and GetCustomController builds a controller
 * from it, so they must be called in that order. The controller covers or prepares the old screen,
 * loads the new one, and then animates. Its Clear ends the transition and destroys the copy that
 * it made.
 */
#include "framework/ui/screen/transitions/TransitionManager.h"

#include "engine/Log.h"
#include "engine/objects/Instantiate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

using Engine::Task;

// The first matching preset wins, so the order of the list matters. Without a match and without
// the default, the result is an empty preset whose Transition is null. The returned reference
// points to _current, so the next call changes what it refers to.
const TransitionPreset& TransitionManager::PrepareTransition(std::string_view oldScreenID, std::string_view newScreenID) {
    auto fits = [&](const TransitionPreset& preset) { return preset.FromScreen == oldScreenID && preset.ToScreen == newScreenID; };
    auto preset = std::ranges::find_if(_transitionPresets, fits);
    if (preset != _transitionPresets.end()) _current = *preset;
    else _current = _useDefaultTransition ? _defaultTransition : TransitionPreset();
    return _current;
}

// Logs exceptions of the animation, so that the change continues without it.
static Task<> Watch(Task<> animation) {
    try {
        co_await animation;
    } catch (const std::exception& error) {
        Debug::LogException(error);
    }
}

// Loads the new screen while a transition plays.
class DefaultTransitionScreenChangeController : public AScreenChangeController {
public:
    // preset.Transition must not be null here, which GetCustomController checks. The transition is
    // instantiated because it keeps state while it runs, which must not end up in the shared
    // preset.
    DefaultTransitionScreenChangeController(ScreenManager& screenManager, const TransitionPreset& preset)
        : AScreenChangeController(screenManager, preset.WaitForUnloadBeforeLoad), _transition(&Engine::Instantiate(*preset.Transition)),
          _loadDelay(preset.WaitFramesAfterLoad) {}
    Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) override {
        InitializeController(screenDefinition);
        NotifyActiveScreenOfClosing();
        // Loading waits for this, so that a fade has covered the old screen first.
        co_await Watch(_transition->OnOldScreenClosing(OldScreen().get()));
        co_await LoadNewScreen();
        // Leaves before the old screen is disposed, so it is not lost here. The transition is
        // still in place until Clear ends it.
        if (!CheckNewScreenValid()) co_return;

        InitializeNewScreen(paramList);
        Engine::Guarded("AScreenTransition.OnNewScreenLoaded", [&] { _transition->OnNewScreenLoaded(*NewScreenDetail()); });
        // Waits after OnNewScreenLoaded, so a swiped screen is already at its starting place
        // during these frames.
        if (_loadDelay > 0) co_await Engine::Frames(_loadDelay);
        DispatchScreenChangingSignal();
        // Fades have covered the old screen and can dispose it first. Swipes still move it, so it
        // is disposed, and the new screen activated, only after the animation.
        bool disposesOldScreenFirst = _transition->DisposeOldScreenBeforeAnimation();
        if (!disposesOldScreenFirst) co_await Watch(_transition->Animate());
        DisposeOldScreen();
        ActivateNewScreen();
        if (disposesOldScreenFirst) co_await Watch(_transition->Animate());
    }
    void Clear() override {
        AScreenChangeController::Clear();
        // Emptied before the cleanup, so that a second Clear finds null and doesn't clean up or
        // destroy twice.
        Engine::Ref<AScreenTransition> transition = std::exchange(_transition, nullptr);
        if (!transition) return;
        // Must come before Destroy, because the transition holds the references to what it has to
        // restore.
        Engine::Guarded("AScreenTransition.Cleanup", [&] { transition->Cleanup(); });
        Engine::Destroy(transition.Get());
    }

private:
    Engine::Ref<AScreenTransition> _transition;
    int _loadDelay;
};

std::shared_ptr<AScreenChangeController> TransitionManager::GetCustomController(ScreenManager& screenManager) {
    return _current.Transition ? std::make_shared<DefaultTransitionScreenChangeController>(screenManager, _current) : nullptr;
}

void TransitionPreset::Describe(Engine::TypeBuilder<TransitionPreset>& type) {
    using Self = TransitionPreset;
    type.Fields<&Self::WaitForUnloadBeforeLoad, &Self::WaitFramesAfterLoad, &Self::Transition>();
    type.Field<&Self::ToScreen>().Names("screen");
    type.Field<&Self::FromScreen>().Names("screen");
}
void TransitionManager::Describe(Engine::TypeBuilder<TransitionManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&TransitionManager::_useDefaultTransition, &TransitionManager::_defaultTransition, &TransitionManager::_transitionPresets>();
}

}  // namespace Orvo::View
