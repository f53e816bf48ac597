/*
 * Puts a transparent view into the top UI that receives clicks and decides what happens to them.
 * It searches the objects under the pointer for an allowed one. If there is one, the limiter
 * optionally destroys itself, sends a signal and hands the click on; otherwise it only signals the
 * refusal.
 */
#include "framework/ui/window/ClickLimiter.h"

#include "engine/input/EventSystem.h"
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
    // An empty list swallows the click without sending OnClickLimitedEvent.
    if (AllowedObjects.empty()) return;
    for (Engine::StageObject* hit : Engine::CanvasOrder::HitsAt(event.position)) {
        if (Engine::StageObject* allowed = FindAllowed(*hit)) return LetThrough(event, *hit, *allowed);
    }
    OnClickLimitedEvent.Dispatch();
}

void ClickLimiter::LetThrough(Engine::PointerEvent& event, Engine::StageObject& hit, Engine::StageObject& allowed) {
    // Held by a Ref and read again after the signal, because a listener may destroy the hit
    // object.
    Engine::Ref<Engine::StageObject> target = &hit;
    if (DestroyOnClickPass) DestroySelf();
    OnClickPassedEvent.Dispatch(allowed);
    if (BlockClickOnAllowedObject) return;
    Engine::EventSystem::Bubble<Engine::IPointerClickHandler>(target.Get(),
                                                              [&](Engine::IPointerClickHandler& handler) { handler.OnPointerClick(event); });
}

Engine::StageObject* ClickLimiter::FindAllowed(Engine::StageObject& hit) const {
    // A click on a label inside an allowed button climbs from the label to the button and returns
    // the button. Without IncludeChildObjects only the label itself is compared.
    for (Engine::StageObject* object = &hit; object; object = IncludeChildObjects ? object->Parent() : nullptr) {
        if (std::find(AllowedObjects.begin(), AllowedObjects.end(), object) != AllowedObjects.end()) return object;
    }
    return nullptr;
}

}  // namespace Orvo::View
