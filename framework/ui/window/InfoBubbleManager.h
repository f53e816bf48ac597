#pragma once

#include <map>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Engine {
class Camera;
}
namespace Orvo::View {
class WindowManager;
}

namespace Orvo::InfoBubbles {

class InfoBubbleDefinition;

// Shows the bubbles that explain things to the player, one at a time, above all windows.
class InfoBubbleManager : public Loader::ALoadableServiceManager<InfoBubbleManager> {
public:
    using Bubble = ABaseInfoBubbleController;
    static constexpr int PRELOAD_COUNT = 2;  // so that one can come while the other goes
    static void Describe(Engine::TypeBuilder<InfoBubbleManager>& type);

    // Points at an element of the UI or a thing in the world, and follows it. None, with a word in the log, when that can't be.
    Bubble* ShowBubble(const InfoBubbleDefinitionRef& definition, Engine::Transform& target, InfoBubblePlacement preferredPlacement);
    // Points at a place of the screen, in pixels.
    Bubble* ShowBubble(const InfoBubbleDefinitionRef& definition, const Engine::Vector3& screenPosition, InfoBubblePlacement preferredPlacement);
    void HideAllBubbles();

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    virtual Engine::Camera* GetMainCamera() const;  // through which the world is seen

private:
    void MoveToTopUI();
    Bubble* GetInfoBubble(const IInfoBubbleDefinition* definition);
    Bubble& CreateNewBubble(Bubble& prefab);

    std::vector<Engine::Ref<InfoBubbleDefinition>> _preloadDefinitions;
    Engine::Ref<Engine::Transform> _topUIRoot;  // what is to lie above the windows
    Engine::Ref<Engine::Transform> _bubblesRoot;

    Engine::Ref<View::WindowManager> _windowManager;
    std::map<Engine::Ref<Bubble>, std::vector<Engine::Ref<Bubble>>> _instancesByPrefab;
};

}  // namespace Orvo::InfoBubbles
