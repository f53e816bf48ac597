#pragma once

#include <map>

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/window/IInfoBubbleDefinition.h"

namespace Orvo::View {
enum class WindowEventType;
}

namespace Orvo::InfoBubbles {

// Shows info bubbles above all windows, one at a time.
class InfoBubbleManager : public Loader::ALoadableServiceManager<InfoBubbleManager> {
public:
    using Bubble = ABaseInfoBubbleController;
    static constexpr int PRELOAD_COUNT = 2;  // so that a bubble can appear while the previous one fades out
    static void Describe(Engine::TypeBuilder<InfoBubbleManager>& type);

    // Shows a bubble that points at a UI element or an object in the world, and follows it. Returns null and logs an error if that isn't possible.
    Bubble* ShowBubble(const InfoBubbleDefinitionRef& definition, Engine::Transform& target, InfoBubblePlacement preferredPlacement);
    // Shows a bubble that points at a position on the screen, in pixels.
    Bubble* ShowBubble(const InfoBubbleDefinitionRef& definition, const Engine::Vector3& screenPosition, InfoBubblePlacement preferredPlacement);
    void HideAllBubbles();

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    virtual Engine::Camera* GetMainCamera() const;  // the camera that renders the world

private:
    void MoveToTopUI();
    void OnWindowEvent(View::WindowEventType event, View::WindowDetail* window);
    Bubble* GetInfoBubble(const IInfoBubbleDefinition* definition);
    Bubble& CreateNewBubble(Bubble& prefab);

    std::vector<Engine::Ref<InfoBubbleDefinition>> _preloadDefinitions;
    Engine::Ref<Engine::Transform> _topUIRoot;  // its children are moved above the windows
    Engine::Ref<Engine::Transform> _bubblesRoot;

    Engine::Ref<View::WindowManager> _windowManager;
    std::map<Engine::Ref<Bubble>, std::vector<Engine::Ref<Bubble>>> _instancesByPrefab;
};

}  // namespace Orvo::InfoBubbles
