#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/ui/screen/ScreenChangeController.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

// On a root of a screen's scene: adds to that scene before the screen is set up.
class IAdditionalSceneLoader {
public:
    virtual ~IAdditionalSceneLoader() = default;
    virtual Engine::Task<> LoadAdditionalScenes(Engine::Ref<Engine::Scene> destinationScene, Core::Params paramList) = 0;
};

// Puts a screen together from several scenes, which then come and go as one. It does so once and leaves.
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

// Gives whoever opens a screen a component on the roots of its scene, once the player goes there.
//
//     AdditionalSceneRootComponentGetter::Create<ArenaCamera>(*scene, {this, &Intro::OnCamera});
class AdditionalSceneRootComponentGetter : public Engine::Component, public IOnScreenPrepareListener {
public:
    template <class T>
    static AdditionalSceneRootComponentGetter& Create(Engine::Scene& parentScene, Engine::Action<T&> onAvailable,
                                                      Engine::Action<> onNotFound = {}, bool invokeOnStart = false, int priority = -10) {
        auto& getter =
            parentScene.Add(std::make_unique<Engine::StageObject>("ComponentGetter")).AddComponent<AdditionalSceneRootComponentGetter>();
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
