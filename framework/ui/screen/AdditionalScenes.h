#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

// Loads further scenes into the scene of a screen before the screen is initialized. The component must be on a root object of that scene.
class IAdditionalSceneLoader {
public:
    virtual ~IAdditionalSceneLoader() = default;
    virtual Engine::Task<> LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene, Core::Params paramList) = 0;
};

// Builds a screen from several scenes, which are loaded and unloaded as one. Optionally destroys its object when the scenes are loaded.
class AdditionalScenesLoader : public Engine::Component, public IAdditionalSceneLoader {
public:
    static void Describe(Engine::TypeBuilder<AdditionalScenesLoader>& type);
    Engine::Task<> LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene, Core::Params paramList) override;

protected:
    virtual void OnSceneLoadingComplete(const Core::Params& paramList) {}

private:
    bool _destroyStageObjectWhenDone = false;
    std::vector<std::string> _additionalScenes;
    std::vector<Engine::Ref<ScreenDefinition>> _additionalSceneDefinitions;
};

// Provides a component on a root object of a screen's scene to the caller that opens the screen, as soon as the screen is prepared.
//
//     AdditionalSceneRootComponentGetter::Create<ArenaCamera>(*scene, {this, &Intro::OnCamera});
class AdditionalSceneRootComponentGetter : public Engine::Component, public IOnScreenPrepareListener {
public:
    template <class T>
    static AdditionalSceneRootComponentGetter& Create(Engine::Scene& parentScene, Engine::Action<T&> onAvailable, Engine::Action<> onNotFound = {},
                                                      bool invokeOnStart = false, int priority = -10) {
        auto& getter = parentScene.Add(std::make_unique<Engine::StageObject>("ComponentGetter")).AddComponent<AdditionalSceneRootComponentGetter>();
        getter._find = [=](const Engine::Scene& scene) {
            T* found = Core::SceneExtensionMethods::TryGetComponentOnRootGO<T>(scene);
            found ? onAvailable(*found) : onNotFound();
        };
        getter._invokeOnStart = invokeOnStart;
        getter._priority = priority;
        return getter;
    }

    int GetScreenPreparePriority() const override { return _priority; }
    void OnScreenAwake(BaseScreenController&) override {
        if (!_invokeOnStart) Find();
    }
    void OnScreenStart(BaseScreenController&) override {
        if (_invokeOnStart) Find();
    }

private:
    void Find();

    std::function<void(const Engine::Scene&)> _find;
    bool _invokeOnStart = false;
    int _priority = -10;
};

}  // namespace Orvo::View
