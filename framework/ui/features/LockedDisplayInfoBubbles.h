#pragma once

#include "framework/core/scene/TransformPunch.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"

namespace Entities::Unlockables {

// Explains in an info bubble why an item is locked. The bubble appears when the player taps the item.
class LockedDisplayInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<LockedDisplayData> {
public:
    static void Describe(Engine::TypeBuilder<LockedDisplayInfoBubbleButton>& type);

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<LockedDisplayView> _view;
    Engine::Ref<Utils::TransformPunch> _punch;  // shakes the locked item
};

class LockedDisplayInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<LockedDisplayData>> {
public:
    static void Describe(Engine::TypeBuilder<LockedDisplayInfoBubbleController>& type);

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<LockedDisplayData>& definition) override;

private:
    Engine::Ref<LockedDisplayView> _view;  // the view inside the bubble that explains why the item is locked
};

}  // namespace Entities::Unlockables
