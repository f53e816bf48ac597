#pragma once

#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "game/level/view/Fwd.h"

namespace Entities::Equipment {

class GemDisplay;
class GemInstance;
class GemRewardPreset;

using GemInfoBubbleDefinition = Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<Engine::Ref<GemInstance>>;
class GemInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<GemInfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<GemInfoBubbleController>& type);

protected:
    void SetDefinition(const GemInfoBubbleDefinition& definition) override;

private:
    Engine::Ref<GemDisplay> _display;
};

// The context of a window that shows which gems a random reward can contain, and where the player can get them.
struct GemInfoWindowContext {
    std::shared_ptr<GemRewardPreset> RewardPreset;
};

}  // namespace Entities::Equipment
