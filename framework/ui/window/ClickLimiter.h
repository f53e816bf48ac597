#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/EventBehaviour.h"

namespace Orvo::View {

// Covers everything and passes clicks only to certain objects, such as the target of a tutorial.
class ClickLimiter : public EventBehaviour, public Engine::IPointerClickHandler {
public:
    using Objects = std::vector<Engine::Ref<Engine::StageObject>>;

    // Creates a limiter that passes clicks only to allowedObjects. Returns null if there is no window manager.
    static ClickLimiter* CreateNew(Objects allowedObjects = {});
    void DestroySelf() { Engine::Destroy(&GetObject()); }

    Objects AllowedObjects;
    bool BlockClickOnAllowedObject = false;
    bool DestroyOnClickPass = true;
    bool IncludeChildObjects = true;

    Utils::SafeSignal<> OnClickLimitedEvent;
    Utils::SafeSignal<Engine::StageObject&> OnClickPassedEvent;

    void OnPointerClick(Engine::PointerEvent& event) override;

private:
    void LetThrough(Engine::PointerEvent& event, Engine::StageObject& hit, Engine::StageObject& allowed);
    Engine::StageObject* FindAllowed(Engine::StageObject& hit) const;
};

}  // namespace Orvo::View
