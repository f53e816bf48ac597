#pragma once

#include "engine/content/AssetLoading.h"
#include "engine/content/AssetReference.h"

namespace Orvo::View {

// Defines whether a screen is loaded before its first use, and whether it stays loaded after the player has left it.
enum class ScreenPreloadType { UnloadOnExit = 0, Preload = 1, StoreOnFirstLoad = 2 };

// Defines a full-screen scene of the game. The ID must be unique.
class IScreenDefinition {
public:
    virtual ~IScreenDefinition() = default;
    virtual const std::string& ID() const = 0;
    virtual ScreenPreloadType PreloadType() const = 0;
    virtual const Engine::AssetReference<Engine::Scene>& SceneAsset() const = 0;
    // Returns the priority with which this screen is loaded when the player opens it. If it is nullopt, the ScreenManager's default is used.
    virtual std::optional<Engine::LoadPriority> LoadPriority() const { return std::nullopt; }
};

}  // namespace Orvo::View
