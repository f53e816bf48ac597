#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/transitions/AScreenTransition.h"

namespace Orvo::View {

// How the game goes from one screen to another.
struct TransitionPreset {
    static void Describe(Engine::TypeBuilder<TransitionPreset>& type);

    std::string FromScreen;
    std::string ToScreen;
    bool WaitForUnloadBeforeLoad = false;  // needs less memory, and leaves nowhere to go back to
    int WaitFramesAfterLoad = 0;
    Engine::Ref<AScreenTransition> Transition;  // none changes at once
};

// Finds the way from one screen to another, for the screen manager.
class IScreenTransitionManager : public virtual Core::IService {
public:
    virtual const TransitionPreset& PrepareTransition(std::string_view oldScreenID, std::string_view newScreenID) = 0;
    // For one change, behind the transition that was prepared; none where there is nothing to play.
    virtual std::shared_ptr<AScreenChangeController> GetCustomController(ScreenManager& screenManager) = 0;
};

// Loads the new screen behind a transition.
class DefaultTransitionScreenChangeController : public AScreenChangeController {
public:
    DefaultTransitionScreenChangeController(ScreenManager& screenManager, const TransitionPreset& preset);
    Engine::Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) override;
    void Clear() override;

private:
    Engine::Ref<AScreenTransition> _transition;
    int _loadDelay;
};

// The designers' list of ways. The first that fits counts, else the default one.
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
