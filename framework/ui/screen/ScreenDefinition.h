#pragma once

#include "engine/objects/Scene.h"
#include "framework/core/assets/FetchablePreloadSet.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/ui/screen/IScreenDefinition.h"

namespace Orvo::View {

// Defines a screen in content. Saves refer to it by its ID.
class ScreenDefinition : public Saving::ASavedDefinition, public IScreenDefinition {
public:
    static void Describe(Engine::TypeBuilder<ScreenDefinition>& type);

    const std::string& ID() const override { return _ID; }
    const std::string& UniqueID() const override { return _ID; }
    const std::string& SaveID() const override { return _ID; }
    void SetSaveID(std::string id) override { _ID = std::move(id); }
    ScreenPreloadType PreloadType() const override { return _preloadType; }
    const Engine::AssetReference<Engine::Scene>& SceneAsset() const override { return _sceneAsset; }
    std::optional<Engine::LoadPriority> LoadPriority() const override { return _loadPriority; }
    // If true, no other screens or windows stay preloaded while this screen is shown.
    bool SuspendPreloadedViews() const { return _suspendPreloadedViews; }
    // These assets are loaded before the screen is shown, and stay loaded as long as the screen.
    const FetchableAssets::FetchablePreloadSet& PreloadedAssets() const { return _preloadedAssets; }

protected:
    Engine::AssetReference<Engine::Scene> _sceneAsset;

private:
    std::string _ID;
    ScreenPreloadType _preloadType = ScreenPreloadType::UnloadOnExit;
    std::optional<Engine::LoadPriority> _loadPriority;
    bool _suspendPreloadedViews = false;
    FetchableAssets::FetchablePreloadSet _preloadedAssets;
};

// Refers to its scene as an asset, such as "scenes/Home".
class FetchableScreenDefinition : public ScreenDefinition {
public:
    static void Describe(Engine::TypeBuilder<FetchableScreenDefinition>& type);
};

// Refers to its scene by the path below "scenes/", such as "Home".
class LegacyScreenDefinition : public ScreenDefinition {
public:
    static void Describe(Engine::TypeBuilder<LegacyScreenDefinition>& type);

private:
    void FindScene();
    std::string _scenePath;
};

// A screen that is defined in code. Its creator must keep it alive as long as the screen can be shown.
class FetchableRuntimeScreenDefinition : public Engine::Tracked, public IScreenDefinition {
public:
    FetchableRuntimeScreenDefinition(std::string id, Engine::AssetReference<Engine::Scene> sceneAsset, ScreenPreloadType preloadType = {})
        : _ID(std::move(id)), _sceneAsset(std::move(sceneAsset)), _preloadType(preloadType) {}

    const std::string& ID() const override { return _ID; }
    ScreenPreloadType PreloadType() const override { return _preloadType; }
    const Engine::AssetReference<Engine::Scene>& SceneAsset() const override { return _sceneAsset; }
    bool operator==(const FetchableRuntimeScreenDefinition& other) const { return _ID == other._ID; }

private:
    std::string _ID;
    Engine::AssetReference<Engine::Scene> _sceneAsset;
    ScreenPreloadType _preloadType;
};

}  // namespace Orvo::View
