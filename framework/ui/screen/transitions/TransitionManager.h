#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/transitions/AScreenTransition.h"

namespace Orvo::View {

// Defines the transition between two screens.
struct TransitionPreset {
    static void Describe(Engine::TypeBuilder<TransitionPreset>& type);

    std::string FromScreen;
    std::string ToScreen;
    bool WaitForUnloadBeforeLoad = false;  // needs less memory, but the player can't return if the new screen fails to load
    int WaitFramesAfterLoad = 0;
    Engine::Ref<AScreenTransition> Transition;  // if null, the screens change without an animation
};

// Selects the transition between two screens for the screen manager.
class IScreenTransitionManager : public virtual Core::IService {
public:
    virtual const TransitionPreset& PrepareTransition(std::string_view oldScreenID, std::string_view newScreenID) = 0;
    // Returns the controller for the prepared transition. It is used for one change only. Returns null if there is no animation.
    virtual std::shared_ptr<AScreenChangeController> GetCustomController(ScreenManager& screenManager) = 0;
};

// Uses the first matching transition of the designers' list, or the default one.
class TransitionManager : public Core::AServiceManager<IScreenTransitionManager>, public IScreenTransitionManager {
public:
    static void Describe(Engine::TypeBuilder<TransitionManager>& type);
    const TransitionPreset& PrepareTransition(std::string_view oldScreenID, std::string_view newScreenID) override;
    std::shared_ptr<AScreenChangeController> GetCustomController(ScreenManager& screenManager) override;

private:
    bool _useDefaultTransition = false;
    TransitionPreset _defaultTransition;
    std::vector<TransitionPreset> _transitionPresets;

    TransitionPreset _current;
};

}  // namespace Orvo::View
