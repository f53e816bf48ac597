#pragma once

#include "framework/core/collections/Params.h"
#include "framework/ui/screen/ScreenDetail.h"

namespace Orvo::View {

class BaseScreenController;
class ScreenManager;

// The old and the new screen of a change. The old screen is null at the start of the game, if a screen is reloaded,
// and if the old screen was unloaded before the new one was loaded.
class ScreenChangingData {
public:
    ScreenChangingData(IScreenDefinition& newScreen, IScreenDefinition* oldScreen) : _oldScreen(oldScreen), _newScreen(&newScreen) {}

    const std::string& NewScreenID() const { return _newScreen->ID(); }
    std::string OldScreenID() const { return _oldScreen ? _oldScreen->ID() : ""; }
    const std::string& NewBaseSceneID() const { return _newScreen->SceneAsset().Key(); }
    std::string OldBaseSceneID() const { return _oldScreen ? _oldScreen->SceneAsset().Key() : ""; }

private:
    Engine::Ref<IScreenDefinition> _oldScreen;
    Engine::Ref<IScreenDefinition> _newScreen;
};

// Is notified when the player goes to a screen, before the screen's controller is prepared. The component must be on a root object of the screen's
// scene.
class IOnScreenPrepareListener {
public:
    virtual ~IOnScreenPrepareListener() = default;
    virtual int GetScreenPreparePriority() const = 0;  // lower values are called first
    virtual void OnScreenAwake(BaseScreenController& screenController) = 0;
    virtual void OnScreenStart(BaseScreenController& screenController) = 0;  // called after OnScreenAwake of all listeners
};

// The steps of a change between two screens. Subclasses define their order. The tasks belong to the screen manager, and end if it cancels the
// change or is destroyed.
class AScreenChangeController {
public:
    AScreenChangeController(ScreenManager& screenManager, bool waitForUnloadBeforeLoad)
        : _screenManager(screenManager), _waitForUnloadBeforeLoad(waitForUnloadBeforeLoad) {}
    virtual ~AScreenChangeController() = default;

    virtual Engine::Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) = 0;
    // Releases the references to both screens. Called after each change, even if it failed.
    virtual void Clear();
    // Returns to the previous screen if it is still loaded. Otherwise stays on the new one, as far as that is loaded.
    void GoBack();

    bool LoadedOk() const { return _loadedOk; }

    friend Engine::TaskOwner& OwnerOf(const AScreenChangeController& controller);

protected:
    using Detail = std::shared_ptr<ScreenDetail>;

    void InitializeController(IScreenDefinition& screenDefinition);
    void NotifyActiveScreenOfClosing();
    // Loads the new screen. If it is already active, reloads its scene.
    Engine::Task<> LoadNewScreen();
    bool IsReload() const { return _isReload; }
    bool CheckNewScreenValid();
    void InitializeNewScreen(const Core::Params& paramList);
    void DispatchScreenChangingSignal();
    // Hides the old screen immediately, and then unloads its scene unless the screen is kept.
    Engine::Task<> DisposeOldScreen();
    void ActivateNewScreen();

    const Detail& OldScreen() const { return _oldScreen; }
    const Detail& NewScreenDetail() const { return _newScreen; }

private:
    void NotifyPrepareListeners(BaseScreenController& controller);

    ScreenManager& _screenManager;
    Engine::Ref<IScreenDefinition> _screenDefinition;
    Detail _oldScreen;
    Detail _newScreen;
    bool _waitForUnloadBeforeLoad;
    bool _isReload = false;
    bool _loadedOk = false;
};

// Changes the screen without a transition.
class DefaultScreenChangeController : public AScreenChangeController {
public:
    DefaultScreenChangeController(ScreenManager& screenManager, bool waitForUnloadBeforeLoad, int loadDelay)
        : AScreenChangeController(screenManager, waitForUnloadBeforeLoad), _loadDelay(loadDelay) {}
    Engine::Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) override;

private:
    int _loadDelay;  // number of frames between the loading and the preparation of the new screen
};

}  // namespace Orvo::View
