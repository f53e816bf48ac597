#include "framework/ui/window/ClickLimiter.h"

#include "engine/ui/CanvasOrder.h"
#include "engine/ui/Image.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

ClickLimiter* ClickLimiter::CreateNew(Objects allowedObjects) {
    auto* windows = Core::AGame::Service<WindowManager>();
    if (!windows) return nullptr;
    Engine::StageObject& object = Engine::StageObject::Create("ClickLimiter");
    auto& limiter = object.AddComponent<ClickLimiter>();
    limiter.AllowedObjects = std::move(allowedObjects);
    windows->AddViewToTopUI(object, limiter);
    Engine::RectTransform::Of(object).Stretch();
    object.AddComponent<Engine::Image>().SetColor({0, 0, 0, 0});
    return &limiter;
}

void ClickLimiter::OnPointerClick(Engine::PointerEvent& event) {
    if (!TryPass(event)) return;
    if (!BlockClickOnAllowedObject) event.Reset();
    if (DestroyOnClickPass) DestroySelf();
}

bool ClickLimiter::TryPass(const Engine::PointerEvent& event) {
    if (AllowedObjects.empty()) return false;
    for (Engine::StageObject* hit : Engine::CanvasOrder::HitsAt(event.position)) {
        if (Engine::StageObject* allowed = FindAllowed(*hit)) {
            OnClickPassedEvent.Dispatch(*allowed);
            return true;
        }
    }
    OnClickLimitedEvent.Dispatch();
    return false;
}

Engine::StageObject* ClickLimiter::FindAllowed(Engine::StageObject& hit) const {
    for (Engine::StageObject* object = &hit; object; object = IncludeChildObjects ? object->Parent() : nullptr) {
        if (std::find(AllowedObjects.begin(), AllowedObjects.end(), object) != AllowedObjects.end()) return object;
    }
    return nullptr;
}

}  // namespace Orvo::View
