#pragma once

#include "framework/core/collections/Params.h"
#include "framework/ui/screen/ScreenDetail.h"

namespace Orvo::View {

class BaseScreenController;
class ScreenManager;

// Which screen gives way to which. There is no old one at the start, and none when a screen is replaced by itself.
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

// On a root of a screen's scene: hears that somebody goes there, before the screen's own controller does.
class IOnScreenPrepareListener {
public:
    virtual ~IOnScreenPrepareListener() = default;
    virtual int GetScreenPreparePriority() const = 0;  // lower ones come first
    virtual void OnScreenAwake(BaseScreenController& screenController) = 0;
    virtual void OnScreenStart(BaseScreenController& screenController) = 0;  // once all have had the other
};

// The steps of which one change of screens consists; a kind of change puts them in an order. Its tasks belong to the screen
// manager: they end with that, or when it calls the change off.
class AScreenChangeController {
public:
    AScreenChangeController(ScreenManager& screenManager, bool waitForUnloadBeforeLoad)
        : _screenManager(screenManager), _waitForUnloadBeforeLoad(waitForUnloadBeforeLoad) {}
    virtual ~AScreenChangeController() = default;

    virtual Engine::Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) = 0;
    // After the change, however it ended.
    virtual void Clear();
    // Back to where the player was, if that is still there. Otherwise he stays with what there is of the new screen.
    void GoBack();

    bool LoadedOk() const { return _loadedOk; }

    friend Engine::TaskOwner& OwnerOf(const AScreenChangeController& controller);

protected:
    using Detail = std::shared_ptr<ScreenDetail>;

    void InitializeController(IScreenDefinition& screenDefinition);
    void NotifyActiveScreenOfClosing();
    // One that is on already is replaced by a fresh copy of itself.
    Engine::Task<> LoadNewScreen();
    bool IsReload() const { return _isReload; }
    bool CheckNewScreenValid();
    void InitializeNewScreen(const Core::Params& paramList);
    void DispatchScreenChangingSignal();
    // Out of sight at once; its scene goes afterwards, unless the screen is kept.
    Engine::Task<> DisposeOldScreen();
    void ActivateNewScreen();

    const Detail& OldScreen() const { return _oldScreen; }
    const Detail& NewScreenDetail() const { return _newScreen; }

private:
    void TellPrepareListeners(BaseScreenController& controller);

    ScreenManager& _screenManager;
    Engine::Ref<IScreenDefinition> _screenDefinition;
    Detail _oldScreen;
    Detail _newScreen;
    bool _waitForUnloadBeforeLoad;
    bool _isReload = false;
    bool _loadedOk = false;
};

// Without a transition.
class DefaultScreenChangeController : public AScreenChangeController {
public:
    DefaultScreenChangeController(ScreenManager& screenManager, bool waitForUnloadBeforeLoad, int loadDelay)
        : AScreenChangeController(screenManager, waitForUnloadBeforeLoad), _loadDelay(loadDelay) {}
    Engine::Task<> Run(IScreenDefinition& screenDefinition, Core::Params paramList) override;

private:
    int _loadDelay;  // frames
};

}  // namespace Orvo::View
