#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/collections/Params.h"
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
    Engine::Task<> MergeInto(Engine::Ref<Engine::Scene> destination, Engine::Ref<Engine::Scene> source);

    bool _destroyStageObjectWhenDone = false;
    std::vector<std::string> _additionalScenes;
    std::vector<Engine::Ref<ScreenDefinition>> _additionalSceneDefinitions;
};

}  // namespace Orvo::View
