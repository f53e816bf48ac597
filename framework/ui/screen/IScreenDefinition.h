#pragma once

#include "engine/content/AssetReference.h"

namespace Engine {
class Scene;
}

namespace Orvo::View {

// Whether a screen is loaded before anybody goes there, and whether it stays loaded when it is left.
enum class ScreenPreloadType { UnloadOnExit = 0, Preload = 1, StoreOnFirstLoad = 2 };

// A full-screen scene of the game. The ID tells it from all others.
class IScreenDefinition {
public:
    virtual ~IScreenDefinition() = default;
    virtual const std::string& ID() const = 0;
    virtual ScreenPreloadType PreloadType() const = 0;
    virtual const Engine::AssetReference<Engine::Scene>& SceneAsset() const = 0;
};

}  // namespace Orvo::View
