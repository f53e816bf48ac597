/*
 * Picks, places and hides info bubbles, and reuses their instances per prefab. LoadRoutine must
 * run before a bubble is shown, because it fetches the window manager that both ShowBubble
 * overloads use. Each ShowBubble call hides the visible bubbles, takes a hidden or new instance
 * from _instancesByPrefab, and gives it a position in window space. HideAllBubbles walks the same
 * lists, and also runs when a window starts to open.
 */
#include "framework/ui/window/InfoBubbleManager.h"

#include "engine/draw/Camera.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/EventBehaviour.h"
#include "framework/ui/view/GlobalCamera.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::InfoBubbles {

using Engine::Camera;
using Engine::Vector3;
using Bubble = InfoBubbleManager::Bubble;

void InfoBubbleManager::Describe(Engine::TypeBuilder<InfoBubbleManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&InfoBubbleManager::_preloadDefinitions, &InfoBubbleManager::_topUIRoot>();
    type.Field<&InfoBubbleManager::_bubblesRoot>().Needed();
}

// LoadRoutine uses the window manager without a null check, so it has to be declared as a
// dependency here.
void InfoBubbleManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    dependencies.insert(typeid(View::WindowManager));
}

Engine::Task<> InfoBubbleManager::LoadRoutine(Loader::ProgressCallback) {
    _windowManager = Core::AGame::Service<View::WindowManager>();
    for (const Engine::Ref<InfoBubbleDefinition>& definition : _preloadDefinitions) {
        // Empty entries and definitions without a prefab are skipped without an error. Instances
        // are counted per definition, so two definitions that share a prefab put 2 + 2 = 4 bubbles
        // in one list.
        for (int i = 0; i < PRELOAD_COUNT && definition && definition->Prefab(); ++i) CreateNewBubble(*definition->Prefab());
    }
    // Needs _windowManager, so it can't move above the line that fetches it.
    MoveToTopUI();
    _windowManager->WindowEventSignal.AddListener({this, &InfoBubbleManager::OnWindowEvent});
    co_return;
}

void InfoBubbleManager::MoveToTopUI() {
    if (!_topUIRoot) return;
    // The views are collected first, because moving a child to the top UI while iterating could
    // change the list of children.
    std::vector<View::EventBehaviour*> views;
    for (const auto& child : _topUIRoot->GetObject().Children()) {
        if (auto* view = child->GetComponent<View::EventBehaviour>()) views.push_back(view);
    }
    for (View::EventBehaviour* view : views) _windowManager->AddViewToTopUI(view->GetObject(), *view);
    Engine::Destroy(&_topUIRoot->GetObject());
}

Bubble& InfoBubbleManager::CreateNewBubble(Bubble& prefab) {
    Bubble& bubble = Engine::Instantiate(prefab, _bubblesRoot ? &_bubblesRoot->GetObject() : nullptr);
    // The prefab is the key, not the definition, so all definitions with the same prefab share
    // their instances.
    _instancesByPrefab[&prefab].push_back(&bubble);
    bubble.SetDefaultState();
    return bubble;
}

// Returns a hidden instance if there is one, otherwise a new one. With two preloaded bubbles, the
// second is used while the first is still visible, and a third is created if both are. The result
// is null if the definition has no prefab or doesn't suit it.
Bubble* InfoBubbleManager::GetInfoBubble(const IInfoBubbleDefinition* definition) {
    Bubble* prefab = definition ? definition->Prefab() : nullptr;
    if (!prefab) {
        // Only definitions from content have a name to log. Runtime definitions are reported by
        // type, and a null definition as "none".
        auto* asset = Engine::As<const Engine::DataSheet>(definition);
        Debug::LogError(
            asset ? fmt::format("Definition {} has no prefab assigned", asset->Name())
                  : fmt::format("Provided definition of type {} has no prefab assigned", definition ? Engine::Type::NameOf(*definition) : "none"),
            this);
        return nullptr;
    }
    // Checked before the search, so an unsuitable definition never creates an instance.
    if (!prefab->CanShowDefinition(*definition)) {
        Debug::LogError(fmt::format("The bubble '{}' can't show a {}", prefab->Name(), Engine::Type::NameOf(*definition)), this);
        return nullptr;
    }
    // For a prefab that is used for the first time, the index operator adds an empty list, and the
    // loop falls through to CreateNewBubble.
    for (const Engine::Ref<Bubble>& bubble : _instancesByPrefab[prefab]) {
        if (bubble && !bubble->IsVisible()) return bubble.Get();
    }
    return &CreateNewBubble(*prefab);
}

// Hides the bubbles when a window opens, because they would cover it.
void InfoBubbleManager::OnWindowEvent(View::WindowEventType event, View::WindowDetail*) {
    if (event == View::WindowEventType::Opening) HideAllBubbles();
}

void InfoBubbleManager::HideAllBubbles() {
    // Copies the list first, because a listener may show a new bubble, which must stay visible.
    std::vector<Engine::Ref<Bubble>> visible;
    for (const auto& [prefab, bubbles] : _instancesByPrefab) {
        std::copy_if(bubbles.begin(), bubbles.end(), std::back_inserter(visible), [](const auto& bubble) { return bubble && bubble->IsVisible(); });
    }
    for (const Engine::Ref<Bubble>& bubble : visible) {
        // Tested again, because hiding an earlier bubble can run listeners that destroy this one.
        if (bubble) bubble->HideBubble();
    }
}

Bubble* InfoBubbleManager::ShowBubble(const InfoBubbleDefinitionRef& definition, Engine::Transform& target, InfoBubblePlacement preferredPlacement) {
    // Comes before all checks, so the old bubbles are hidden even if the new one can't be shown.
    HideAllBubbles();
    const Engine::Canvas* canvas = Engine::Canvas::Of(target.GetObject());
    bool isElement = Engine::Is<const Engine::RectTransform>(&target);
    // A plain transform is always in the world, and a UI element only if its canvas is rendered
    // there. An element without a canvas counts as UI and fails the check below.
    bool isInWorld = !isElement || (canvas && canvas->GetRenderMode() == Engine::RenderMode::World);
    Engine::Ref<Camera> camera = isInWorld ? GetMainCamera() : canvas ? canvas->GetCamera() : nullptr;
    // World targets can't be converted without a camera. UI targets only need a canvas, so a
    // missing camera is no error for them.
    if (isInWorld ? !camera : !canvas) {
        Debug::LogError("Unable to translate position to window space", this);
        return nullptr;
    }
    Bubble* bubble = GetInfoBubble(definition.Get());
    if (!bubble) return nullptr;
    // For an overlay canvas there is no camera, because its positions are already screen positions.
    auto translate = [windows = _windowManager, camera](const Vector3& position) {
        // The window manager and the camera are captured by value, because the bubble can call
        // this while it follows the target, after ShowBubble has returned.
        return windows->TransformScreenPositionToWindowSpace(camera ? camera->WorldToScreen(position) : position, true);
    };
    if (bubble->ShowBubble(translate(target.Position()), definition, preferredPlacement)) {
        // Without a camera, the target is passed in its place, since a transform is required here.
        bubble->FollowTransform(target, camera ? camera->GetTransform() : target, translate);
    }
    return bubble;
}

// The position is already in pixels, so no canvas or camera is involved, and the bubble stays
// where it is instead of following something.
Bubble* InfoBubbleManager::ShowBubble(const InfoBubbleDefinitionRef& definition, const Vector3& screenPosition,
                                      InfoBubblePlacement preferredPlacement) {
    HideAllBubbles();
    Bubble* bubble = GetInfoBubble(definition.Get());
    if (bubble) bubble->ShowBubble(_windowManager->TransformScreenPositionToWindowSpace(screenPosition, true), definition, preferredPlacement);
    return bubble;
}

Camera* InfoBubbleManager::GetMainCamera() const {
    // If the service exists, its answer is final, even when it is null. The first active camera is
    // used only without the service.
    if (auto* global = Core::AGame::Service<View::GlobalCamera>()) return global->ActiveCamera();
    const std::vector<Camera*>& cameras = Camera::Active();
    return cameras.empty() ? nullptr : cameras.front();
}

}  // namespace Orvo::InfoBubbles
